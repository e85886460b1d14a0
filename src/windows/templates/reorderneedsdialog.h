#pragma once

#include "answerdialog.h"
#include "templaterecord.h"

class QListWidget;

/// Moves prerequisites, and the separators between them, up and down.
class ReorderNeedsDialog : public AnswerDialog
{
    Q_OBJECT

public:
    ReorderNeedsDialog(const QList<TraitAndValue> &needs, QWidget *parent);

    const QList<TraitAndValue> &needs() const { return m_needs; }

private:
    void shift(int by);

    QList<TraitAndValue> m_needs;
    QListWidget *m_list;
    QLabel *m_text;
};
