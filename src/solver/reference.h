#pragma once

#include "itemtypes.h"
#include "textsplitter.h"

#include <QVarLengthArray>

class SolverCharacter;
class SolverItem;

/// Cuts "::level" from the end of a text, and returns "level".
QStringView takeTag(QStringView &text, Nesting nesting = Nesting::None);

/// "{SK:Guns (Pistol)}::level" in its parts, which view the text that it was read from. Quotes or braces may enclose all
/// of it, or what stands before the "::".
struct Reference
{
    explicit Reference(QStringView reference);
    /// Formulas and defaults also write "SK:Sword pts" for its points. In needs and bonuses that is a name.
    static Reference inFormula(QStringView reference);

    bool hasPrefix() const { return !prefix.isEmpty(); }
    /// What a formula reads of the trait.
    QStringView tagToRead() const { return !tag.isEmpty() ? tag : hasPrefix() ? usualTag : QStringView(u"score"); }
    bool namesExtension() const { return !ParseNameAndExt(name).ext.isEmpty(); }

    QStringView text;     ///< without the tag and what enclosed it
    QStringView prefix;   ///< "SK" in its own case; that of a group or category has no type
    QStringView name;     ///< with its extension
    QStringView tag;      ///< empty when none is named
    QStringView usualTag; ///< what a reference with this prefix reads when it names none
    int type = ItemTypes::None;
};

/// The type of the traits in a category such as "SkillCat:Melee"; 0 for prefixes of other things.
int typeOfCategory(QStringView prefix);

/// Which traits "SK:Guns" means: the one called so, or "Guns (Pistol)" and "Guns (Rifle)" too.
enum class Extensions { AsNamed, Any };

/// The positions of all traits that a reference means. Without a prefix this is the attribute of that name, or
/// else the one with that symbol.
QVarLengthArray<int, 8> traitsMeant(const Reference &reference, const SolverCharacter &character,
                                    Extensions extensions = Extensions::AsNamed);
/// The first of them; null when there is none.
const SolverItem *traitMeant(const Reference &reference, const SolverCharacter *character);
