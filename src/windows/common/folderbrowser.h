#pragma once

#include <QWidget>

#include <functional>

class EntryList;
class QComboBox;
class QLineEdit;

/// The user goes through folders, with the files of each beside them.
class FolderBrowser : public QWidget
{
public:
    /// \a filesName is that of the list as an object, \a filesTitle the one above it. \a filesIn gives what a folder offers.
    FolderBrowser(const QString &boxName, const QString &filesName, const QString &filesTitle,
                  std::function<QStringList(const QString &)> filesIn);

    /// With its separator.
    const QString &folder() const { return m_folder; }
    /// Or, when it can't be opened, the user's documents.
    void begin(const QString &folder);
    /// Empty while none is selected.
    QString file() const;

    EntryList &folders() const { return *m_folders; }
    EntryList &files() const { return *m_files; }

private:
    void showFolder(const QString &folder);
    void openFolder();

    std::function<QStringList(const QString &)> m_filesIn;
    QString m_folder;
    QLineEdit *m_box;
    QComboBox *m_drives;
    EntryList *m_folders;
    EntryList *m_files;
};
