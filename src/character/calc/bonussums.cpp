// Sums the bonuses that act on a trait, and explains each of them to the user.

#include "bonus.h"
#include "bonustext.h"
#include "calcnumbers.h"
#include "calculationflags.h"
#include "calculationstate.h"
#include "traitcalculation.h"

/// Which bonuses count, and how.
struct TraitCalculation::BonusSum
{
    bool multiplies;
    QStringView affects; ///< "level" or "points"
    bool conditional;
    bool inPoints = true; ///< rounded to four decimals at every step
};

namespace {

QString giverName(const clsBonus &bonus)
{
    const clsItem *giver = rootOwnerItem(bonus);
    return giver ? giver->FullName() : QString();
}

/// "+2" or "x2"
QString valueText(const clsBonus &bonus)
{
    return bonus.isMultiplier() ? u'x' + numberText(bonus.Value) : signedText(bonus.Value);
}

}

void TraitCalculation::startExplanations()
{
    m_item.BonusListItems.clear();
    m_item.ConditionalListItems.clear();
}

/// Conditional bonuses count for nothing, but the user sees them.
void TraitCalculation::listConditionals()
{
    ConditionalApplicableLevelMult();
    ConditionalApplicablePointMult();
    ConditionalApplicableSysBonus();
    ConditionalApplicableSysPoints();
}

double TraitCalculation::sumBonuses(const BonusSum &sum)
{
    const bool ofLevels = sum.affects == u"level";
    double result = sum.multiplies ? 1 : 0;
    for (const clsBonus *bonus : sum.conditional ? m_item.AffectedByConditionals : m_item.AffectedByBonuses) {
        if (bonus->isMultiplier() != sum.multiplies || bonus->Affects != sum.affects || bonus->Value == 0)
            continue;
        if (ofLevels && !sum.multiplies && m_item.ItemType() == ItemTypes::Skill && m_item.Points == Money()
            && m_item.BaseLevel == 0) {
            return 0; // an unlearnt skill gets no levels
        }
        result = sum.multiplies ? result * bonus->Value : result + bonus->Value;
        if (sum.inPoints)
            result = toMoney(result).toDouble();

        if (!sum.conditional && !bonus->ListAs.isEmpty()) {
            m_item.BonusListItems += BonusListAsSpecialCaseSubs(bonus->ListAs, *bonus);
            continue;
        }
        const QString line = valueText(*bonus) + (ofLevels ? u""_qs : u"pts"_qs) + u" from '"_qs + giverName(*bonus) + u'\'';
        if (!sum.conditional)
            m_item.BonusListItems += line;
        else
            m_item.ConditionalListItems += bonus->Notes.isEmpty() ? line : line + u" when "_qs + bonus->Notes;
    }
    return result;
}

double TraitCalculation::CalcApplicableSysBonus() { return sumBonuses({false, u"level", false, false}); }
Money TraitCalculation::CalcApplicableLevelMult() { return toMoney(sumBonuses({true, u"level", false})); }
Money TraitCalculation::CalcApplicablePointMult() { return toMoney(sumBonuses({true, u"points", false})); }
Money TraitCalculation::CalcApplicableSysPoints() { return toMoney(sumBonuses({false, u"points", false})); }
Money TraitCalculation::ConditionalApplicableSysBonus() { return toMoney(sumBonuses({false, u"level", true})); }
Money TraitCalculation::ConditionalApplicableLevelMult() { return toMoney(sumBonuses({true, u"level", true})); }
Money TraitCalculation::ConditionalApplicablePointMult() { return toMoney(sumBonuses({true, u"points", true})); }
Money TraitCalculation::ConditionalApplicableSysPoints() { return toMoney(sumBonuses({false, u"points", true})); }

void TraitCalculation::listTargetBonus(const clsBonus &bonus)
{
    const clsItem *giver = rootOwnerItem(bonus);
    if (!showsBonusFrom(giver))
        return;
    if (!bonus.ListAs.isEmpty()) {
        m_item.BonusListItems += BonusListAsSpecialCaseSubs(bonus.ListAs, bonus);
        return;
    }
    const QString value = bonus.Affects == u"otherstring" ? bonus.StringValue : valueText(bonus);
    m_item.BonusListItems += value + u' ' + bonus.TargetTag + u" from '"_qs + giverName(bonus) + u'\'';
}

/// Takes in the bonuses aimed at one tag that \a counts accepts.
template<class Counts>
TraitCalculation::TagBonuses TraitCalculation::sumTargetBonuses(QStringView targetTag, Counts counts)
{
    TagBonuses sums;
    if (m_item.AffectedByBonuses.isEmpty())
        return sums;
    const QString wanted = targetTag.toString().toLower();
    for (const clsBonus *bonus : m_item.AffectedByBonuses) {
        const bool isText = bonus->Affects == u"otherstring";
        if (bonus->TargetTag != wanted || (!isText && bonus->Affects != u"other") || bonus->Value == 0
            || !counts(bonus->isMultiplier(), isText)) {
            continue;
        }
        if (isText)
            sums.text += bonus->StringValue;
        else if (bonus->isMultiplier())
            sums.multiply = toMoney(sums.multiply.toDouble() * bonus->Value);
        else
            sums.add = toMoney(sums.add.toDouble() + bonus->Value);
        listTargetBonus(*bonus);
    }
    return sums;
}

Money TraitCalculation::CalcApplicableTargetTagBonus(QStringView targetTag)
{
    return sumTargetBonuses(targetTag, [](bool multiplies, bool isText) { return !multiplies && !isText; }).add;
}

Money TraitCalculation::CalcApplicableTargetTagMult(QStringView targetTag)
{
    return sumTargetBonuses(targetTag, [](bool multiplies, bool isText) { return multiplies && !isText; }).multiply;
}

QString TraitCalculation::CalcApplicableTargetTagBonusString(QStringView targetTag)
{
    return sumTargetBonuses(targetTag, [](bool multiplies, bool isText) { return !multiplies && isText; }).text;
}

QString TraitCalculation::CalcApplicableTargetTagMultString(QStringView targetTag)
{
    return sumTargetBonuses(targetTag, [](bool multiplies, bool isText) { return multiplies && isText; }).text;
}

TraitCalculation::TagBonuses TraitCalculation::GetApplicableTargetTagBonuses(QStringView targetTag)
{
    return sumTargetBonuses(targetTag, [](bool multiplies, bool isText) { return !multiplies || !isText; });
}

static bool hasBonuses(const TraitCalculation::TagBonuses &bonuses) { return bonuses != TraitCalculation::TagBonuses(); }

/// (value + bonus) times multiplier
static Money withBonuses(double value, const TraitCalculation::TagBonuses &bonuses)
{
    return times(checked(toMoney(value) + bonuses.add), bonuses.multiply);
}

QString TraitCalculation::CalcTagValueWithBonuses(int mode, QString &value, TagBonuses bonuses, bool force)
{
    if (!hasBonuses(bonuses) && !force)
        return value;
    takeNoBaseFlag(bonuses.text, value);
    value += bonuses.text;
    fillModePlaceholders(value, mode);
    value = solveText(value);
    const Money result = withBonuses(solve(value), bonuses);
    return value.isEmpty() && result == Money() ? QString() : result.toText();
}

static Money roundedTo(int rounding, Money amount)
{
    if (rounding == 0)
        return amount;
    const Money whole = floorOf(amount);
    return rounding > 0 && whole != amount ? whole + Money::fromWhole(1) : whole;
}

QString TraitCalculation::CalcTagValueWithBonusesKeepingSuffixText(QString &value, TagBonuses bonuses, int rounding, bool force)
{
    if (!hasBonuses(bonuses) && !force)
        return value;
    takeNoBaseFlag(bonuses.text, value);
    const bool hasNumbers = bonuses.multiply != Money::fromWhole(1) || bonuses.add != Money();
    if (value.isEmpty() && (bonuses.text.isEmpty() || !hasNumbers))
        return bonuses.text; // numbers alone add nothing to a mode that has no such value

    const qsizetype suffix = LeadingNumberEnd(value);
    if (suffix < 0) {
        value += bonuses.text;
        const Money result = roundedTo(rounding, withBonuses(solve(value), bonuses));
        return value.isEmpty() && result == Money() ? QString() : result.toText();
    }
    const QString number = value.first(suffix) + bonuses.text;
    return roundedTo(rounding, withBonuses(solve(number), bonuses)).toText() + value.sliced(suffix);
}

Money TraitCalculation::CalcTagItemScore(int mode, QString &value, TagBonuses bonuses)
{
    takeNoBaseFlag(bonuses.text, value);
    value += bonuses.text;
    fillModePlaceholders(value, mode);
    return withBonuses(solve(solveText(value)), bonuses);
}

/// Gives the bonuses of this trait and its modifiers their present values.
bool TraitCalculation::updateGiven(bool conditionals)
{
    CalculationState &state = *m_character.calculation;
    bool changed = false;
    for (clsBonus *bonus : state.givenBy(m_item, conditionals)) {
        if (!calculateBonus(*bonus))
            continue;
        changed = true;
        if (!conditionals)
            state.noteChange(bonus);
        m_character.PushRecalcBonus(*bonus);
    }
    return changed;
}

bool TraitCalculation::UpdateMyBonuses() { return updateGiven(false); }

bool TraitCalculation::UpdateMyConditionals() { return updateGiven(true); }
