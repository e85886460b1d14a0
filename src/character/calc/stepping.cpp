// One step up or down, and wanted values.

#include "calcnumbers.h"
#include "calculationstate.h"
#include "config.h"
#include "log.h"
#include "traitcalculation.h"

#include <algorithm>
#include <cmath>

static int compare(double reached, double wanted) { return reached < wanted ? -1 : reached > wanted; }

void TraitCalculation::Increment() { step(+1); }

void TraitCalculation::Decrement() { step(-1); }

int TraitCalculation::SetScoreTo(double wanted)
{
    const auto set = [&] { return tryChange([&] { return setScore(wanted, Rounding::Up); }); };
    QString source = tag(u"deffromid");
    int result = set();
    // Other skills have followed only now. If this one defaults from another one since, its level has another price. The
    // last try reaches the level even where that leads back to the former default.
    for (int more = 2; more > 0 && m_item.isSkillOrSpell() && tag(u"deffromid") != source; --more) {
        source = tag(u"deffromid");
        result = set();
    }
    return result;
}

/// A change of level with which the trait can't be calculated is taken back.
template<class Change>
int TraitCalculation::tryChange(Change change)
{
    const RecalculationHold untilDone(m_character); // others must not follow a level that is only tried
    const clsItem::Snapshot before = m_item.snapshot();
    m_hasFailed = false;
    int result = 0;
    try {
        result = change();
    } catch (const CalculationError &error) {
        logCalculationError(m_item.FullName(), error);
        m_hasFailed = true;
    }
    if (m_hasFailed) {
        m_item.restore(before);
        calculateAndHandOver();
    }
    if (m_character.config().NoAutoRecalc) // others may wait, but the user has to see what he did
        markForRefresh();
    return result;
}

/// Makes sure that the traits that depend on this one are recalculated, once.
void TraitCalculation::calculateAndHandOver()
{
    if (!Calculate())
        m_character.PushTrickle(m_item);
}

void TraitCalculation::step(int by)
{
    if (!tag(u"locked").isEmpty())
        return;
    const int level = m_item.Level;
    const QString source = tag(u"deffromid");
    tryChange([&] { return stepUnlocked(by), 0; });
    // As in SetScoreTo(): what it defaults from now may leave it too high, or too dear.
    if (by < 0 && m_item.isSkillOrSpell() && m_item.BasePoints > Money() && tag(u"deffromid") != source)
        SetScoreTo(std::min(m_item.Level, addLevels(level, by)));
}

void TraitCalculation::stepUnlocked(int by)
{
    switch (m_item.ItemType()) {
    case ItemTypes::Attribute:
        m_item.Level = addLevels(m_item.Level, by);
        calculateAndHandOver();
        break;
    case ItemTypes::Skill:
    case ItemTypes::Spell: stepSkill(by); break;
    case ItemTypes::Equipment: stepCount(by); break;
    case ItemTypes::Advantage:
    case ItemTypes::Disadvantage:
    case ItemTypes::Quirk:
    case ItemTypes::Perk:
    case ItemTypes::Template: stepBaseLevel(by); break;
    default: break;
    }
}

void TraitCalculation::stepBaseLevel(int by)
{
    Calculate(); // a level that was typed may lie outside the limits
    const int level = m_item.Level;
    const int baseLevel = m_item.BaseLevel;
    if (by < 0 && !m_character.config().DecrementToZero && level - 1 <= 0)
        return;
    m_item.BaseLevel = addLevels(baseLevel, by);
    calculateAndHandOver();
    if (m_item.Level == level)
        m_item.BaseLevel = baseLevel;
}

void TraitCalculation::stepCount(int by)
{
    setTag(u"ocount", tag(u"count"));
    const double before = leadingNumber(tag(u"count"));
    if (by > 0 || before > 0)
        setTag(u"count", numberText(before + by));
    calculateAndHandOver();
}

/// The skill type that a step goes by: without a name the first one.
const clsSkillCosts *TraitCalculation::skillTypeForSteps() const
{
    return m_item.SkillType.isEmpty() ? m_character.SkillTypes.at(0) : skillTypeNamed(m_item.SkillType);
}

/// What a skill or spell without a default has to be bought for. Points that bonuses take away come on top.
Money TraitCalculation::leastPoints(const clsSkillCosts &type) const
{
    const Money lack = std::max(-(m_item.BonusPoints + m_item.SystemBonusPoints), Money());
    return leastPrice(type) + dividedRoundingUp(lack, pointMultiplier());
}

/// 1 unless bonuses change it.
Money TraitCalculation::pointMultiplier() const
{
    const Money factor = leadingMoney(tag(u"pointmult"));
    return factor == Money() ? Money::fromWhole(1) : factor;
}

void TraitCalculation::stepSkill(int by)
{
    const clsSkillCosts *type = skillTypeForSteps();
    if (!type)
        return;
    const int level = m_item.Level;
    const Money points = m_item.BasePoints;
    const int reached = setScore(double(level) + by, by > 0 ? Rounding::Up : Rounding::Down);
    if (by > 0 && reached < 0 && m_item.BasePoints < leastPoints(*type)) {
        m_item.BasePoints = leastPoints(*type);
        calculateAndHandOver();
    } else if (by < 0 && reached > 0) {
        const bool fallsBack = m_item.ItemType() == ItemTypes::Skill || !tag(u"deffrom").isEmpty();
        m_item.BasePoints = fallsBack ? Money() : leastPoints(*type);
        calculateAndHandOver();
    }
    // Some bonuses count from the first point on, and were left out until now.
    if (by > 0 && m_item.Level <= level && m_item.BasePoints > points)
        setScore(double(level) + 1, Rounding::Up);
    // Nobody pays for a step that a limit holds back, nor for one down.
    if (by > 0 ? m_item.Level <= level : m_item.BasePoints > points) {
        m_item.BasePoints = points;
        calculateAndHandOver();
    }
}

int TraitCalculation::setScore(double wanted, Rounding rounding)
{
    wanted = std::min(wanted, 2e9);
    switch (m_item.ItemType()) {
    case ItemTypes::Attribute: return setAttributeScore(wanted);
    case ItemTypes::Skill:
    case ItemTypes::Spell: return setSkillLevel(wanted, rounding);
    case ItemTypes::Equipment: return setCount(wanted);
    case ItemTypes::Advantage:
    case ItemTypes::Disadvantage:
    case ItemTypes::Quirk:
    case ItemTypes::Perk:
    case ItemTypes::Template: return setBaseLevel(wanted);
    default: return 0;
    }
}

int TraitCalculation::setAttributeScore(double wanted)
{
    if (m_item.Score == wanted)
        return 0;
    Money step = toMoney(solveTag(u"step"));
    if (step == Money())
        step = Money::fromWhole(1);
    double base = solveTag(u"basevalue");
    const int rounding = leadingWhole(tag(u"round"));
    if (step == Money::fromWhole(1) && (rounding == 1 || rounding == -1))
        base = std::floor(rounding == 1 ? base + 0.5 : base);
    base = std::min(base, 2e9);
    const Money levels = toMoney(wanted - base) - leadingMoney(tag(u"syslevels")) - leadingMoney(tag(u"bonuslevels"));
    m_item.Level = toWhole(std::min(double(levels.units()) / double(step.units()), 2e9));
    Calculate();
    return compare(m_item.Score, wanted);
}

int TraitCalculation::setSkillLevel(double wanted, Rounding rounding)
{
    const clsSkillCosts *type = skillTypeForSteps();
    if (!type) {
        LogWrite(u"Unknown Skill Type: "_qs + m_item.SkillType, LogKind::Warning);
        return 0;
    }
    const auto buy = [&] {
        Money levelMultiplier = leadingMoney(tag(u"levelmult"));
        if (levelMultiplier == Money())
            levelMultiplier = Money::fromWhole(1);
        // Whole numbers over whole numbers: 33 over 1.1 must not come out a little below 30.
        const double ownLevel = (double(toWhole(wanted)) - leadingWhole(tag(u"extralevels"))) * Money::fromWhole(1).units()
            / double(levelMultiplier.units());
        const int level = toWhole(rounding == Rounding::Up ? std::ceil(ownLevel) : std::floor(ownLevel));

        const Money needed = pointsForLevel(leadingWhole(tag(u"deflevel")), level) - m_item.ExtraPoints
            - leadingMoney(tag(u"bonusbasepoints"));
        const Money points = std::max(dividedRoundingUp(needed, pointMultiplier()), Money());
        m_item.BasePoints = points > type->MinCost || !tag(u"deffrom").isEmpty() ? points : leastPoints(*type);
        calculateAndHandOver();
    };
    const Money before = m_item.BasePoints;
    buy();
    if (before == Money() && m_item.Level != wanted) { // some bonuses and penalties count from the first point on
        const Money enough = m_item.BasePoints;
        const bool isEnough = m_item.Level > wanted;
        buy();
        if (isEnough && m_item.Level < wanted) {
            m_item.BasePoints = enough;
            calculateAndHandOver();
        }
    }
    // Beside the default, the first point may buy nothing but such bonuses.
    const Money points = m_item.BasePoints;
    const Money least = leastPoints(*type);
    if (points == Money() ? m_item.Level < wanted : m_item.Level > wanted && points > least) {
        m_item.BasePoints = least;
        calculateAndHandOver();
        if (points == Money() ? m_item.Level != wanted : m_item.Level < wanted) {
            m_item.BasePoints = points;
            calculateAndHandOver();
        }
    }
    return compare(m_item.Level, wanted);
}

int TraitCalculation::setCount(double wanted)
{
    const int whole = toWhole(wanted);
    setTag(u"count", QString::number(whole));
    calculateAndHandOver();
    return compare(leadingWhole(tag(u"count")), whole);
}

int TraitCalculation::setBaseLevel(double wanted)
{
    const int whole = toWhole(wanted);
    m_item.BaseLevel = whole;
    calculateAndHandOver();
    return compare(m_item.Level, whole);
}
