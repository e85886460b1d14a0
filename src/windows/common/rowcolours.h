#pragma once

#include "traitrows.h"

#include <QBrush>

/// The colours of one cell of a trait list. An empty brush stands for the palette's own.
struct CellColours
{
    QBrush text;
    QBrush background;
};
CellColours cellColours(const RowLooks &looks, int column, int nameColumn);
/// What the colours say, in words.
QString looksText(const RowLooks &looks);
