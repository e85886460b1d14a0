#pragma once

#include <QRect>
#include <QString>

class QWidget;

/// Says below a cell or field of \a view why it hasn't the value that was typed. Unlike a message, this takes no click away, and
/// keeps nobody from closing the program. An empty \a text says nothing.
void tellBeside(QWidget &view, const QRect &field, const QString &text);
