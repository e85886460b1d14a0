#pragma once

#include "savedcharacter.h"
#include "settingslists.h"

#include <QElapsedTimer>
#include <QObject>
#include <QTimer>

#include <functional>
#include <map>

class CharacterLoader;
class OpenCharacters;
class Prompts;
class Refresh;

/// Deletes the files of a folder that match "~*.tmp" or the like, but for those to be spared.
void TempFilesCleanup(const QString &folder, const QString &pattern, const QStringList &spared = {});

/// Copies of all open characters, for the next start after a crash. The settings file lists them.
/// They are brought up to date when the user pauses, and before each command.
class CharacterBackups : public QObject
{
public:
    CharacterBackups(OpenCharacters &characters, Refresh &refresh, Prompts &prompts);

    /// Writes the characters that have changed since their last copy. One that can't be written stops nothing: the user
    /// is told once.
    void SaveBackupCharacters();
    /// Any open character may have changed: looks after a pause, or after ten seconds of calls. What windows show and
    /// what lists announce is heard anyway.
    void expectChanges();
    int pause = 3'000; ///< milliseconds
    /// A window that keeps what is typed to itself until OK: lends it to its character while the copies are being written.
    std::function<void(const std::function<void()> &write)> withTyped = [](const auto &write) { write(); };
    /// When the program ends in order.
    void removeAll();

    /// At the start: offers the copies that an earlier run left. They go when they were loaded or declined. Only for
    /// the instance that runs alone, as the others' copies are in use.
    void ProcessTempFiles(CharacterLoader &loader);

private:
    void hearAll();
    void saveInPause();
    bool writeCopies();
    bool writeList() const;
    void removeRecovered();

    OpenCharacters &m_characters;
    Refresh &m_refresh;
    Prompts &m_prompts;
    std::map<QString, SavedCharacter> m_copies; ///< what is in them, by file
    QStringList m_recovered; ///< copies of an earlier run to remove once the open characters have new ones
    QTimer m_timer;                             ///< runs while changes may wait for their copy
    QElapsedTimer m_sinceFirstChange;
    QElapsedTimer m_sinceLastChange;
    bool m_hasWarned = false;
};
