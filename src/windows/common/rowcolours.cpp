#include "rowcolours.h"

#include <QGuiApplication>
#include <QPalette>

namespace {

struct Colours
{
    QColor highlighted, owned, inactive; ///< behind the text
    QColor bonuses, hidden, hiddenBonuses;
};

const Colours &presentColours()
{
    static const Colours light{{255, 255, 204}, {255, 255, 192}, {255, 192, 192}, {0, 0, 255}, {170, 170, 170}, {170, 170, 255}};
    static const Colours dark{{78, 74, 30}, {66, 62, 22}, {104, 44, 44}, {140, 180, 255}, {130, 130, 130}, {110, 120, 175}};
    return QGuiApplication::palette().color(QPalette::Base).lightness() < 128 ? dark : light;
}

} // namespace

CellColours cellColours(const RowLooks &looks, int column, int nameColumn)
{
    const Colours &colours = presentColours();
    CellColours cell;
    if (looks.isHighlighted)
        cell.background = colours.highlighted;
    if (looks.isOwned)
        cell.background = colours.owned;
    if (looks.isInactive && column == 0)
        cell.background = colours.inactive;

    const bool isGrey = looks.isHidden || looks.isOutOfReach;
    if (isGrey)
        cell.text = colours.hidden;
    if (looks.hasBonuses && column == nameColumn)
        cell.text = isGrey ? colours.hiddenBonuses : colours.bonuses;
    return cell;
}

QString looksText(const RowLooks &looks)
{
    const std::pair<bool, const char *> states[] = {
        {looks.isHighlighted, "Highlighted"},     {looks.isOwned, "Belongs to another trait"},
        {looks.isInactive, "Grants no bonuses"},  {looks.isHidden, "Hidden"},
        {looks.hasBonuses, "Changed by bonuses"}, {looks.isOutOfReach, "Prerequisites are missing"},
    };
    QStringList texts;
    for (const auto &[applies, text] : states) {
        if (applies)
            texts += QString::fromLatin1(text);
    }
    return texts.join(u'\n');
}
