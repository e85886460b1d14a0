#pragma once

#include "editbarformats.h"
#include "fieldediting.h"
#include "pagedocument.h"

/// The parts of the bars that lie over a trait's row while it is edited.
enum class BarCell { Name, Level, Count, UpDown, RelativeLevel, Cost, Weight, Points };

/// Where the cells of a bar lie, as its format says. Cells that it doesn't name aren't shown.
struct EditBarLayout
{
    struct Place
    {
        BarCell cell;
        int left, width; ///< in the bar's units
        Alignment alignment;
    };

    int width = EditBarFormats::usualWidth;
    QList<Place> places;

    static EditBarLayout of(FieldEditor bar, const EditBarFormats &formats);
    const Place *find(BarCell cell) const;
};

/// What the cell shows for the field's trait.
QString barText(const PageField &field, BarCell cell);
/// Quirks and templates have no arrows, spells no relative level.
bool barHas(const PageField &field, BarCell cell);
/// The level of a combination follows from its attacks.
bool isLevelFixed(const PageField &field);
