// Which traits must be recalculated when another one changes: those whose texts mention it.

#include "bonus.h"
#include "bonustext.h"
#include "calculationstate.h"
#include "caseless.h"
#include "character.h"
#include "texts.h"
#include "traitcalculation.h"

#include <QHash>

#include <algorithm>

namespace {

constexpr bool isLetter(QStringView text, qsizetype at)
{
    return at >= 0 && at < text.size() && text[at] >= u'a' && text[at] <= u'z';
}

/// The index of the first occurrence that is no part of a longer word, or -1.
qsizetype findWholeWord(QStringView text, QStringView sought, qsizetype from = 0)
{
    if (sought.isEmpty())
        return -1;
    for (qsizetype at = from; (at = text.indexOf(sought, at)) >= 0; ++at) {
        if (!isLetter(text, at - 1) && !isLetter(text, at + sought.size()))
            return at;
    }
    return -1;
}

bool hasWholeWord(QStringView text, QStringView sought)
{
    return findWholeWord(text, sought) >= 0;
}

/// Whether \a part stands in the text around \a at, beginning \a before characters earlier.
bool standsAt(QStringView text, qsizetype at, qsizetype before, QStringView part)
{
    return at >= before && text.sliced(at - before).startsWith(part);
}

/// "st" also begins references ("st:dx") and ends the names of other attributes ("striking st").
bool mentionsStrength(QStringView text)
{
    for (qsizetype at = 0; (at = findWholeWord(text, u"st", at)) >= 0; ++at) {
        const bool isOther = standsAt(text, at, 0, u"st:") || standsAt(text, at, 4, u"ing st")
            || standsAt(text, at, 4, u"arm st") || standsAt(text, at, 7, u" to st:st") || standsAt(text, at, 3, u"tk st");
        if (!isOther)
            return true;
    }
    return false;
}

/// A bonus "to st:ht" changes it and doesn't depend on it.
bool mentionsHealth(QStringView text)
{
    for (qsizetype at = 0; (at = findWholeWord(text, u"ht", at)) >= 0; ++at) {
        if (!standsAt(text, at, 7, u" to st:ht"))
            return true;
    }
    return false;
}

bool mentionsName(QStringView text, const clsItem &item)
{
    const QString &name = item.lowerName();
    if (item.ItemType() != ItemTypes::Attribute)
        return hasWholeWord(text, name);
    if (name == u"st" ? mentionsStrength(text) : name == u"ht" ? mentionsHealth(text) : hasWholeWord(text, name))
        return true;
    const QString symbol = item.TagItem(u"symbol").toLower();
    return symbol != name && hasWholeWord(text, symbol);
}

/// As the calculation of the skill finds it.
const clsSkillCosts *skillTypeOf(const KIVCharacter &character, const clsItem &item)
{
    const auto type = std::ranges::find_if(character.SkillTypes, [&](const clsSkillCosts &each) {
        return Caseless::equal(each.Name, item.SkillType);
    });
    return type == character.SkillTypes.end() ? nullptr : &*type;
}

constexpr QStringView damageBase = u"damage base";

/// Attributes that calculations read for every trait with a certain tag, although no text names them.
struct UnnamedUse
{
    QStringView attribute;
    QStringView tag;
};
constexpr UnnamedUse unnamedUses[] = {
    {u"parry", u"parryat"},          {u"parry", u"parry"},          {u"block", u"blockat"},
    {u"parry", u"skillused"},        {u"striking st", u"damage"},   {u"striking st", u"damagebasedon"},
    {u"striking st", u"rangemax"},   {u"striking st", u"rangehalfdam"}, {u"striking st", u"radius"},
    {u"striking st", u"skillused"},  {u"two arm reach", u"reach"},  {u"two arm reach", u"reachbasedon"},
};

bool isUsedUnnamed(const clsItem &attribute, const clsItem &item)
{
    return std::ranges::any_of(unnamedUses, [&](const UnnamedUse &use) {
        return use.attribute == attribute.lowerName() && !item.TagItem(use.tag).isEmpty();
    });
}

}

bool KIVCharacter::ThisItemAffectsThatItem(const clsItem &thisItem, const clsItem &thatItem) const
{
    const QString &text = thatItem.lowerFreeTags();
    const bool isAttribute = thisItem.ItemType() == ItemTypes::Attribute;
    if (isAttribute && thisItem.lowerName() == damageBase) {
        const QString symbol = thisItem.TagItem(u"symbol").toLower();
        if (text.contains(u"damage(") || (symbol != damageBase && hasWholeWord(text, symbol)))
            return true;
    } else if (mentionsName(text, thisItem)) {
        return true;
    }
    if (thisItem.lowerName() == thatItem.lowerName())
        return true;

    const bool isSkill = thatItem.ItemType() == ItemTypes::Skill || thatItem.ItemType() == ItemTypes::Spell;
    if (isAttribute && isSkill) {
        const clsSkillCosts *type = skillTypeOf(*this, thatItem);
        if (type && type->DefaultStat.contains(thisItem.lowerName(), Qt::CaseInsensitive))
            return true;
    }
    if (isAttribute && isUsedUnnamed(thisItem, thatItem))
        return true;
    return TrickleThruModsAffected(thatItem, thisItem.lowerName());
}

bool KIVCharacter::ThisItemAffectsThatBonus(const clsItem &thisItem, const clsBonus &thatBonus) const
{
    if (thatBonus.lowerText.isEmpty())
        thatBonus.lowerText = thatBonus.FullBonusText.toLower();
    return mentionsName(thatBonus.lowerText, thisItem);
}

bool KIVCharacter::TrickleThruModsAffected(const ModifierHolder &owner, QStringView changedName) const
{
    return std::ranges::any_of(owner.Mods, [&](const clsMod &modifier) {
        return hasWholeWord(modifier.TagList().toLower(), changedName.toString().toLower())
            || TrickleThruModsAffected(modifier, changedName);
    });
}

/// All traits that may depend on \a item, and perhaps some more.
static std::vector<clsItem *> possibleDependants(const KIVCharacter &character, const clsItem &item)
{
    const DependencyIndex &index = character.calculation->dependencies;
    DependencyIndex::Numbers found;
    index.addMentioning(item.lowerName(), found);
    index.addNamed(item.lowerName(), found);
    if (item.ItemType() == ItemTypes::Attribute) {
        index.addMentioning(item.TagItem(u"symbol").toLower(), found);
        if (item.lowerName() == damageBase)
            index.addMentioning(u"damage", found);
        for (const UnnamedUse &use : unnamedUses) {
            if (use.attribute == item.lowerName())
                index.addMentioning(use.tag, found);
        }
        for (const clsSkillCosts &type : character.SkillTypes) {
            if (type.DefaultStat.contains(item.lowerName(), Qt::CaseInsensitive))
                index.addOfSkillType(type.Name, found);
        }
    }
    return index.items(found);
}

/// All traits that \a item may depend on, and perhaps some more.
static std::vector<clsItem *> possibleSources(const KIVCharacter &character, const clsItem &item)
{
    const DependencyIndex &index = character.calculation->dependencies;
    DependencyIndex::Numbers found;
    index.addNamedIn(item, found);
    index.addNamed(item.lowerName(), found);
    // Skill types and some tags bring attributes in without naming them.
    if (item.lowerFreeTags().contains(u"damage("))
        index.addNamed(damageBase, found);
    for (const UnnamedUse &use : unnamedUses) {
        if (!item.TagItem(use.tag).isEmpty())
            index.addNamed(use.attribute, found);
    }
    if (const clsSkillCosts *type = skillTypeOf(character, item)) {
        for (const clsItem &attribute : character.ItemsByType[ItemTypes::Attribute]) {
            if (type->DefaultStat.contains(attribute.lowerName(), Qt::CaseInsensitive))
                index.addNamed(attribute.lowerName(), found);
        }
    }
    return index.items(found);
}

void KIVCharacter::CreateAffectsLinks(clsItem &item)
{
    createAffectsLinks({&item});
}

void KIVCharacter::createAffectsLinks(const QList<clsItem *> &items)
{
    calculation->dependencies.update(*this);
    // A link is made when the second of its two traits has its turn, as that would clear an earlier one.
    QHash<const clsItem *, qsizetype> turns;
    for (qsizetype i = 0; i < items.size(); ++i)
        turns[items[i]] = i;
    for (qsizetype i = 0; i < items.size(); ++i) {
        if (turns[items[i]] != i)
            continue; // it comes again
        ClearAffectsLinks(*items[i]);
        link(*items[i], [&](const clsItem *other) { return turns.value(other, -1) > i; });
    }
}

static bool modifierReadsTotals(const ModifierHolder &owner)
{
    return std::ranges::any_of(owner.Mods, [](const clsMod &modifier) {
        return modifier.TagList().contains(u"char::", Qt::CaseInsensitive) || modifierReadsTotals(modifier);
    });
}

/// The dependency index has to be up to date.
void KIVCharacter::link(clsItem &item, const std::function<bool(const clsItem *)> &isLinkedLater)
{
    const auto connect = [](clsItem &source, clsItem &dependant) {
        source.Affects.append(&dependant);
        dependant.DependsOn.append(&source);
    };
    for (clsItem *other : possibleDependants(*this, item)) {
        if (other != &item && !isLinkedLater(other) && ThisItemAffectsThatItem(item, *other))
            connect(item, *other);
    }
    for (clsItem *other : possibleSources(*this, item)) {
        if (other != &item && !isLinkedLater(other) && ThisItemAffectsThatItem(*other, item))
            connect(*other, item);
    }

    const QString &text = item.lowerFreeTags();
    const bool readsTotals = text.contains(u"char::") || modifierReadsTotals(item);
    if (readsTotals)
        calculation->readersOfTotals.add(&item);
    item.AffectedByChar = readsTotals || text.contains(u"damage(");
    if (item.AffectedByChar)
        calculation->CharDependentItems.add(&item);
    linkWithBonuses(*this, item);
}

void KIVCharacter::ClearAffectsLinks(clsItem &item)
{
    for (clsItem *dependant : item.Affects)
        dependant->DependsOn.remove(&item);
    for (clsItem *source : item.DependsOn)
        source->Affects.remove(&item);
    item.Affects.clear();
    item.DependsOn.clear();
    if (item.AffectedByChar) {
        calculation->CharDependentItems.remove(&item);
        calculation->readersOfTotals.remove(&item);
    }

    for (LinkList<clsBonus> *bonuses : {&item.AffectsBonuses, &item.AffectsConditionals}) {
        for (clsBonus *bonus : *bonuses)
            bonus->ItemsAffectingMe.remove(&item);
        bonuses->clear();
    }
    for (LinkList<clsBonus> *bonuses : {&item.AffectedByBonuses, &item.AffectedByConditionals}) {
        for (clsBonus *bonus : *bonuses)
            bonus->ItemsIAffect.remove(&item);
        bonuses->clear();
    }
    if (item.leaving)
        std::erase(calculation->RecalcQueue, &item);
}
