#include "settingslists.h"

#include "folders.h"
#include "numbers.h"
#include "tagtext.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>

static constexpr int recentFileCount = 4;

static QString recentFileKey(int index) { return u"MRUFile"_qs + QString::number(index + 1); }

QStringList IniReadMRUList(const IniFile &settings)
{
    QStringList files;
    for (int i = 0; i < recentFileCount; ++i)
        files.append(settings.text(u"MRUFileList", recentFileKey(i)));
    return files;
}

void IniWriteMRUList(IniFile &settings, const QStringList &files)
{
    for (int i = 0; i < recentFileCount; ++i)
        settings.setText(u"MRUFileList", recentFileKey(i), files.value(i));
}

bool InsertMRUItem(QStringList &files, const QString &file)
{
    const qsizetype old = files.indexOf(file);
    if (old == 0)
        return false;
    if (old > 0)
        files.removeAt(old);
    files.prepend(file);
    files.resize(recentFileCount);
    return true;
}

/// Reads "name"=path. Both may hold "=", so the path is the first rest that is a backup file.
static std::optional<Backup> backupFromLine(const QString &line)
{
    for (qsizetype equals = line.indexOf(u'='); equals >= 0; equals = line.indexOf(u'=', equals + 1)) {
        QString file = line.sliced(equals + 1).trimmed();
        const QString fileName = SplitPath(file).fileName;
        const QString here = folders().appData + fileName;
        if (QFileInfo(realPath(file)).isAbsolute() && (FileExists(here) || !FileExists(file)))
            file = here; // the folder was moved or copied, say, with a stick
        // Backups are deleted later; nothing else must ever get into this list.
        if (fileName.startsWith(u'~') && fileName.endsWith(u".tmp") && QFileInfo(realPath(file)).isAbsolute() && FileExists(file))
            return Backup{StripQuotes(QStringView(line).first(equals)).toString(), file};
    }
    return {};
}

QList<Backup> IniReadTempFiles(const IniFile &settings)
{
    QList<Backup> backups;
    for (const QString &line : settings.lines(u"TempFiles")) {
        if (const std::optional<Backup> backup = backupFromLine(line)) {
            backups.append(*backup);
            const QString key = SplitPath(backup->file).fileName;
            backups.last().formerFile = settings.text(u"FormerFiles", key);
            bool isKnown = false;
            if (const size_t hash = settings.text(u"FormerHashes", key).toULongLong(&isKnown); isKnown)
                backups.last().formerHash = hash;
        }
    }
    return backups;
}

void IniWriteTempFiles(IniFile &settings, const QList<Backup> &backups)
{
    QStringList lines;
    QStringList formerFiles;
    QStringList formerHashes;
    for (const Backup &backup : backups) {
        const QString name = backup.name.isEmpty() ? u"<no name given>"_qs : backup.name;
        lines.append(u'"' + name + u"\"="_qs + backup.file);
        const QString key = SplitPath(backup.file).fileName + u'=';
        if (!backup.formerFile.isEmpty())
            formerFiles.append(key + backup.formerFile);
        if (backup.formerHash)
            formerHashes.append(key + QString::number(*backup.formerHash));
    }
    const auto replace = [&settings](QStringView section, const QStringList &lines) {
        if (lines == settings.lines(section))
            return;
        settings.removeSection(section);
        if (!lines.isEmpty())
            settings.replaceSection(section, lines);
    };
    replace(u"TempFiles", lines);
    replace(u"FormerFiles", formerFiles);
    replace(u"FormerHashes", formerHashes);
}

QStringList IniReadDataFiles(const IniFile &settings)
{
    QStringList files;
    for (const IniEntry &entry : settings.entries(u"DataFileList"))
        files.append(entry.value);
    return files;
}

void IniWriteDataFiles(IniFile &settings, const QStringList &files)
{
    QStringList lines;
    for (qsizetype i = 0; i < files.size(); ++i)
        lines.append(QString::number(i + 1) + u'=' + files[i]);
    settings.replaceSection(u"DataFileList", lines);
}

static const struct
{
    QStringView key;
    QString Folders::*folder;
    QStringView below; ///< where it is in the documents folder by default
} userFolders[] = {
    {u"BaseMyDocsFolder", &Folders::documents, {}},         {u"FolderDataFilesUSER", &Folders::dataFilesUser, u"data files/"},
    {u"FolderDataSets", &Folders::dataSets, u"data sets/"}, {u"FolderCharacters", &Folders::characters, u"characters/"},
    {u"FolderSheets", &Folders::sheets, u"sheets/"},
};

bool areUserFoldersFixed() { return !qEnvironmentVariableIsEmpty("KIV_DOCUMENTS_FOLDER"); }

/// Where the documents folder was when the settings were written. Another account that gets them has none yet.
static constexpr QStringView formerDocuments = u"FormerDocsFolder";

void IniReadUserFolders(const IniFile &settings)
{
    if (areUserFoldersFixed())
        return;
    // The system's own may get another name, with another language.
    const QString former = settings.text(u"UserFolders", formerDocuments);
    const bool isOwn = former.startsWith(QDir::homePath() + u'/');
    if (isOwn && !QDir(folders().documents).exists() && QDir(former).exists())
        folders().documents = folderPath(former);
    for (const auto &[key, folder, below] : userFolders) {
        const QString usual = below.isEmpty() ? folders().documents : folders().documents + below.toString();
        const QString chosen = settings.text(u"UserFolders", key);
        folders().*folder = chosen.isEmpty() || isForeignPath(chosen) ? usual : folderPath(chosen);
    }
}

void IniWriteUserFolders(IniFile &settings)
{
    if (areUserFoldersFixed())
        return;
    const Folders &now = folders();
    for (const auto &[key, folder, below] : userFolders) {
        const QString usual = below.isEmpty() ? Folders::under().documents : now.documents + below.toString();
        settings.setText(u"UserFolders", key, now.*folder == usual ? QString() : now.*folder);
    }
    settings.setText(u"UserFolders", formerDocuments, now.documents);
}

QStringList missingUserFolders(const IniFile &settings)
{
    const QString &documents = folders().documents;
    const bool hasDocuments = !QDir(documents).isEmpty(); // an empty one may be waiting for its drive
    QStringList missing;
    for (const auto &[key, folder, below] : userFolders) {
        const QString &path = folders().*folder;
        if (hasDocuments && path.startsWith(documents) && !QFileInfo(path.chopped(1)).isSymLink())
            continue; // there or deleted
        const QString chosen = settings.text(u"UserFolders", key);
        const bool wasThere = chosen.isEmpty() ? documents == folderPath(settings.text(u"UserFolders", formerDocuments))
                                               : path == folderPath(chosen);
        const bool isKept = wasThere && !areUserFoldersFixed();
        const bool isNamed = std::ranges::any_of(missing, [&](const QString &outer) { return path.startsWith(outer); });
        if (isKept && !isNamed && !QFileInfo(path).isDir())
            missing += path;
    }
    return missing;
}

QList<IniEntry> IniReadKIVLinks() { return IniFile(folders().app + u"kivlinks.ini"_qs).entries(u"Links"); }

QString IniGetAlias(const QString &dataFile)
{
    const IniFile aliases(folders().app + u"kivaliaslist.ini"_qs);
    const QString found = aliases.text(u"Data", dataFile);
    if (!found.isEmpty() || dataFile.startsWith(u'%'))
        return found;
    return aliases.text(u"Data", u"%sys%\\"_qs + dataFile);
}

std::optional<ValidationFile> IniReadValidationFile()
{
    const IniFile list(folders().app + u"kivcheck.crc"_qs);
    const auto text = [&list](QStringView key) { return list.text(u"Compliance", key); };
    if (list.entries(u"Compliance").isEmpty())
        return {};
    return ValidationFile{text(u"file"), toInt(leadingNumber(text(u"size"))), text(u"crc32")};
}
