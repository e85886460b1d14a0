#include "itemtypes.h"

#include "texts.h"
#include "textsplitter.h"

#include <algorithm>
#include <iterator>

using namespace ItemTypes;

static constexpr TypePrefix prefixes[] = {
    {u"SK", Skill, u"baselevel"},
    {u"AD", Advantage, u"level"},
    {u"DI", Disadvantage, u"level"},
    {u"PO", Perk, u"level"},
    {u"ST", Attribute, u"score"},
    {u"AT", Attribute, u"score"},
    {u"EQ", Equipment, u"cost"},
    {u"ADS", Advantage, u"level"},
    {u"STAT", Attribute, u"score"},
    {u"STATS", Attribute, u"score"},
    {u"DISAD", Disadvantage, u"level"},
    {u"DISADS", Disadvantage, u"level"},
    {u"QU", Quirk, u"level"},
    {u"QUIRK", Quirk, u"level"},
    {u"QUIRKS", Quirk, u"level"},
    {u"POWER", Perk, u"level"},
    {u"POWERS", Perk, u"level"},
    {u"PE", Perk, u"level"},
    {u"PERK", Perk, u"level"},
    {u"PERKS", Perk, u"level"},
    {u"SK_RL", Skill, u"level"},
    {u"SKILLS", Skill, u"baselevel"},
    {u"SP", Spell, u"baselevel"},
    {u"SP_RL", Spell, u"level"},
    {u"SPELLS", Spell, u"baselevel"},
    {u"EQUIP", Equipment, u"cost"},
    {u"PA", Template, u"level"},
    {u"PACKAGE", Template, u"level"},
    {u"TE", Template, u"level"},
    {u"TEMPLATE", Template, u"level"},
    {u"TEMPLATES", Template, u"level"},
    {u"METATRAIT", Template, u"level"},
    {u"METATRAITS", Template, u"level"},
    {u"META-TRAIT", Template, u"level"},
    {u"META-TRAITS", Template, u"level"},
    {u"META", Template, u"level"},
};

// More words than the table above: some name a category or a group.
static constexpr QStringView referencePrefixes[] = {
    u"equipmentcat", u"disadcat", u"powercat", u"skillcat", u"spellcat", u"equipcat", u"package", u"template", u"samecat",
    u"disads",       u"quirks",   u"powers",   u"adcat",    u"dicat",    u"pocat",    u"skcat",   u"spcat",    u"eqcat",
    u"tecat",        u"pacat",    u"disad",    u"quirk",    u"power",    u"equip",    u"stats",   u"stat",     u"ads",
    u"st",           u"at",       u"ad",       u"di",       u"qu",       u"po",       u"pe",      u"sk",       u"sp",
    u"eq",           u"ca",       u"cl",       u"co",       u"gr",       u"li",       u"pa",      u"te",
};

struct ListWord
{
    QStringView name;
    int type;
};

// clang-format off
static constexpr ListWord listWords[] = {
    {u"stats", Attribute}, {u"attributes", Attribute}, {u"stat", Attribute}, {u"st", Attribute},
    {u"at", Attribute},
    {u"ads", Advantage}, {u"advantages", Advantage}, {u"ad", Advantage},
    {u"disads", Disadvantage}, {u"disadvantages", Disadvantage}, {u"disad", Disadvantage},
    {u"di", Disadvantage},
    {u"quirks", Quirk}, {u"quirk", Quirk}, {u"qu", Quirk},
    {u"perks", Perk}, {u"perk", Perk}, {u"pe", Perk}, {u"powers", Perk}, {u"power", Perk}, {u"po", Perk},
    {u"skills", Skill}, {u"skill", Skill}, {u"sk", Skill},
    {u"spells", Spell}, {u"spell", Spell}, {u"sp", Spell},
    {u"equipment", Equipment}, {u"equip", Equipment}, {u"eq", Equipment},
    {u"packages", Template}, {u"pa", Template}, {u"te", Template}, {u"templates", Template},
    {u"meta", Template}, {u"metatraits", Template}, {u"meta-traits", Template},
};
// clang-format on

std::span<const TypePrefix> typePrefixes() { return prefixes; }

const TypePrefix *findPrefix(QStringView name) { return findNamed(prefixes, name); }

int TypeIndexFromPrefix(QStringView prefix)
{
    prefix = trimBlanks(prefix);
    if (prefix.endsWith(u':'))
        prefix.chop(1);
    const TypePrefix *found = findPrefix(prefix);
    return found ? found->type : int(None);
}

int TypeFromListWord(QStringView word, int otherwise)
{
    const ListWord *found = findNamed(listWords, word);
    return found ? found->type : otherwise;
}

QString ListNameFromType(int type)
{
    static const QString names[Count] = {{},          u"Stats"_qs,  u"Ads"_qs,    u"Disads"_qs,    u"Quirks"_qs,
                                         u"Perks"_qs, u"Skills"_qs, u"Spells"_qs, u"Equipment"_qs, u"Packages"_qs};
    return type > None && type < Count ? names[type] : QString();
}

QString PrefixFromType(int type)
{
    static const QString words[Count] = {{},       u"ST"_qs, u"AD"_qs, u"DI"_qs, u"QU"_qs,
                                         u"PE"_qs, u"SK"_qs, u"SP"_qs, u"EQ"_qs, u"TE"_qs};
    return type > None && type < Count ? words[type] : QString();
}

ItemReference ParseItemReference(QStringView reference)
{
    const qsizetype colon = reference.indexOf(u':');
    if (colon < 0)
        return {{}, reference};
    const QStringView word = trimBlanks(reference.first(colon));
    const bool known = std::any_of(std::begin(referencePrefixes), std::end(referencePrefixes),
                                   [word](QStringView prefix) { return equalsNoCase(prefix, word); });
    return known ? ItemReference{word, reference.sliced(colon + 1)} : ItemReference{{}, reference};
}

NameAndExt ParseNameAndExt(QStringView text)
{
    const qsizetype open = text.indexOf(u'(');
    if (open < 0)
        return {trimBlanks(text), {}};
    QStringView ext = text.sliced(open + 1);
    if (const qsizetype close = MatchingParen(ext); close >= 0)
        ext = ext.first(close);
    return {trimBlanks(text.first(open)), trimBlanks(ext)};
}

QString withExtension(const QString &name, const QString &nameExt)
{
    return nameExt.isEmpty() ? name : name + u" ("_qs + nameExt + u')';
}

KeyAndValue SplitAtEquals(QStringView text)
{
    const qsizetype equals = text.indexOf(u'=');
    if (equals < 0)
        return {trimBlanks(text), {}};
    return {trimBlanks(text.first(equals)), trimBlanks(text.sliced(equals + 1))};
}
