#include "sheetchooser.h"

#include "folders.h"
#include "sheetprofiles.h"

#include <QComboBox>
#include <QDir>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QSignalBlocker>

namespace {

/// Enter opens the folder and doesn't press OK.
class FolderList : public QListWidget
{
protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        QListWidget::keyPressEvent(event);
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
            event->accept();
    }
};

QLabel *labelFor(QWidget *field, const QString &text)
{
    auto *label = new QLabel(text);
    label->setBuddy(field);
    field->setAccessibleName(text);
    return label;
}

} // namespace

SheetChooser::SheetChooser(const QString &folder, bool selectionRequired, QWidget *parent)
    : AnswerDialog(u"frmChangeProfile"_qs, u"Change Profile"_qs, parent), Text1(new QLineEdit), drvDrives(new QComboBox),
      dirFolders(new FolderList), List1(new QListWidget)
{
    Text1->setObjectName(u"Text1"_qs);
    Text1->setReadOnly(true);
    drvDrives->setObjectName(u"drvDrives"_qs);
    drvDrives->setAccessibleName(u"Drive"_qs);
    dirFolders->setObjectName(u"dirFolders"_qs);
    dirFolders->setAccessibleName(u"Folders"_qs);
    List1->setObjectName(u"List1"_qs);
    btnOkay->setEnabled(!selectionRequired);

    for (const QFileInfo &drive : QDir::drives())
        drvDrives->addItem(drive.absoluteFilePath());
    drvDrives->setHidden(drvDrives->count() < 2); // one root leads everywhere

    auto *grid = new QGridLayout(this);
    grid->addWidget(labelFor(Text1, u"Current Folder"_qs), 0, 0);
    grid->addWidget(Text1, 0, 1);
    grid->addWidget(drvDrives, 1, 0);
    grid->addWidget(labelFor(List1, u"Available Profiles"_qs), 1, 1);
    grid->addWidget(dirFolders, 2, 0);
    grid->addWidget(List1, 2, 1);
    grid->addLayout(buttonColumn(), 0, 2, 3, 1);
    grid->setColumnStretch(0, 1);
    grid->setColumnStretch(1, 2);
    resize(sizeForText(*this, 100, 22));

    connect(drvDrives, &QComboBox::textActivated, this, &SheetChooser::setFolder);
    connect(dirFolders, &QListWidget::itemActivated, this, [this](QListWidgetItem *item) { openFolder(item->text()); });
    connect(List1, &QListWidget::itemSelectionChanged, this, &SheetChooser::selectFile);
    connect(List1, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
    setFolder(QFileInfo(folder).isDir() && QFileInfo(folder).isReadable() ? folder : folders().documents);
    List1->setFocus();
}

void SheetChooser::setFolder(const QString &folder)
{
    if (!QFileInfo(folder).isReadable())
        return; // an empty drive, or a folder of someone else's
    m_folder = folderPath(QDir(folder).absolutePath());
    Text1->setText(QDir::toNativeSeparators(m_folder));
    for (int i = 0; i < drvDrives->count(); ++i) {
        if (m_folder.startsWith(drvDrives->itemText(i), Qt::CaseInsensitive))
            drvDrives->setCurrentIndex(i);
    }

    dirFolders->clear();
    if (!QDir(m_folder).isRoot())
        dirFolders->addItem(u".."_qs);
    dirFolders->addItems(GetFolderList(m_folder));

    const QSignalBlocker silence(List1); // what was chosen stays
    List1->clear();
    List1->addItems(sheetsAndProfiles(m_folder, u"*.qcs"_qs));
    List1->addItems(sheetsAndProfiles(m_folder, u"*.qce"_qs));
}

void SheetChooser::openFolder(const QString &name)
{
    setFolder(QDir::cleanPath(m_folder + name));
}

void SheetChooser::selectFile()
{
    if (const QList<QListWidgetItem *> selected = List1->selectedItems(); !selected.isEmpty()) {
        m_fileName = selected.first()->text();
        btnOkay->setEnabled(true);
    }
}

bool ChooseFolderFile(QWidget *parent, QString &folder, QString &file, bool selectionRequired)
{
    SheetChooser chooser(folder, selectionRequired, parent);
    if (!chooser.isAccepted())
        return false;
    folder = chooser.folder();
    file = chooser.fileName();
    return true;
}
