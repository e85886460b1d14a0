#pragma once

#include "campaign.h"
#include "charactervalues.h"
#include "savedtables.h"
#include "savedtraits.h"

#include <QStringList>

#include <array>

class KIVCharacter;

/// A character as a file has it, to tell whether anybody has changed it since.
struct SavedCharacter
{
    void remember(const KIVCharacter &character);
    bool isStill(const KIVCharacter &character) const;

    CharacterValues values;
    clsCampaignInfo campaign;
    QStringList protection;
    SavedTraits traits;
    SavedTables tables;
    std::array<int, 2> defences{}; ///< the traits to parry and to block with
};
