#pragma once

#include "datafilelist.h"
#include "shifting.h"

#include <QWidget>

class EntryList;
class Prompts;
class RichTextView;

/// The user chooses data files and puts them into load order. Knows nothing of data sets: whoever shows it hands over
/// the files of a set and takes them back.
class DataFileLists : public QWidget
{
    Q_OBJECT

public:
    explicit DataFileLists(Prompts &prompts);

    /// No focus proxy, as Tab would pass over the tool above the list.
    void focusAvailable();
    void SetIncludedFiles(const QStringList &references);
    QStringList GetIncludedFiles() const { return referencesTo(m_included); }

Q_SIGNALS:
    /// After each file that the user adds or removes, and after moving some.
    void IncludedFilesChanged();

private:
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
    AvailableDataFiles m_folders;
    QList<DataFileEntry> m_available;
    QList<DataFileEntry> m_included;
    EntryList *m_availableList;
    EntryList *m_includedList;
    RichTextView *m_description;
};
