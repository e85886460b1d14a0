#include "character.h"

QString KIVCharacter::ReturnThrFromScore(double) const { return {}; }
QString KIVCharacter::ReturnSwFromScore(double) const { return {}; }
