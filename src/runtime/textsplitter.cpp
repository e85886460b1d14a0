#include "textsplitter.h"

#include "texts.h"

#include <algorithm>
#include <array>

/// The characters that can change the nesting. Most can't, and data files are long.
static constexpr auto nestingMarks = [] {
    std::array<bool, 128> marks{};
    for (const char mark : {'"', '(', ')', '[', ']', '{', '}'})
        marks[mark] = true;
    return marks;
}();

TextViews ParseByChars(QStringView text, QStringView separators, Nesting nesting)
{
    std::array<bool, 128> matters = nestingMarks;
    bool mayPass = true; // over what does not matter
    for (const QChar separator : separators) {
        mayPass = mayPass && separator.unicode() < matters.size();
        if (mayPass)
            matters[separator.unicode()] = true;
    }
    TextViews parts;
    NestingState state(nesting);
    qsizetype start = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (mayPass && (c.unicode() >= matters.size() || !matters[c.unicode()]))
            continue;
        if (state.next(c) && std::find(separators.begin(), separators.end(), c) != separators.end()) {
            parts.append(text.sliced(start, i - start));
            start = i + 1;
        }
    }
    parts.append(text.sliced(start));
    return parts;
}

TextViews ParseByChars(QStringView text, QStringView separators, Nesting nesting, QString &found)
{
    const TextViews parts = ParseByChars(text, separators, nesting);
    found.clear();
    for (qsizetype i = 0; i + 1 < parts.size(); ++i)
        found += *parts[i].end();
    return parts;
}

qsizetype InStrTopLevel(QStringView text, QStringView separator, Nesting nesting, qsizetype start)
{
    if (separator.isEmpty())
        return -1;
    NestingState state(nesting);
    const char16_t first = Caseless::lower(separator.front());
    for (qsizetype i = qMax(start, qsizetype(0)); i < text.size(); ++i) {
        if (state.next(text[i]) && Caseless::lower(text[i]) == first && equalsNoCase(text.mid(i, separator.size()), separator))
            return i;
    }
    return -1;
}

TextViews ParseByString(QStringView text, QStringView separator, Nesting nesting)
{
    TextViews parts;
    for (;;) {
        const qsizetype found = InStrTopLevel(text, separator, nesting);
        if (found < 0)
            break;
        parts.append(text.first(found));
        text = text.sliced(found + separator.size());
    }
    parts.append(text);
    return parts;
}

TextViews clausesAfterIn(QStringView text)
{
    static constexpr QStringView word = u"in ";
    TextViews clauses;
    const auto add = [&](QStringView clause) {
        clause = trimBlanks(clause);
        clauses.append(clause.endsWith(u',') ? trimBlanks(clause.chopped(1)) : clause);
    };
    qsizetype start = 0;
    NestingState state(allNesting);
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool isTopLevel = state.next(text[i]);
        const bool beginsWord = i == start || !text[i - 1].isLetterOrNumber();
        if (isTopLevel && beginsWord && text.sliced(i).startsWith(word, Qt::CaseInsensitive)) {
            add(text.sliced(start, i - start));
            start = i + word.size();
            i = start - 1;
        }
    }
    add(text.sliced(start));
    return clauses;
}

static QStringList trimmedCopies(const TextViews &parts)
{
    QStringList copies;
    copies.reserve(parts.size());
    for (const QStringView part : parts)
        copies.append(trimBlanks(part).toString());
    return copies;
}

QStringList ParseToArray(QStringView text, QStringView separators, Nesting nesting)
{
    return trimmedCopies(ParseByChars(text, separators, nesting));
}

QStringList ParseStringToArray(QStringView text, QStringView separator, Nesting nesting)
{
    return trimmedCopies(ParseByString(text, separator, nesting));
}

qsizetype MatchingParen(QStringView text)
{
    int depth = 1;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == u'(')
            ++depth;
        else if (text[i] == u')' && --depth == 0)
            return i;
    }
    return -1;
}
