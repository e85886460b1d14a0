#include "userfoldersdialog.h"

#include "prompts.h"
#include "quietfields.h"

#include <QDir>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>

static constexpr struct
{
    QStringView caption;
    QString Folders::*folder;
} userFolders[] = {
    {u"KIV User Documents Folder", &Folders::documents}, {u"User-Created Data Files Folder", &Folders::dataFilesUser},
    {u"Data Sets Folder", &Folders::dataSets},           {u"Characters Folder", &Folders::characters},
    {u"Character Sheets Folder", &Folders::sheets},
};

UserFoldersDialog::UserFoldersDialog(const Folders &folders, Prompts &prompts, QWidget *parent)
    : AnswerDialog(u"frmUserFolders"_qs, u"User Folders"_qs, parent), m_folders(folders), m_prompts(prompts)
{
    auto *frame = new QGroupBox;
    auto *grid = new QGridLayout(frame);
    for (size_t i = 0; i < m_boxes.size(); ++i) {
        m_boxes[i] = named(u"txtInput(%1)"_qs.arg(i), new QLineEdit);
        showAsText(*m_boxes[i]);
        auto *caption = named(u"lblCaption(%1)"_qs.arg(i), new QLabel(userFolders[i].caption.toString()));
        caption->setBuddy(m_boxes[i]);
        QPushButton *browseButton = pushButton(u"btnBrowse(%1)"_qs.arg(i), u"Browse..."_qs, this, [this, i] { browse(i); });
        browseButton->setAccessibleName(u"Browse for the %1"_qs.arg(userFolders[i].caption));
        const int row = grid->rowCount();
        grid->addWidget(caption, row, 0, 1, 2);
        grid->addWidget(m_boxes[i], row + 1, 0);
        grid->addWidget(browseButton, row + 1, 1);
        if (i == 0) {
            grid->addWidget(
                plainLabel(u"The folders below should usually all be sub-folders under the KIV User Documents Folder, or be the "
                           "same as the KIV User Documents Folder."_qs),
                row + 2, 0, 1, 2);
        }
    }

    setLayout(inColumn(
        {frame,
         plainLabel(
             u"Choosing another folder leaves your files where they are. Move those that you want to go on using there yourself."_qs),
         spring, buttonRow({pushButton(u"btnReset"_qs, u"Reset to Defaults"_qs, this, &UserFoldersDialog::reset)})}));
    resize(sizeForText(*this, 90, 28));
    showFolders();
    m_okay->setFocus();
}

void UserFoldersDialog::showFolders()
{
    for (size_t i = 0; i < m_boxes.size(); ++i)
        m_boxes[i]->setText(QDir::toNativeSeparators(m_folders.*userFolders[i].folder));
}

void UserFoldersDialog::browse(size_t index)
{
    QString &folder = m_folders.*userFolders[index].folder;
    const QString chosen = m_prompts.pickFile(
        {.title = userFolders[index].caption.toString(), .folder = folder, .isFolder = true});
    if (chosen.isEmpty())
        return;
    const QString former = std::exchange(folder, folderPath(chosen));
    // What lies in the documents folder goes along with it.
    for (size_t i = 1; i < m_boxes.size() && index == 0 && !former.isEmpty(); ++i) {
        if (QString &below = m_folders.*userFolders[i].folder; below.startsWith(former, Qt::CaseInsensitive))
            below = folder + below.sliced(former.size());
    }
    showFolders();
}

void UserFoldersDialog::reset()
{
    const Folders usual = Folders::under(m_folders.app, m_folders.appData);
    for (const auto &each : userFolders)
        m_folders.*each.folder = usual.*each.folder;
    QDir().mkpath(usual.documents);
    showFolders();
}
