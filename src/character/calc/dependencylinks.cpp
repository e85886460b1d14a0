#include "character.h"

void KIVCharacter::CreateAffectsLinks(clsItem &) { }
void KIVCharacter::ClearAffectsLinks(clsItem &) { }
bool KIVCharacter::ThisItemAffectsThatItem(const clsItem &, const clsItem &) const { return false; }
bool KIVCharacter::ThisItemAffectsThatBonus(const clsItem &, const clsBonus &) const { return false; }
bool KIVCharacter::TrickleThruModsAffected(const ModifierHolder &, QStringView) const { return false; }
