#include "sidewayswheel.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QScrollBar>
#include <QWheelEvent>

bool SidewaysWheel::eventFilter(QObject *receiver, QEvent *event)
{
    if (event->type() != QEvent::Wheel)
        return false;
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
