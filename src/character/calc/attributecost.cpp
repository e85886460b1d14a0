// Attributes: the score that their levels give, and what the levels cost.

#include "calcnumbers.h"
#include "costprogression.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <cmath>

namespace {

struct ScoreLimit
{
    double highest = 0;     ///< none if it is not above 0
    bool ofTotal = false;   ///< bonuses count as well
};

}

void TraitCalculation::calculateAttribute()
{
    startExplanations();
    int level = m_item.Level;
    const double step = solveTag(u"step");
    const double base = solveTag(u"basevalue");
    const QString frozen = tag(u"pausedlevel").isEmpty() ? tag(u"frozenlevel") : QString();
    const double bonus = CalcApplicableSysBonus();
    setTag(u"syslevels", numberText(bonus));
    const double allBonuses = leadingNumber(tag(u"bonuslevels")) + bonus;

    const QString limitText = tag(u"maxscore");
    const qsizetype word = limitText.indexOf(u"limitingtotal", 0, Qt::CaseInsensitive);
    const ScoreLimit limit{solveLimit(word < 0 ? QStringView(limitText) : QStringView(limitText).first(word)).value_or(0),
                           word >= 0};
    const double lowest = solveTag(u"minscore");

    // Each limit is applied once, in this order; the last may leave the result outside an earlier one.
    const auto score = [&] { return level * step + base; };
    if (step != 0) {
        const double limitedBonuses = limit.ofTotal ? allBonuses : 0;
        if (limit.highest > 0 && score() + limitedBonuses > limit.highest)
            level = floorToWhole((limit.highest - base - limitedBonuses) / step);
        if (score() < lowest)
            level = floorToWhole((lowest - base) / step);
        if (!frozen.isEmpty())
            level = std::max(level, leadingWhole(frozen));
    }

    setTag(u"basescore", numberText(score()));
    double total = score() + allBonuses;
    if (const int rounding = toWhole(solveTag(u"round")); rounding != 0)
        total = std::floor(rounding < 0 ? total : total + 0.5);
    if (!std::isfinite(total))
        throw CalculationError("a number is out of range");
    const Money cost = step != 0 ? CalcStatPoints(level, true) : Money();

    m_item.Level = level;
    m_item.Score = total;
    m_item.BasePoints = m_item.Points = m_item.PreModsPoints = cost;
    listConditionals();
}

Money TraitCalculation::CalcStatPoints(int levels, bool multiplyIt) const
{
    const QString text = tag(levels < 0 ? u"down" : u"up");
    if (text.isEmpty())
        return {};
    const Money cost = CostProgression(text).costOf(toWhole(std::abs(double(levels))));
    const QString multiplier = tag(u"inplaymult");
    if (!m_character.InPlay() || !multiplyIt || multiplier.isEmpty())
        return cost;
    return checked(times(cost, leadingMoney(multiplier)) - leadingMoney(tag(u"frozencost")));
}
