#include "inputdialog.h"

#include "quietfields.h"

#include <QLabel>
#include <QLineEdit>

InputDialog::InputDialog(const QString &prompt, const QString &title, const QString &proposed, QWidget *parent)
    : AnswerDialog(u"frmInput"_qs, title.isEmpty() ? u"Input Text"_qs : title, parent), m_input(new QLineEdit(proposed))
{
    const QString shown = prompt.isEmpty() ? u"Please enter the value requested:"_qs : prompt;
    setNames(*m_input, u"txtInput"_qs, shown);
    m_input->setMinimumWidth(sizeForText(*this, 60, 1).width());

    setLayout(inRow({{inColumn({{plainLabel(shown, u"lblCaption"_qs), 1}, m_input}), 1}, buttonColumn()}));
    selectWithFocus(*m_input);
    m_input->setFocus();
    m_input->selectAll();
}

QString InputDialog::text() const { return m_input->text(); }
