#pragma once

#include "texts.h"
#include "textsplitter.h"

/// Calls \a take with the name and value of each item of a tag text, as they stand. Commas inside parentheses don't
/// split; where nothing closes an item, its last character is taken for the ")".
template<class Take>
void forEachTag(QStringView tags, Take take)
{
    for (QStringView part : ParseByChars(tags, u",", Nesting::Parens)) {
        part = trimBlanks(part);
        const qsizetype paren = part.indexOf(u'(');
        if (paren <= 0)
            continue;
        const QStringView value = part.sliced(paren + 1);
        const qsizetype end = MatchingParen(value);
        take(part.first(paren), value.first(end >= 0 ? end : std::max<qsizetype>(value.size() - 1, 0)));
    }
}
