#include "reference.h"

#include "solverinterfaces.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

#include <algorithm>

QStringView takeTag(QStringView &text)
{
    const qsizetype colons = text.contains(u"::") ? InStrTopLevel(text, u"::", Nesting::Quotes | Nesting::Braces) : -1;
    if (colons < 0)
        return {};
    const QStringView tag = trimBlanks(text.sliced(colons + 2));
    text = trimBlanks(text.first(colons));
    return tag;
}

Reference::Reference(QStringView reference) : text(reference), tag(takeTag(text))
{
    text = StripBraces(StripQuotes(text));
    if (tag.isEmpty())
        tag = takeTag(text);
    text = trimBlanks(StripBraces(StripQuotes(text)));
    const ItemReference parts = ParseItemReference(text);
    prefix = parts.prefix;
    name = trimBlanks(parts.rest);
    const auto row = std::ranges::find_if(typePrefixes(),
                                          [&](const TypePrefix &each) { return equalsNoCase(each.word, prefix); });
    if (row != typePrefixes().end()) {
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

QVarLengthArray<int, 8> traitsMeant(const Reference &reference, const SolverCharacter &character, Extensions extensions)
{
    QVarLengthArray<int, 8> found;
    if (!reference.hasPrefix()) {
        const int named = character.itemByNameAndExt(reference.name, ItemTypes::Attribute);
        const int marked = reference.name.isEmpty() ? -1 : character.itemBySymbol(reference.name, ItemTypes::Attribute);
        for (const int position : {named, marked}) {
            if (position >= 0)
                found += position;
        }
        return found;
    }
    const bool any = extensions == Extensions::Any && !reference.namesExtension();
    const auto findFrom = any ? &SolverCharacter::itemByNameOnly : &SolverCharacter::itemByNameAndExt;
    for (int at = -1; (at = (character.*findFrom)(reference.name, reference.type, at + 1)) >= 0;)
        found += at;
    return found;
}
