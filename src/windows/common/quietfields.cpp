#include "quietfields.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QLineEdit>

namespace {

class EnterAsTab : public QObject
{
public:
    using QObject::QObject;
    bool eventFilter(QObject *object, QEvent *event) override
    {
        const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
        if (key != Qt::Key_Return && key != Qt::Key_Enter)
            return false;
        QKeyEvent tab(QEvent::KeyPress, Qt::Key_Tab, Qt::NoModifier);
        QCoreApplication::sendEvent(object, &tab);
        return true;
    }
};

class SelectAll : public QObject
{
public:
    SelectAll(QLineEdit *field, const QString &placeholder) : QObject(field), m_placeholder(placeholder) { }
    bool eventFilter(QObject *object, QEvent *event) override
    {
        auto *field = static_cast<QLineEdit *>(object);
        if (event->type() == QEvent::MouseButtonRelease && !m_placeholder.isEmpty() && field->text() == m_placeholder)
            field->selectAll();
        if (event->type() != QEvent::FocusIn)
            return false;
        const Qt::FocusReason reason = static_cast<QFocusEvent *>(event)->reason();
        if (field->isModified() && (reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason))
            return false; // the user goes on with what was half typed
        const auto selectAll = [field, text = field->text()] {
            if (field->hasFocus() && field->text() == text) // a fast hand types on, or clicks elsewhere
                field->selectAll();
        };
        QMetaObject::invokeMethod(field, selectAll, Qt::QueuedConnection); // after the click that brought the focus
        return false;
    }

private:
    const QString m_placeholder;
};

} // namespace

void moveOnWithEnter(QLineEdit &field) { field.installEventFilter(new EnterAsTab(&field)); }

void selectWithFocus(QLineEdit &field, const QString &placeholder)
{
    field.installEventFilter(new SelectAll(&field, placeholder));
}

void showAsText(QLineEdit &field)
{
    field.setReadOnly(true);
    field.setFrame(false);
    QPalette plain;
    plain.setBrush(QPalette::Base, Qt::transparent);
    field.setPalette(plain);
}
