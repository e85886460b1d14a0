#include "character.h"

void KIVCharacter::AddBonusesFromOwner(ModifierHolder &) { }
void KIVCharacter::RemoveBonusesFromOwner(ModifierHolder &, bool) { }
void KIVCharacter::AddConditionalsFromOwner(ModifierHolder &) { }
void KIVCharacter::RemoveConditionalsFromOwner(ModifierHolder &, bool) { }
void KIVCharacter::AddBonusesFromOwnerAsConditionals(ModifierHolder &) { }
void KIVCharacter::AddTaboosFromOwner(ModifierHolder &) { }
void KIVCharacter::RemoveTaboosFromOwner(ModifierHolder &) { }
void KIVCharacter::DisableItemBonuses(ModifierHolder &) { }
void KIVCharacter::EnableItemBonuses(ModifierHolder &) { }
void KIVCharacter::DisableItemTaboos(ModifierHolder &) { }
void KIVCharacter::EnableItemTaboos(ModifierHolder &) { }
void KIVCharacter::DeActivateItemModsBonuses(ModifierHolder &) { }
void KIVCharacter::ReActivateItemModsBonuses(ModifierHolder &) { }
void KIVCharacter::CreateBonusAffectsLinks(clsBonus &) { }
void KIVCharacter::ClearBonusAffectsLinks(clsBonus &) { }
void KIVCharacter::CreateConditionalAffectsLinks(clsBonus &) { }
void KIVCharacter::ClearConditionalAffectsLinks(clsBonus &) { }
void KIVCharacter::PushRecalcBonus(clsBonus &) { }
KIVCharacter::TagBonuses KIVCharacter::GetApplicableCharTargetTagBonuses(QStringView) const { return {}; }
