#include "pagedocument.h"

#include "textfile.h"

#include <QDataStream>
#include <QIODevice>
#include <QtMath>

#include <algorithm>
#include <numeric>

size_t qHash(const TextFormat &f, size_t seed)
{
    const int flags = f.bold | f.italic << 1 | f.underline << 2 | f.strikeout << 3 | (f.script + 1) << 4;
    return qHashMulti(seed, f.fontName, f.fontSize, flags, f.color, f.background);
}

QString LaidLine::text() const
{
    QString result;
    for (const LineRun &run : runs)
        result += run.text;
    return result;
}

QPolygonF outline(const Shape &shape)
{
    if (shape.kind != Shape::Kind::Arc)
        return shape.points;
    constexpr int steps = 48;
    const QPointF center = shape.box.center();
    const double length = shape.arcLength();
    QPolygonF points;
    for (int i = 0; i <= steps; ++i) {
        const double angle = qDegreesToRadians(shape.start + length * i / steps);
        points << center + QPointF(std::cos(angle) * shape.box.width() / 2, -std::sin(angle) * shape.box.height() / 2);
    }
    return points;
}

QList<int> Brush::hatchAngles() const
{
    switch (style) {
    case 2: return {0};
    case 3: return {90};
    case 4: return {45};
    case 5: return {-45};
    case 6: return {0, 90};
    default: return isHatched() ? QList<int>{45, -45} : QList<int>(); // 7, and whatever a sheet or file may say beyond it
    }
}

double Shape::arcLength() const
{
    const double length = std::fmod(end - start, 360.0);
    return length <= 0 ? length + 360 : length;
}

float LaidTable::width() const { return std::accumulate(columnWidths.begin(), columnWidths.end(), 0.F); }

int LaidTable::joinedEnd(int row) const
{
    int end = row + 1;
    for (; row < end; ++row) {
        for (int column = 0; column < columns; ++column)
            end = std::min(std::max(end, row + cell(row, column).rowSpan), rows());
    }
    return end;
}

TableLines TableLines::of(int border)
{
    //                              top    bottom sides  rows   columns header
    constexpr TableLines styles[] = {{},
                                     {false, true},
                                     {true},
                                     {true, true},
                                     {true, true, true},
                                     {false, false, false, false, true},
                                     {true, true, false, false, true},
                                     {true, true, true, true, true},
                                     {true, true, true, true},
                                     {true, true, true, false, true},
                                     {false, false, false, false, false, true}};
    return border >= 0 && border < int(std::size(styles)) ? styles[border] : TableLines{};
}

float PlacedTable::height() const
{
    const auto &heights = table->rowHeights;
    const float header = withHeader ? std::accumulate(heights.begin(), heights.begin() + table->headerRows, 0.F) : 0.F;
    return std::accumulate(heights.begin() + firstRow, heights.begin() + endRow, header);
}

int PageDocument::formatIndex(const TextFormat &format)
{
    const auto known = m_indexes.constFind(format);
    if (known != m_indexes.constEnd())
        return *known;
    m_formats.push_back(format);
    return m_indexes.insert(format, int(m_formats.size()) - 1).value();
}

PageDocument PageDocument::range(int first, int last) const
{
    PageDocument result = *this;
    const int end = std::clamp(last, 0, int(pages.size()));
    const int begin = std::clamp(first - 1, 0, end);
    result.pages.assign(pages.begin() + begin, pages.begin() + end);
    return result;
}

// The file: a mark, a version, and the members in the order in which they are declared. Tables that go over
// several pages are stored once.

namespace {

constexpr quint32 fileMark = 0x51504147; // "QPAG"
constexpr quint32 fileVersion = 2; // 1 had no colours behind texts

// Each names the members of a record, for the writer and the reader alike.
template<class S> void transfer(S &s, TextFormat &f)
{
    s(f.fontName, f.fontSize, f.bold, f.italic, f.underline, f.strikeout, f.script, f.color);
}
template<class S> void transfer(S &s, LineRun &r) { s(r.format, r.x, r.width, r.text); }
template<class S> void transfer(S &s, LaidLine &l) { s(l.x, l.y, l.width, l.height, l.ascent, l.end, l.alignment, l.runs); }
template<class S> void transfer(S &s, PlacedLine &p) { s(p.position, p.line, p.clip, p.angle, p.left, p.right, p.furniture); }
template<class S> void transfer(S &s, Pen &p) { s(p.color, p.style, p.width); }
template<class S> void transfer(S &s, Brush &b) { s(b.color, b.style); }
template<class S> void transfer(S &s, Shape &h) { s(h.kind, h.box, h.rounding, h.start, h.end, h.points, h.pen, h.brush); }
template<class S> void transfer(S &s, PlacedPicture &p) { s(p.image, p.box); }
template<class S> void transfer(S &s, TableCell &c)
{
    s(c.lines, c.textHeight, c.rowSpan, c.columnSpan, c.covered, c.alignment, c.vertical, c.background);
}
template<class S> void transfer(S &s, LaidTable &t)
{
    s(t.columns, t.headerRows, t.columnWidths, t.rowHeights, t.cells, t.border, t.pen, t.topBottomPen, t.leftRightPen, t.padding);
}
template<class S> void transfer(S &s, PlacedTable &t) { s(t.table, t.position, t.firstRow, t.endRow, t.withHeader); }
template<class S> void transfer(S &s, RawExport &r) { s(r.text); }
template<class S> void transfer(S &s, Page &p) { s(p.width, p.height, p.margins, p.background, p.continues, p.items); }

/// Writes values and what they consist of.
class Writer
{
public:
    explicit Writer(QDataStream &stream) : stream(stream) { }

    template<class... T> void operator()(const T &...values) { (write(values), ...); }

private:
    template<class T> void write(const T &value)
    {
        if constexpr (std::is_enum_v<T>)
            stream << quint8(value);
        else if constexpr (std::is_same_v<T, float>)
            stream << double(value);
        else if constexpr (requires { stream << value; })
            stream << value;
        else
            transfer(*this, const_cast<T &>(value));
    }
    template<class T> void write(const std::vector<T> &values)
    {
        stream << quint32(values.size());
        for (const T &value : values)
            write(value);
    }
    void write(const std::shared_ptr<const LaidTable> &table)
    {
        const auto known = std::ranges::find(tables, table.get());
        stream << quint32(known - tables.begin());
        if (known != tables.end())
            return;
        tables.push_back(table.get());
        write(*table);
    }
    void write(const PageItem &item)
    {
        stream << quint8(item.index());
        std::visit([this](const auto &value) { write(value); }, item);
    }

    QDataStream &stream;
    std::vector<const LaidTable *> tables;
};

constexpr quint8 lastOf(Alignment) { return quint8(Alignment::Justify); }
constexpr quint8 lastOf(VerticalAlignment) { return quint8(VerticalAlignment::Bottom); }
constexpr quint8 lastOf(LineEnd) { return quint8(LineEnd::Paragraph); }
constexpr quint8 lastOf(Shape::Kind) { return quint8(Shape::Kind::Polyline); }

/// No length, angle or size of a page comes near the limit.
bool isSane(double number) { return std::abs(number) < 1e7; }
bool isSane(QPointF point) { return isSane(point.x()) && isSane(point.y()); }
bool isSane(const QRectF &box) { return isSane(box.topLeft()) && isSane(box.bottomRight()); }
bool isSane(const QMarginsF &m) { return isSane({m.left(), m.top()}) && isSane({m.right(), m.bottom()}); }

class DocumentReader
{
public:
    explicit DocumentReader(QDataStream &stream) : stream(stream) { }

    template<class... T> void operator()(T &...values) { (read(values), ...); }
    bool failed() const { return stream.status() != QDataStream::Ok; }
    void fail() { stream.setStatus(QDataStream::ReadCorruptData); }

private:
    template<class T> void read(T &value)
    {
        if constexpr (std::is_enum_v<T>) {
            quint8 number = 0;
            stream >> number;
            if (number > lastOf(value))
                fail();
            else
                value = T(number);
        } else if constexpr (std::is_same_v<T, float>) {
            double number = 0;
            read(number);
            value = failed() ? 0 : float(number);
        } else if constexpr (requires { stream >> value; }) {
            stream >> value;
            if constexpr (std::is_same_v<T, double> || std::is_same_v<T, QPointF> || std::is_same_v<T, QRectF>
                          || std::is_same_v<T, QMarginsF>) {
                if (!isSane(value))
                    fail();
            }
        } else {
            transfer(*this, value);
        }
    }
    /// How many elements follow. No file can claim more than it has bytes for.
    quint32 readCount(int bytesForEach)
    {
        quint32 count = 0;
        stream >> count;
        if (count > stream.device()->bytesAvailable() / bytesForEach)
            fail();
        return failed() ? 0 : count;
    }
    template<class T> void read(std::vector<T> &values)
    {
        const quint32 count = readCount(1);
        for (quint32 i = 0; i < count && !failed(); ++i)
            read(values.emplace_back());
    }
    void read(QPolygonF &points)
    {
        points.resize(readCount(2 * sizeof(double)));
        for (QPointF &point : points)
            read(point);
    }
    void read(std::shared_ptr<const LaidTable> &table)
    {
        quint32 position = 0;
        stream >> position;
        if (position < tables.size()) {
            table = tables[position];
            return;
        }
        auto fresh = std::make_shared<LaidTable>();
        read(*fresh);
        table = fresh;
        tables.push_back(table);
    }
    void read(PageItem &item)
    {
        quint8 kind = 0;
        stream >> kind;
        readKind<0>(item, kind);
    }
    template<size_t I> void readKind(PageItem &item, quint8 kind)
    {
        if constexpr (I == std::variant_size_v<PageItem>)
            fail();
        else if (I == kind)
            read(item.emplace<I>());
        else
            readKind<I + 1>(item, kind);
    }

    QDataStream &stream;
    std::vector<std::shared_ptr<const LaidTable>> tables;
};

bool isSound(const std::vector<LaidLine> &lines, size_t formats)
{
    return std::ranges::all_of(lines, [&](const LaidLine &line) {
        return std::ranges::all_of(line.runs,
                                   [&](const LineRun &run) { return run.format >= 0 && size_t(run.format) < formats; });
    });
}

/// What drawing relies on without looking.
bool isSound(const PageItem &item, size_t formats)
{
    if (const auto *placed = std::get_if<PlacedLine>(&item))
        return isSound(std::vector{placed->line}, formats);
    const auto *placed = std::get_if<PlacedTable>(&item);
    if (!placed)
        return true;
    const LaidTable &table = *placed->table;
    return table.columns >= 0 && table.columnWidths.size() == size_t(table.columns)
        && table.cells.size() == table.rowHeights.size() * size_t(table.columns) && table.headerRows >= 0
        && table.headerRows <= table.rows() && placed->firstRow >= 0 && placed->firstRow <= placed->endRow
        && placed->endRow <= table.rows() && std::ranges::all_of(table.cells, [&](const TableCell &cell) {
               return isSound(cell.lines, formats) && cell.rowSpan > 0 && cell.rowSpan <= table.rows() && cell.columnSpan > 0
                   && cell.columnSpan <= table.columns;
           });
}

} // namespace

bool PageDocument::save(const QString &fileName, QString *error) const
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream.setVersion(QDataStream::Qt_6_4);
    stream << fileMark << fileVersion << title << header << footer;
    Writer write(stream);
    write(headerFormat, m_formats);
    stream << quint32(pages.size());
    for (const auto &page : pages)
        write(*page);
    stream << headerFormat.background;
    for (const TextFormat &format : m_formats)
        stream << format.background;
    return writeFile(fileName, bytes, error);
}

bool PageDocument::load(const QString &fileName, QString *error)
{
    const std::optional<QByteArray> bytes = readFile(fileName, error);
    if (!bytes)
        return false;
    QDataStream stream(*bytes);
    stream.setVersion(QDataStream::Qt_6_4);
    quint32 mark = 0, version = 0, count = 0;
    PageDocument fresh;
    stream >> mark >> version >> fresh.title >> fresh.header >> fresh.footer;
    DocumentReader read(stream);
    if (mark != fileMark || version < 1 || version > fileVersion)
        read.fail();
    read(fresh.headerFormat, fresh.m_formats);
    stream >> count;
    for (quint32 i = 0; i < count && !read.failed(); ++i) {
        fresh.pages.push_back(std::make_shared<Page>());
        read(*fresh.pages.back());
    }
    if (version > 1) {
        stream >> fresh.headerFormat.background;
        for (TextFormat &format : fresh.m_formats)
            stream >> format.background;
        if (stream.status() != QDataStream::Ok)
            read.fail();
    }
    const auto isLength = [](double twips) { return twips >= 1 && twips < 1e6; };
    for (const auto &page : fresh.pages) {
        if (!isLength(page->width) || !isLength(page->height)
            || !std::ranges::all_of(page->items, [&](const PageItem &i) { return isSound(i, fresh.m_formats.size()); }))
            read.fail();
    }
    if (read.failed()) {
        if (error)
            *error = QStringLiteral("The file holds no undamaged pages");
        return false;
    }
    for (int i = 0; i < int(fresh.m_formats.size()); ++i)
        fresh.m_indexes.insert(fresh.m_formats[size_t(i)], i);
    *this = std::move(fresh);
    return true;
}
