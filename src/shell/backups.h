#pragma once

#include "settingslists.h"

class CharacterLoader;
class OpenCharacters;
class Prompts;

/// Deletes the files of a folder that match "~*.tmp" or the like, but for those to be spared.
void TempFilesCleanup(const QString &folder, const QString &pattern, const QStringList &spared = {});

/// Copies of all open characters, for the next start after a crash. The settings file lists them.
class CharacterBackups
{
public:
    CharacterBackups(OpenCharacters &characters, Prompts &prompts) : m_characters(characters), m_prompts(prompts) { }

    /// Before each command of the user. One that can't be written stops nothing: the user is told once.
    void SaveBackupCharacters();
    /// When the program ends in order.
    void removeAll();

    /// At the start: offers the copies that an earlier run left. They go when they were loaded or declined. Only for
    /// the instance that runs alone, as the others' copies are in use.
    void ProcessTempFiles(CharacterLoader &loader);

private:
    bool writeCopies();
    void writeList() const;

    OpenCharacters &m_characters;
    Prompts &m_prompts;
    bool m_hasWarned = false;
};
