#pragma once

#include "character.h"
#include "config.h"
#include "directives/chooseitems.h"
#include "directives/selectitems.h"
#include "kivsystem.h"
#include "newlines.h"
#include "ownfolders.h"
#include "traitprompts.h"

#include <optional>

/// Somebody who takes what is offered, and remembers what was said.
class Agreeable : public TraitPrompts
{
public:
    std::optional<int> patience; ///< steps of a progress that are left before the user stops it
    bool failsWhenTired = false;
    bool accepts = true;         ///< messages with a Cancel
    Answer answer = Answer::No;
    QStringList seen;
    QList<Message> messages;

    void report(Severity, const QString &text, const QString &) override { seen += text; }
    bool showMessage(const Message &message) override
    {
        messages += message;
        return accepts;
    }
    Answer confirm(const QString &text, const QString &) override
    {
        seen += text;
        return answer;
    }
    bool remind(Reminder &) override { return true; }
    std::optional<QString> askText(const QString &, const QString &, const QString &proposed) override { return proposed; }
    std::optional<QList<int>> choose(const ChoiceList &) override { return QList{0}; }
    bool chooseItems(ChooseItems &choice) override;
    bool selectItems(SelectItems &selection) override;
    std::unique_ptr<Progress> startProgress(const QString &) override;
};

/// A character with shipped data, in folders of its own.
struct PlayedWorld
{
    PlayedWorld();
    void load(const QStringList &dataFiles);
    /// The character of that name that ships, with the data that it was made from.
    void open(const QString &name);
    ~PlayedWorld();

    /// Takes nearly everything that there is, and uses it.
    void live(unsigned seed);

    const OwnFolders folder;
    Config config;
    std::unique_ptr<KIVSystem> library = std::make_unique<KIVSystem>();
    Agreeable prompts;
    std::unique_ptr<KIVCharacter> character;
};

QString savedText(const KIVCharacter &character);
