#include "savedcharacter.h"

#include "character.h"

void SavedCharacter::remember(const KIVCharacter &character)
{
    values = character;
    campaign = character.Campaign;
    protection = character.Body->protection();
    traits.remember(character.Items);
    tables.remember(character);
    defences = character.defences();
}

bool SavedCharacter::isStill(const KIVCharacter &character) const
{
    return character == values && character.Campaign == campaign && character.Body->protection() == protection
        && character.defences() == defences && traits.areStill(character.Items) && tables.areStill(character);
}
