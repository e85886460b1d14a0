#pragma once

#include "pagedrawing.h"

#include <vector>

/// One trait in a list on a built-in page.
struct BlockRow
{
    struct Value
    {
        double left;
        QString text;
    };

    clsItem *item = nullptr;
    QString text;              ///< wraps in its column
    std::vector<Value> values; ///< beside it, on the first line
    QString points;            ///< in brackets at the right
    QStringList details = {};  ///< small print below
};

struct BlockSection
{
    QString heading; ///< under a rule; the first section of a block has none
    std::vector<BlockRow> rows;
};

/// A list of traits with its title, which is a button for adding more. It is drawn as large as its room allows, from
/// the usual size down to the smallest; at that size it is cut, and says so.
struct TraitBlock
{
    struct Heading
    {
        double left;
        QString text;
    };

    QString title;   ///< "Advantages"
    QString word;    ///< "ads", of the button
    QString rowTag;  ///< "*ad"
    double left = 0, right = 0;
    double textWidth = 0; ///< of the traits' names
    double detailWidth = 0;
    bool hasPoints = true;
    bool mayStandAlone = true;  ///< draws its title even where there is no room
    bool isShaded = true;       ///< where the user wants it
    int linesForHeading = 1;    ///< that a section needs to begin
    std::vector<Heading> headings = {}; ///< of the columns
    double headingsTop = 1.5;   ///< in lines below the title
    QString tallHeading = {};   ///< one that wraps over two lines, at the last column
    double tallHeadingLeft = 0;
    std::vector<BlockSection> sections = {};

    static constexpr double indent = 270;       ///< of the texts, for the flags
    static constexpr double pointsWidth = 720;
    double textLeft() const { return left + indent; }
    double pointsLeft() const { return right - pointsWidth; }

    /// Returns where the list ends.
    double draw(PageDrawing &page, double top, double bottom) const;
};

/// "Wealth (Comfortable) (Inherited)"
QString nameWithLevel(KIVCharacter &character, clsItem &item);

// The lists of the built-in pages. Hidden traits are left out.
TraitBlock advantagesBlock(PageDrawing &page);
TraitBlock disadvantagesBlock(PageDrawing &page);
TraitBlock perksBlock(PageDrawing &page);
TraitBlock quirksBlock(PageDrawing &page);
TraitBlock templatesBlock(PageDrawing &page);
TraitBlock skillsBlock(PageDrawing &page);
TraitBlock spellsBlock(PageDrawing &page);
TraitBlock equipmentBlock(PageDrawing &page);
