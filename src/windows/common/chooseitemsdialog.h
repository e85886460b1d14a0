#pragma once

#include "answerdialog.h"

class ChooseItems;
class PickLabels;
class QListWidget;
class QListWidgetItem;

/// The user ticks entries until their number and cost are what the question wants.
class ChooseItemsDialog : public AnswerDialog
{
public:
    ChooseItemsDialog(ChooseItems &question, QWidget *parent);

private:
    void showStatus();

    ChooseItems &m_question;
    QListWidget *m_choices;
    const QListWidgetItem *m_pressed = nullptr; ///< until it is ticked or unticked
    PickLabels *m_number;
    PickLabels *m_cost;
};
