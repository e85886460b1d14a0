#pragma once

#include "folders.h"
#include "program.h"

#include <QTemporaryDir>

/// Cancels everything but what it has answers for.
struct QuickViewPrompts : TraitPrompts
{
    QList<Answer> answers;
    Answer confirm(const QString &, const QString &) override { return answers.isEmpty() ? Answer::Cancel : answers.takeFirst(); }
};

/// The program as a new user has it, with a new character.
struct QuickViewWorld
{
    QuickViewWorld()
    {
        folders() = Folders::under(QStringLiteral(PROGRAM_FOLDER), user.filePath(u"settings"_qs),
                                   user.filePath(u"documents"_qs));
        program = std::make_unique<Program>(StartArguments::read({u"/export="_qs}), prompts);
        program->config.AutoAddNeeds = false;
        program->loadDataSet(program->chosenDataSet());
        program->loader.CreateNewCharacter();
    }
    ~QuickViewWorld()
    {
        program.reset();
        folders() = Folders::under();
    }

    KIVCharacter &character() { return *program->characters.current(); }
    clsItem &add(int type, const QString &tags)
    {
        return *character().itemByKey(character().CreateNewItem(type, tags, {}, {.noAutoAddNeeds = true}));
    }

    const QTemporaryDir user;
    QuickViewPrompts prompts;
    std::unique_ptr<Program> program;
};
