#pragma once

#include "character.h"
#include "config.h"
#include "kivsystem.h"
#include "prompts.h"
#include "traitlines.h"

#include <QStringList>

/// Gives prepared answers, and remembers what it was told and asked. Without an answer left it cancels.
class PreparedPrompts : public Prompts
{
public:
    QList<int> choices;
    QList<Answer> answers;
    bool agrees = false; ///< to reminders
    QStringList seen;

    void report(Severity, const QString &text, const QString &title) override { seen += title + u'|' + text; }
    Answer confirm(const QString &text, const QString &) override
    {
        seen += text;
        return answers.isEmpty() ? Answer::Cancel : answers.takeFirst();
    }
    bool remind(Reminder &reminder) override
    {
        seen += reminder.text;
        reminder.isTicked = agrees;
        return agrees;
    }
    std::optional<QList<int>> choose(const ChoiceList &list) override
    {
        seen += list.title + u'|' + list.entries.join(u'|');
        return choices.isEmpty() ? std::nullopt : std::optional(QList{choices.takeFirst()});
    }
};

/// A character, and a library made of a few lines of data.
struct TestWorld
{
    Config config;
    KIVSystem library;
    PreparedPrompts prompts;
    std::unique_ptr<KIVCharacter> character;

    void define(int type, QStringView line) { AddItemFromDataFile(library, type, line, {}, 3); }
    KIVCharacter &start()
    {
        character = std::make_unique<KIVCharacter>(CharacterServices{&library, &config, &prompts});
        return *character;
    }

    clsItem &add(int type, QStringView tags, const KIVCharacter::Adding &how = {})
    {
        return *character->itemByKey(character->CreateNewItem(type, tags.toString(), {}, how));
    }
};

/// Everything that a trait can leave behind, as text.
QString traces(const KIVCharacter &character);
