#include "chooseitemsdialog.h"

#include "directives/chooseitems.h"
#include "picklabels.h"

#include <QLabel>
#include <QListWidget>

ChooseItemsDialog::ChooseItemsDialog(ChooseItems &question, QWidget *parent)
    : AnswerDialog(u"frmChooseMulti"_qs, question.title, parent), m_question(question), m_choices(new QListWidget),
      m_number(new PickLabels(u"lblNumber(%1)"_qs)), m_cost(new PickLabels(u"lblCost(%1)"_qs))
{
    setNames(*m_choices, u"lstChoices"_qs, question.text);
    for (const ChooseItems::Row &row : question.rows()) {
        auto *entry = new QListWidgetItem(row.text, m_choices);
        entry->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable);
        entry->setCheckState(row.isTicked ? Qt::Checked : Qt::Unchecked);
    }
    connect(m_choices, &QListWidget::itemChanged, this, [this](QListWidgetItem *entry) {
        m_pressed = nullptr;
        m_question.setTicked(m_choices->row(entry), entry->checkState() == Qt::Checked);
        showStatus();
    });
    connect(m_choices, &QListWidget::itemPressed, this, [this](const QListWidgetItem *entry) { m_pressed = entry; });
    connect(m_choices, &QListWidget::itemDoubleClicked, this, [this](QListWidgetItem *entry) {
        if (entry == m_pressed) // on its box, the first click has turned it
            entry->setCheckState(entry->checkState() == Qt::Checked ? Qt::Unchecked : Qt::Checked);
    });

    setContent(inColumn({plainLabel(question.text, u"lblText"_qs),
                         {m_choices, 1},
                         plainLabel(u"Check the box to select an item."_qs, u"lblChoices"_qs)}),
               {m_number, m_cost});

    resize(sizeForText(*this, 100, 22));
    showStatus();
    m_choices->setCurrentRow(0);
    m_choices->setFocus();
}

void ChooseItemsDialog::showStatus()
{
    m_number->showStatus(m_question.numberStatus());
    m_cost->showStatus(m_question.costStatus());
    m_okay->setEnabled(m_question.canAccept());
}
