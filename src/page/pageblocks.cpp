#include "pageblocks.h"
#include "pagefont.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace {

constexpr double sameLine = 20; // twips by which texts of one line may differ in height
constexpr double sameText = 20; // and the largest gap within one text

void append(std::vector<TextRun> &runs, const LaidLine &line)
{
    for (const LineRun &run : line.runs) {
        if (runs.empty() || runs.back().format != run.format)
            runs.push_back({run.format, {}});
        runs.back().text += run.text;
    }
}

class BlockReader
{
public:
    std::vector<PageBlock> read(const PageDocument &document)
    {
        m_document = &document;
        for (const auto &page : document.pages) {
            m_filled.clear();
            for (const PageItem &item : page->items)
                std::visit([this](const auto &value) { take(value); }, item);
            ++m_page;
        }
        for (PageBlock &block : m_blocks) {
            if (auto *text = std::get_if<TextBlock>(&block))
                std::ranges::sort(text->pieces, {}, &TextPiece::x);
        }
        return std::move(m_blocks);
    }

private:
    TextBlock *openText() { return m_open ? std::get_if<TextBlock>(&m_blocks.back()) : nullptr; }

    void take(const PlacedLine &placed)
    {
        if (placed.furniture)
            return;
        TextBlock *block = openText();
        const bool continues = block && m_lastEnd == LineEnd::Wrapped;
        const bool beside = block && !continues && block->lastPage == m_page && std::abs(placed.position.y() - m_lastY) < sameLine
            && (block->lines == 1 || m_lastEnd == LineEnd::Open);
        if (!continues && !beside) {
            m_blocks.push_back(TextBlock{m_page,
                                         m_page,
                                         placed.position.y(),
                                         0,
                                         placed.left,
                                         placed.right,
                                         placed.left,
                                         placed.line.alignment,
                                         1,
                                         spacing(placed.line),
                                         ground(placed.position, placed.line.width, placed.line.height),
                                         {}});
            block = std::get_if<TextBlock>(&m_blocks.back());
            m_open = true;
        } else if (continues) {
            ++block->lines;
            const bool isLeft = placed.line.alignment == Alignment::Left || placed.line.alignment == Alignment::Justify;
            if (isLeft && block->lines == 2 && placed.left == float(block->lastLeft)) // not in the next column
                block->left = placed.position.x(); // below a first line with an indent of its own
        }

        const double x = placed.position.x();
        if (!placed.line.runs.empty()) {
            const bool joins = continues
                || (beside && !block->pieces.empty() && std::abs(x - block->pieces.back().end) < sameText);
            if (!joins || block->pieces.empty())
                block->pieces.push_back({x, x, {}});
            append(block->pieces.back().runs, placed.line);
            block->pieces.back().end = x + placed.line.advance();
        }
        block->lastPage = m_page;
        block->lastLeft = placed.left;
        block->bottom = placed.position.y() + placed.line.height;
        m_lastEnd = placed.line.end;
        m_lastY = placed.position.y();
    }

    void take(const PlacedTable &placed)
    {
        auto *known = m_blocks.empty() ? nullptr : std::get_if<TableBlock>(&m_blocks.back());
        if (known && known->table == placed.table && known->endRow == placed.firstRow) {
            known->lastPage = m_page;
            known->bottom = placed.position.y() + placed.height();
            known->lastLeft = placed.position.x();
            known->endRow = placed.endRow;
            return;
        }
        add(TableBlock{m_page, m_page, placed.position, placed.position.y() + placed.height(), placed.position.x(),
                       ground(placed.position, placed.table->width(), placed.height()), placed.table, placed.firstRow,
                       placed.endRow, placed.withHeader});
    }

    void take(const PlacedPicture &picture)
    {
        add(PictureBlock{m_page, &picture});
        m_filled.emplace_back(picture.box, qRgb(255, 255, 255));
    }

    /// Within a paragraph it stays at its place there.
    void take(const RawExport &raw)
    {
        TextBlock *block = openText();
        if (block && m_lastEnd == LineEnd::Open && !block->pieces.empty())
            block->pieces.back().runs.push_back({-1, raw.text});
        else
            add(RawBlock{m_page, raw.text});
    }

    void take(const Shape &shape)
    {
        if (shape.brush.style == Brush::Solid && (shape.kind == Shape::Kind::Rectangle || shape.kind == Shape::Kind::Ellipse))
            m_filled.emplace_back(shape.box.normalized(), shape.brush.color | 0xFF000000);
    }

    double spacing(const LaidLine &line) const
    {
        double ascent = 0, below = 0;
        for (const LineRun &run : line.runs) {
            const PageFont &font = PageFont::of(m_document->format(run.format));
            ascent = std::max(ascent, font.ascent());
            below = std::max(below, font.lineHeight() - font.ascent());
        }
        return ascent + below > 0 ? double(line.height) / (ascent + below) : 1;
    }

    QRgb ground(QPointF position, double width, double height) const
    {
        const QPointF middle = position + QPointF(width, height) / 2;
        for (const auto &[box, color] : m_filled | std::views::reverse) {
            if (box.contains(middle))
                return color;
        }
        return 0;
    }

    void add(PageBlock block)
    {
        m_blocks.push_back(std::move(block));
        m_open = false;
    }

    const PageDocument *m_document = nullptr;
    std::vector<PageBlock> m_blocks;
    std::vector<std::pair<QRectF, QRgb>> m_filled; ///< shapes and pictures on this page, so far
    int m_page = 0;
    bool m_open = false; ///< more text may join the last block
    LineEnd m_lastEnd = LineEnd::Paragraph;
    double m_lastY = 0;
};

} // namespace

std::vector<int> TableBlock::rows() const
{
    std::vector<int> rows;
    for (int row = 0; withHeader && row < table->headerRows; ++row)
        rows.push_back(row);
    for (int row = firstRow; row < endRow; ++row)
        rows.push_back(row);
    return rows;
}

std::vector<PageBlock> readBlocks(const PageDocument &document) { return BlockReader().read(document); }

std::vector<std::vector<TextRun>> cellParagraphs(const TableCell &cell)
{
    std::vector<std::vector<TextRun>> paragraphs(1);
    for (const LaidLine &line : cell.lines) {
        // An empty line is as high as the one above, when there is a blank in it.
        if (line.runs.empty() && paragraphs.size() > 1 && !paragraphs[paragraphs.size() - 2].empty())
            paragraphs.back().push_back({paragraphs[paragraphs.size() - 2].back().format, u" "_qs});
        append(paragraphs.back(), line);
        if (line.end == LineEnd::Paragraph && &line != &cell.lines.back())
            paragraphs.emplace_back();
    }
    return paragraphs;
}
