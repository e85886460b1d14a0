#pragma once

#include "folders.h"
#include "ownfolders.h"
#include "program.h"

/// Cancels everything but what it has answers for.
struct QuickViewPrompts : TraitPrompts
{
    QList<Answer> answers;
    std::function<void(const clsItem &)> edit = [](const clsItem &) { };
    Answer confirm(const QString &, const QString &) override { return answers.isEmpty() ? Answer::Cancel : answers.takeFirst(); }
    bool editItems(const QList<clsItem *> &items) override
    {
        edit(*items.first());
        return false;
    }
};

/// The program as a new user has it, with a new character.
struct QuickViewWorld
{
    QuickViewWorld()
    {
        program = std::make_unique<Program>(StartArguments::read({u"/export="_qs}), prompts);
        program->config.AutoAddNeeds = false;
        program->loadDataSet(program->chosenDataSet());
        program->loader.CreateNewCharacter();
    }

    KIVCharacter &character() { return *program->characters.current(); }
    clsItem &add(int type, const QString &tags)
    {
        return *character().itemByKey(character().CreateNewItem(type, tags, {}, {.noAutoAddNeeds = true}));
    }

    const OwnFolders user;
    QuickViewPrompts prompts;
    std::unique_ptr<Program> program;
};
