#pragma once

#include "inifile.h"

#include <QStringList>

#include <optional>

// The small lists that are kept in settings files beside the options. Most stand in the main settings file,
// three ship with the program.

/// The character files used last, newest first: always four entries, empty ones at the end.
QStringList IniReadMRUList(const IniFile &settings);
void IniWriteMRUList(IniFile &settings, const QStringList &files);
/// Puts a file first. Returns whether the list changed.
bool InsertMRUItem(QStringList &files, const QString &file);

/// The backup of an open character, for the next start after a crash.
struct Backup
{
    QString name;
    QString file;
    QString formerFile{}; ///< where the character was saved; may be empty
    std::optional<size_t> formerHash{}; ///< of that file's bytes, as far as the character knew them

    bool operator==(const Backup &) const = default;
};

/// Those whose files still exist, in the order in which they were written.
QList<Backup> IniReadTempFiles(const IniFile &settings);
void IniWriteTempFiles(IniFile &settings, const QList<Backup> &backups);

/// The data files of the last load, in their order.
QStringList IniReadDataFiles(const IniFile &settings);
void IniWriteDataFiles(IniFile &settings, const QStringList &files);

/// Whether the documents folder was set from outside the program, so that the user can't choose folders.
bool areUserFoldersFixed();
/// The user's choice of folders, unless they are fixed. The usual ones are stored as empty.
void IniReadUserFolders(const IniFile &settings);
void IniWriteUserFolders(IniFile &settings);
/// Those that the user had and that are out of reach now. What lay inside of another one isn't named again, nor what he
/// deleted from a documents folder that is there.
QStringList missingUserFolders(const IniFile &settings);

/// The entries of the Help menu: what they say and what they open.
QList<IniEntry> IniReadKIVLinks();

/// What stands in the place of a data file that moved or was withdrawn; "" when there is nothing.
QString IniGetAlias(const QString &dataFile);

struct ValidationFile
{
    QString file;
    int size = 0;
    QString crc32;
};
/// The reference list for the compliance report; nothing when none ships.
std::optional<ValidationFile> IniReadValidationFile();
