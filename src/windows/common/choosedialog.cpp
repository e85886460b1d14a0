#include "choosedialog.h"

#include "selectedrows.h"

#include <QLabel>
#include <QListWidget>
#include <QPushButton>

ChooseDialog::ChooseDialog(const Prompts::ChoiceList &question, QWidget *parent)
    : AnswerDialog(u"frmChoose"_qs, question.title.isEmpty() ? u"Choose An Item"_qs : question.title, parent),
      m_choices(new QListWidget)
{
    const QString text = question.text.isEmpty() ? u"Please select one of the above choices for use in your newly added item."_qs
                                                 : question.text;
    setNames(*m_choices, u"lstChoices"_qs, text);
    m_choices->setUniformItemSizes(true);
    if (question.most > 1)
        m_choices->setSelectionMode(QAbstractItemView::ExtendedSelection);
    m_choices->addItems(question.entries);

    setContent(inColumn({{m_choices, 1}, plainLabel(text, u"lblText"_qs)}));

    const auto showWhetherAcceptable = [this, least = qMax(question.least, 1), most = question.most] {
        const auto count = m_choices->selectedItems().size();
        m_okay->setEnabled(least <= count && count <= most);
    };
    connect(m_choices, &QListWidget::itemSelectionChanged, this, showWhetherAcceptable);
    connect(m_choices, &QListWidget::itemDoubleClicked, m_okay, &QPushButton::click);
    for (const int position : question.chosen) {
        if (QListWidgetItem *entry = m_choices->item(position)) {
            m_choices->setCurrentItem(entry, QItemSelectionModel::Select);
            entry->setSelected(true);
        }
    }
    showWhetherAcceptable();
    resize(sizeForText(*this, 80, 14));
    m_choices->setFocus();
}

QList<int> ChooseDialog::chosen() const { return selectedRows(*m_choices); }
