#pragma once

#include "answerdialog.h"
#include "prompts.h"

class QListWidget;

/// The user picks one entry of a list, or several where the question allows it.
class ChooseDialog : public AnswerDialog
{
public:
    ChooseDialog(const Prompts::ChoiceList &question, QWidget *parent);
    /// Positions from 0, in the order of the list.
    QList<int> chosen() const;

private:
    QListWidget *m_choices;
};
