#pragma once

#include "money.h"

#include <QList>
#include <QStringList>

class KIVCharacter;
class clsItem;

// Loads are names in the "load" tag of equipment: what is carried in a given situation. A piece may belong to several, or
// to none; the empty name stands for all that belong to none.

/// The equipment that can be put into loads: what lies in another piece goes along with that.
QList<clsItem *> loadableGear(const KIVCharacter &character);
/// The loads that gear names, sorted, each once whatever its letter case.
QStringList loadNames(const KIVCharacter &character);
bool isInLoad(const clsItem &item, const QString &load);
void putIntoLoad(KIVCharacter &character, clsItem &item, const QString &load, bool isIn);
/// For gear that comes out of a bag or off a horse: it is carried now. Other loads that it had before it was packed are its own
/// again, as far as they still exist.
void carryUnpacked(const KIVCharacter &character, clsItem &item);
/// A load whose last piece has gone would leave the character with nothing to carry, whatever else there is.
void forgetEmptyLoad(KIVCharacter &character);
/// Whether its weight is part of another piece's, as it came in a pack.
bool weighsWithOwner(const clsItem &item);
/// What the load weighs. The pieces of a stack are part of its weight already, and owned gear is part of its owner's.
Money weightOfLoad(const KIVCharacter &character, const QString &load);
/// Tags are lists in lists: their signs can't stand in a name.
bool isLoadName(QStringView name);
