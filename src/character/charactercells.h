#pragma once

#include "listlayouts.h"

class KIVCharacter;
class clsItem;

/// What a column of the character's lists shows for a trait.
QString CharFieldBits(KIVCharacter &character, clsItem &item, const ListColumn &column, int list);
