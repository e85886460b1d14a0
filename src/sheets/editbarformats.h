#pragma once

#include <QString>

/// How the bars for editing a trait on the Quick View are divided: "<Name%78|UpDown%4.6|>Points%12.4". A cell has
/// its alignment, its name and its width, "%" of the bar or "+" in units. Sheets may replace the formats; the
/// Quick View puts the defaults back before it draws.
struct EditBarFormats
{
    static constexpr int usualWidth = 5535, upDownWidth = 255; ///< twips; those of the arrows are fixed

    QString ad;
    QString skill; ///< may begin with "barwidth=5535|"; its "+" widths are twips
    QString equipment;

    static EditBarFormats defaults();
};

/// The formats in force, for the whole program. Empty until the first Quick View.
EditBarFormats &editBarFormats();

/// Makes the cells of a script's format fill a bar. \a unitFactor is twips in a unit. The skill bar's format keeps
/// its widths in twips. Throws PageError 11 where the widths add up to nothing.
QString fittedEditBarFormat(const QString &format, int unitFactor, bool forSkills);
