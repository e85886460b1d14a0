#pragma once

#include <QStringView>

#include <array>
#include <bitset>

class KIVCharacter;

/// A part of a character that can be taken anew from the library: one of its tables, or all traits of a type.
struct ResyncPart
{
    QStringView name;
    bool isUsual; ///< chosen unless the user says otherwise
    QStringView logged;
    int itemType = 0;
    void (*renew)(KIVCharacter &character) = nullptr; ///< for a table
};

/// In the order in which the user sees them. Templates can't be renewed: they have done their work.
inline constexpr size_t resyncPartCount = 14;
extern const std::array<ResyncPart, resyncPartCount> resyncParts;

/// By position in resyncParts.
using ResyncChoice = std::bitset<resyncPartCount>;

/// Whether there is a library to take anything from. If not, the user is told.
bool canResync(const KIVCharacter &character);

/// Brings a character up to date after its data files have changed. Traits keep their names, their levels and points,
/// their modifiers and what the user wrote or set; everything else comes from the library. Without any part chosen
/// only the bonuses are made anew.
///
/// Returns false when the user stopped it. Then, and when it fails, the character is as it was.
bool Resync(KIVCharacter &character, const ResyncChoice &choice);
