#include "character.h"

Money KIVCharacter::CalcAStat(const clsItem &, int) const { return {}; }
void KIVCharacter::SetStatToValue(const QString &, const QString &) { }
void KIVCharacter::FreezeStats() { }
void KIVCharacter::CalcBaseDamage() { }
int KIVCharacter::GetEncLevel(Money) const { return 5; }
void KIVCharacter::CalcParryBlock() { }
