#include "savedtables.h"

#include "character.h"

#include <algorithm>

void SavedTables::remember(const KIVCharacter &character)
{
    m_categories.assign(character.Cats.begin(), character.Cats.end());
    m_groups.assign(character.Groups.begin(), character.Groups.end());
    m_basicDamage = character.BasicDamageList;
    m_damageBreaks = character.DamageBreaks;
    m_skillTypes.assign(character.SkillTypes.begin(), character.SkillTypes.end());
}

bool SavedTables::areStill(const KIVCharacter &character) const
{
    return std::ranges::equal(m_categories, character.Cats) && std::ranges::equal(m_groups, character.Groups)
        && m_basicDamage == character.BasicDamageList && m_damageBreaks == character.DamageBreaks
        && std::ranges::equal(m_skillTypes, character.SkillTypes);
}
