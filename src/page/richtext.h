#pragma once

#include "pagedocument.h"

#include <QStringView>

#include <memory>
#include <optional>
#include <vector>

struct RichRun
{
    TextFormat format;
    QString text; ///< without line ends; tabs stay

    QString object = {}; ///< the group or word, such as a picture, that stands here instead of a text

    // Only in documents that are read for editing:
    QString words = {}; ///< control words that the format has no place for
    QString field = {}; ///< the instruction whose result this is, such as a link's
};

struct ParagraphFormat
{
    std::optional<Alignment> alignment = {};
    double indentLeft = 0, indentRight = 0, indentFirst = 0; ///< twips, on top of the surroundings'
    double spaceBefore = 0, spaceAfter = 0;                  ///< twips
    int lineSpacing = 0;                ///< \sl: 0 as the font wants it
    bool lineSpacingIsMultiple = false; ///< in 240ths of a line, else twips: at least so many, or exactly if negative
    QRgb background = 0;                ///< transparent unless its alpha says otherwise

    // Only in documents that are read for editing:
    QString words = {}; ///< control words that have no place here
    int list = 0, listLevel = 0;
};

struct RichCell
{
    QString words;
    double edge = 0; ///< where it ends, in twips
};

struct RichRow
{
    QString words;
    std::vector<RichCell> cells;
};

struct RichParagraph : ParagraphFormat
{
    std::vector<RichRun> runs = {}; ///< at least one, whose format an empty paragraph keeps

    std::shared_ptr<const RichRow> row = nullptr; ///< of a table; all of its paragraphs share it
    int cell = 0;
    QString mark = {}; ///< of a list, "1.", only in documents that are read for editing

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

/// The same with tables as such, not as lines with tabs, and with pictures.
RichText readRichPage(QStringView text, const TextFormat &base, bool *isEnded = nullptr);

struct RichFont
{
    int number = 0;
    QString words; ///< family and character set
    QString name;
};

/// A whole text with all that is needed to write it again. Tables, lists and line ends within paragraphs are kept apart,
/// and nothing is left out: what has no meaning here stands in the words and objects.
struct RichDocument
{
    RichText paragraphs;
    std::vector<RichFont> fonts;
    std::vector<std::optional<QRgb>> colors;
    QString head; ///< words and groups before the text: page size, styles, author
    int codePage; ///< of letters written as bytes, also in the groups that are kept as they were
};

/// Colours in the words that are kept are written "#rrggbb" instead of their number.
RichDocument readRichDocument(QStringView text, const TextFormat &base);

struct RichPicture
{
    QByteArray data;        ///< a picture file
    QSizeF size = {0, 0}; ///< twips; empty when the text doesn't say
};

RichPicture readPicture(QStringView group);

/// Writes a picture. A large one gets the size of a page, and no more points than are seen there.
/// The size is in pixels; 0 follows from the picture. Empty when the picture can't be read.
QString pictureGroup(QByteArray file, QSizeF size);
QString pictureGroup(const QImage &image, QSizeF size);

/// Breaks the text at its line ends and leaves the rest alone.
RichText readPlainText(QStringView text, const TextFormat &format);

/// Rich or plain, whichever the text is.
RichText readText(QStringView text, const TextFormat &base);

/// The text of an RTF document with "\r\n" between paragraphs; a text that isn't RTF comes back unchanged.
QString plainTextFromRtf(QStringView rtf);

/// Escapes a text for the inside of an RTF document. Line ends become "\line ".
QString rtfEscaped(QStringView text);
