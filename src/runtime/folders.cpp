#include "folders.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QSet>
#include <QStandardPaths>

#include <filesystem>

static bool isSeparator(QChar c) { return c == u'/' || c == u'\\'; }

static QString withSeparator(QString folder)
{
    if (!folder.isEmpty() && !isSeparator(folder.back()))
        folder += u'/';
    return folder;
}

static QString firstOf(const QString &given, const char *variable, const QString &usual)
{
    if (!given.isEmpty())
        return given;
    const QString fromOutside = qEnvironmentVariable(variable);
    return fromOutside.isEmpty() ? usual : fromOutside;
}

/// What ships stands beside the program, or in ../share of an installed one.
static QString usualAppFolder()
{
    if (!QCoreApplication::instance())
        return u"."_qs;
    const QString beside = QCoreApplication::applicationDirPath();
    const QString installed = beside + u"/../share/quarn-chartomy"_qs;
    return !QFileInfo::exists(beside + u"/data files"_qs) && QFileInfo::exists(installed) ? installed : beside;
}

static QString usualAppDataFolder()
{
#ifdef Q_OS_WIN
    const QString base = qEnvironmentVariable("APPDATA"); // the one that follows the user to other machines
#else
    const QString base = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
#endif
    return base + u"/Hollin Games/Quarn Chartomy 4"_qs;
}

static QString usualDocumentsFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + u"/Quarn Chartomy 4"_qs;
}

Folders Folders::under(const QString &app, const QString &appData, const QString &documents)
{
    Folders result;
    result.app = folderPath(firstOf(app, "KIV_PROGRAM_FOLDER", usualAppFolder()));
    result.appData = folderPath(firstOf(appData, "KIV_SETTINGS_FOLDER", usualAppDataFolder()));
    result.documents = folderPath(firstOf(documents, "KIV_DOCUMENTS_FOLDER", usualDocumentsFolder()));
    result.dataFilesUser = result.documents + u"data files/"_qs;
    result.dataSets = result.documents + u"data sets/"_qs;
    result.characters = result.documents + u"characters/"_qs;
    result.sheets = result.documents + u"sheets/"_qs;
    return result;
}

void Folders::create() const
{
    for (const QString &folder : {appData, dataSetsSystem(), documents, dataFilesUser, dataSets, characters, sheets})
        QDir().mkpath(folder);
}

Folders &folders()
{
    static Folders current = Folders::under();
    return current;
}

/// Whether \a path lies in \a folder, whatever the separators and the letter case.
static bool beginsWithFolder(QStringView path, QStringView folder)
{
    if (folder.isEmpty() || path.size() < folder.size())
        return false;
    for (qsizetype i = 0; i < folder.size(); ++i) {
        const bool same = isSeparator(path[i]) ? isSeparator(folder[i]) : path[i].toLower() == folder[i].toLower();
        if (!same)
            return false;
    }
    return true;
}

namespace {
struct Alias
{
    QStringView name;
    QString folder;
};
}

/// In the order in which they are tried when a path is stored.
static std::array<Alias, 4> aliases(PathKind kind)
{
    const Folders &all = folders();
    QString system;
    QString user;
    switch (kind) {
    case PathKind::AppData: system = all.appData; break;
    case PathKind::SystemDataSets: system = all.dataSetsSystem(); break;
    case PathKind::DataFiles:
        system = all.dataFilesSystem();
        user = all.dataFilesUser;
        break;
    case PathKind::DataSets: user = all.dataSets; break;
    // Stored files rely on these two not being the folders that the user chose.
    case PathKind::Characters: user = withSeparator(all.documents) + u"characters/"_qs; break;
    case PathKind::Sheets: user = withSeparator(all.documents) + u"sheets/"_qs; break;
    }
    return {{{u"%sys%", withSeparator(system)},
             {u"%user%", withSeparator(user)},
             {u"%userbase%", withSeparator(all.documents)},
             {u"%app%", withSeparator(all.app)}}};
}

QString ResolveAliasPath(PathKind kind, BareName bareName, const QString &stored)
{
    const auto table = aliases(kind);
    const auto [folder, fileName] = SplitPath(stored);
    if (folder.isEmpty()) {
        if (bareName == BareName::InSystemFolder)
            return realPath(table[0].folder + fileName);
        return bareName == BareName::InUserFolder ? realPath(table[1].folder + fileName) : fileName;
    }
    for (const Alias &alias : table) {
        if (folder.startsWith(alias.name, Qt::CaseInsensitive) && isSeparator(folder[alias.name.size()]))
            return realPath(alias.folder + stored.sliced(alias.name.size() + 1));
    }
    return realPath(stored);
}

QString MakeAliasPath(PathKind kind, const QString &path)
{
    for (const Alias &alias : aliases(kind)) {
        if (beginsWithFolder(path, alias.folder)) {
            QString rest = path.sliced(alias.folder.size());
            return alias.name.toString() + u'\\' + rest.replace(u'/', u'\\');
        }
    }
    return path;
}

/// The entry of a folder that has this name but for its letter case, else the name itself.
static QString entryWhateverCase(const QString &folder, const QString &name)
{
    if (QFileInfo::exists(folder + name))
        return name;
    const QStringList entries = QDir(folder).entryList(QDir::AllEntries | QDir::Hidden, QDir::Name);
    for (const QString &entry : entries) {
        if (entry.compare(name, Qt::CaseInsensitive) == 0)
            return entry;
    }
    return name;
}

bool isForeignPath(const QString &path)
{
#ifdef Q_OS_WIN
    Q_UNUSED(path)
    return false;
#else
    return path.size() > 1 && path[0].isLetter() && path[1] == u':';
#endif
}

QString realPath(const QString &path)
{
    if (isForeignPath(path))
        return path; // it is stored again as it was
    QString converted = path;
    converted.replace(u'\\', u'/');
    if (converted.isEmpty() || QFileInfo::exists(converted))
        return converted;

    const QStringList names = converted.split(u'/');
    QString found;
    for (qsizetype i = 0; i < names.size(); ++i) {
        const bool isLast = i == names.size() - 1;
        found += names[i].isEmpty() ? names[i] : entryWhateverCase(found, names[i]);
        if (!isLast)
            found += u'/';
    }
    return found;
}

QString newFilePath(const QString &path)
{
    if (isForeignPath(path))
        return path;
    const auto [folder, fileName] = SplitPath(path);
    return realPath(folder) + fileName;
}

bool isSameFile(const QString &path, const QString &other)
{
    std::error_code missing;
    return std::filesystem::equivalent(QFileInfo(newFilePath(path)).filesystemFilePath(),
                                       QFileInfo(newFilePath(other)).filesystemFilePath(), missing);
}

QString folderPath(const QString &path) { return path.isEmpty() ? path : withSeparator(QDir::cleanPath(realPath(path))); }

bool FileExists(const QString &path)
{
    const QFileInfo info(realPath(path));
    return !path.isEmpty() && info.isFile() && !info.isHidden();
}

SplitPathResult SplitPath(const QString &path)
{
    const qsizetype last = qMax(path.lastIndexOf(u'\\'), path.lastIndexOf(u'/'));
    return {path.first(last + 1), path.sliced(last + 1)};
}

QStringList GetFileList(const QString &folder, const QString &pattern)
{
    const QString all = u"*"_qs;
    return QDir(realPath(folder)).entryList({pattern == u"*.*" ? all : pattern}, QDir::Files, QDir::Name | QDir::IgnoreCase);
}

QStringList GetFolderList(const QString &folder)
{
    return QDir(realPath(folder)).entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name | QDir::IgnoreCase);
}

QString UniqueTempFileName(const QString &folder)
{
    static QSet<QString> given;
    QString name;
    do {
        const quint32 number = QRandomGenerator::global()->bounded(100'000'000U);
        name = u"%1~%2.%3.tmp"_qs.arg(withSeparator(folder)).arg(number / 100).arg(number % 100, 2, 10, QChar(u'0'));
    } while (given.contains(name) || QFileInfo::exists(realPath(name)));
    given.insert(name);
    return name;
}
