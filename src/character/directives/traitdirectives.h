#pragma once

#include <QList>
#include <QString>
#include <QStringList>

class KIVCharacter;
class clsItem;
class clsMod;

/// What a trait's own text does while the trait joins a character: questions to the user, further traits
/// and modifiers, changes to other traits. KIVCharacter::CreateNewItem calls these in a fixed order.
class TraitDirectives
{
public:
    explicit TraitDirectives(KIVCharacter &character) : m_character(character) { }

    // Text directives such as "#input(...)" in a whole tag text; their results take their place.
    // Directives whose arguments mention one of the protected words are left for later. Both return false
    // when the user cancelled.
    bool HandleSpecialDirectives(QString &tags, const QStringList &protectedWords);
    bool HandleDirectives(QString &tags, const QStringList &protectedWords);

    // Tags of the new trait, named like the members.
    void HandleSets(clsItem &item);
    void HandleCreates(clsItem &item);
    void HandleAdds(clsItem &item);
    void HandleAddMods(clsItem &item);
    void HandleRemoveMods(clsItem &item);
    void HandleParentOf(clsItem &item);
    void HandleChildOf(clsItem &item);
    void HandleMergeTags(clsItem &item);
    void HandleReplaceTags(clsItem &item);
    void HandleRace(clsItem &item);
    void HandleBodyType(clsItem &item);
    void HandleCharWeight(clsItem &item);
    void HandleCharHeight(clsItem &item);

    struct Selection
    {
        bool none = false;      ///< nothing was asked: leave out the remaining select tags too
        bool canceled = false;
        QList<clsItem *> added{}; ///< all traits created or picked
        QList<clsItem *> existing{}; ///< those among them that the character had before
    };
    /// Runs the tag "select" followed by \a number, out of \a count.
    Selection HandleSelect(clsItem &item, int number, int count);
    /// For a creation that is cancelled later: traits that the selections picked among the character's own ones
    /// become as they were.
    void undoPicks();
    /// Puts the list of traits that came with \a item in the place of "%AddedItemsList%".
    void HandleAddedItemsList(QString &tags, clsItem &item);

    /// Returns false when the user cancelled the combination.
    bool HandleBuildCombo(clsItem &item, bool noBuild);
    void HandleBuildIt(clsItem &item, bool noBuild);
    void HandleEdit(clsItem &item);

    /// Undoes what the directives of a trait changed elsewhere.
    void HandleReversion(int idKey);

    /// Adds the attack mode of the modifier's "addmode" tag to its trait.
    void ModAddsNewMode(clsMod &mod);

    /// How a trait is compared with a wanted value: ">=" is 2, as the operators are tried in this order.
    enum CompareType { NoComparison, Unequal, AtLeast, AtMost, Exactly, Above, Below, Equal };
    /// Raises a trait until "trait operator value" holds. \a tag is "points", "baseapppoints" or empty.
    void SetExistingItemToValue(clsItem &item, const QString &value, CompareType compareType, const QString &tag);

private:
    KIVCharacter &m_character;
};
