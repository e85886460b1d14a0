#pragma once

#include "answerdialog.h"
#include "prompts.h"

class CheckList;

/// The user ticks entries of a list that may have several columns.
class SelectionList : public AnswerDialog
{
public:
    SelectionList(const Prompts::ChoiceList &question, QWidget *parent);
    /// Positions from 0, in the order in which they were ticked. Where one is wanted, the highlighted entry will do.
    QList<int> chosen() const;

private:
    CheckList *m_list;
    bool m_isOneOnly;
};
