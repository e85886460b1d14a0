// Whether a bonus is aimed at a trait.

#include "bonus.h"
#include "bonustext.h"
#include "calculationstate.h"
#include "config.h"
#include "itemtypes.h"
#include "log.h"
#include "reference.h"
#include "tagcondition.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <algorithm>

namespace {

/// Targets such as "iqskills": all traits of a type, or those whose skill type begins so.
struct KindTarget
{
    QStringView name;
    int type;
    QStringView kind;
};

constexpr KindTarget kindTargets[] = {
    {u"skills", ItemTypes::Skill, u""},
    {u"skillpoints", ItemTypes::Skill, u""},
    {u"spells", ItemTypes::Spell, u""},
    {u"spellpoints", ItemTypes::Spell, u""},
    {u"mentalskillpoints", ItemTypes::Skill, u"m/"},
    {u"physicalskillpoints", ItemTypes::Skill, u"p/"},
    {u"mentalspellpoints", ItemTypes::Spell, u"m/"},
    {u"physicalspellpoints", ItemTypes::Spell, u"p/"},
    {u"stskillpoints", ItemTypes::Skill, u"st/"},
    {u"stskills", ItemTypes::Skill, u"st/"},
    {u"dxskillpoints", ItemTypes::Skill, u"dx/"},
    {u"dxskills", ItemTypes::Skill, u"dx/"},
    {u"iqskillpoints", ItemTypes::Skill, u"iq/"},
    {u"iqskills", ItemTypes::Skill, u"iq/"},
    {u"htskillpoints", ItemTypes::Skill, u"ht/"},
    {u"htskills", ItemTypes::Skill, u"ht/"},
    {u"stspellpoints", ItemTypes::Spell, u"st/"},
    {u"stspells", ItemTypes::Spell, u"st/"},
    {u"dxspellpoints", ItemTypes::Spell, u"dx/"},
    {u"dxspells", ItemTypes::Spell, u"dx/"},
    {u"iqspellpoints", ItemTypes::Spell, u"iq/"},
    {u"iqspells", ItemTypes::Spell, u"iq/"},
    {u"htspellpoints", ItemTypes::Spell, u"ht/"},
    {u"htspells", ItemTypes::Spell, u"ht/"},
};

/// Names of attack-mode values whose bonuses are counted. "db" and "pd" are one value.
bool isModeValue(QStringView name)
{
    static constexpr QStringView names[] = {
        u"parryat",    u"blockat",    u"damage",       u"damtype",     u"rangehalfdam", u"rangemax", u"reach", u"dr",
        u"db",         u"acc",        u"armordivisor", u"parry",       u"rof",          u"shots",    u"rcl",   u"minst",
        u"skillscore", u"parryscore", u"radius",       u"raiseruleof", u"effectivest",  u"break",
    };
    return std::ranges::find(names, name) != std::end(names);
}

QStringView sharedName(QStringView name) { return name == u"pd" ? QStringView(u"db") : name; }

}

bool isPointsTarget(QStringView lowerName)
{
    return lowerName.endsWith(u"points") && std::ranges::find(kindTargets, lowerName, &KindTarget::name) != std::end(kindTargets);
}

bool TraitCalculation::matches(int type, QStringView lowerName, QStringView lowerExt) const
{
    return type == m_item.ItemType() && lowerName == m_item.lowerName()
        && (lowerExt.isEmpty() || lowerExt == m_item.lowerNameExt());
}

bool TraitCalculation::BonusAppliesByRef(const clsBonus &bonus) const
{
    const auto isThis = [this](const SolverItem *item) { return item && item->IDKey() > 0 && item->IDKey() == m_item.IDKey(); };
    if (bonus.TargetType > 0)
        return matches(bonus.TargetType, bonus.TargetName, bonus.TargetExt);
    if (bonus.TargetType == clsBonus::TargetOwner) // of the modifier that gives it
        return dynamic_cast<const clsMod *>(bonus.Owner) && isThis(bonus.Owner->Owner());
    if (bonus.TargetType == clsBonus::TargetMe)
        return isThis(bonus.Owner);
    if (bonus.TargetPrefix.isEmpty() && matches(ItemTypes::Attribute, bonus.TargetName, bonus.TargetExt))
        return true; // an attribute that came after the bonus
    return UnmarkedBonusAppliesByRef(bonus);
}

bool TraitCalculation::UnmarkedBonusAppliesByRef(const clsBonus &bonus) const
{
    if (!IsParened(bonus.TargetName))
        return unmarkedApplies(bonus.TargetPrefix, bonus.TargetName);

    const auto applies = [this](QStringView element) {
        const Reference reference(element); // in lower case, as the target is
        const NameAndExt parts = ParseNameAndExt(reference.name);
        int type = reference.type;
        if (!reference.tag.isEmpty() || (!reference.hasPrefix() && (parts.name == u"owner" || parts.name == u"me")))
            return false; // a tag stands behind the whole list
        if (!reference.hasPrefix() && m_character.findItem(reference.name, ItemTypes::Attribute))
            type = ItemTypes::Attribute;
        return type > 0 ? matches(type, parts.name, parts.ext) : unmarkedApplies(reference.prefix, parts.name);
    };
    return std::ranges::any_of(ParseByChars(StripParens(bonus.TargetName), u",", allNesting), applies);
}

bool TraitCalculation::ConditionalAppliesByRef(const clsBonus &bonus) const
{
    return bonus.TargetType > 0 ? matches(bonus.TargetType, bonus.TargetName, bonus.TargetExt)
                                : UnmarkedConditionalAppliesByRef(bonus);
}

bool TraitCalculation::UnmarkedConditionalAppliesByRef(const clsBonus &bonus) const
{
    return unmarkedApplies(bonus.TargetPrefix, bonus.TargetName);
}

bool TraitCalculation::unmarkedApplies(QStringView prefix, QStringView name) const
{
    if (name.isEmpty()) // or "GR:" would reach all traits without a group
        return false;
    if (const int type = typeOfCategory(prefix); type != ItemTypes::None && type != ItemTypes::Template)
        return m_item.ItemType() == type && IsInList(name, tag(u"cat"));
    if (equalsNoCase(prefix, u"GR"))
        return belongsToGroup(name);
    if (name.startsWith(u"bytag:"))
        return matchesTagTest(name.sliced(6));
    const auto target = std::ranges::find(kindTargets, name, &KindTarget::name);
    return target != std::end(kindTargets) && m_item.ItemType() == target->type
        && m_item.SkillType.startsWith(target->kind, Qt::CaseInsensitive);
}

bool TraitCalculation::belongsToGroup(QStringView group) const
{
    return IsInList(group, tag(u"group"))
        || m_character.Groups.itemPosition(group, m_item.Name(), m_item.NameExt(), m_item.ItemType()) >= 0
        || m_character.Groups.itemPositionNoExt(group, m_item.Name(), m_item.ItemType()) >= 0;
}

bool TraitCalculation::matchesTagTest(QStringView test) const
{
    const TagCondition condition(test);
    if (!condition.isWellFormed()) {
        LogWrite(u"Bonuses targeted BYTAG should be in this format: <Bonus> to BYTAG:<Type> where <tag> [ is | isnot "
                 "| includes | excludes | listincludes | listexcludes ] <tagvalue>"_qs);
        LogWrite(u"This bonus was improperly defined, and could not be used: bytag:"_qs + test.toString());
    }
    return condition.isMetBy(m_item);
}

int TraitCalculation::GetBonusAffectsFlag(QStringView targetTag) const
{
    const QStringView wanted = sharedName(targetTag);
    if ((m_item.AffectedByBonuses.isEmpty() && m_item.bonusCountChanges.isEmpty()) || !isModeValue(wanted))
        return 0;
    const auto acts = [=](const clsBonus *bonus) { return sharedName(bonus->TargetTag) == wanted; };
    return int(std::ranges::count_if(m_item.AffectedByBonuses, acts)) + m_item.bonusCountChanges.value(wanted.toString());
}

void TraitCalculation::changeBonusAffectsFlag(QStringView targetTag, int by)
{
    if (const QStringView name = sharedName(targetTag); isModeValue(name))
        m_item.bonusCountChanges[name.toString()] += by;
}

bool TraitCalculation::showsBonusFrom(const clsItem *giver) const
{
    return m_character.config().ShowBonusesToMyself || !giver || giver->IDKey() != m_item.IDKey();
}
