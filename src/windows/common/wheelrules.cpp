#include "wheelrules.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QScrollBar>
#include <QWheelEvent>

static bool hasValue(const QObject *receiver)
{
    return qobject_cast<const QComboBox *>(receiver) || qobject_cast<const QAbstractSpinBox *>(receiver);
}

bool WheelRules::eventFilter(QObject *receiver, QEvent *event)
{
    if (event->type() == QEvent::Polish && hasValue(receiver))
        static_cast<QWidget *>(receiver)->setFocusPolicy(Qt::StrongFocus); // the wheel doesn't bring it
    if (event->type() != QEvent::Wheel)
        return false;
    if (hasValue(receiver) && !static_cast<QWidget *>(receiver)->hasFocus()) {
        event->ignore(); // on to whatever scrolls
        return true;
    }
    const auto &wheel = static_cast<const QWheelEvent &>(*event);
    auto *list = qobject_cast<QAbstractItemView *>(receiver->parent());
    if (!(wheel.modifiers() & Qt::ControlModifier) || !list || receiver != list->viewport())
        return false;
    QWheelEvent sideways(wheel.position(), wheel.globalPosition(), wheel.pixelDelta(), wheel.angleDelta(), wheel.buttons(),
                         wheel.modifiers() & ~Qt::ControlModifier, wheel.phase(), wheel.inverted());
    QApplication::sendEvent(list->horizontalScrollBar(), &sideways);
    event->accept();
    return true;
}
