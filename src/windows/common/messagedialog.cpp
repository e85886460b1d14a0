#include "messagedialog.h"

#include <QCheckBox>
#include <QLabel>
#include <QPlainTextEdit>

MessageDialog::MessageDialog(const Prompts::Message &message, QWidget *parent)
    : AnswerDialog(u"frmMessage"_qs, message.title.isEmpty() ? u"Message"_qs : message.title, parent)
{
    QLabel *heading = plainLabel(message.heading, u"lblCaption"_qs);
    heading->setHidden(message.heading.isEmpty());

    QPlainTextEdit *text = scrollingText(message.text, u"txtText"_qs);
    text->setAccessibleName(message.heading.isEmpty() ? windowTitle() : message.heading);

    auto *confirmation = named(u"chkConfirmOkay"_qs, new QCheckBox(message.confirmation));
    setLayout(inColumn({heading, {text, 1}, buttonRow({confirmation})}));

    const bool isQuestion = !message.confirmation.isEmpty();
    confirmation->setVisible(isQuestion);
    m_cancel->setVisible(isQuestion);
    m_okay->setEnabled(!isQuestion);
    connect(confirmation, &QCheckBox::toggled, m_okay, &QWidget::setEnabled);

    resize(sizeForText(*this, 80, 18));
    (isQuestion ? static_cast<QWidget *>(confirmation) : m_okay)->setFocus();
}
