#pragma once

#include "pagedocument.h"

/// Text in one format, or something for the export file itself.
struct TextRun
{
    int format = 0; ///< -1: goes out as it is
    QString text;
};

/// Text that stands at one place.
struct TextPiece
{
    double x = 0; ///< from the paper's left
    double end = 0;
    std::vector<TextRun> runs;
};

/// What a reader takes as one paragraph: a whole one, however many lines and pages it went over, or the texts
/// that stand beside each other on one line.
struct TextBlock
{
    int page = 0, lastPage = 0; ///< from 0
    double top = 0, bottom = 0;
    double left = 0, right = 0; ///< the edges between which it was set; right 0: none
    double lastLeft = 0;        ///< the same for the last line, which may stand in another column
    Alignment alignment = Alignment::Left;
    int lines = 1;
    double spacing = 1;         ///< from line to line, as a share of what the font wants
    QRgb ground = 0;            ///< of the filled shape or picture (white) that it was printed on; transparent: none
    std::vector<TextPiece> pieces; ///< from left to right

    bool isEmpty() const { return pieces.empty(); }
};

struct TableBlock
{
    int page = 0, lastPage = 0;
    QPointF position;
    double bottom = 0;
    double lastLeft = 0; ///< of the last rows
    QRgb ground = 0;     ///< as that of a text
    std::shared_ptr<const LaidTable> table;
    int firstRow = 0, endRow = 0; ///< of the table, when something stands between these rows and others
    bool withHeader = false;      ///< above the first of them

    std::vector<int> rows() const;
};

struct PictureBlock
{
    int page = 0;
    const PlacedPicture *picture = nullptr;
};

/// The picture carries this text when it stands between paragraphs and goes where they go.
inline const QString inTextMark = QStringLiteral("In text");

struct RawBlock
{
    int page = 0;
    QString text;
};

using PageBlock = std::variant<TextBlock, TableBlock, PictureBlock, RawBlock>;

/// A document as a reader sees it: paragraphs, tables and pictures in their order, without shapes, headers and
/// footers.
std::vector<PageBlock> readBlocks(const PageDocument &document);

/// The paragraphs of a table's cell.
std::vector<std::vector<TextRun>> cellParagraphs(const TableCell &cell);
