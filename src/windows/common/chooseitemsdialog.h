#pragma once

#include "answerdialog.h"

class ChooseItems;
class PickLabels;
class QListWidget;

/// The user ticks entries until their number and cost are what the question wants.
class ChooseItemsDialog : public AnswerDialog
{
public:
    ChooseItemsDialog(ChooseItems &question, QWidget *parent);

private:
    void showStatus();

    ChooseItems &m_question;
    QListWidget *m_choices;
    PickLabels *m_number;
    PickLabels *m_cost;
};
