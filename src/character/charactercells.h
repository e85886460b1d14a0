#pragma once

#include "listlayouts.h"

class KIVCharacter;
class clsItem;

/// What follows the name of a trait with levels: " 2" or " (Comfortable)".
QString levelAfterName(KIVCharacter &character, clsItem &item);

/// What a column of the character's lists shows for a trait.
QString CharFieldBits(KIVCharacter &character, clsItem &item, const ListColumn &column, int list);
