#pragma once

#include <QString>
#include <QStringList>

class KIVCharacter;
class ModifierHolder;
class clsItem;

// What the editors do with values that the user typed. Each function works on the living trait and everything that depends
// on it, and returns what is wrong with the value, in words for the user; empty when it was taken. A refused value leaves
// the old one in place.

/// A new name and extension. Refuses a blank name, and one that another trait of the list has where the options want no
/// duplicates.
QString typeNames(KIVCharacter &character, clsItem &item, const QString &name, const QString &extension);

/// What is wrong with a number by itself: beyond some size, what builds on it can't be calculated.
QString numberProblem(double number);

/// While the character is in play, an attribute can't be sold below what it was at the beginning. To be asked after the change:
/// why the attribute has more than was \a wanted; empty when that isn't the reason.
QString playProblem(const clsItem &item, double wanted);

/// The number that the trait is counted by: score, level or number of pieces. See countOf().
QString typeCount(KIVCharacter &character, clsItem &item, const QString &text);
/// Points spent on a skill or spell.
QString typePoints(KIVCharacter &character, clsItem &item, const QString &text);

/// Any tag by its name, those above included. Bonuses that would count for nothing are stored, but named as a problem once: a
/// second call with the same text takes them as they are.
QString typeTag(KIVCharacter &character, clsItem &item, const QString &tag, const QString &text);
/// The whole removal of a tag.
void removeTag(KIVCharacter &character, clsItem &item, const QString &tag);

/// Whether typeTag() reads the tag as a number. It is then shown with the user's decimal mark.
bool takesNumber(const clsItem &item, QStringView tag);

/// The tag with the number that the trait is counted by: "score", "level" or "count".
QStringView countTag(const clsItem &item);
/// The number that typeCount() changes, as the user sees it, and what it is called: "Score:", "Qty:" or "Level:".
QString countOf(const clsItem &item);
QString countLabel(const clsItem &item);

/// Brings everything up to date that reads the trait.
void settleEdited(KIVCharacter &character, clsItem &item);

/// The groups of modifiers that suit a trait, or a modifier of one: those that it names, else those of its owner.
QStringList suitingModifierGroups(const ModifierHolder &owner);
