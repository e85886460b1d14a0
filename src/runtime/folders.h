#pragma once

#include <QString>
#include <QStringList>

/// The folders that the program uses. Each is a real path and ends with "/".
struct Folders
{
    QString app;           ///< FolderApp: what ships with the program
    QString appData;       ///< FolderAppData: settings, caches, backups of one user
    QString documents;     ///< BaseMyDocsFolder: the user's own files
    QString dataFilesUser; ///< FolderDataFilesUSER
    QString dataSets;      ///< FolderDataSets
    QString characters;    ///< FolderCharacters
    QString sheets;        ///< FolderSheets

    QString dataFilesSystem() const { return app + u"data files/"_qs; }    ///< FolderDataFilesSYS
    QString dataSetsSystem() const { return appData + u"data sets/"_qs; }  ///< FolderDataSetsSYS
    QString settingsFile() const { return appData + u"kiv.ini"_qs; }
    /// The QLockFile that the program holds while it runs with the settings in a folder.
    static QString instanceLock(const QString &settingsFolder) { return settingsFolder + u"kiv4.lock"_qs; }

    /// The folders under these three; an empty one stands for the usual place, which the environment variables
    /// KIV_PROGRAM_FOLDER, KIV_SETTINGS_FOLDER and KIV_DOCUMENTS_FOLDER can change.
    static Folders under(const QString &app = {}, const QString &appData = {}, const QString &documents = {});

    /// Creates those that are missing, but none in the program's folder.
    void create() const;
};

/// The folders in use. Tests and the start-up set them; without that they are Folders::under().
Folders &folders();

/// What the aliases "%sys%\" and "%user%\" mean depends on the kind of file.
enum class PathKind {
    AppData = 0,
    SystemDataSets = 1,
    DataFiles = 2,
    DataSets = 3,
    Characters = 4,
    Sheets = 5,
};

/// Where a stored name without a folder belongs.
enum class BareName { InUserFolder = 0, InSystemFolder = 1, StaysBare = 2 };

/// The real path of a stored one: "%user%\knight.kiv4". Either separator and any letter case will do.
QString ResolveAliasPath(PathKind kind, BareName bareName, const QString &stored);
/// The form to store, so that files are still found on another machine. A path outside all folders stays.
QString MakeAliasPath(PathKind kind, const QString &path);

/// Turns a path with "\" or "/" into one that can be opened. Where the exact name is missing, one that differs
/// only in letter case is taken.
QString realPath(const QString &path);
/// The same for a folder, which then ends with "/".
QString folderPath(const QString &path);

/// Such a path for a file that is to be written: its folder is found, its name stays exactly as it is. So "bob.kiv4" never
/// replaces "Bob.kiv4", and the question whether to replace a file looks for this one.
QString newFilePath(const QString &path);

/// Whether both name the same existing file, through a link or on a disk that ignores the letter case, too.
bool isSameFile(const QString &path, const QString &other);

/// Whether a path was stored on another system and can't exist here: "D:\\sheets" where there are no drives.
bool isForeignPath(const QString &path);

/// Whether realPath() finds a normal file, not a folder and not a hidden file.
bool FileExists(const QString &path);

struct SplitPathResult
{
    QString folder; ///< with its last separator; "" when there is none
    QString fileName;
};
SplitPathResult SplitPath(const QString &path);

/// The names of the normal files that match, whatever their case, in alphabetical order.
QStringList GetFileList(const QString &folder, const QString &pattern);
/// The names of the folders in a folder.
QStringList GetFolderList(const QString &folder);

/// A path in \a folder that names no existing file and was not returned before: "~612.57.tmp".
QString UniqueTempFileName(const QString &folder);
