#pragma once

#include <QString>

#include <span>

/// The numbers of the trait types. Scripts and files know them, so they are plain integers; per-type lists are
/// indexed with them.
namespace ItemTypes {
enum Type : int {
    None = 0,
    Attribute = 1,
    Advantage = 2,
    Disadvantage = 3,
    Quirk = 4,
    Perk = 5,
    Skill = 6,
    Spell = 7,
    Equipment = 8,
    Template = 9,
    Count = 10, ///< size of a list that is indexed by type
};
}

struct TypePrefix
{
    QStringView name; ///< "SK"
    int type;
    QStringView valueTag; ///< the tag that a reference with this prefix reads when it names none
};

/// All prefixes. The first of a type gives the type's own value tag.
std::span<const TypePrefix> typePrefixes();
/// Null when there is none of that name.
const TypePrefix *findPrefix(QStringView name);

/// The type of a prefix, with or without its colon; 0 when there is none.
int TypeIndexFromPrefix(QStringView prefix);
/// The type of a word like "skills" or "ads" in section headers and options; \a otherwise for other words.
int TypeFromListWord(QStringView word, int otherwise = ItemTypes::None);
/// "Stats", "Ads" ... "Packages"; empty for other numbers.
QString ListNameFromType(int type);
/// "ST", "AD" ... "TE"; empty for other numbers.
QString PrefixFromType(int type);

/// The parts of a reference; both views into the text that was given.
struct ItemReference
{
    QStringView prefix; ///< "SkillCat" of "SkillCat:Combat", in its own case
    QStringView rest;   ///< untrimmed
};
ItemReference ParseItemReference(QStringView reference);

struct NameAndExt
{
    QStringView name; ///< "Guns" of "Guns (Pistol (Light))"
    QStringView ext;  ///< "Pistol (Light)"
};
NameAndExt ParseNameAndExt(QStringView text);
/// The reverse; the name alone when there is no extension.
QString withExtension(const QString &name, const QString &nameExt);

struct KeyAndValue
{
    QStringView key;
    QStringView value;
};
/// Splits at the first "="; both parts are trimmed.
KeyAndValue SplitAtEquals(QStringView text);
