#include "datafilelist.h"

#include "datasetloader.h"
#include "folders.h"
#include "kivsystem.h"

#include <QDir>

AvailableDataFiles::AvailableDataFiles() : m_systemFolder(folders().dataFilesSystem()), m_userFolder(folders().dataFilesUser) { }

static void addFolder(const QString &folder, bool isUsers, bool canLeave, QList<DataFileEntry> &entries)
{
    const auto add = [&](const QString &name, bool isFolder) {
        const QString path = folder + name;
        entries.append({name, path, MakeAliasPath(PathKind::DataFiles, path), isFolder, isUsers});
    };
    if (canLeave)
        add(u".."_qs, true);
    for (const QString &name : GetFolderList(folder))
        add(name, true);
    for (const QString &name : GetFileList(folder, u"*.qdf"_qs))
        add(name, false);
}

QList<DataFileEntry> AvailableDataFiles::entries() const
{
    QList<DataFileEntry> entries;
    addFolder(m_systemFolder, false, m_systemFolder != folders().dataFilesSystem(), entries);
    addFolder(m_userFolder, true, !QDir(m_userFolder).isRoot(), entries);
    return entries;
}

void AvailableDataFiles::openFolder(const DataFileEntry &folder)
{
    (folder.isUsers ? m_userFolder : m_systemFolder) = folderPath(folder.path);
}

void AvailableDataFiles::setUserFolder(const QString &folder) { m_userFolder = folderPath(folder); }

QList<DataFileEntry> includedDataFiles(const QStringList &references)
{
    QList<DataFileEntry> files;
    for (const QString &reference : references) {
        const DataFile file = locateDataFile(reference);
        DataFileEntry entry{SplitPath(reference).fileName, file.path(), reference};
        entry.isMissing = !FileExists(entry.path);
        if (!entry.isMissing) {
            entry.name = file.fileName;
            entry.reference = MakeAliasPath(PathKind::DataFiles, entry.path);
        }
        const QString folder = SplitPath(entry.reference).folder; // a missing file without one counts as the program's
        entry.isUsers = !folder.isEmpty() && !folder.contains(u"%sys%", Qt::CaseInsensitive);
        files += entry;
    }
    return files;
}

QStringList referencesTo(const QList<DataFileEntry> &files)
{
    QStringList references;
    for (const DataFileEntry &file : files)
        references += file.reference;
    return references;
}
