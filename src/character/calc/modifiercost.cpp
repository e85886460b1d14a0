// What modifiers make of a trait's cost.

#include "calcnumbers.h"
#include "config.h"
#include "texts.h"
#include "traitcalculation.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

/// The modifiers that work together on the result of the tier before. The texts are formulas.
struct Tier
{
    QString additions;
    QString multipliers;
    QString percentages;
    Money raises;   ///< sum of the percentages with "+"
    Money discounts; ///< sum of those with "-"
    bool roundsUp = true;

    void take(QStringView value);

private:
    void takePercentage(Money percent, const QString &text)
    {
        (text.startsWith(u'-') ? discounts : raises) += percent;
        percentages += text;
    }
};

/// "+5", "-10%", "+0.5 CF", "x2", "/2"; anything else has no effect.
void Tier::take(QStringView value)
{
    const QChar sign = value.isEmpty() ? QChar() : value.front();
    QStringView number = trimBlanks(value.mid(1));
    const bool isPercent = number.endsWith(u'%');
    const bool isFactor = number.endsWith(u"cf", Qt::CaseInsensitive);
    const bool isSum = sign == u'+' || sign == u'-';
    if (isSum && (isPercent || isFactor))
        number = trimBlanks(number.chopped(isPercent ? 1 : 2));
    if (number.isEmpty())
        return;

    const QString signedNumber = sign + number.toString();
    if (isSum && isPercent) {
        takePercentage(leadingMoney(signedNumber), signedNumber);
    } else if (isSum && isFactor) {
        const Money percent = toMoney(leadingNumber(signedNumber) * 100);
        takePercentage(percent, percent < Money() ? percent.toText() : u'+' + percent.toText());
    } else if (isSum) {
        additions += signedNumber;
    } else if (sign == u'x' || sign == u'*') {
        multipliers += u'*' + number.toString();
    } else if (sign == u'/') {
        multipliers += signedNumber;
    }
}

Money factorOf(Money percent) { return toMoney((percent.toDouble() + 100) / 100); }

/// Halves to the even neighbour.
Money toCents(Money amount)
{
    const qint64 over = amount.units() % 100;
    return over == 0 ? amount : Money::fromUnits(qint64(roundHalfEven(amount.units() / 100.0)) * 100);
}

}

void TraitCalculation::CalcModifiers()
{
    if (m_item.Mods.isEmpty())
        return;

    constexpr int usualTier = 3;
    std::array<Tier, 6> tiers;
    for (clsMod &modifier : m_item.Mods) {
        modifier.Calculate();
        const QString wanted = modifier.TagItem(u"tier");
        const double position = wanted.isEmpty() ? usualTier : std::floor(solve(u"3+"_qs + wanted));
        Tier &tier = tiers[int(std::clamp(position, 0.0, 5.0))];
        const QString value = modifier.TagItem(u"value");
        if (value.isEmpty())
            modifier.setTagItem(u"value", u"+");
        tier.take(value);
        if (modifier.TagItem(u"round").startsWith(u'd', Qt::CaseInsensitive))
            tier.roundsUp = false;
    }

    const bool isEquipment = m_item.ItemType() == ItemTypes::Equipment;
    const auto rounded = [&](Money cost, bool up) {
        if (isEquipment)
            return toCents(cost);
        const Money whole = floorOf(cost);
        return whole != cost && up ? whole + Money::fromWhole(1) : whole;
    };
    const bool multiplies = m_character.Rules.ModMultPercents;
    const Money limit = Money::fromWhole(m_character.config().ModMaxNegPercentLimit);
    const bool roundsOnce = !tag(u"roundlastonly").isEmpty();

    Money cost = isEquipment ? leadingMoney(tag(u"premodscost")) : m_item.PreModsPoints;
    for (const Tier &tier : tiers) {
        if (!tier.additions.isEmpty())
            cost += toMoney(solve(u'0' + tier.additions));
        if (!tier.multipliers.isEmpty())
            cost = toMoney(solve(cost.toText() + tier.multipliers));
        if (multiplies) {
            cost = times(cost, factorOf(tier.raises));
            cost = times(cost, factorOf(std::max(tier.discounts, limit)));
        } else if (!tier.percentages.isEmpty()) {
            const Money percent = std::max(toMoney(solve(u'0' + tier.percentages)), limit);
            cost = toMoney(solve(u'(' + percent.toText() + u"+100)/100*"_qs + cost.toText()));
        }
        if (!roundsOnce)
            cost = rounded(cost, tier.roundsUp);
    }
    if (roundsOnce)
        cost = rounded(cost, true);

    if (isEquipment)
        setTag(u"cost", checked(cost).toText());
    else
        m_item.Points = checked(cost);
}
