#pragma once

#include <QStringList>

#include <functional>

class KIVCharacter;
class Program;
class clsItem;

// What the user does with the traits selected in a list. Keys come in the order of selecting, which is the order of the
// work; those that name nothing are passed over. Windows need no care afterwards: what changed is shown by itself.

/// Traits by their collection keys, each once.
QList<clsItem *> traitsOf(const KIVCharacter &character, const QStringList &keys);
/// Without those that a template has locked: the user is told that they can't be, say, edited.
QList<clsItem *> unlocked(KIVCharacter &character, QList<clsItem *> items, QStringView what);

/// Adds traits of the library. Questions that they ask are answered meanwhile; the user can stop before the next one.
/// Returns how many joined the character, and says which others were \a raised with them.
int addTraits(Program &program, KIVCharacter &character, const QStringList &libraryKeys, QString *raised = nullptr);
/// After a trait was added that the character has already: nobody finds a component of another one by himself, so the
/// user is told about it.
void tellOfComponent(KIVCharacter &character, int idKey);

/// How many other traits go with these, as they are packed in them or are their components.
qsizetype removedWith(const KIVCharacter &character, const QStringList &keys);
void removeTraits(Program &program, KIVCharacter &character, const QStringList &keys);
/// A level, a point or a piece more or less.
void stepTraits(KIVCharacter &character, const QStringList &keys, int by);
/// What was typed into a cell of the list. Returns false when the trait doesn't take it.
bool typeValue(KIVCharacter &character, const QString &key, const QString &field, const QString &text);

/// Runs an editor on living traits. When it returns false, the character is as it was before.
bool editTraits(Program &program, KIVCharacter &character, const QList<clsItem *> &items, const std::function<bool()> &editor);
/// The editor for the selected traits: that of combinations when the first one is such, else the user's usual one.
void editSelected(Program &program, KIVCharacter &character, const QStringList &keys);
/// The modifiers of the first selected trait.
void editModifiers(Program &program, KIVCharacter &character, const QStringList &keys);

void duplicateTraits(const KIVCharacter &character, const QStringList &keys, KIVCharacter &target);
/// Asks for the specialty of each selected skill, and adds it as a skill that is one step easier.
void createOptionalSpecialties(KIVCharacter &character, const QStringList &keys);
void copyModifiers(Program &program, const KIVCharacter &character, const QStringList &keys);
void pasteModifiers(const Program &program, KIVCharacter &character, const QStringList &keys);
