#pragma once

#include "pagedocument.h"

// The numbers in which scripts write colours and alignments.

/// Scripts' colours have red in the low byte.
constexpr QRgb rgbFromColor(quint32 color) { return qRgb(int(color & 0xFF), int(color >> 8 & 0xFF), int(color >> 16 & 0xFF)); }

constexpr quint32 colorFromRgb(QRgb rgb) { return quint32(qRed(rgb)) | quint32(qGreen(rgb)) << 8 | quint32(qBlue(rgb)) << 16; }

/// 0 left, 1 centre, 2 right at the top; +3 at the bottom, +6 in the middle; 9 to 11 are justified at the top,
/// the bottom and in the middle.
constexpr Alignment alignmentFromCode(int code)
{
    if (code >= 9 && code <= 11)
        return Alignment::Justify;
    constexpr Alignment sides[] = {Alignment::Left, Alignment::Center, Alignment::Right};
    return code >= 0 && code < 9 ? sides[code % 3] : Alignment::Left;
}

constexpr VerticalAlignment verticalAlignmentFromCode(int code)
{
    constexpr VerticalAlignment heights[] = {VerticalAlignment::Top, VerticalAlignment::Bottom, VerticalAlignment::Middle};
    if (code >= 9 && code <= 11)
        return heights[code - 9];
    return code >= 0 && code < 9 ? heights[code / 3] : VerticalAlignment::Top;
}
