#include "selectionblock.h"

#include "answerdialog.h"
#include "entryblock.h"
#include "wholenumberbox.h"

#include <QComboBox>
#include <QFormLayout>
#include <QHBoxLayout>
#include <QLineEdit>

#include <limits>

SelectionBlock::SelectionBlock(const SelectionRecord &selection, QWidget *parent)
    : QGroupBox(parent), m_text(new QLineEdit(selection.Text)),
      m_rows(
          new EntryBlock(u"usrSelectXItem"_qs,
                         {{u"Name: (Include Prefix Tag and any applicable Extension)"_qs, 4}, {u"Upto"_qs, 1}, {u"Downto"_qs, 1}},
                         {u"Here is the list of traits the user will be allowed to select from"_qs,
                          u"Add a new, blank trait line"_qs,
                          u"Drag and drop a trait from the trait list onto this block to add it to this selection list."_qs}))
{
    m_rows->takeDropsOn(*this);
    auto *form = new QFormLayout;
    form->addRow(u"Prompt Text:"_qs, m_text);
    const auto pair = [&](const QString &label, const PickLimit(&limits)[2]) {
        auto *row = new QHBoxLayout;
        for (const PickLimit &limit : limits) {
            m_limits += makeLimit(limit, label);
            row->addWidget(m_limits.last().qualifier);
            row->addWidget(m_limits.last().value);
        }
        row->addStretch();
        form->addRow(label, row);
    };
    pair(u"Points Wanted:"_qs, selection.points);
    pair(u"Items Wanted:"_qs, selection.items);
    QList<QStringList> rows;
    for (const SelectionRecord::Row &row : selection.rows)
        rows.append({row.trait, row.upto, row.downto});
    m_rows->setRows(rows);
    setLayout(inColumn(
        {form,
         m_rows,
         {pushButton(u"DELETE"_qs, u"Delete this selection block"_qs, this, &SelectionBlock::deleteMe), 0, Qt::AlignRight}}));
    connect(m_text, &QLineEdit::textChanged, this, &SelectionBlock::edited);
    connect(m_rows, &EntryBlock::edited, this, &SelectionBlock::edited);
}

SelectionBlock::Limit SelectionBlock::makeLimit(const PickLimit &limit, const QString &name)
{
    const Limit made{new QComboBox, new WholeNumberBox};
    made.qualifier->addItems({QString(), u"at least"_qs, u"exactly"_qs, u"upto"_qs});
    made.qualifier->setCurrentIndex(limit.qualifier);
    made.qualifier->setAccessibleName(name);
    made.value->setRange(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
    made.value->setValue(limit.value);
    made.value->setAccessibleName(name);
    made.value->setMaximumWidth(fontMetrics().averageCharWidth() * 14);
    connect(made.qualifier, &QComboBox::currentIndexChanged, this, &SelectionBlock::edited);
    connect(made.value, &QSpinBox::valueChanged, this, &SelectionBlock::edited);
    return made;
}

SelectionRecord SelectionBlock::record() const
{
    SelectionRecord record;
    record.Text = m_text->text();
    for (int i = 0; i < 2; ++i) {
        record.points[i] = {m_limits[i].qualifier->currentIndex(), m_limits[i].value->value()};
        record.items[i] = {m_limits[i + 2].qualifier->currentIndex(), m_limits[i + 2].value->value()};
    }
    for (const QStringList &row : m_rows->rows())
        record.rows.append({row[0], row[1], row[2]});
    return record;
}
