#include "tellbeside.h"

#include "answerdialog.h"

#include <QTimer>
#include <QToolTip>
#include <QWidget>

void tellBeside(QWidget &view, const QRect &field, const QString &text)
{
    if (text.isEmpty())
        return;
    const auto tell = [&view, field, text] {
        if (view.isActiveWindow())
            QToolTip::showText(view.mapToGlobal(field.bottomLeft()), plainTip(text), &view);
    };
    QTimer::singleShot(300, &view, tell); // the end of the click that left the field would hide it
}
