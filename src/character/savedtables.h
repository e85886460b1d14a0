#pragma once

#include "damagerows.h"
#include "skilltypes.h"
#include "smallrecords.h"

#include <vector>

class KIVCharacter;

/// The tables of a character as its file has them, to tell whether anybody has changed one since.
class SavedTables
{
public:
    void remember(const KIVCharacter &character);
    bool areStill(const KIVCharacter &character) const;

private:
    std::vector<clsCategory> m_categories;
    std::vector<clsRefItem> m_groups;
    std::vector<clsBasicDamage> m_basicDamage;
    std::vector<clsDamageBreak> m_damageBreaks;
    std::vector<clsSkillCosts> m_skillTypes;
};
