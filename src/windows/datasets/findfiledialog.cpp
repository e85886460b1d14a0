#include "findfiledialog.h"

#include "entrylist.h"
#include "folders.h"
#include "log.h"
#include "pictures.h"

#include <QComboBox>
#include <QDir>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>

FindFileDialog::FindFileDialog(const QString &title, const QString &folder, const QString &pattern, QWidget *parent)
    : AnswerDialog(u"frmChangeFolder"_qs, title.isEmpty() ? u"Change Folder"_qs : title, parent), m_pattern(pattern),
      m_box(new QLineEdit), m_drives(new QComboBox), m_folders(new EntryList(u"dirFolders"_qs, u"Folders"_qs)),
      m_files(new EntryList(u"filFiles"_qs, u"Available Files"_qs))
{
    m_box->setObjectName(u"Text1(1)"_qs);
    m_box->setReadOnly(true);
    auto *current = new QLabel(u"Current Folder"_qs);
    current->setObjectName(u"Label2(1)"_qs);
    current->setBuddy(m_box);
    auto *available = new QLabel(u"Available Files"_qs);
    available->setObjectName(u"Label2(0)"_qs);

    m_drives->setObjectName(u"drvDrives"_qs);
    m_drives->setAccessibleName(u"Drives"_qs);
    for (const QFileInfo &drive : QDir::drives())
        m_drives->addItem(QDir::toNativeSeparators(drive.filePath()), drive.filePath());
    m_drives->setVisible(m_drives->count() > 1);
    m_folders->setSelectionMode(QAbstractItemView::SingleSelection);
    m_files->setSelectionMode(QAbstractItemView::SingleSelection);

    auto *grid = new QGridLayout(this);
    grid->addWidget(current, 0, 0);
    grid->addWidget(m_box, 0, 1);
    auto *left = new QVBoxLayout;
    left->addWidget(m_drives);
    left->addWidget(m_folders);
    auto *right = new QVBoxLayout;
    right->addWidget(available);
    right->addWidget(m_files);
    auto *lists = new QHBoxLayout;
    lists->addLayout(left, 2);
    lists->addLayout(right, 3);
    grid->addLayout(lists, 1, 0, 1, 2);
    grid->addLayout(buttonColumn(), 0, 2, 2, 1);
    grid->setRowStretch(1, 1);
    resize(sizeForText(*this, 90, 18));

    connect(m_drives, &QComboBox::activated, this, [this](int drive) { showFolder(m_drives->itemData(drive).toString()); });
    connect(m_folders, &EntryList::opened, this, &FindFileDialog::openFolder);
    connect(m_files, &EntryList::opened, this, &QDialog::accept);
    showFolder(folder);
    for (const QString &other : {folders().documents, QDir::homePath(), QDir::rootPath()}) {
        if (m_folder.isEmpty())
            showFolder(other);
    }
    m_folders->setFocus();
}

QString FindFileDialog::FileName() const
{
    const QList<int> selected = m_files->selectedPositions();
    return selected.isEmpty() ? QString() : m_files->item(selected.first())->text();
}

void FindFileDialog::showFolder(const QString &folder)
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
        for (const QString &name : GetFileList(path, m_pattern))
            new QListWidgetItem(picture(u"datafile"_qs), name, m_files);
    }
    for (int i = 0; i < m_drives->count(); ++i) { // also back after a drive that isn't ready
        if (m_folder.startsWith(m_drives->itemData(i).toString(), Qt::CaseInsensitive))
            m_drives->setCurrentIndex(i);
    }
}

void FindFileDialog::openFolder()
{
    if (const QListWidgetItem *row = m_folders->currentItem())
        showFolder(m_folder + row->text());
}
