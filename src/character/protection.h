#pragma once

#include <QList>
#include <QString>

#include <array>
#include <unordered_map>

class KIVCharacter;
class clsBody;
class clsItem;

/// Whether the trait is listed among what can be worn.
bool isArmor(const clsItem &item);

/// Puts the armour on and all other armour off: every location of \a body starts from its own protection, and gets
/// that of each armour that covers it. Armour that covers no place in particular goes to the attribute DB.
void wearArmor(KIVCharacter &character, clsBody &body, const QList<clsItem *> &chosen);

/// The piece protects from its next calculation on.
void putOn(KIVCharacter &character, clsItem &armor);

/// Where the user typed another protection than what is worn gives.
QStringList placesWithTypedProtection(const KIVCharacter &character);
/// Call it when a worn piece has left the character. What the user typed for places that it didn't cover stays; so does
/// what was in \a typedPlaces before, if a hide or the like has gone: nobody had put that on.
void armorHasGone(KIVCharacter &character, const clsItem &armor, const QStringList &typedPlaces);

/// What a piece gives to the places that it covers.
struct ArmorValues
{
    QString dr;
    QString db;
    QString places; ///< none in particular when empty

    explicit ArmorValues(const clsItem &armor);
    bool operator==(const ArmorValues &) const = default;
};
/// Call it when worn pieces protect otherwise than before. What the user typed for a place stays.
void armorHasChanged(KIVCharacter &character, const std::unordered_map<const clsItem *, ArmorValues> &former);
/// Gives the places that worn armour covers what they have of their own, and from the armour.
void protectByArmor(KIVCharacter &character);

/// Gives the character the body of its new type. What the user typed for a place stays, or returns with it; all else is the
/// new body's own, and what is worn.
void bodyTypeHasChanged(KIVCharacter &character, const QString &formerType);

/// The hex sides that the shields in use protect, clockwise from the lower left.
struct ShieldSides
{
    std::array<int, 6> defense{};
    QString mask = QStringLiteral("------");
};
/// From where each shield is carried: "Left Arm", "Right Arm" or "Back".
ShieldSides shieldSides(const KIVCharacter &character);
/// Gives the character these sides.
void holdShields(KIVCharacter &character);
