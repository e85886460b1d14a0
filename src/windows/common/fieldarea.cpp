#include "fieldarea.h"

#include <QApplication>

FieldArea::FieldArea(QWidget *fields)
{
    setFocusPolicy(Qt::NoFocus); // it follows its fields
    setFrameShape(QFrame::NoFrame);
    setWidgetResizable(true);
    if (fields)
        setWidget(fields);
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget *former, QWidget *now) {
        const bool isByKey = former && now && QGuiApplication::mouseButtons() == Qt::NoButton; // a click is where it is
        if (isByKey && widget() && widget()->isAncestorOf(now))
            ensureWidgetVisible(now);
    });
}
