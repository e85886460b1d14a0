#include "pagetable.h"

#include "pagecodes.h"
#include "pageerror.h"
#include "richgrid.h"
#include "textlayout.h"

#include <QRegularExpression>

#include <algorithm>
#include <numeric>

namespace {

constexpr int mostCells = 2'000'000;
constexpr double narrowestColumn = 60;

PageError outOfRange() { return {PageError::OutOfRange, QStringLiteral("The table has no such row or column")}; }

/// The parts of a text between any of the separators; a separator at the end begins no further part.
QList<QStringView> parts(QStringView text, QChar separator)
{
    QList<QStringView> result = text.split(separator);
    if (result.size() > 1 && result.back().trimmed().isEmpty())
        result.pop_back();
    return result;
}

/// What a cell over several rows needs beyond them goes to the last of them.
void makeRoomForSpans(LaidTable &table)
{
    for (int row = 0; row < table.rows(); ++row) {
        for (int column = 0; column < table.columns; ++column) {
            const TableCell &cell = table.cell(row, column);
            if (cell.covered || cell.rowSpan == 1)
                continue;
            const auto first = table.rowHeights.begin() + row;
            const auto end = first + std::min(cell.rowSpan, table.rows() - row);
            const float missing = cell.textHeight + cellPadding / 2 - std::accumulate(first, end, 0.F);
            *(end - 1) += std::max(0.F, missing);
        }
    }
}

/// Moves the lines that don't fit into \a limit to rows of their own.
void splitLastRow(LaidTable &table, double limit)
{
    const double room = std::max(limit - cellPadding / 2, 1.0);
    const auto lastRow = table.cells.end() - table.columns;
    std::vector<TableCell> cells(std::make_move_iterator(lastRow), std::make_move_iterator(table.cells.end()));
    table.cells.erase(lastRow, table.cells.end());
    table.rowHeights.pop_back();

    struct Text
    {
        std::vector<LaidLine> lines;
        size_t next = 0;
    };
    std::vector<Text> texts;
    for (TableCell &cell : cells)
        texts.push_back({std::exchange(cell.lines, {})});
    for (bool more = true; more;) {
        more = false;
        float height = 0;
        for (size_t i = 0; i < cells.size(); ++i) {
            TableCell part = cells[i];
            part.textHeight = 0;
            auto &[lines, next] = texts[i];
            const float top = next < lines.size() ? lines[next].y : 0;
            for (; next < lines.size(); ++next) {
                LaidLine &line = lines[next];
                if (!part.lines.empty() && line.y - top + line.height > room)
                    break;
                line.y -= top;
                part.textHeight = line.y + line.height;
                part.lines.push_back(std::move(line));
            }
            more |= next < lines.size();
            height = std::max(height, part.textHeight);
            table.cells.push_back(std::move(part));
        }
        table.rowHeights.push_back(more ? float(limit) : height + cellPadding / 2);
    }
}

} // namespace

void TableBuilder::add(const QString &format, const QString &header, const QString &body, const TextFormat &look,
                       std::optional<quint32> headerColor, std::optional<quint32> bodyColor, QStringView separators)
{
    readFormat(format, look);
    const QChar rowEnd = separators.size() > 1 ? separators[1] : u';';
    if (!header.isEmpty() && !m_hasHeader) {
        addRow(parts(header, rowEnd).front(), separators, look, headerColor, true);
        m_hasHeader = true;
    }
    if (body.isEmpty())
        return;
    for (const QStringView row : parts(body, rowEnd))
        addRow(row, separators, look, bodyColor, false);
}

/// "<2880|^+1440;" has a left column of two inches and a centred one of an inch, in the middle of its rows.
void TableBuilder::readFormat(const QString &format, const TextFormat &look)
{
    if (!m_columns.empty() || format.trimmed().isEmpty())
        return;
    static const QRegularExpression number(QStringLiteral("\\d+(\\.\\d*)?|\\.\\d+"));
    std::vector<Column> columns;
    for (const QStringView part : parts(QStringView(format).left(format.indexOf(u';')), u'|')) {
        Column column;
        column.width = std::min(number.match(part).capturedView().toDouble(), 100'000.0);
        column.wraps = !part.contains(u'~');
        const int horizontal = part.contains(u'>') ? 2 : part.contains(u'^') ? 1 : 0;
        const int vertical = part.contains(u'+') ? 6 : part.contains(u'_') ? 3 : 0;
        column.align = part.contains(u'=') ? 9 + (vertical == 6 ? 2 : vertical / 3) : horizontal + vertical;
        columns.push_back(column);
    }
    setSize(rowCount(), int(columns.size()), look); // there may be rows already
    m_columns = std::move(columns);
}

void TableBuilder::addRow(QStringView text, QStringView separators, const TextFormat &look, std::optional<quint32> color,
                          bool header)
{
    const QList<QStringView> texts = text.split(separators.isEmpty() ? u'|' : separators[0]);
    if (m_columns.empty())
        setSize(rowCount(), int(texts.size()), look);
    if ((m_rows.size() + 1) * m_columns.size() > mostCells)
        throw PageError{PageError::OutOfMemory, QStringLiteral("The table is too large")};
    Row row;
    row.cells.resize(m_columns.size(), {{}, look, {}, color});
    for (size_t i = 0; i < row.cells.size() && i < size_t(texts.size()); ++i)
        row.cells[i].text = texts[qsizetype(i)].toString();
    m_rows.insert(header ? m_rows.begin() : m_rows.end(), std::move(row));
}

void TableBuilder::setSize(int rows, int columns, const TextFormat &look)
{
    if (rows < 0 || columns < 0 || qint64(rows + 1) * columns > mostCells)
        throw PageError{PageError::InvalidValue, QStringLiteral("Invalid table size")};
    m_columns.resize(size_t(columns));
    m_rows.resize(size_t(rows) + m_hasHeader);
    for (Row &row : m_rows)
        row.cells.resize(size_t(columns), {{}, look});
}

TableBuilder TableBuilder::of(const RichText &paragraphs, TableFrame &frame)
{
    TableBuilder table;
    const RichGrid grid = RichGrid::of(paragraphs);
    if (grid.isEmpty())
        return table;
    const double shrink = std::min(1.0, frame.width / std::max(1.0, grid.edges.back()));
    double left = 0;
    for (const double edge : grid.edges) {
        table.m_columns.push_back({std::max(narrowestColumn, (edge - left) * shrink)});
        left = edge;
    }
    table.m_rows.resize(grid.rowWords.size());
    for (Row &row : table.m_rows)
        row.cells.resize(grid.edges.size());
    static const QRegularExpression color(QStringLiteral("\\\\clcbpat(#[0-9a-f]{6})"));
    bool hasLines = false;
    for (const RichGrid::Cell &source : grid.cells) {
        Cell &cell = table.m_rows[size_t(source.row)].cells[size_t(source.column)];
        cell.rowSpan = source.rows;
        cell.columnSpan = source.columns;
        if (source.paragraphs.empty()) // the text ends before its row does
            continue;
        const Alignment alignment = source.paragraphs.front()->alignment.value_or(Alignment::Left);
        cell.align = (alignment == Alignment::Center      ? 1
                          : alignment == Alignment::Right ? 2
                                                          : 0)
            + (source.words.contains(QStringLiteral("\\clvertalc"))       ? 6
                   : source.words.contains(QStringLiteral("\\clvertalb")) ? 3
                                                                          : 0);
        if (const auto match = color.match(source.words); match.hasMatch())
            cell.background = colorFromRgb(QColor(match.captured(1)).rgb());
        cell.rich.emplace();
        for (const RichParagraph *paragraph : source.paragraphs)
            cell.rich->push_back(*paragraph);
        hasLines |= source.words.contains(QStringLiteral("\\clbrdr"));
    }
    frame.border = hasLines ? 7 : 0;
    return table;
}

CellRange TableBuilder::positions(const CellRange &range) const
{
    CellRange result = range;
    const int shift = m_hasHeader ? 0 : 1;
    const auto complete = [](int &first, int &last, int shift, int count) {
        if (first < 0) {
            first = 0;
            last = count - 1;
        } else {
            last = (last < 0 ? first : last) - shift;
            first -= shift;
        }
        if (first > last)
            std::swap(first, last);
        if (first < 0 || last >= count)
            throw outOfRange();
    };
    complete(result.row1, result.row2, shift, int(m_rows.size()));
    complete(result.column1, result.column2, 1, int(m_columns.size()));
    return result;
}

QVariant TableBuilder::value(TableSetting setting, const CellRange &range) const
{
    if (setting == TableSetting::Rows)
        return rowCount();
    if (setting == TableSetting::Columns)
        return int(m_columns.size());

    const CellRange at = positions(range);
    const Column &column = m_columns[size_t(at.column1)];
    const Row &row = m_rows[size_t(at.row1)];
    const Cell &cell = row.cells[size_t(at.column1)];
    switch (setting) {
    case TableSetting::Text: return cell.text;
    case TableSetting::Align: return cell.align.value_or(column.align);
    case TableSetting::BackColor: return cell.background.value_or(0xFFFFFF);
    case TableSetting::ForeColor: return colorFromRgb(cell.look.color);
    case TableSetting::FontName: return cell.look.fontName;
    case TableSetting::FontSize: return cell.look.fontSize;
    case TableSetting::FontBold: return cell.look.bold;
    case TableSetting::FontItalic: return cell.look.italic;
    case TableSetting::FontUnderline: return cell.look.underline;
    case TableSetting::RowSpan: return cell.rowSpan;
    case TableSetting::ColumnSpan: return cell.columnSpan;
    case TableSetting::ColumnWidth: return column.width;
    case TableSetting::ColumnAlign: return column.align;
    case TableSetting::RowHeight: return row.height;
    default: throw PageError{PageError::InvalidValue, QStringLiteral("This table setting can only be set")};
    }
}

void TableBuilder::change(Cell &cell, TableSetting setting, const QVariant &value)
{
    switch (setting) {
    case TableSetting::Text: cell.text = value.toString(); break;
    case TableSetting::Align: cell.align = value.toInt(); break;
    case TableSetting::BackColor: cell.background = value.toUInt(); break;
    case TableSetting::ForeColor: cell.look.color = rgbFromColor(value.toUInt()); break;
    case TableSetting::FontName: cell.look.fontName = value.toString(); break;
    case TableSetting::FontSize: cell.look.fontSize = value.toDouble(); break;
    case TableSetting::FontBold: cell.look.bold = value.toBool(); break;
    case TableSetting::FontItalic: cell.look.italic = value.toBool(); break;
    case TableSetting::FontUnderline: cell.look.underline = value.toBool(); break;
    case TableSetting::RowSpan: cell.rowSpan = std::max(1, value.toInt()); break;
    case TableSetting::ColumnSpan: cell.columnSpan = std::max(1, value.toInt()); break;
    default: throw PageError{PageError::InvalidValue, QStringLiteral("Unknown table setting")};
    }
}

void TableBuilder::setValue(TableSetting setting, const QVariant &value, const CellRange &range, const TextFormat &look)
{
    const int rows = rowCount();
    const int columns = int(m_columns.size());
    switch (setting) {
    case TableSetting::Rows: return setSize(value.toInt(), columns, look);
    case TableSetting::Columns: return setSize(rows, value.toInt(), look);
    case TableSetting::InsertRow: {
        const int before = value.toInt();
        if (before < 1 || before > rows + 1)
            throw outOfRange();
        if (qint64(rows + 2) * columns > mostCells)
            throw PageError{PageError::OutOfMemory, QStringLiteral("The table is too large")};
        Row row;
        row.cells.resize(m_columns.size(), {{}, look});
        m_rows.insert(m_rows.begin() + before - 1 + m_hasHeader, std::move(row));
        return;
    }
    case TableSetting::DeleteRow:
        if (value.toInt() < 1 || value.toInt() > rows)
            throw outOfRange();
        m_rows.erase(m_rows.begin() + value.toInt() - 1 + m_hasHeader);
        return;
    case TableSetting::InsertColumn:
    case TableSetting::DeleteColumn: {
        const int at = value.toInt() - 1;
        const bool inserts = setting == TableSetting::InsertColumn;
        if (at < 0 || at >= columns + inserts)
            throw outOfRange();
        for (Row &row : m_rows) {
            if (inserts)
                row.cells.insert(row.cells.begin() + at, Cell{{}, look});
            else
                row.cells.erase(row.cells.begin() + at);
        }
        if (inserts)
            m_columns.insert(m_columns.begin() + at, Column{});
        else
            m_columns.erase(m_columns.begin() + at);
        return;
    }
    default: break;
    }

    const CellRange at = positions(range);
    for (int column = at.column1; column <= at.column2; ++column) {
        if (setting == TableSetting::ColumnWidth)
            m_columns[size_t(column)].width = std::clamp(value.toDouble(), 0.0, 100'000.0);
        else if (setting == TableSetting::ColumnAlign)
            m_columns[size_t(column)].align = value.toInt();
    }
    if (setting == TableSetting::ColumnWidth || setting == TableSetting::ColumnAlign)
        return;
    for (int row = at.row1; row <= at.row2; ++row) {
        if (setting == TableSetting::RowHeight) {
            m_rows[size_t(row)].height = std::clamp(value.toDouble(), 0.0, 100'000.0);
            continue;
        }
        for (int column = at.column1; column <= at.column2; ++column)
            change(m_rows[size_t(row)].cells[size_t(column)], setting, value);
    }
}

/// Columns without a width share what the others leave, by what their texts need.
std::vector<float> TableBuilder::columnWidths(const TableFrame &frame) const
{
    std::vector<float> widths(m_columns.size());
    double given = 0, needed = 0;
    for (size_t i = 0; i < m_columns.size(); ++i) {
        if (m_columns[i].width > 0) {
            widths[i] = float(m_columns[i].width);
            given += widths[i];
            continue;
        }
        double natural = narrowestColumn;
        for (const Row &row : m_rows) {
            const Cell &cell = row.cells[i];
            if (cell.columnSpan == 1 && !cell.text.isEmpty())
                natural = std::max(natural, measureText(readText(cell.text, cell.look)).width() + 2 * cellPadding + 1);
        }
        widths[i] = float(natural);
        needed += natural;
    }
    const double room = std::max(frame.width - given, 0.0);
    if (needed <= room || needed <= 0)
        return widths;
    for (size_t i = 0; i < m_columns.size(); ++i) {
        if (m_columns[i].width <= 0)
            widths[i] = float(std::max(narrowestColumn, widths[i] * room / needed));
    }
    return widths;
}

std::shared_ptr<LaidTable> TableBuilder::lay(const TableFrame &frame, PageDocument &document) const
{
    auto table = std::make_shared<LaidTable>();
    table->columns = int(m_columns.size());
    table->headerRows = m_hasHeader;
    table->columnWidths = columnWidths(frame);
    table->border = frame.border;
    table->pen = frame.pen;
    table->topBottomPen = frame.topBottomPen;
    table->leftRightPen = frame.leftRightPen;
    table->padding = cellPadding;
    for (size_t row = 0; row < m_rows.size(); ++row)
        layRow(*table, row, frame, document);
    makeRoomForSpans(*table);
    return table;
}

void TableBuilder::layMore(LaidTable &table, const TableFrame &frame, PageDocument &document) const
{
    for (size_t row = m_hasHeader; row < m_rows.size(); ++row)
        layRow(table, row, frame, document);
}

void TableBuilder::layRow(LaidTable &table, size_t number, const TableFrame &frame, PageDocument &document) const
{
    const Row &row = m_rows[number];
    const size_t first = table.cells.size();
    const size_t columns = m_columns.size();
    double height = std::max(row.height, 1.0);
    table.cells.resize(first + columns);

    for (size_t i = 0; i < columns; ++i) {
        TableCell &cell = table.cells[first + i];
        const Cell &source = row.cells[i];
        // Cells above or to the left may reach over this one.
        if (i > 0) {
            const TableCell &left = table.cells[first + i - 1];
            if (left.columnSpan > 1) {
                cell.covered = true;
                cell.columnSpan = left.columnSpan - 1;
                cell.rowSpan = left.rowSpan;
                continue;
            }
        }
        if (first >= columns) {
            const TableCell &above = table.cells[first + i - columns];
            if (above.rowSpan > 1) {
                cell.covered = true;
                cell.rowSpan = above.rowSpan - 1;
                cell.columnSpan = above.columnSpan;
                continue;
            }
        }

        cell.rowSpan = int(std::min<size_t>(size_t(source.rowSpan), m_rows.size() - number));
        cell.columnSpan = int(std::min<size_t>(size_t(source.columnSpan), columns - i));
        if (source.background && *source.background != quint32(-1))
            cell.background = rgbFromColor(*source.background);
        const int align = source.align.value_or(m_columns[i].align);
        cell.alignment = alignmentFromCode(align);
        cell.vertical = verticalAlignmentFromCode(align);

        const auto widths = table.columnWidths.begin() + ptrdiff_t(i);
        TextFrame cellFrame;
        cellFrame.width = std::max(1.0, std::accumulate(widths, widths + cell.columnSpan, 0.0) - 2 * cellPadding);
        if (!m_columns[i].wraps)
            cellFrame.width = 0;
        cellFrame.alignment = cell.alignment;
        cellFrame.lineSpacing = frame.lineSpacing;
        cellFrame.tab = frame.tab;
        TextLayout layout = layText(source.rich ? *source.rich : readText(source.text, source.look), cellFrame, document);
        cell.lines = std::move(layout.lines);
        cell.textHeight = float(layout.height);
        if (cell.rowSpan == 1)
            height = std::max(height, layout.height + cellPadding / 2);
    }
    table.rowHeights.push_back(float(height));
    if (frame.rowLimit <= 0 || height <= frame.rowLimit || row.height > 0)
        return;
    if (frame.splitsRows)
        splitLastRow(table, frame.rowLimit);
    else
        table.rowHeights.back() = float(frame.rowLimit);
}
