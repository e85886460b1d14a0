#pragma once

#include "answerdialog.h"

class QLineEdit;

/// Asks for one line of text.
class InputDialog : public AnswerDialog
{
public:
    /// Without a title or a prompt the dialog shows its own.
    InputDialog(const QString &prompt, const QString &title, const QString &proposed, QWidget *parent);
    QString text() const;

private:
    QLineEdit *m_input;
};
