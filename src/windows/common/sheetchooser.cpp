#include "sheetchooser.h"

#include "entrylist.h"
#include "folderbrowser.h"
#include "sheetprofiles.h"

QStringList sheetsIn(const QString &folder)
{
    return sheetsAndProfiles(folder, u"*.qcs"_qs) + sheetsAndProfiles(folder, u"*.qce"_qs);
}

SheetChooser::SheetChooser(const QString &folder, bool selectionRequired, QWidget *parent)
    : AnswerDialog(u"frmChangeProfile"_qs, u"Change Profile"_qs, parent),
      m_browser(new FolderBrowser(u"Text1"_qs, u"List1"_qs, u"Available Profiles"_qs, sheetsIn))
{
    setContent(m_browser);
    resize(sizeForText(*this, 100, 22));
    m_okay->setEnabled(!selectionRequired);
    connect(&m_browser->files(), &EntryList::opened, m_okay, &QPushButton::click);
    connect(&m_browser->files(), &QListWidget::itemSelectionChanged, this, [this] {
        if (const QString file = m_browser->file(); !file.isEmpty()) { // what was chosen stays in other folders
            m_fileName = file;
            m_okay->setEnabled(true);
        }
    });
    m_browser->begin(folder);
    m_browser->files().setFocus();
}

QString SheetChooser::folder() const { return m_browser->folder(); }

bool ChooseFolderFile(QWidget *parent, QString &folder, QString &file, bool selectionRequired)
{
    SheetChooser chooser(folder, selectionRequired, parent);
    if (!chooser.isAccepted())
        return false;
    folder = chooser.folder();
    file = chooser.fileName();
    return true;
}
