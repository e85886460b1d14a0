#pragma once

#include "character.h"
#include "config.h"
#include "kivsystem.h"
#include "directives/chooseitems.h"
#include "directives/selectitems.h"
#include "traitlines.h"
#include "traitprompts.h"

#include <QStringList>

#include <deque>
#include <functional>
#include <utility>

/// Gives prepared answers, and remembers what it was told and asked. Without an answer left it cancels.
class PreparedPrompts : public TraitPrompts
{
public:
    QList<int> choices;
    QList<Answer> answers;
    bool agrees = false; ///< to reminders
    QStringList texts;
    QList<QList<int>> ticks; ///< entry numbers
    std::deque<std::function<void(SelectItems &)>> selections; // Qt 6.8 stops at a QList that was emptied and filled anew
    std::function<bool(Combination &)> combine;
    std::function<bool(clsItem &)> edit;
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
    std::optional<QString> askText(const QString &text, const QString &title, const QString &proposed) override
    {
        seen += title + u'|' + text + u'|' + proposed;
        return texts.isEmpty() ? std::nullopt : std::optional(texts.takeFirst());
    }
    bool chooseItems(ChooseItems &choice) override
    {
        seen += choice.title + u'|' + choice.text;
        for (const ChooseItems::Row &row : choice.rows())
            seen.last() += u'|' + row.text;
        if (ticks.isEmpty())
            return false;
        choice.tickEntries(ticks.takeFirst());
        return true;
    }
    bool selectItems(SelectItems &selection) override
    {
        seen += selection.caption + u'|' + selection.description;
        for (const clsItem &candidate : selection.candidates)
            seen.last() += u'|' + candidate.FullName();
        if (selections.empty())
            return false;
        const auto select = std::exchange(selections.front(), {});
        selections.pop_front();
        select(selection);
        return true;
    }
    bool buildCombination(Combination &combination) override { return combine && combine(combination); }
    bool editItems(const QList<clsItem *> &items) override { return edit && edit(*items.first()); }
    bool editModifiers(clsItem &item) override { return edit && edit(item); }
};

/// A character, and a library made of a few lines of data.
struct TestWorld
{
    Config config;
    KIVSystem library;
    PreparedPrompts prompts;
    std::unique_ptr<KIVCharacter> character;

    void define(int type, QStringView line) { AddItemFromDataFile(library, type, line, {}, 3); }
    void readShippedData(const QString &files = u"*.qdf"_qs);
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
