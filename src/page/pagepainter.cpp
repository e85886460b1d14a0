#include "pagepainter.h"

#include "pagefont.h"
#include "twips.h"

#include <QPainter>
#include <QPagedPaintDevice>
#include <QPainterPath>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr double largestImage = 20000; // dots along one side

QPen toQt(const Pen &pen)
{
    constexpr Qt::PenStyle styles[] = {Qt::SolidLine,      Qt::DashLine, Qt::DotLine,  Qt::DashDotLine,
                                       Qt::DashDotDotLine, Qt::NoPen,    Qt::SolidLine};
    QPen result(QColor::fromRgb(pen.color), std::max(0.0, pen.width));
    result.setStyle(styles[std::clamp<int>(pen.style, Pen::Solid, Pen::SolidInside)]);
    result.setJoinStyle(Qt::MiterJoin);
    result.setCapStyle(Qt::FlatCap);
    if (pen.width <= 0)
        result.setWidthF(Pen::finest);
    return result;
}

QPainterPath closedPath(const Shape &shape)
{
    QPainterPath path;
    const QRectF box = shape.box.normalized();
    if (shape.kind == Shape::Kind::Rectangle)
        path.addRoundedRect(box, shape.rounding.x(), shape.rounding.y());
    else if (shape.kind == Shape::Kind::Ellipse)
        path.addEllipse(box);
    else if (shape.kind == Shape::Kind::Polygon)
        path.addPolygon(shape.points);
    return path;
}

class PagePainter
{
public:
    PagePainter(QPainter &painter, const PageDocument &document) : m_painter(painter), m_document(document) { }

    void operator()(const PlacedLine &placed)
    {
        const bool transformed = !placed.clip.isEmpty() || placed.angle != 0;
        if (!transformed)
            return line(placed.line, placed.position);
        m_painter.save();
        if (!placed.clip.isEmpty())
            m_painter.setClipRect(placed.clip, Qt::IntersectClip);
        m_painter.translate(placed.position);
        m_painter.rotate(-placed.angle);
        line(placed.line, {});
        m_painter.restore();
    }

    void operator()(const Shape &shape)
    {
        if (shape.brush.isHatched())
            hatch(closedPath(shape), shape.brush);
        m_painter.setPen(toQt(shape.pen));
        m_painter.setBrush(shape.brush.style == Brush::Solid ? QBrush(QColor::fromRgb(shape.brush.color)) : QBrush());
        const QRectF box = shape.box.normalized();
        switch (shape.kind) {
        case Shape::Kind::Line: m_painter.drawLine(shape.box.topLeft(), shape.box.bottomRight()); break;
        case Shape::Kind::Rectangle:
            if (shape.rounding.isNull())
                m_painter.drawRect(box);
            else
                m_painter.drawRoundedRect(box, shape.rounding.x(), shape.rounding.y());
            break;
        case Shape::Kind::Ellipse: m_painter.drawEllipse(box); break;
        case Shape::Kind::Arc: m_painter.drawArc(box, qRound(shape.start * 16), qRound(shape.arcLength() * 16)); break;
        case Shape::Kind::Polygon: m_painter.drawPolygon(shape.points); break;
        case Shape::Kind::Polyline: m_painter.drawPolyline(shape.points); break;
        }
    }

    void operator()(const PlacedPicture &picture)
    {
        if (picture.image.isNull() || picture.box.isEmpty())
            return;
        m_painter.setRenderHint(QPainter::SmoothPixmapTransform);
        m_painter.drawImage(picture.box, sampled(picture));
    }

    void operator()(const PlacedTable &placed);
    void operator()(const RawExport &) { }

private:
    /// Line by line: the painter's own patterns have another size on each device.
    void hatch(const QPainterPath &area, const Brush &brush)
    {
        const QRectF box = area.boundingRect();
        if (box.isEmpty())
            return;
        m_painter.save();
        m_painter.setClipPath(area, Qt::IntersectClip);
        m_painter.setPen(QPen(QColor::fromRgb(brush.color), Brush::hatchWidth));
        const QLineF along(0, 0, box.width() + box.height(), 0);
        for (const int angle : brush.hatchAngles()) {
            // Turned about the paper's corner, so that neighbours fit together.
            const QTransform turn = QTransform().rotate(angle);
            const QRectF turned = turn.inverted().mapRect(box);
            const double gap = Brush::hatchGap;
            for (double y = std::ceil(turned.top() / gap) * gap; y < turned.bottom(); y += gap)
                m_painter.drawLine(turn.map(along.translated(turned.left(), y)));
        }
        m_painter.restore();
    }

    /// The painter looks at four dots at most for each one it sets, which leaves fine lines ragged on a screen.
    QImage sampled(const PlacedPicture &picture) const
    {
        const QSize seen = m_painter.deviceTransform().mapRect(picture.box).toAlignedRect().size();
        if (seen.width() * 3 > picture.image.width() * 2 || seen.height() * 3 > picture.image.height() * 2)
            return picture.image;
        return picture.image.scaled(seen, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }

    void line(const LaidLine &line, QPointF position)
    {
        const double base = position.y() + line.ascent;
        for (const LineRun &run : line.runs) {
            if (run.text == u"\t" || run.text.isEmpty())
                continue;
            const TextFormat &format = m_document.format(run.format);
            const QFont &font = PageFont::of(format).fontFor(run.text);
            if (m_font != &font) {
                m_font = &font;
                m_painter.setFont(font);
            }
            if (qAlpha(format.background) > 0) {
                const PageFont &metrics = PageFont::of(format);
                m_painter.fillRect(QRectF(position.x() + run.x, base - metrics.ascent(), run.width, metrics.lineHeight()),
                                   QColor::fromRgb(format.background));
            }
            m_painter.setPen(QColor::fromRgb(format.color));
            const double shift = format.script == 0 ? 0 : format.fontSize * twipsPerPoint * (format.script > 0 ? -0.33 : 0.14);
            m_painter.drawText(QPointF(position.x() + run.x, base + shift), run.text);
        }
    }

    void cell(const LaidTable &table, const TableCell &cell, const QRectF &box);
    void backgrounds(const LaidTable &table, int row, int endRow, QPointF position);
    void borders(const PlacedTable &placed, const std::vector<float> &rowEdges);

    QPainter &m_painter;
    const PageDocument &m_document;
    const QFont *m_font = nullptr;
};

void PagePainter::cell(const LaidTable &table, const TableCell &cell, const QRectF &box)
{
    const double room = box.height() - cell.textHeight;
    const double top = cell.vertical == VerticalAlignment::Top ? table.padding / 4
        : cell.vertical == VerticalAlignment::Middle           ? room / 2
                                                               : room - table.padding / 4;
    for (const LaidLine &text : cell.lines) {
        // A line that wasn't wrapped doesn't know the width of its cell.
        double x = text.x;
        if (x == 0 && cell.alignment != Alignment::Left && cell.alignment != Alignment::Justify)
            x = (box.width() - 2 * table.padding - text.width) / (cell.alignment == Alignment::Center ? 2 : 1);
        line(text, box.topLeft() + QPointF(table.padding + std::max(0.0, x), top + text.y));
    }
}

/// With what it spans of the rows before \a endRow.
QSizeF cellSize(const LaidTable &table, int row, int column, int endRow)
{
    const TableCell &cell = table.cell(row, column);
    const auto widths = table.columnWidths.begin(), heights = table.rowHeights.begin();
    return {std::accumulate(widths + column, widths + std::min(column + cell.columnSpan, table.columns), 0.0),
            std::accumulate(heights + row, heights + std::min(row + cell.rowSpan, endRow), 0.0)};
}

/// Neighbours of one colour are filled together, else a bright line shows between them.
void PagePainter::backgrounds(const LaidTable &table, int row, int endRow, QPointF position)
{
    QRectF box;
    QRgb color = 0;
    const auto fill = [&] {
        if (qAlpha(color) > 0)
            m_painter.fillRect(box, QColor::fromRgb(color));
    };
    double x = position.x();
    for (int column = 0; column < table.columns; ++column) {
        const TableCell &cell = table.cell(row, column);
        const double left = x;
        x += table.columnWidths[size_t(column)];
        if (cell.covered)
            continue;
        const auto [width, height] = cellSize(table, row, column, endRow);
        const double right = left + width;
        if (cell.background == color && height == box.height() && left == box.right()) {
            box.setRight(right);
            continue;
        }
        fill();
        box = {QPointF(left, position.y()), QPointF(right, position.y() + height)};
        color = cell.background;
    }
    fill();
}

void PagePainter::operator()(const PlacedTable &placed)
{
    const LaidTable &table = *placed.table;
    std::vector<float> edges{0};
    const auto row = [&](int number, int endRow) {
        double x = placed.position.x();
        const double y = placed.position.y() + edges.back();
        backgrounds(table, number, endRow, {x, y});
        for (int column = 0; column < table.columns; ++column) {
            const TableCell &source = table.cell(number, column);
            if (!source.covered)
                cell(table, source, {{x, y}, cellSize(table, number, column, endRow)});
            x += table.columnWidths[size_t(column)];
        }
        edges.push_back(edges.back() + table.rowHeights[size_t(number)]);
    };
    for (int i = 0; placed.withHeader && i < table.headerRows; ++i)
        row(i, table.headerRows);
    for (int i = placed.firstRow; i < placed.endRow; ++i)
        row(i, placed.endRow);
    borders(placed, edges);
}

void PagePainter::borders(const PlacedTable &placed, const std::vector<float> &edges)
{
    const LaidTable &table = *placed.table;
    const TableLines lines = TableLines::of(table.border);
    const double left = placed.position.x(), top = placed.position.y();
    const double right = left + table.width(), bottom = top + edges.back();
    const auto draw = [&](const Pen &pen, double x1, double y1, double x2, double y2) {
        m_painter.setPen(toQt(pen));
        m_painter.drawLine(QPointF(x1, y1), QPointF(x2, y2));
    };

    const bool header = placed.withHeader || placed.firstRow < table.headerRows;
    const auto rowNumber = [&](size_t edge) {
        const int header = placed.withHeader ? table.headerRows : 0;
        return int(edge) < header ? int(edge) : int(edge) - header + placed.firstRow;
    };
    for (size_t edge = 1; edge + 1 < edges.size(); ++edge) {
        const bool belowHeader = lines.belowHeader && header && int(edge) == table.headerRows;
        if (!lines.rows && !belowHeader)
            continue;
        double x = left;
        for (int column = 0; column < table.columns; ++column) {
            const double next = x + table.columnWidths[size_t(column)];
            const int row = rowNumber(edge);
            const bool joined = row > 0 && table.cell(row, column).covered && table.cell(row - 1, column).rowSpan > 1;
            if (!joined)
                draw(table.pen, x, top + edges[edge], next, top + edges[edge]);
            x = next;
        }
    }
    for (size_t edge = 0; lines.columns && edge + 1 < edges.size(); ++edge) {
        double x = left;
        for (int column = 1; column < table.columns; ++column) {
            x += table.columnWidths[size_t(column - 1)];
            const int row = rowNumber(edge);
            const bool joined = table.cell(row, column).covered && table.cell(row, column - 1).columnSpan > 1;
            if (!joined)
                draw(table.pen, x, top + edges[edge], x, top + edges[edge + 1]);
        }
    }
    if (lines.top)
        draw(table.topBottomPen, left, top, right, top);
    if (lines.bottom)
        draw(table.topBottomPen, left, bottom, right, bottom);
    if (lines.sides) {
        draw(table.leftRightPen, left, top, left, bottom);
        draw(table.leftRightPen, right, top, right, bottom);
    }
}

} // namespace

void paintPage(QPainter &painter, const PageDocument &document, const Page &page)
{
    painter.fillRect(QRectF(0, 0, page.width, page.height), QColor::fromRgb(page.background));
    painter.setLayoutDirection(Qt::LeftToRight); // the runs of a line stand in the order of the page
    PagePainter paint(painter, document);
    for (const PageItem &item : page.items)
        std::visit(paint, item);
}

QImage pageImage(const PageDocument &document, int number, double dotsPerInch)
{
    if (number < 1 || number > int(document.pages.size()) || !(dotsPerInch > 0))
        return {};
    const Page &page = *document.pages[size_t(number - 1)];
    const double scale = std::min(dotsPerInch / twipsPerInch, largestImage / std::max(page.width, page.height));
    QImage image(std::max(1, qRound(page.width * scale)), std::max(1, qRound(page.height * scale)), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
    painter.scale(scale, scale);
    paintPage(painter, document, page);
    return image;
}

bool printPages(QPagedPaintDevice &device, const PageDocument &document, const std::vector<int> &numbers, PrintPaper paper,
                double percent)
{
    QPainter painter;
    for (const int number : numbers) {
        const Page &page = *document.pages[size_t(number - 1)];
        const QSizeF points = QSizeF(page.width, page.height) / twipsPerPoint;
        const bool landscape = points.width() > points.height();
        if (paper == PrintPaper::OfEachPage)
            device.setPageSize(QPageSize(landscape ? points.transposed() : points, QPageSize::Point));
        device.setPageOrientation(landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
        device.setPageMargins(QMarginsF(0, 0, 0, 0));
        if (painter.isActive() ? !device.newPage() : !painter.begin(&device))
            return false;
        painter.resetTransform();
        painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
        painter.scale(double(device.logicalDpiX()) / twipsPerInch, double(device.logicalDpiY()) / twipsPerInch);
        const QSizeF sheet = paper == PrintPaper::OfDevice
            ? device.pageLayout().fullRect(QPageLayout::Point).size() * twipsPerPoint
            : QSizeF(page.width, page.height);
        const double scale = percent / 100 * std::min({1.0, sheet.width() / page.width, sheet.height() / page.height});
        painter.translate(std::max(0.0, (sheet.width() - page.width * scale) / 2), 0);
        painter.scale(scale, scale);
        paintPage(painter, document, page);
    }
    return painter.isActive() && painter.end();
}
