#pragma once

#include "richtext.h"

#include <span>

/// The rows of a table as one grid. Rows tell only where their own cells end, so a cell reaches over as many columns as other
/// rows divide it into.
struct RichGrid
{
    struct Cell
    {
        int row = 0, column = 0;
        int rows = 1, columns = 1;
        QString words; ///< lines around it, colour, place of its text
        std::vector<const RichParagraph *> paragraphs = {}; ///< at least one
    };

    std::vector<double> edges;     ///< where columns end, in twips
    std::vector<QString> rowWords; ///< one for each row
    std::vector<Cell> cells;       ///< row by row

    /// Nothing if the table is damaged beyond use. The paragraphs must outlive the grid.
    static RichGrid of(std::span<const RichParagraph> paragraphs);
    bool isEmpty() const { return cells.empty(); }
};
