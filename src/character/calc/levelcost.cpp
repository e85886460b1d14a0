// Advantages, disadvantages, quirks, perks and templates: bought by level, with children and owned traits.

#include "calcnumbers.h"
#include "costprogression.h"
#include "texts.h"
#include "traitcalculation.h"

#include <cmath>

struct TraitCalculation::LevelLimits
{
    int highest = 0;           ///< 0 for none
    bool limitsTotal = false;  ///< bonus levels count as well
    int lowest = 0;

    int applyTo(int level, int bonusLevels) const
    {
        if (highest != 0 && limitsTotal && double(level) + bonusLevels > highest)
            level = addLevels(highest, -bonusLevels);
        else if (highest != 0 && !limitsTotal)
            level = std::min(level, highest);
        if (lowest != 0)
            level = std::max(level, lowest);
        return std::max(level, 0);
    }
};

TraitCalculation::LevelLimits TraitCalculation::levelLimits(bool withDownto) const
{
    LevelLimits limits;
    const QString upto = tag(u"upto");
    const qsizetype word = upto.indexOf(u"limitingtotal", 0, Qt::CaseInsensitive);
    limits.limitsTotal = word >= 0;
    limits.highest = toWhole(solveLimit(limits.limitsTotal ? QStringView(upto).first(word) : QStringView(upto)).value_or(0));
    const int control = toWhole(solveTag(u"control_upto"));
    if (control > 0 && (limits.highest <= 0 || limits.highest > control))
        limits.highest = control;

    const int controlDown = toWhole(solveTag(u"control_downto"));
    if (!withDownto) {
        limits.lowest = controlDown;
        return limits;
    }
    limits.lowest = toWhole(solveTag(u"downto"));
    if (controlDown > 0 && (limits.lowest <= 0 || limits.lowest < controlDown))
        limits.lowest = controlDown;
    return limits;
}

Money TraitCalculation::levelCost(const CostProgression &costs, int level) const
{
    QString formula = tag(u"formula");
    if (formula.isEmpty())
        return costs.costOf(level);
    ReplaceNoCase(formula, u"%level", u' ' + QString::number(level));
    return toMoney(solve(formula));
}

int TraitCalculation::GetUserBonusLevels()
{
    const int levels = toWhole(solveTag(u"bonuslevels"));
    if (levels != 0)
        m_item.BonusListItems += signedText(levels) + u" from User"_qs;
    return levels;
}

Money TraitCalculation::GetUserBonusPoints()
{
    if (m_item.BonusPoints != Money())
        m_item.BonusListItems += signedText(m_item.BonusPoints) + u"pts from User"_qs;
    return m_item.BonusPoints;
}

/// The level of the trait that keeps this one, if all that it keeps go along with it.
std::optional<int> TraitCalculation::levelOfKeeper() const
{
    const QString key = tag(u"keep");
    const clsItem *keeper = key.isEmpty() ? nullptr : m_character.Items.item(u'k' + key);
    return keeper && !keeper->TagItem(u"lockstep").isEmpty() ? std::optional(keeper->Level) : std::nullopt;
}

void TraitCalculation::calculateLeveledTrait()
{
    startExplanations();
    const bool isTemplate = m_item.ItemType() == ItemTypes::Template;
    if (isTemplate) { // what its own formulas see until they are done
        m_item.Level = 1;
        m_item.Points = {};
    }
    const LevelLimits limits = levelLimits(!isTemplate);
    const int userLevels = GetUserBonusLevels();
    const int systemLevels = toWhole(CalcApplicableSysBonus());
    setTag(u"syslevels", QString::number(systemLevels));
    const int bonusLevels = addLevels(userLevels, systemLevels);
    const std::optional<int> keptLevel = isTemplate ? std::nullopt : levelOfKeeper();
    int level = limits.applyTo(keptLevel.value_or(m_item.BaseLevel), bonusLevels);

    m_item.BonusPoints = GetUserBonusPoints();
    m_item.SystemBonusPoints = CalcApplicableSysPoints();
    m_item.ExtraPoints = checked(m_item.BonusPoints + m_item.SystemBonusPoints);

    const CostProgression costs(tag(u"cost"));
    if (costs.count() == 1)
        level = std::min(level, 1);
    const int total = addLevels(level, bonusLevels);
    m_item.BaseLevel = level;
    if (!isTemplate)
        m_item.Level = total; // "me::level" in the formula of the cost
    m_item.Points = m_item.PreModsPoints = levelCost(costs, level);
    m_item.Level = total;
    CalcModifiers();

    Money points = m_item.Points;
    const bool hasChildren = !trimBlanks(m_item.ChildKeyList).isEmpty();
    if (hasChildren || isTemplate) { // a template lists these bonuses in any case
        const Money multiply = CalcApplicableTargetTagMult(u"childpoints");
        const Money add = CalcApplicableTargetTagBonus(u"childpoints");
        if (hasChildren)
            points += childPoints(add, multiply, m_item.ItemType() == ItemTypes::Advantage);
    }
    m_item.Points = checked(points + sumOfOwned());
    if (!isTemplate)
        listConditionals();
}

/// The dearest child counts in full and every other one for a fifth.
static Money sumWithMainChild(const QList<clsItem *> &children)
{
    const double fifths = double(Money::fromWhole(5).units());
    const clsItem *main = nullptr;
    for (const clsItem *child : children) {
        if (child->Points > (main ? main->Points : Money()))
            main = child;
    }
    Money sum;
    for (const clsItem *child : children) {
        if (child == main) {
            sum += child->Points;
            continue;
        }
        sum += Money::fromWhole(qint64(std::floor(double(child->Points.units()) / fifths))); // none for 4.9999 points
        if (child->Points.toWhole() % 5 > 0)
            sum += Money::fromWhole(1);
    }
    return sum;
}

Money TraitCalculation::childPoints(Money add, Money multiply, bool byProfile)
{
    Money sum;
    const int profile = byProfile ? leadingWhole(tag(u"childprofile")) : 0;
    if (profile == 0)
        sum = sumOfChildren();
    else if (profile == 1)
        sum = sumWithMainChild(itemsHeld(m_item.ChildKeyList));
    const Money total = times(checked(sum + add), multiply);
    setTag(u"childpoints", total.toText());
    return total;
}

Money TraitCalculation::ReturnLevelForPoints(Money points, bool unevenIsUp) const
{
    return calculateOr(Money(), m_item.FullName(), [&] {
        switch (m_item.ItemType()) {
        case ItemTypes::Advantage:
        case ItemTypes::Disadvantage:
        case ItemTypes::Quirk:
        case ItemTypes::Perk:
        case ItemTypes::Template: return CostProgression(tag(u"cost")).levelFor(points, unevenIsUp);
        case ItemTypes::Skill:
        case ItemTypes::Spell: return Money::fromWhole(levelForPoints(leadingWhole(tag(u"deflevel")), points));
        default: return Money();
        }
    });
}
