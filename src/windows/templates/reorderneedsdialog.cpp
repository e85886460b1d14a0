#include "reorderneedsdialog.h"

#include "pictures.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

ReorderNeedsDialog::ReorderNeedsDialog(const QList<TraitAndValue> &needs, QWidget *parent)
    : AnswerDialog(u"frmReorderNeeds"_qs, tr("Reorder Prerequisites"), parent)
    , m_needs(needs)
    , m_list(new QListWidget)
    , m_text(plainLabel(needsText(needs), u"lblShowText"_qs))
{
    m_list->setObjectName(u"List1"_qs);
    m_list->setAccessibleName(tr("Prerequisites"));
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    for (const TraitAndValue &need : needs)
        m_list->addItem(need.value.isEmpty() ? need.trait : need.trait + u' ' + need.value);

    auto *movers = new QVBoxLayout;
    movers->addStretch();
    const auto addMover = [&](const QString &name, const QString &pictureName, const QString &tip, int by) {
        auto *button = new QPushButton(picture(pictureName), {});
        button->setObjectName(name);
        button->setToolTip(tip);
        button->setAccessibleName(tip);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [this, by] { shift(by); });
        movers->addWidget(button);
    };
    addMover(u"btnShift(0)"_qs, u"up"_qs, tr("Move the selected lines up."), -1);
    addMover(u"btnShift(1)"_qs, u"down"_qs, tr("Move the selected lines down."), +1);
    movers->addStretch();

    auto *left = new QVBoxLayout;
    left->addWidget(
        plainLabel(tr("Adjust the order of the listed items by selecting them and using the arrows to move them up or down in the list order.")));
    auto *row = new QHBoxLayout;
    row->addWidget(m_list, 1);
    row->addLayout(movers);
    left->addLayout(row, 1);
    left->addWidget(new QLabel(tr("Here is the text version of the prerequisites")));
    left->addWidget(m_text);
    auto *layout = new QHBoxLayout(this);
    layout->addLayout(left, 1);
    layout->addLayout(buttonColumn());
    resize(sizeForText(*this, 80, 24));
}

/// A run of selected lines moves as one, and stays where it is at the end of the list.
void ReorderNeedsDialog::shift(int by)
{
    const int count = m_list->count();
    for (int i = 0; i < count; ++i) {
        const int row = by < 0 ? i : count - 1 - i;
        const int target = row + by;
        if (target < 0 || target >= count || !m_list->item(row)->isSelected() || m_list->item(target)->isSelected())
            continue;
        QListWidgetItem *moved = m_list->takeItem(row);
        m_list->insertItem(target, moved);
        moved->setSelected(true);
        m_needs.swapItemsAt(row, target);
    }
    m_text->setText(needsText(m_needs));
}
