#include "singlelines.h"

#include <QAbstractItemView>
#include <QEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <QValidator>

namespace {

class WithoutBreaks : public QValidator
{
public:
    using QValidator::QValidator;

    State validate(QString &text, int &cursor) const override
    {
        static const QRegularExpression breaks(u"[\r\n]+"_qs);
        if (text.contains(breaks)) {
            QString before = text.first(cursor); // what was pasted ends there
            const QString behind = text.sliced(cursor).replace(breaks, u" "_qs);
            while (before.endsWith(u'\n') || before.endsWith(u'\r'))
                before.chop(1);
            before.replace(breaks, u" "_qs);
            text = before + behind;
            cursor = int(before.size());
        }
        return Acceptable;
    }
};

} // namespace

/// Cells may hold descriptions of several lines.
static bool isCell(const QLineEdit &field)
{
    const QWidget *parent = field.parentWidget();
    return parent && qobject_cast<const QAbstractItemView *>(parent->parentWidget());
}

bool SingleLines::eventFilter(QObject *receiver, QEvent *event)
{
    auto *field = event->type() == QEvent::Polish ? qobject_cast<QLineEdit *>(receiver) : nullptr;
    if (field && !field->validator() && !isCell(*field))
        field->setValidator(new WithoutBreaks(field));
    return false;
}
