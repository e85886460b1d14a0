#pragma once

#include "answerdialog.h"

class DataFileLists;
class Program;
class QLabel;

/// The user changes the files of a data set, which is then written and loaded.
class ChangeDataFilesDialog : public AnswerDialog
{
public:
    /// \a dataSet is a stored path.
    ChangeDataFilesDialog(Program &program, const QString &dataSet, QWidget *parent);

    /// Whether the set was changed, and loaded for that.
    bool FilesChanged() const { return m_isChanged; }

private:
    bool takeOver() override;

    Program &m_program;
    QString m_path;
    QStringList m_before;
    bool m_isChanged = false;
    DataFileLists *m_files;
    QLabel *m_warning;
};
