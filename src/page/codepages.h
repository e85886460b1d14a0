#pragma once

#include <QChar>

// Texts from before Unicode: one byte a letter, and which letter depends on the country.

constexpr int westernCodePage = 1252;

/// What a font's \fcharset says, such as 204 for Cyrillic; 0 when it leaves that to the text.
int codePageOfFontSet(int fontSet);

/// Pages that aren't known are read as Western European.
QChar characterOfByte(uchar byte, int codePage);
