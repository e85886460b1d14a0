#include "reminderdialog.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

ReminderDialog::ReminderDialog(const Prompts::Reminder &reminder, QWidget *parent)
    : AnswerDialog(u"frmConfirmation"_qs, reminder.title.isEmpty() ? u"Are You Sure?"_qs : reminder.title, parent),
      Check1(new QCheckBox(reminder.option.isEmpty() ? u"&Don't show me this dialog anymore"_qs : reminder.option))
{
    Check1->setObjectName(u"Check1"_qs);
    Check1->setChecked(reminder.isTicked);
    if (reminder.canCancel) {
        btnOkay->setText(u"&Yes"_qs);
        btnCancel->setText(u"&No"_qs);
    }
    btnCancel->setVisible(reminder.canCancel);

    auto *layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    QLabel *text = plainLabel(reminder.text, u"Label1"_qs);
    text->setFixedWidth(sizeForText(*this, 60, 1).width());
    layout->addWidget(text);
    auto *row = new QHBoxLayout;
    row->addStretch();
    row->addWidget(btnOkay);
    row->addWidget(btnCancel);
    layout->addLayout(row);
    layout->addWidget(Check1);
    btnOkay->setFocus();
}

bool ReminderDialog::isTicked() const
{
    return Check1->isChecked();
}
