#include "cleaning.h"

#include "instancelock.h"

#include <QDir>
#include <QFileInfo>
#include <QLockFile>

#include <algorithm>
#include <optional>

namespace fs = std::filesystem;

QString virtualStoreFolder(const QString &localAppData, const QString &programFolder)
{
    const qsizetype drive = programFolder.indexOf(u'/'); // "C:" has no place in it
    return drive < 0 ? QString()
                     : folderPath(localAppData + u"/VirtualStore"_qs + programFolder.sliced(drive) + u"data files"_qs);
}

/// A link to a folder is none.
static bool isFolder(const fs::path &entry)
{
    std::error_code problem;
    return fs::is_directory(fs::symlink_status(entry, problem));
}

static fs::path withoutSlash(const fs::path &path) { return path.has_filename() ? path : path.parent_path(); }

/// Where a file or folder really stands, with no link above it. It may be a link itself. Empty when its folder is missing.
static fs::path realPlace(const fs::path &path)
{
    std::error_code problem;
    const fs::path entry = withoutSlash(path);
    const fs::path folder = fs::canonical(entry.parent_path(), problem);
    return problem ? fs::path() : folder / entry.filename();
}

static fs::path realPlace(const QString &path) { return realPlace(QFileInfo(path).filesystemFilePath()); }

static Paths entriesOf(const fs::path &folder)
{
    Paths entries;
    std::error_code problem; // an unreadable folder shows nothing, and can't be deleted later
    for (fs::directory_iterator entry(folder, problem), end; entry != end; entry.increment(problem))
        entries.push_back(entry->path());
    std::ranges::sort(entries);
    return entries;
}

static void addWhole(const fs::path &entry, Paths &paths)
{
    if (!isFolder(entry)) {
        paths.push_back(entry);
        return;
    }
    for (const fs::path &inside : entriesOf(entry))
        addWhole(inside, paths);
    paths.push_back(entry / fs::path());
}

Paths wholeFolder(const QString &folder)
{
    Paths paths;
    const fs::path itself = realPlace(folder);
    std::error_code problem;
    if (isFolder(itself) || fs::is_symlink(fs::symlink_status(itself, problem)))
        addWhole(itself, paths);
    return paths;
}

static QString nameOf(const fs::path &path) { return QFileInfo(path).filePath(); }

/// The files directly in a folder.
static void addFiles(const fs::path &folder, const QStringList &patterns, Paths &paths)
{
    std::error_code problem;
    for (const fs::path &entry : entriesOf(fs::canonical(folder, problem))) {
        if (!fs::is_directory(entry, problem) && QDir::match(patterns, nameOf(entry.filename())))
            paths.push_back(entry);
    }
}

Paths applicationData(const Folders &folders)
{
    Paths paths;
    const QString all = u"*"_qs;
    if (const fs::path caches = realPlace(folders.dataSetsSystem()); isFolder(caches))
        addFiles(caches, {all}, paths);
    addFiles(QFileInfo(folders.appData).filesystemFilePath(), {all}, paths);
    std::erase(paths, realPlace(Folders::instanceLock(folders.appData)));
    addFiles(QFileInfo(folders.app).filesystemFilePath(),
             {u"kiv.ini"_qs, u"sheetoptions.ini"_qs, u"*.fst"_qs, u"*.fstcrc"_qs, u"*.fstndx"_qs, u"~*.tmp"_qs}, paths);
    return paths;
}

bool Console::isSilentSwitch(const QStringList &arguments)
{
    const QString all = arguments.join(u' ').toLower();
    return all == u"/s" || all == u"-s";
}

/// A name must not steer the terminal.
static QString shown(const fs::path &path)
{
    QString text = nameOf(path);
    std::ranges::replace_if(text, [](QChar c) { return c.category() == QChar::Other_Control; }, u'?');
    return QDir::toNativeSeparators(text);
}

/// Nothing when nobody can answer.
static std::optional<bool> agrees(const Paths &paths, const Console &console)
{
    if (console.isSilent)
        return true;
    for (const fs::path &path : paths)
        console.out << shown(path) << '\n';
    console.out << "\nDelete all of this? (y/n) " << Qt::flush;
    const QString line = console.in.readLine();
    if (line.isNull())
        return {};
    const QString answer = line.trimmed().toLower();
    return answer == u"y" || answer == u"yes";
}

/// Deletes a file, a link or an empty folder. While the user was asked, a folder above it may have been replaced by a
/// link; then it stays. Returns whether it is gone.
static bool removeEntry(const fs::path &path)
{
    std::error_code problem;
    const fs::path entry = withoutSlash(path);
    if (fs::symlink_status(entry, problem).type() == fs::file_type::not_found)
        return true;
    return realPlace(entry) == entry && fs::remove(entry, problem);
}

int deleteAll(const Paths &paths, const Folders &folders, const Console &console)
{
    QLockFile running(Folders::instanceLock(folders.appData));
    if (!takeInstanceLock(running)) {
        console.errors << "Quarn Chartomy is running. Close it first; nothing was deleted.\n";
        return 1;
    }
    if (paths.empty()) {
        if (!console.isSilent)
            console.out << "There is nothing to delete.\n";
        return 0;
    }
    const std::optional<bool> agreed = agrees(paths, console);
    if (!agreed) {
        console.errors << "\nNothing was deleted, as nobody could answer. Start this program in a terminal, or with /s to "
                          "delete without a question.\n";
        return 1;
    }
    if (!*agreed) {
        console.out << "Nothing was deleted.\n";
        return 0;
    }

    int left = 0;
    for (const fs::path &path : paths) {
        if (removeEntry(path))
            continue;
        console.errors << "Could not be deleted: " << shown(path) << '\n';
        ++left;
    }
    if (!console.isSilent)
        console.out << "Deleted: " << int(paths.size()) - left << '\n';
    return left > 0 ? 1 : 0;
}
