#include "reference.h"

#include "solverinterfaces.h"
#include "tagtext.h"
#include "texts.h"

#include <algorithm>

QStringView takeTag(QStringView &text, Nesting nesting)
{
    const qsizetype colons = text.contains(u"::") ? InStrTopLevel(text, u"::", nesting) : -1; // most have none
    if (colons < 0)
        return {};
    const QStringView tag = trimBlanks(text.sliced(colons + 2));
    text = trimBlanks(text.first(colons));
    return tag;
}

Reference::Reference(QStringView reference) : text(unwrapped(reference))
{
    if (text.startsWith(u'{') || text.startsWith(u'"'))
        tag = takeTag(text, Nesting::Quotes | Nesting::Braces);
    if (tag.isEmpty())
        tag = takeTag(text);
    text = trimBlanks(unwrapped(text));
    const ItemReference parts = ParseItemReference(text);
    prefix = parts.prefix;
    name = trimBlanks(parts.rest);
    if (const TypePrefix *row = findPrefix(prefix)) {
        type = row->type;
        usualTag = row->valueTag;
    }
}

Reference Reference::inFormula(QStringView text)
{
    Reference reference(text);
    if (reference.name.endsWith(u" pts", Qt::CaseInsensitive)) {
        reference.name = trimBlanks(reference.name.chopped(4));
        reference.tag = u"points";
    }
    return reference;
}

int typeOfCategory(QStringView prefix)
{
    using enum ItemTypes::Type;
    static constexpr std::pair<QStringView, int> prefixes[] = {
        {u"CA", Advantage},    {u"ADCAT", Advantage},    {u"DICAT", Disadvantage}, {u"DISADCAT", Disadvantage},
        {u"POCAT", Perk},      {u"POWERCAT", Perk},      {u"CL", Skill},           {u"SKCAT", Skill},
        {u"SKILLCAT", Skill},  {u"CO", Spell},           {u"SPCAT", Spell},        {u"SPELLCAT", Spell},
        {u"EQCAT", Equipment}, {u"EQUIPCAT", Equipment}, {u"TECAT", Template},     {u"PACAT", Template},
    };
    const auto row = std::ranges::find_if(prefixes, [&](const auto &each) { return equalsNoCase(each.first, prefix); });
    return row == std::end(prefixes) ? int(None) : row->second;
}

QVarLengthArray<int, 8> traitsMeant(const Reference &reference, const SolverCharacter &character, Extensions extensions)
{
    QVarLengthArray<int, 8> found;
    if (reference.name.isEmpty()) // many attributes have an empty symbol
        return found;
    if (!reference.hasPrefix()) {
        int attribute = character.itemByNameAndExt(reference.name, ItemTypes::Attribute);
        if (attribute < 0)
            attribute = character.itemBySymbol(reference.name, ItemTypes::Attribute);
        if (attribute >= 0)
            found += attribute;
        return found;
    }
    const bool any = extensions == Extensions::Any && !reference.namesExtension();
    const auto findFrom = any ? &SolverCharacter::itemByNameOnly : &SolverCharacter::itemByNameAndExt;
    for (int at = -1; (at = (character.*findFrom)(reference.name, reference.type, at + 1)) >= 0;)
        found += at;
    if (found.isEmpty() && equalsNoCase(reference.prefix, u"ST")) { // no other prefix goes with symbols
        if (const int marked = character.itemBySymbol(reference.name, ItemTypes::Attribute); marked >= 0)
            found += marked;
    }
    return found;
}

const SolverItem *traitMeant(const Reference &reference, const SolverCharacter *character)
{
    if (!character)
        return nullptr;
    const auto found = traitsMeant(reference, *character);
    return found.isEmpty() ? nullptr : character->item(found.front());
}
