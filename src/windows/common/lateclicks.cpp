#include "lateclicks.h"

#include <QAbstractButton>
#include <QApplication>
#include <QSignalBlocker>

bool LateClicks::eventFilter(QObject *receiver, QEvent *event)
{
    if (event->type() != QEvent::Timer)
        return false;
    auto *button = qobject_cast<QAbstractButton *>(receiver);
    const QWidget *dialog = QApplication::activeModalWidget();
    if (!button || !dialog || button->window() == dialog)
        return false;
    const QSignalBlocker silent(button);
    const bool wasChecked = button->isChecked();
    receiver->event(event); // it has to end its timer itself
    button->setChecked(wasChecked);
    button->setDown(false);
    return true;
}
