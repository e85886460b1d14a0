#pragma once

#include "answerdialog.h"
#include "exporting.h"

class QCheckBox;
class QComboBox;
class QLineEdit;

/// The user chooses a filter and the formats in which the character is written.
class ExportDialog : public AnswerDialog
{
public:
    /// \a lastFilter is a whole path, or empty.
    ExportDialog(const QString &lastFilter, const QString &sheetFolder, Prompts &prompts, QWidget *parent);

    ExportOrder order() const;

private:
    bool takeOver() override;
    void showFilters();
    void selectFilter(const QString &file);
    void browse();

    Prompts &m_prompts;
    QString m_sheetFolder; ///< where browsing begins
    QString m_folder;
    QString m_file;
    QComboBox *m_filters;
    QList<QCheckBox *> m_formats;
    QCheckBox *m_isCustom;
    QLineEdit *m_extension;
    QCheckBox *m_hasXml;
};
