#include "sidewayswheel.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QScrollBar>
#include <QWheelEvent>

bool scrollSideways(QAbstractScrollArea &area, QWheelEvent &event)
{
    if (!(event.modifiers() & Qt::ControlModifier))
        return false;
    QWheelEvent sideways(event.position(), event.globalPosition(), event.pixelDelta(), event.angleDelta(), event.buttons(),
                         event.modifiers() & ~Qt::ControlModifier, event.phase(), event.inverted());
    QApplication::sendEvent(area.horizontalScrollBar(), &sideways);
    event.accept();
    return true;
}
