#pragma once

#include "answerdialog.h"

class DataFileLists;
class EntryList;
class QLineEdit;
class Program;

/// The user picks the data set to load, and makes, renames, deletes and changes data sets. Each change is kept at once,
/// and stays after a cancel.
class DataSetsDialog : public AnswerDialog
{
public:
    /// \a dataSet, a stored path, is shown first.
    DataSetsDialog(Program &program, const QString &dataSet, QWidget *parent,
                   const QString &cancelHint = u"Cancel doesn't take them back."_qs);

    /// The whole path of the chosen set.
    const QString &DataSet() const { return m_current; }

private:
    bool takeOver() override;
    QWidget *toolBar();
    void showDataSets();
    int positionOf(const QString &path) const;
    void selectDataSet(int position);
    void setCurrent(const QString &path);
    bool save();
    bool isFlagged();
    void saveAndCheck();
    void browse();
    void showElsewhere(const QString &path);
    void create();
    void editName();
    void showRenamed();
    void rename(int position);
    void remove();

    Program &m_program;
    QString m_current; ///< empty for none
    QStringList m_paths; ///< of the rows
    bool m_isRenamed = false; ///< one of them, which isn't in its place yet
    EntryList *m_dataSets;
    QLineEdit *m_box;
    DataFileLists *m_files;
};
