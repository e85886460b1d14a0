#include "reminderdialog.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QPlainTextEdit>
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
    const QSize most = sizeForText(*this, 60, 18);
    text->setFixedWidth(most.width());
    if (text->heightForWidth(most.width()) <= most.height()) {
        layout->addWidget(text);
    } else { // scrolls, or the buttons would end up below the screen
        delete text;
        QPlainTextEdit *box = scrollingText(reminder.text, u"Label1"_qs);
        box->setAccessibleName(windowTitle());
        box->setFixedSize(most);
        layout->addWidget(box);
    }
    layout->addLayout(buttonRow());
    layout->addWidget(Check1);
    btnOkay->setFocus();
}

bool ReminderDialog::isTicked() const
{
    return Check1->isChecked();
}
