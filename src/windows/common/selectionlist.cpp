#include "selectionlist.h"

#include "checklist.h"

#include <QLabel>

SelectionList::SelectionList(const Prompts::ChoiceList &question, QWidget *parent)
    : AnswerDialog(u"frmSelectionList"_qs, question.title.isEmpty() ? u"Selection List"_qs : question.title, parent),
      m_list(new CheckList), m_isOneOnly(question.least == 1 && question.most == 1)
{
    const QString text = question.text.isEmpty() ? u"Select the item desired from the list below."_qs : question.text;
    setNames(*m_list, u"usrCheckList"_qs, text);
    m_list->setOneOnly(m_isOneOnly);
    m_list->setColumns(u"48|90%"_qs);
    QList<CheckRow> rows;
    for (const QString &entry : question.entries)
        rows += CheckRow{entry.split(u'\t'), question.chosen.contains(rows.size())};
    m_list->setRows(rows);
    if (m_isOneOnly && rows.size() == 1)
        m_list->setCurrentIndex(m_list->model()->index(0, 1)); // OK alone means it

    setContent(inColumn({plainLabel(text, u"Label1"_qs), {m_list, 1}}));
    resize(sizeForText(*this, 80, 18));
    m_list->setFocus();
}

QList<int> SelectionList::chosen() const
{
    const QList<int> highlighted = m_list->highlightedRows();
    const bool isMeant = m_list->checkedRows().isEmpty() && m_isOneOnly && highlighted.size() == 1;
    return isMeant ? highlighted : m_list->checkedRows();
}
