#pragma once

#include "answerdialog.h"

class EntryList;
class QComboBox;
class QLineEdit;

/// The user looks for a file that isn't where it should be: the folder that holds it is enough, unless the file has
/// another name now.
class FindFileDialog : public AnswerDialog
{
public:
    /// \a pattern: "*.qdf"
    FindFileDialog(const QString &title, const QString &folder, const QString &pattern, QWidget *parent);

    const QString &Folder() const { return m_folder; }
    /// Empty when the user chose none.
    QString FileName() const;

private:
    void showFolder(const QString &folder);
    void openFolder();

    QString m_folder;
    QString m_pattern;
    QLineEdit *m_box;
    QComboBox *m_drives;
    EntryList *m_folders;
    EntryList *m_files;
};
