#include "character.h"

void KIVCharacter::CalcPointCosts() { }
