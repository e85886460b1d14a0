#include "enterkey.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QToolButton>

bool EnterKey::eventFilter(QObject *receiver, QEvent *event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto &key = static_cast<const QKeyEvent &>(*event);
    if ((key.key() != Qt::Key_Return && key.key() != Qt::Key_Enter) || key.modifiers() & ~Qt::KeypadModifier)
        return false;
    auto *button = qobject_cast<QAbstractButton *>(receiver);
    const auto *push = qobject_cast<QPushButton *>(button);
    if (!qobject_cast<QToolButton *>(button) && (!push || push->autoDefault())) // dialogs see to theirs
        return false;
    if (!key.isAutoRepeat() && !button->property(pressedBySpaceOnly).toBool()) // a dialog may just have been closed with it
        button->click();
    return true;
}
