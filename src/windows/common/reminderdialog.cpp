#include "reminderdialog.h"

#include <QCheckBox>
#include <QLabel>
#include <QPlainTextEdit>

ReminderDialog::ReminderDialog(const Prompts::Reminder &reminder, QWidget *parent)
    : AnswerDialog(u"frmConfirmation"_qs, reminder.title.isEmpty() ? u"Are You Sure?"_qs : reminder.title, parent),
      m_option(new QCheckBox(reminder.option.isEmpty() ? u"&Don't show me this dialog anymore"_qs : reminder.option))
{
    m_option->setObjectName(u"Check1"_qs);
    m_option->setChecked(reminder.isTicked);
    if (reminder.canCancel) {
        m_okay->setText(u"&Yes"_qs);
        m_cancel->setText(u"&No"_qs);
    }
    m_cancel->setVisible(reminder.canCancel);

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
    layout->addWidget(m_option);
    m_okay->setFocus();
}

bool ReminderDialog::isTicked() const { return m_option->isChecked(); }
