#include "reorderneedsdialog.h"

#include "selectedrows.h"
#include "shiftbuttons.h"

#include <QLabel>
#include <QListWidget>

static QString lineOf(const TraitAndValue &need) { return need.value.isEmpty() ? need.trait : need.trait + u' ' + need.value; }

ReorderNeedsDialog::ReorderNeedsDialog(const QList<TraitAndValue> &needs, QWidget *parent)
    : AnswerDialog(u"frmReorderNeeds"_qs, u"Reorder Prerequisites"_qs, parent), m_needs(needs), m_list(new QListWidget),
      m_text(plainLabel(needsText(needs), u"lblShowText"_qs))
{
    setNames(*m_list, u"List1"_qs, u"Prerequisites"_qs);
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    for (const TraitAndValue &need : needs)
        m_list->addItem(lineOf(need));

    auto *row = inRow(
        {{m_list, 1}, shiftButtons(u"Move the selected lines %1."_qs, [this](Shift direction) { shift(direction); })});
    auto *left = inColumn(
        {plainLabel(
             u"Adjust the order of the listed items by selecting them and using the arrows to move them up or down in the list order."_qs),
         {row, 1},
         new QLabel(u"Here is the text version of the prerequisites"_qs),
         m_text});
    setContent(left);
    resize(sizeForText(*this, 80, 24));
}

void ReorderNeedsDialog::shift(Shift direction)
{
    const QList<int> moved = shiftEntries(m_needs, selectedRows(*m_list), direction);
    for (int i = 0; i < m_list->count(); ++i) {
        m_list->item(i)->setText(lineOf(m_needs[i]));
        m_list->item(i)->setSelected(moved.contains(i));
    }
    m_text->setText(needsText(m_needs));
}
