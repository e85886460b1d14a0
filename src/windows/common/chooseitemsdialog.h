#pragma once

#include "answerdialog.h"

#include <array>

class ChooseItems;
class QListWidget;
struct PickStatus;

/// The user ticks entries until their number and cost are what the question wants.
class ChooseItemsDialog : public AnswerDialog
{
public:
    ChooseItemsDialog(ChooseItems &question, QWidget *parent);

private:
    using Labels = std::array<QLabel *, 2>; ///< what the user has, and what is wanted
    Labels makeLabels(const QString &name);
    void show(const Labels &labels, const PickStatus &status);
    void showStatus();

    ChooseItems &m_question;
    QListWidget *m_choices;
    Labels m_number;
    Labels m_cost;
};
