#pragma once

#include "answerdialog.h"

class FolderBrowser;

/// The user looks for a file that isn't where it should be: the folder that holds it is enough, unless the file has
/// another name now.
class FindFileDialog : public AnswerDialog
{
public:
    /// \a pattern: "*.qdf"
    FindFileDialog(const QString &title, const QString &folder, const QString &pattern, QWidget *parent);

    QString Folder() const;
    /// Empty when the user chose none.
    QString FileName() const;

private:
    FolderBrowser *m_browser;
};
