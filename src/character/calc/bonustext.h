#pragma once

#include <QString>
#include <QStringView>

class clsItem;
class KIVCharacter;
class ModifierHolder;
struct clsBonus;

// Bonuses as data files write them: "+2 to SK:Stealth::level upto 4 when "in the dark" listas "Soft boots"".
// The owner of the record must be set.

/// Fills the record from one element. Returns false, with a line in the log, when it has no target; the record
/// is then as it was.
bool CreateBonusFromText(KIVCharacter &character, clsBonus &bonus, const QString &text);

/// Works out the value and the text value from the present level of whoever gives the bonus. For calculations, as
/// it throws what they catch. Returns whether either has changed.
bool calculateBonus(clsBonus &bonus);
/// The same for everybody else.
bool updateBonus(clsBonus &bonus);

/// The trait that gives the bonus, itself or through a modifier.
clsItem *rootOwnerItem(ModifierHolder *owner);
clsItem *rootOwnerItem(const clsBonus &bonus);

/// Fills "%value%", "%name%" and the like in the text that a bonus wants to be listed as.
QString BonusListAsSpecialCaseSubs(QString text, const clsBonus &bonus);

/// Whether a bonus to this target, such as "iqskillpoints", buys levels instead of adding some.
bool isPointsTarget(QStringView lowerName);

/// Makes the bonuses and taboos of a trait anew if its tags say others by now.
void renewGiven(KIVCharacter &character, clsItem &item);

/// Links a trait with all bonuses of the character that name it or apply to it.
void linkWithBonuses(KIVCharacter &character, clsItem &item);
