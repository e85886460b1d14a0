#pragma once

#include <QColor>
#include <QString>

// Colours as sheets write them: red in the lowest byte, or the number of a colour of the system, such as &H80000005.

/// The number that a text begins with, "&HFF" and "&O17" included; 0 when there is none.
int sheetColour(const QString &text);
/// "&H0000FF".
QString sheetColourText(int colour);
QColor fromSheetColour(int colour);
int toSheetColour(const QColor &colour);
