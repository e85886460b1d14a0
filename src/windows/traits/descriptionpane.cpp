#include "descriptionpane.h"

#include "answerdialog.h"
#include "richtextview.h"
#include "traitinformation.h"

#include <QToolButton>
#include <QVBoxLayout>

DescriptionPane::DescriptionPane(QWidget *parent)
    : QWidget(parent), m_button(named(u"btnRollup"_qs, new QToolButton(this))), m_text(new RichTextView(this))
{
    m_button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    m_button->setAutoRaise(true);
    m_button->setText(u"Description"_qs);
    m_button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    m_button->setFocusPolicy(Qt::TabFocus);
    m_button->setIconSize({10, 10});
    setNames(*m_text, u"rtfView"_qs, u"Description"_qs);
    m_text->setFixedHeight(6 * fontMetrics().lineSpacing());

    auto *layout = marginless<QVBoxLayout>(this);
    layout->setSpacing(2);
    layout->addWidget(m_button);
    layout->addWidget(m_text);
    connect(m_button, &QToolButton::clicked, this, [this] {
        setOpen(!m_isOpen);
        Q_EMIT turned(m_isOpen);
    });
    setOpen(false);
}

void DescriptionPane::setOpen(bool open)
{
    m_isOpen = open;
    m_text->setVisible(open);
    m_button->setArrowType(open ? Qt::DownArrow : Qt::UpArrow);
    m_button->setToolTip(open ? u"Hide the description"_qs : u"Show the description"_qs);
    m_button->setAccessibleName(m_button->toolTip());
    showDescriptions(m_descriptions);
}

void DescriptionPane::showDescriptions(const QStringList &descriptions)
{
    m_descriptions = descriptions;
    if (m_isOpen)
        m_text->showRichText(viewDescriptions(descriptions));
}
