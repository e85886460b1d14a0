#pragma once

#include <QList>
#include <QString>

class KIVCharacter;
class clsItem;
struct Combination;

/// What the tags of an existing combination of attacks say.
Combination combinationOf(clsItem &item);

/// The attacks in their order, null for one that was removed. If it is added again, it has another key, but the name that the
/// combination knows.
QList<const clsItem *> attacksOf(const KIVCharacter &character, clsItem &item);

/// The name extension that attacks with these keys give: "Neck + Eye".
QString extensionOf(const KIVCharacter &character, const QStringList &attackKeys);

/// Writes the attacks and options into the tags of the trait. Attacks that the character doesn't have are left out.
/// Returns the name extension that the attacks give. Names are up to the caller.
QString storeCombination(const KIVCharacter &character, const Combination &combination);
