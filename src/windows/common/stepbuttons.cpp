#include "stepbuttons.h"

#include <QToolButton>
#include <QVBoxLayout>

StepButtons::StepButtons(QWidget *parent) : QWidget(parent)
{
    setObjectName(u"spnEdit"_qs);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    for (const int by : {+1, -1}) {
        auto *button = new QToolButton(this);
        button->setArrowType(by > 0 ? Qt::UpArrow : Qt::DownArrow);
        button->setAccessibleName(by > 0 ? u"Raise"_qs : u"Lower"_qs);
        button->setToolTip(button->accessibleName());
        button->setAutoRepeat(true);
        button->setFocusPolicy(Qt::NoFocus); // plus and minus do the same in the list
        button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
        button->setIconSize({8, 8});
        connect(button, &QToolButton::clicked, this, [this, by] { Q_EMIT stepped(by); });
        layout->addWidget(button);
    }
}
