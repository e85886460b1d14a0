#pragma once

#include <QAction>
#include <QHash>
#include <QString>

#include <functional>
#include <memory>
#include <span>

class CharacterBackups;
class OpenCharacters;

/// What the user can have done: one line for each, for menus, toolbar, shortcuts and scripts alike. A menu shows the
/// commands whose names begin with its own, in the order of the table.
struct Command
{
    enum Needs {
        Nothing,
        CharacterInMenu, ///< the word runs without one, but menus and shortcuts don't offer it
        Character,
        Equipment,
    };

    QStringView word;     ///< "SAVE"
    QStringView name;     ///< of the action: "mnuFileSave"
    QStringView text;     ///< "&Save"
    QStringView picture{};  ///< "save"; see picture()
    QStringView shortcut{}; ///< "Ctrl+S"
    Needs needs = Nothing;
    bool isSwitch = false;
    bool beginsGroup = false;
};

std::span<const Command> commandTable();

/// Carries out command words. Each room of windows says what the words do that it knows; a word that nobody knows is
/// disabled everywhere.
class Commands : public QObject
{
    Q_OBJECT

public:
    Commands(OpenCharacters &characters, CharacterBackups &backups);
    ~Commands() override;

    using Run = std::function<void(const QString &parameter)>;
    void on(QStringView word, Run run);
    /// A condition of its own, besides what the table says.
    void enableWhen(QStringView word, std::function<bool()> condition);
    /// Shows whether a switch is on, asked at each refresh().
    void checkWhen(QStringView word, std::function<bool()> isOn);

    /// Writes the copies that protect against a crash, then runs the word. "save", " Save (now)" and "SAVE" are the same.
    /// Unknown words, and those that lack what they need, do nothing else.
    void DoCommand(const QString &command, const QString &parameter = {});

    /// Whoever holds typed text stores it now, as before each command.
    void storeTyped() { Q_EMIT storesTyped(); }

    bool isRunning() const { return m_running > 0; }

    /// What menus, toolbar and shortcuts show. Null for words that aren't in the table.
    QAction *action(QStringView word) const;

    /// Brings all actions up to date. Runs by itself when the current character changes.
    void refresh();

Q_SIGNALS:
    void storesTyped();

private:
    struct Entry;
    Entry &entry(const QString &word);
    bool isPossible(const Entry &entry) const;

    OpenCharacters &m_characters;
    CharacterBackups &m_backups;
    QHash<QString, std::shared_ptr<Entry>> m_entries; // by word
    int m_running = 0;
};
