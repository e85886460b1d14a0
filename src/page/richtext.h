#pragma once

#include "pagedocument.h"

#include <QStringView>

#include <optional>
#include <vector>

struct RichRun
{
    TextFormat format;
    QString text; ///< without line ends; tabs stay
};

struct RichParagraph
{
    std::vector<RichRun> runs; ///< at least one, whose format an empty paragraph keeps
    std::optional<Alignment> alignment;
    double indentLeft = 0, indentRight = 0, indentFirst = 0; ///< twips, on top of the surroundings'

    QString text() const;
};

/// Text in paragraphs; there is always at least one. The last one is still open: "a\n" is "a" and "".
using RichText = std::vector<RichParagraph>;

/// Whether a text handed to a drawing member is rich text: it's enclosed in braces, or holds a group with
/// bold, italic or a character number, as in "{\b Name:} Bob".
bool isRichText(QStringView text);

/// Reads a whole RTF document or a bit of one. What the text doesn't say comes from \a base.
/// Damaged text is read as far as it makes sense. A document whose last paragraph is ended by a \par of its own has
/// no empty one behind it, and sets \a isEnded.
RichText readRichText(QStringView text, const TextFormat &base, bool *isEnded = nullptr);

/// Breaks the text at its line ends and leaves the rest alone.
RichText readPlainText(QStringView text, const TextFormat &format);

/// The text of an RTF document with "\r\n" between paragraphs; a text that isn't RTF comes back unchanged.
QString plainTextFromRtf(QStringView rtf);

/// Escapes a text for the inside of an RTF document. Line ends become "\line ".
QString rtfEscaped(QStringView text);
