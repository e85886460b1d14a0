#include "inputdialog.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>

InputDialog::InputDialog(const QString &prompt, const QString &title, const QString &proposed, QWidget *parent)
    : AnswerDialog(u"frmInput"_qs, title.isEmpty() ? u"Input Text"_qs : title, parent), txtInput(new QLineEdit(proposed))
{
    const QString shown = prompt.isEmpty() ? u"Please enter the value requested:"_qs : prompt;
    txtInput->setObjectName(u"txtInput"_qs);
    txtInput->setAccessibleName(shown);
    txtInput->setMinimumWidth(sizeForText(*this, 60, 1).width());

    auto *layout = new QHBoxLayout(this);
    auto *question = new QVBoxLayout;
    question->addWidget(plainLabel(shown, u"lblCaption"_qs), 1);
    question->addWidget(txtInput);
    layout->addLayout(question, 1);
    layout->addLayout(buttonColumn());
    txtInput->setFocus();
    txtInput->selectAll();
}

QString InputDialog::text() const
{
    return txtInput->text();
}
