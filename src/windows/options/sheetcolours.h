#pragma once

#include <QColor>
#include <QString>

// Colours as sheets write them: red in the lowest byte, or the number of a colour of the system, such as &H80000005.

/// "&H0000FF".
QString sheetColourText(int colour);
/// Also of "#206030", as other programs write colours. Black for what is none.
int typedSheetColour(const QString &text);
QColor fromSheetColour(int colour);
int toSheetColour(const QColor &colour);
