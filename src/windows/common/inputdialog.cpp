#include "inputdialog.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>

InputDialog::InputDialog(const QString &prompt, const QString &title, const QString &proposed, QWidget *parent)
    : AnswerDialog(u"frmInput"_qs, title.isEmpty() ? u"Input Text"_qs : title, parent), m_input(new QLineEdit(proposed))
{
    const QString shown = prompt.isEmpty() ? u"Please enter the value requested:"_qs : prompt;
    m_input->setObjectName(u"txtInput"_qs);
    m_input->setAccessibleName(shown);
    m_input->setMinimumWidth(sizeForText(*this, 60, 1).width());

    auto *layout = new QHBoxLayout(this);
    auto *question = new QVBoxLayout;
    question->addWidget(plainLabel(shown, u"lblCaption"_qs), 1);
    question->addWidget(m_input);
    layout->addLayout(question, 1);
    layout->addLayout(buttonColumn());
    m_input->setFocus();
    m_input->selectAll();
}

QString InputDialog::text() const { return m_input->text(); }
