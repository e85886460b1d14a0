#include "lookups.h"

#include "numbers.h"
#include "solver.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

QStringView findIndexedValue(QStringView arguments, const SolverItem &calcItem)
{
    const TextViews parts = ParseByChars(arguments, u",", allNesting);
    const int entries = int(parts.size()) - 1;
    const int position = entries > 0 ? toInt(Solver(parts.front(), calcItem)) : 0;
    return position > 0 ? parts[qMin(position, entries)] : QStringView();
}

QStringView findTextIndexedValue(QStringView arguments)
{
    const TextViews parts = ParseByChars(arguments, u",", allNesting);
    const QStringView wanted = unwrapped(parts.front());
    for (qsizetype i = 1; i < parts.size(); ++i) {
        const QStringView part = trimBlanks(parts[i]);
        if (i + 1 == parts.size() && part.startsWith(u"else", Qt::CaseInsensitive))
            return unwrapped(part.sliced(4));
        const qsizetype open = part.indexOf(u'(');
        if (open < 0)
            continue; // no pair
        const QStringView inside = part.sliced(open + 1);
        const qsizetype close = MatchingParen(inside);
        const TextViews pair = ParseByChars(close < 0 ? inside : inside.first(close), u",", allNesting);
        if (pair.size() > 1 && equalsNoCase(unwrapped(pair[0]), wanted))
            return unwrapped(pair[1]);
    }
    return {};
}
