#include "folderbrowser.h"

#include "answerdialog.h"
#include "entrylist.h"
#include "folders.h"
#include "log.h"
#include "pictures.h"
#include "quietfields.h"

#include <QComboBox>
#include <QDir>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>

FolderBrowser::FolderBrowser(const QString &boxName, const QString &filesName, const QString &filesTitle,
                             std::function<QStringList(const QString &)> filesIn)
    : m_filesIn(std::move(filesIn)), m_box(new QLineEdit), m_drives(new QComboBox),
      m_folders(new EntryList(u"dirFolders"_qs, u"Folders"_qs)), m_files(new EntryList(filesName, filesTitle))
{
    m_box->setObjectName(boxName);
    showAsText(*m_box);
    setNames(*m_drives, u"drvDrives"_qs, u"Drives"_qs);
    for (const QFileInfo &drive : QDir::drives())
        m_drives->addItem(QDir::toNativeSeparators(drive.filePath()), drive.filePath());
    m_folders->setSelectionMode(QAbstractItemView::SingleSelection);
    m_files->setSelectionMode(QAbstractItemView::SingleSelection);

    auto *grid = marginless<QGridLayout>(this);
    grid->addWidget(labelFor(m_box, u"Current Folder"_qs), 0, 0);
    grid->addWidget(m_box, 0, 1);
    grid->addWidget(m_drives, 1, 0);
    grid->addWidget(new QLabel(filesTitle), 1, 1);
    grid->addWidget(m_folders, 2, 0);
    grid->addWidget(m_files, 2, 1);
    grid->setColumnStretch(0, 2);
    grid->setColumnStretch(1, 3);
    m_drives->setVisible(m_drives->count() > 1); // one root leads everywhere

    connect(m_drives, &QComboBox::activated, this, [this](int drive) { showFolder(m_drives->itemData(drive).toString()); });
    connect(m_folders, &EntryList::opened, this, &FolderBrowser::openFolder);
}

void FolderBrowser::begin(const QString &folder)
{
    for (const QString &each : {folder, ::folders().documents, QDir::homePath(), QDir::rootPath()}) {
        if (m_folder.isEmpty())
            showFolder(each);
    }
}

QString FolderBrowser::file() const
{
    const QList<int> selected = m_files->selectedPositions();
    return selected.isEmpty() ? QString() : m_files->item(selected.first())->text();
}

void FolderBrowser::showFolder(const QString &folder)
{
    const QString path = folderPath(folder);
    if (!QFileInfo(path).isReadable() || !QFileInfo(path).isDir()) {
        LogWrite(u"The folder '%1' can't be opened."_qs.arg(folder));
    } else {
        m_folder = path;
        m_box->setText(QDir::toNativeSeparators(path));
        m_folders->clear();
        if (!QDir(path).isRoot())
            new QListWidgetItem(picture(u"folder"_qs), u".."_qs, m_folders);
        for (const QString &name : GetFolderList(path))
            new QListWidgetItem(picture(u"folder"_qs), name, m_folders);
        m_folders->setCurrentRow(0);
        m_files->clear();
        for (const QString &name : m_filesIn(path))
            new QListWidgetItem(picture(u"datafile"_qs), name, m_files);
    }
    for (int i = 0; i < m_drives->count(); ++i) { // also back after a drive that isn't ready
        if (m_folder.startsWith(m_drives->itemData(i).toString(), Qt::CaseInsensitive))
            m_drives->setCurrentIndex(i);
    }
}

void FolderBrowser::openFolder()
{
    if (const QListWidgetItem *row = m_folders->currentItem())
        showFolder(m_folder + row->text());
}
