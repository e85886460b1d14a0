#include "choosedialog.h"

#include "selectedrows.h"

#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

ChooseDialog::ChooseDialog(const Prompts::ChoiceList &question, QWidget *parent)
    : AnswerDialog(u"frmChoose"_qs, question.title.isEmpty() ? u"Choose An Item"_qs : question.title, parent),
      lstChoices(new QListWidget)
{
    const QString text = question.text.isEmpty()
        ? u"Please select one of the above choices for use in your newly added item."_qs : question.text;
    lstChoices->setObjectName(u"lstChoices"_qs);
    lstChoices->setAccessibleName(text);
    lstChoices->setUniformItemSizes(true);
    if (question.most > 1)
        lstChoices->setSelectionMode(QAbstractItemView::ExtendedSelection);
    lstChoices->addItems(question.entries);

    auto *layout = new QGridLayout(this);
    layout->addWidget(lstChoices, 0, 0);
    layout->addLayout(buttonColumn(), 0, 1);
    layout->addWidget(plainLabel(text, u"lblText"_qs), 1, 0);
    layout->setRowStretch(0, 1);
    layout->setColumnStretch(0, 1);

    const auto showWhetherAcceptable = [this, least = qMax(question.least, 1), most = question.most] {
        const auto count = lstChoices->selectedItems().size();
        btnOkay->setEnabled(least <= count && count <= most);
    };
    connect(lstChoices, &QListWidget::itemSelectionChanged, this, showWhetherAcceptable);
    connect(lstChoices, &QListWidget::itemDoubleClicked, btnOkay, &QPushButton::click);
    for (const int position : question.chosen) {
        if (QListWidgetItem *entry = lstChoices->item(position)) {
            lstChoices->setCurrentItem(entry, QItemSelectionModel::Select);
            entry->setSelected(true);
        }
    }
    showWhetherAcceptable();
    resize(sizeForText(*this, 80, 14));
    lstChoices->setFocus();
}

QList<int> ChooseDialog::chosen() const
{
    return selectedRows(*lstChoices);
}
