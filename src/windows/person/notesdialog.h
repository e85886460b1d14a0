#pragma once

#include "answerdialog.h"

class QTabWidget;
class RichTextEditor;

/// The description and the notes of a character, a tab for each.
class NotesDialog : public AnswerDialog
{
public:
    enum Tab { Description, Notes };

    NotesDialog(const QString &description, const QString &notes, Tab first, QWidget *parent);

    QString description() const;
    QString notes() const;

private:
    QTabWidget *m_tabs;
    RichTextEditor *m_description;
    RichTextEditor *m_notes;
};
