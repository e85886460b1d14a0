#include "reorderneedsdialog.h"

#include "pictures.h"
#include "selectedrows.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QListWidget>

static QString lineOf(const TraitAndValue &need) { return need.value.isEmpty() ? need.trait : need.trait + u' ' + need.value; }

ReorderNeedsDialog::ReorderNeedsDialog(const QList<TraitAndValue> &needs, QWidget *parent)
    : AnswerDialog(u"frmReorderNeeds"_qs, u"Reorder Prerequisites"_qs, parent), m_needs(needs), m_list(new QListWidget),
      m_text(plainLabel(needsText(needs), u"lblShowText"_qs))
{
    m_list->setObjectName(u"List1"_qs);
    m_list->setAccessibleName(u"Prerequisites"_qs);
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    for (const TraitAndValue &need : needs)
        m_list->addItem(lineOf(need));

    auto *movers = new QVBoxLayout;
    movers->addStretch();
    const auto addMover = [&](const QString &name, const QString &pictureName, const QString &tip, Shift direction) {
        QPushButton *button = pushButton(name, {}, this, [this, direction] { shift(direction); });
        button->setIcon(picture(pictureName));
        button->setToolTip(tip);
        button->setAccessibleName(tip);
        movers->addWidget(button);
    };
    addMover(u"btnShift(0)"_qs, u"up"_qs, u"Move the selected lines up."_qs, Shift::Up);
    addMover(u"btnShift(1)"_qs, u"down"_qs, u"Move the selected lines down."_qs, Shift::Down);
    movers->addStretch();

    auto *left = new QVBoxLayout;
    left->addWidget(plainLabel(
        u"Adjust the order of the listed items by selecting them and using the arrows to move them up or down in the list order."_qs));
    auto *row = new QHBoxLayout;
    row->addWidget(m_list, 1);
    row->addLayout(movers);
    left->addLayout(row, 1);
    left->addWidget(new QLabel(u"Here is the text version of the prerequisites"_qs));
    left->addWidget(m_text);
    auto *layout = new QHBoxLayout(this);
    layout->addLayout(left, 1);
    layout->addLayout(buttonColumn());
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
