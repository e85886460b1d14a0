#include "wholenumbers.h"

#include <QEvent>
#include <QLineEdit>
#include <QRegularExpression>

#include <utility>

static bool isNumber(const QString &text)
{
    static const QRegularExpression number(u"^\\s*[-+]?[\\d.,]*\\d\\s*$"_qs);
    return number.match(text).hasMatch();
}

bool WholeNumbers::eventFilter(QObject *receiver, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonDblClick)
        m_field = qobject_cast<QLineEdit *>(receiver);
    if (event->type() != QEvent::MouseButtonRelease || !m_field || receiver != m_field)
        return false;
    QLineEdit *field = std::exchange(m_field, nullptr); // moved a little, the mouse would select less again
    if (field->hasSelectedText() && isNumber(field->text()))
        field->selectAll();
    return false;
}
