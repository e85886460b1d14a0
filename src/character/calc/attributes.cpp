// Values of the character that follow from its attributes: encumbrance, basic damage, parry and block.

#include "calcnumbers.h"
#include "calculationstate.h"
#include "character.h"
#include "dicetext.h"
#include "solver.h"
#include "texts.h"
#include "traitcalculation.h"

#include <algorithm>

Money KIVCharacter::CalcAStat(const clsItem &attribute, int levels) const
{
    const auto solve = [&](QStringView tag) { return Solver(attribute.TagItem(tag), attribute); };
    const Money value = Money::fromDouble(solve(u"basevalue")) + Money::fromDouble(solve(u"step")) * levels
        + Money::fromLeadingNumber(attribute.TagItem(u"sysbonus")) + Money::fromLeadingNumber(attribute.TagItem(u"bonus"));
    switch (toInt(solve(u"round"))) {
    case -1: return floorOf(value);
    case 1: return floorOf(value + Money::fromUnits(5'000));
    default: return value;
    }
}

void KIVCharacter::SetStatToValue(const QString &attribute, const QString &value)
{
    if (clsItem *item = findItem(attribute, ItemTypes::Attribute))
        TraitCalculation(*this, *item).SetScoreTo(Money::fromDouble(std::min(leadingNumber(value), 2e11)).toDouble());
}

void KIVCharacter::FreezeStats()
{
    std::vector<clsItem *> attributes;
    for (clsItem &item : ItemsByType[ItemTypes::Attribute]) {
        if (!item.TagItem(u"inplaymult").isEmpty())
            attributes.push_back(&item);
    }
    for (clsItem *item : attributes) {
        const QString level = QString::number(item->Level);
        const QString frozen = item->TagItem(u"frozenlevel");
        const QString paused = item->TagItem(u"pausedlevel");
        if (!InPlay()) {
            // What was paid in play counts again when play goes on, unless the level has changed meanwhile.
            if (!frozen.isEmpty() && paused.isEmpty())
                item->setTagItem(u"pausedlevel", level);
        } else {
            if (frozen.isEmpty() || (!paused.isEmpty() && paused != level)) {
                item->setTagItem(u"frozenlevel", level);
                item->setTagItem(u"frozencost", item->BasePoints.toText());
            }
            item->DeleteTag(u"pausedlevel");
        }
        calculate(*item);
    }
}

const clsItem *KIVCharacter::damageBase() const
{
    static constexpr QStringView name = u"Damage Base";
    if (const clsItem *found = findItem(name, ItemTypes::Attribute))
        return found;
    const auto &attributes = ItemsByType[ItemTypes::Attribute];
    const auto renamed = std::ranges::find_if(attributes,
                                              [](const clsItem &item) { return equalsNoCase(item.TagItem(u"basedon"), name); });
    return renamed == attributes.end() ? nullptr : &*renamed;
}

void KIVCharacter::CalcBaseDamage()
{
    const clsItem *strength = damageBase();
    if (!strength || BasicDamageList.empty())
        return;
    const int score = toInt(strength->Score);
    const auto last = BasicDamageList.end() - 1;
    const clsBasicDamage &row = *std::find_if(BasicDamageList.begin(), last,
                                              [=](const clsBasicDamage &r) { return r.ST >= score; });

    const bool isRenamed = &row == &*last && !equalsNoCase(strength->Name(), u"Damage Base"); // its formulas still name it so
    const auto value = [&](const QString &formula, QStringView bonusTag) {
        const TagBonuses bonuses = GetApplicableCharTargetTagBonuses(bonusTag);
        const int number = toInt(Solver(isRenamed ? withStrengthLookedUp(formula, strength->Score) : formula, *strength));
        const Money sum = Money::fromWhole(number) + bonuses.add;
        return toInt((bonuses.multiply * sum.toWhole()).toDouble());
    };
    BaseTHDice = value(row.THBase, u"basethdice");
    BaseTHAdds = value(row.THAdd, u"baseth");
    BaseSwDice = value(row.SWBase, u"baseswdice");
    BaseSwAdds = value(row.SWAdd, u"basesw");
    BaseTH = diceText({BaseTHDice, BaseTHAdds});
    BaseSW = diceText({BaseSwDice, BaseSwAdds});
}

int KIVCharacter::GetEncLevel(Money load) const
{
    static constexpr QStringView attributes[] = {u"No Encumbrance", u"Light Encumbrance", u"Medium Encumbrance",
                                                 u"Heavy Encumbrance", u"X-Heavy Encumbrance"};
    int level = 0;
    for (const QStringView name : attributes) {
        const clsItem *most = findItem(name, ItemTypes::Attribute);
        if (most && load <= Money::fromDouble(most->Score))
            return level;
        ++level;
    }
    return level;
}

/// The trait that the character defends with. A chosen one that has gone is replaced.
static void chooseDefence(const KIVCharacter &character, TraitTotals::Defence defence, int &key, QString &usedName, int &score)
{
    const bool parries = defence == TraitTotals::Parry;
    CalculationState &state = *character.calculation;
    const bool isFresh = state.summing; // called from the totals, which have just looked
    if (key == 0 && isFresh)
        key = state.sums.defendingSkills[defence];
    const clsItem *item = key != 0 ? character.itemByKey(key) : nullptr;
    if (!item) {
        item = character.findItem(u"DX", ItemTypes::Attribute);
        if (!item || item->TagItem(parries ? u"parryat" : u"blockat").isEmpty())
            item = character.itemByKey((isFresh ? state.sums : state.totals.sum(character)).defenders[defence]);
    }
    key = item ? item->IDKey() : 0;
    usedName = item ? item->FullNameTL() : QString();
    score = item ? toInt(leadingNumber(item->TagItem(parries ? u"parrylevel" : u"blocklevel"))) : 0;
}

void KIVCharacter::CalcParryBlock()
{
    const bool isAsSaved = defences() == m_saved.defences;
    chooseDefence(*this, TraitTotals::Parry, ParryIDKey, ParryUsing, ParryScore);
    chooseDefence(*this, TraitTotals::Block, BlockIDKey, BlockUsing, BlockScore);
    if (isAsSaved) // nobody but this has chosen
        m_saved.defences = defences();

    static constexpr QStringView locations[] = {u"Head", u"Torso", u"Arms", u"Legs", u"Hands", u"Feet"};
    for (size_t i = 0; i < std::size(locations); ++i) {
        if (const clsBodyItem *location = Body->item(locations[i])) {
            PD[i] = location->DB();
            DR[i] = location->DR();
        }
    }
}
