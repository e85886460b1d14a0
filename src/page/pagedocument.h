#pragma once

#include <QColor>
#include <QHash>
#include <QImage>
#include <QList>
#include <QMarginsF>
#include <QPointF>
#include <QPolygonF>
#include <QRectF>
#include <QString>

#include <memory>
#include <variant>
#include <vector>

/// All lengths and positions in here are twips (1440 to the inch) from the paper's top left corner.

/// How a stretch of text looks.
struct TextFormat
{
    QString fontName;
    double fontSize = 11; ///< points
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    qint8 script = 0; ///< 1 superscript, -1 subscript
    QRgb color = qRgb(0, 0, 0);
    QRgb background = 0; ///< transparent unless its alpha says otherwise

    bool operator==(const TextFormat &) const = default;
};
size_t qHash(const TextFormat &format, size_t seed = 0);

enum class Alignment : quint8 { Left, Center, Right, Justify };
enum class VerticalAlignment : quint8 { Top, Middle, Bottom };

/// One stretch of a printed line in one format.
struct LineRun
{
    int format = 0; ///< position in PageDocument::formats
    float x = 0;    ///< from the line's left
    float width = 0;
    QString text;
};

/// What comes after a line.
enum class LineEnd : quint8 {
    Wrapped,  ///< the rest of the paragraph
    Open,     ///< whatever the script prints next
    Paragraph ///< nothing: the paragraph ends here
};

/// One line of text as it was set. The lines of one paragraph follow each other, over pages too, and keep
/// the blanks at which they were broken: joined, their texts are the paragraph as it was given.
struct LaidLine
{
    float x = 0; ///< from the text's left
    float y = 0; ///< top, from the text's top
    float width = 0;
    float height = 0;
    float ascent = 0; ///< from the top to the base line
    float spaceBefore = 0; ///< between this line and the one above; already seen to in y, and not saved
    LineEnd end = LineEnd::Wrapped;
    Alignment alignment = Alignment::Left; ///< already seen to in x
    std::vector<LineRun> runs;

    QString text() const;
    /// Where the next text would go on, with the blanks at the line's end.
    double advance() const { return runs.empty() ? 0 : double(runs.back().x) + double(runs.back().width); }
};

struct PlacedLine
{
    QPointF position;
    LaidLine line;
    QRectF clip;     ///< empty: not clipped
    float angle = 0; ///< degrees, counter-clockwise round the position
    float left = 0;  ///< the edges between which the text was set;
    float right = 0; ///< 0: it has none at the right
    bool furniture = false; ///< page header or footer: no part of an exported text
};

struct Pen
{
    /// As scripts and saved pages number them.
    enum Style { Solid, Dash, Dot, DashDot, DashDotDot, None, SolidInside };

    QRgb color = qRgb(0, 0, 0);
    int style = Solid;
    double width = 0; ///< 0 is the finest line

    static constexpr double finest = 7.5; ///< half a dot of a screen, which every device shows alike
};

struct Brush
{
    enum Style { Solid, None, FirstHatch };

    QRgb color = qRgb(255, 255, 255);
    int style = None;

    static constexpr double hatchGap = 120, hatchWidth = 15;
    bool isHatched() const { return style >= FirstHatch; }
    QList<int> hatchAngles() const; ///< of the lines, clockwise from the horizontal
};

struct Shape
{
    enum class Kind : quint8 { Line, Rectangle, Ellipse, Arc, Polygon, Polyline };

    Kind kind = Kind::Line;
    QRectF box;       ///< a line runs from its top left to its bottom right, which may lie left or above
    QPointF rounding = {}; ///< corner radii of a rectangle
    float start = 0;  ///< an arc's ends in degrees, counter-clockwise from three o'clock
    float end = 0;
    QPolygonF points = {};
    Pen pen = {};
    Brush brush = {};

    double arcLength() const; ///< degrees
    /// Lines and arcs have no inside.
    bool isFilled() const
    {
        return brush.style != Brush::None && kind != Kind::Line && kind != Kind::Arc && kind != Kind::Polyline;
    }
};

/// The corners of a polygon, or of one that comes close to an arc.
QPolygonF outline(const Shape &shape);

struct PlacedPicture
{
    QImage image;
    QRectF box;
};

struct TableCell
{
    std::vector<LaidLine> lines;
    float textHeight = 0;
    int rowSpan = 1;
    int columnSpan = 1;
    bool covered = false; ///< lies under the span of another cell
    Alignment alignment = Alignment::Left;
    VerticalAlignment vertical = VerticalAlignment::Top;
    QRgb background = 0; ///< transparent unless its alpha says otherwise
};

/// A table with everything measured. Pages show ranges of its rows.
struct LaidTable
{
    int columns = 0;
    int headerRows = 0; ///< the first rows, repeated on each page
    std::vector<float> columnWidths;
    std::vector<float> rowHeights;
    std::vector<TableCell> cells; ///< row by row
    int border = 7;
    Pen pen, topBottomPen, leftRightPen;
    float padding = 0; ///< between a cell's edge and its text

    int rows() const { return int(rowHeights.size()); }
    const TableCell &cell(int row, int column) const { return cells[size_t(row) * columns + column]; }
    float width() const;
    /// Behind the rows that cells join to this one.
    int joinedEnd(int row) const;
};

/// Which lines a border style draws.
struct TableLines
{
    bool top = false, bottom = false, sides = false, rows = false, columns = false, belowHeader = false;

    /// 0 none, 1 bottom, 2 top, 3 both, 4 box, 5 columns, 6 columns, top and bottom, 7 all, 8 box with rows,
    /// 9 box with columns, 10 below the header.
    static TableLines of(int border);
};

struct PlacedTable
{
    std::shared_ptr<const LaidTable> table;
    QPointF position;
    int firstRow = 0; ///< from 0, header rows not repeated in the count
    int endRow = 0;
    bool withHeader = false; ///< the header rows stand above the first row

    float height() const;
};

/// Text for the export file, unchanged.
struct RawExport
{
    QString text;
};

using PageItem = std::variant<PlacedLine, Shape, PlacedPicture, PlacedTable, RawExport>;

struct Page
{
    double width = 12240;
    double height = 15840;
    QMarginsF margins;
    int columns = 1; ///< of the running text, for programs that make their own pages
    double columnSpacing = 0;
    QRgb background = qRgb(255, 255, 255);
    bool continues = false; ///< begun because the running text had filled the page before
    std::vector<PageItem> items; ///< in drawing order
};

/// Pages as recorded drawing: they can be shown, printed, saved and exported without being drawn again.
/// Copies are cheap as long as nobody draws on them.
class PageDocument
{
public:
    QString title;
    QString header, footer; ///< as the script gave them, for programs that make their own pages
    TextFormat headerFormat;
    std::vector<std::shared_ptr<Page>> pages;

    int formatIndex(const TextFormat &format);
    const TextFormat &format(int index) const { return m_formats[size_t(index)]; }
    const std::vector<TextFormat> &formats() const { return m_formats; }

    /// A document of the pages \a first to \a last, counted from 1.
    PageDocument range(int first, int last) const;

    /// The file is replaced only when all of it could be written.
    bool save(const QString &fileName, QString *error = nullptr) const;
    /// Leaves the document as it was when the file is damaged.
    bool load(const QString &fileName, QString *error = nullptr);

private:
    std::vector<TextFormat> m_formats;
    QHash<TextFormat, int> m_indexes;
};
