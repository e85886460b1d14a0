#include "richgrid.h"

#include "twips.h"

#include <algorithm>

namespace {

constexpr size_t mostCells = 100'000;

/// A cell that its row doesn't tell of gets an inch.
double edgeOf(const RichRow &row, int cell)
{
    if (cell < int(row.cells.size()))
        return row.cells[size_t(cell)].edge;
    return (row.cells.empty() ? 0 : row.cells.back().edge) + twipsPerInch * double(cell + 1 - int(row.cells.size()));
}

int cellsOf(std::span<const RichParagraph> row)
{
    int cells = int(row.front().row->cells.size());
    for (const RichParagraph &paragraph : row)
        cells = std::max(cells, paragraph.cell + 1);
    return cells;
}

/// Whether the cell goes on from the one above or to the left, and its text is for them.
bool joins(RichGrid &grid, const RichGrid::Cell &cell)
{
    const bool isBelow = cell.words.contains(u"\\clvmrg"_qs);
    if (!isBelow && !cell.words.contains(u"\\clmrg"_qs))
        return false;
    const auto neighbour = std::find_if(grid.cells.rbegin(), grid.cells.rend(), [&](const RichGrid::Cell &other) {
        return isBelow ? other.column == cell.column && other.columns == cell.columns && other.row + other.rows == cell.row
                       : other.row == cell.row && other.rows == 1 && other.column + other.columns == cell.column;
    });
    if (neighbour == grid.cells.rend())
        return false;
    isBelow ? neighbour->rows += 1 : neighbour->columns += cell.columns;
    for (const RichParagraph *paragraph : cell.paragraphs) {
        if (!paragraph->text().isEmpty())
            neighbour->paragraphs.push_back(paragraph);
    }
    return true;
}

} // namespace

RichGrid RichGrid::of(std::span<const RichParagraph> paragraphs)
{
    RichGrid grid;
    std::vector<std::span<const RichParagraph>> rows;
    for (auto begin = paragraphs.begin(); begin != paragraphs.end();) {
        const auto end = std::find_if(begin, paragraphs.end(), [&](const RichParagraph &p) { return p.row != begin->row; });
        rows.emplace_back(begin, end);
        for (int cell = 0; cell < cellsOf(rows.back()); ++cell)
            grid.edges.push_back(edgeOf(*begin->row, cell));
        begin = end;
    }
    std::ranges::sort(grid.edges);
    grid.edges.erase(std::unique(grid.edges.begin(), grid.edges.end()), grid.edges.end());
    if (grid.edges.size() * rows.size() > mostCells)
        return {};

    const int columns = int(grid.edges.size());
    for (size_t number = 0; number < rows.size(); ++number) {
        const RichRow &row = *rows[number].front().row;
        grid.rowWords.push_back(row.words);
        int column = 0;
        for (int cell = 0; cell < cellsOf(rows[number]); ++cell) {
            const int end = int(std::ranges::upper_bound(grid.edges, edgeOf(row, cell)) - grid.edges.begin());
            Cell made{int(number), column, 1, std::max(1, end - column),
                      cell < int(row.cells.size()) ? row.cells[size_t(cell)].words : QString()};
            for (const RichParagraph &paragraph : rows[number]) {
                if (paragraph.cell == cell)
                    made.paragraphs.push_back(&paragraph);
            }
            if (made.column >= columns) { // edges that run backwards leave no room
                grid.cells.back().paragraphs.insert(grid.cells.back().paragraphs.end(), made.paragraphs.begin(),
                                                    made.paragraphs.end());
                continue;
            }
            made.columns = std::min(made.columns, columns - column);
            column += made.columns;
            if (!joins(grid, made))
                grid.cells.push_back(std::move(made));
        }
    }
    return grid;
}
