#include "findfiledialog.h"

#include "entrylist.h"
#include "folderbrowser.h"
#include "folders.h"

FindFileDialog::FindFileDialog(const QString &title, const QString &folder, const QString &pattern, QWidget *parent)
    : AnswerDialog(u"frmChangeFolder"_qs, title.isEmpty() ? u"Change Folder"_qs : title, parent),
      m_browser(new FolderBrowser(u"Text1(1)"_qs, u"filFiles"_qs, u"Available Files"_qs,
                                  [pattern](const QString &path) { return GetFileList(path, pattern); }))
{
    setContent(m_browser);
    resize(sizeForText(*this, 90, 18));
    connect(&m_browser->files(), &EntryList::opened, m_okay, &QPushButton::click);
    m_browser->begin(folder);
    m_browser->folders().setFocus();
}

QString FindFileDialog::Folder() const { return m_browser->folder(); }

QString FindFileDialog::FileName() const { return m_browser->file(); }
