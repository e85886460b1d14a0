#include "calculationstate.h"
#include "character.h"

void KIVCharacter::calculate(clsItem &) { }
void KIVCharacter::calculate(clsMod &mod) { mod.Calculate(); }
void KIVCharacter::calculate(ModifierHolder &) { }
void KIVCharacter::RecalculateAll(bool) { }
void KIVCharacter::PushRecalcItems(clsItem &) { }
void KIVCharacter::TrickleRecalcItems() { }

void KIVCharacter::PushTrickle(clsItem &item)
{
    PushRecalcItems(item);
    TrickleRecalcItems();
}

ModifierRules KIVCharacter::modifierRules() const { return {}; }
void KIVCharacter::updateBonusesOf(clsMod &) { }
void KIVCharacter::updateConditionalsOf(clsMod &) { }
