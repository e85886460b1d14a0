#pragma once

#include "datafilelist.h"
#include "shifting.h"

#include <QWidget>

class EntryList;
class Prompts;
class RichTextView;

/// The user chooses data files and puts them into load order. Whoever shows it takes them back and writes them.
class DataFileLists : public QWidget
{
    Q_OBJECT

public:
    explicit DataFileLists(Prompts &prompts);

    /// No focus proxy, as Tab would pass over the tool above the list.
    void focusAvailable();
    /// Shows the files of a data set, none when there is no such file.
    void showSet(const QString &path);
    /// Shows what another window or program has made of the set, unless the list was changed here.
    void showNewest();
    /// The list was written into its set.
    void setStored() { m_stored = GetIncludedFiles(); }
    QStringList GetIncludedFiles() const { return referencesTo(m_included); }

Q_SIGNALS:
    /// After each file that the user adds or removes, and after moving some.
    void IncludedFilesChanged();

protected:
    bool event(QEvent *event) override;

private:
    void SetIncludedFiles(const QStringList &references);
    void chooseUserFolder();
    void showAvailable();
    void showIncluded();
    void openSelected();
    void addSelected();
    void removeSelected();
    void add(const DataFileEntry &file);
    void shift(Shift direction);
    void describe(const EntryList &list, const QList<DataFileEntry> &entries);

    Prompts &m_prompts;
    QString m_set;
    QStringList m_stored; ///< what the set had last
    AvailableDataFiles m_folders;
    QList<DataFileEntry> m_available;
    QList<DataFileEntry> m_included;
    EntryList *m_availableList;
    EntryList *m_includedList;
    RichTextView *m_description;
};
