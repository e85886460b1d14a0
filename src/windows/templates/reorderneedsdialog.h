#pragma once

#include "answerdialog.h"
#include "shifting.h"
#include "templaterecord.h"

class QListWidget;

/// Moves prerequisites, and the separators between them, up and down.
class ReorderNeedsDialog : public AnswerDialog
{
public:
    ReorderNeedsDialog(const QList<TraitAndValue> &needs, QWidget *parent);

    const QList<TraitAndValue> &needs() const { return m_needs; }

private:
    void shift(Shift direction);

    QList<TraitAndValue> m_needs;
    QListWidget *m_list;
    QLabel *m_text;
};
