#pragma once

#include "answerdialog.h"
#include "prompts.h"

class QCheckBox;

/// A question, or a message, that the user can switch off for the future.
class ReminderDialog : public AnswerDialog
{
public:
    ReminderDialog(const Prompts::Reminder &reminder, QWidget *parent);
    bool isTicked() const;

private:
    QCheckBox *m_option;
};
