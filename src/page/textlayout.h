#pragma once

#include "pagedocument.h"
#include "richtext.h"

/// Where text is set, in twips.
struct TextFrame
{
    double width = 0;      ///< 0 or less: lines end only where the text says so
    bool startsLine = true; ///< false: other text stands before the first line, which then has no indent
    double start = 0;       ///< and begins here, from the frame's left
    double indentLeft = 0, indentRight = 0, indentFirst = 0;
    double tab = 720;
    double lineSpacing = 100; ///< percent
    Alignment alignment = Alignment::Left;
};

struct TextLayout
{
    std::vector<LaidLine> lines;
    double width = 0;
    double height = 0;
    double spaceAfter = 0; ///< below the last paragraph; part of the height
};

/// Sets text into lines. Breaks after blanks and hyphens; a word longer than a line is cut where it must be.
TextLayout layText(const RichText &text, const TextFrame &frame, PageDocument &document);

/// The size of text that breaks only at its line ends.
QSizeF measureText(const RichText &text, double tab = 720);

/// The width below which some word would have to be cut.
double widestWord(const RichText &text);
