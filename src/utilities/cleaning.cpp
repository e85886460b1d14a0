#include "cleaning.h"

#include <QDir>
#include <QFileInfo>
#include <QLockFile>

#include <algorithm>

QString virtualStoreFolder(const QString &localAppData, const QString &programFolder)
{
    const qsizetype drive = programFolder.indexOf(u'/'); // "C:" has no place in it
    return drive < 0 ? QString() : folderPath(localAppData + u"/VirtualStore"_qs + programFolder.sliced(drive) + u"data files"_qs);
}

static bool isLink(const QFileInfo &entry)
{
    return entry.isSymLink() || entry.isJunction();
}

QStringList wholeFolder(const QString &folder)
{
    const QFileInfo itself(folder.endsWith(u'/') ? folder.chopped(1) : folder);
    if (isLink(itself))
        return {itself.filePath()};
    if (!itself.isDir())
        return {};
    QStringList paths;
    for (const QFileInfo &entry : QDir(folder).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot))
        paths += entry.isDir() && !isLink(entry) ? wholeFolder(entry.filePath()) : QStringList(entry.filePath());
    return paths += itself.filePath() + u'/';
}

/// The files directly in a folder; those with a dot in front too.
static QStringList filesIn(const QString &folder, const QStringList &patterns = {})
{
    QStringList paths;
    if (isLink(QFileInfo(folder.chopped(1))))
        return paths;
    for (const QFileInfo &entry : QDir(folder).entryInfoList(patterns, QDir::Files | QDir::Hidden | QDir::System))
        paths += entry.filePath();
    return paths;
}

QStringList applicationData(const Folders &folders)
{
    QStringList paths = filesIn(folders.dataSetsSystem()) + filesIn(folders.appData)
        + filesIn(folders.app, {u"kiv.ini"_qs, u"sheetoptions.ini"_qs, u"*.fst"_qs, u"*.fstcrc"_qs, u"*.fstndx"_qs, u"~*.tmp"_qs});
    paths.removeAll(Folders::instanceLock(folders.appData));
    paths.removeDuplicates();
    return paths;
}

bool Console::isSilentSwitch(const QStringList &arguments)
{
    const QString all = arguments.join(u' ').toLower();
    return all == u"/s" || all == u"-s";
}

/// A name must not steer the terminal.
static QString shown(QString path)
{
    std::ranges::replace_if(path, [](QChar c) { return c.category() == QChar::Other_Control; }, u'?');
    return QDir::toNativeSeparators(path);
}

static bool agrees(const QStringList &paths, const Console &console)
{
    if (console.isSilent)
        return true;
    for (const QString &path : paths)
        console.out << shown(path) << '\n';
    console.out << "\nDelete all of this? (y/n) " << Qt::flush;
    const QString answer = console.in.readLine().trimmed().toLower();
    return answer == u"y" || answer == u"yes";
}

int deleteAll(const QStringList &paths, const Folders &folders, const Console &console)
{
    QLockFile running(Folders::instanceLock(folders.appData));
    running.setStaleLockTime(0); // the program may run for days
    if (!running.tryLock(0) && running.error() == QLockFile::LockFailedError) {
        console.errors << "Quarn Chartomy is running. Close it first; nothing was deleted.\n";
        return 1;
    }
    if (paths.isEmpty()) {
        if (!console.isSilent)
            console.out << "There is nothing to delete.\n";
        return 0;
    }
    if (!agrees(paths, console)) {
        console.out << "Nothing was deleted.\n";
        return 0;
    }

    int left = 0;
    for (const QString &path : paths) {
        const bool isGone = path.endsWith(u'/') ? QDir().rmdir(path) : QFile::remove(path);
        if (isGone || !(QFileInfo::exists(path) || QFileInfo(path).isSymLink()))
            continue;
        console.errors << "Could not be deleted: " << shown(path) << '\n';
        ++left;
    }
    if (!console.isSilent)
        console.out << "Deleted: " << paths.size() - left << '\n';
    return left > 0 ? 1 : 0;
}
