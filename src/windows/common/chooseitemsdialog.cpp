#include "chooseitemsdialog.h"

#include "directives/chooseitems.h"

#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

ChooseItemsDialog::ChooseItemsDialog(ChooseItems &question, QWidget *parent)
    : AnswerDialog(u"frmChooseMulti"_qs, question.title, parent), m_question(question), lstChoices(new QListWidget),
      lblNumber(makeLabels(u"lblNumber(%1)"_qs)), lblCost(makeLabels(u"lblCost(%1)"_qs))
{
    lstChoices->setObjectName(u"lstChoices"_qs);
    lstChoices->setAccessibleName(question.text);
    for (const ChooseItems::Row &row : question.rows()) {
        auto *entry = new QListWidgetItem(row.text, lstChoices);
        entry->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable);
        entry->setCheckState(row.isTicked ? Qt::Checked : Qt::Unchecked);
    }
    connect(lstChoices, &QListWidget::itemChanged, this, [this](QListWidgetItem *entry) {
        m_question.setTicked(lstChoices->row(entry), entry->checkState() == Qt::Checked);
        showStatus();
    });

    auto *layout = new QGridLayout(this);
    layout->addWidget(plainLabel(question.text, u"lblText"_qs), 0, 0);
    layout->addWidget(lstChoices, 1, 0);
    layout->addWidget(plainLabel(u"Check the box to select an item."_qs, u"lblChoices"_qs), 2, 0);
    layout->addLayout(buttonColumn({lblNumber[0], lblNumber[1], lblCost[0], lblCost[1]}), 0, 1, 3, 1);
    layout->setRowStretch(1, 1);
    layout->setColumnStretch(0, 1);

    resize(sizeForText(*this, 100, 22));
    showStatus();
    lstChoices->setCurrentRow(0);
    lstChoices->setFocus();
}

ChooseItemsDialog::Labels ChooseItemsDialog::makeLabels(const QString &name)
{
    return {plainLabel({}, name.arg(0)), plainLabel({}, name.arg(1))};
}

void ChooseItemsDialog::show(const Labels &labels, const PickStatus &status)
{
    const QString texts[] = {status.have, status.want};
    for (size_t i = 0; i < labels.size(); ++i) {
        labels[i]->setText(texts[i]);
        showAsWrong(*labels[i], !status.isMet);
        labels[i]->setVisible(status.isShown);
    }
}

void ChooseItemsDialog::showStatus()
{
    show(lblNumber, m_question.numberStatus());
    show(lblCost, m_question.costStatus());
    btnOkay->setEnabled(m_question.canAccept());
}
