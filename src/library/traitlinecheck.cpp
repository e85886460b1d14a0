#include "traitlinecheck.h"

#include "itemtypes.h"
#include "linelog.h"
#include "texts.h"
#include "textsplitter.h"

#include <algorithm>

using enum ItemTypes::Type;

static bool isWord(QStringView text)
{
    return !text.isEmpty()
        && std::ranges::none_of(text, [](QChar c) { return c == u' ' || c == u'"' || c == u'{' || c == u'<'; });
}

/// "owns(yes)" as the name of a trait.
static bool isTagAsName(QStringView name)
{
    const qsizetype opening = name.indexOf(u'(');
    return opening > 0 && name.front().isLower() && name.endsWith(u')') && isWord(name.first(opening));
}

static bool isBareFieldRead(int itemType) { return itemType != Attribute && itemType != Spell && itemType != Equipment; }

static QString problemOfFormula(QStringView value)
{
    if (value.isEmpty())
        return {};
    if (QStringView(u"+-*/").contains(value.back()))
        return u"Something is missing at the end of this formula."_qs;
    if (value.front().isDigit() && value.contains(u',') && !value.contains(u'('))
        return u"A number has a point in it, not a comma."_qs;
    if (value.front().category() == QChar::Symbol_Currency && !value.contains(u'(')) // "$eval(2+3)" is fine
        return u"A number has no sign of a currency in front."_qs;
    return {};
}

/// Why the value of a tag counts for nothing, or for less than it says. Most values show at once that they are fine.
static QString problemOfTag(int itemType, QStringView name, QStringView value)
{
    static constexpr QStringView formulas[] = {u"basecost", u"baseqty",  u"basevalue", u"baseweight",
                                               u"maxscore", u"minscore", u"step"};
    const auto is = [name](QStringView word) { return equalsNoCase(name, word); };
    if (itemType == Spell && is(u"newmode"))
        return u"A spell has its attack in tags of its own: mode(...), damage(...), without newmode."_qs;
    if (itemType == None && is(u"newmode"))
        return u"A modifier brings an attack with addmode(...), not with newmode."_qs;
    if (itemType >= Advantage && itemType <= Perk && value.startsWith(u'@') && is(u"cost"))
        return u"A cost is a number. A formula for it stands in formula(...)."_qs;
    const QString problem = problemOfFormula(value);
    return problem.isEmpty() || std::ranges::none_of(formulas, is) ? QString() : problem;
}

static QString problemOfField(int itemType, QStringView field)
{
    const qsizetype opening = field.indexOf(u'(');
    const QStringView name = trimBlanks(field.first(std::max(opening, qsizetype(0))));
    if (field.startsWith(u'@'))
        return u"A formula needs a tag around it, here mostly formula(...)."_qs;
    if (!isWord(name))
        return u"This is no tag such as page(...). There may be a comma too many at the end of the line before it."_qs;
    const QStringView value = field.sliced(opening + 1);
    const qsizetype closing = MatchingParen(value);
    if (const QStringView rest = trimBlanks(value.sliced(closing + 1)); closing >= 0 && !rest.isEmpty() && !rest.startsWith(u'#'))
        return u"A comma is missing behind %1(...)."_qs.arg(name);
    return problemOfTag(itemType, name, trimBlanks(value.first(std::max(closing, qsizetype(0)))));
}

void checkTraitLine(int itemType, QStringView line, LineLog &log)
{
    const auto tell = [&log](QStringView part, const QString &problem) {
        constexpr qsizetype mostShown = 80;
        log.write(
            u"'%1': %2"_qs.arg(part.size() > mostShown ? part.first(mostShown).toString() + u'…' : part.toString(), problem));
    };
    const qsizetype nameEnd = InStrTopLevel(line, u",", allNesting);
    const QStringView name = nameEnd < 0 ? line : trimBlanks(line.first(nameEnd));
    if (isTagAsName(name))
        tell(name, u"This begins a trait of its own, as there is no comma at the end of the line before it."_qs);

    bool hasType = itemType != Skill;
    const TextViews fields = nameEnd < 0 ? TextViews() : ParseByChars(line.sliced(nameEnd + 1), u",", Nesting::Parens);
    for (qsizetype i = 0; i < fields.size(); ++i) {
        const QStringView field = trimBlanks(fields[i]);
        const bool isBare = i == 0 && isBareFieldRead(itemType) && !field.contains(u'(');
        hasType = hasType || (isBare && !field.isEmpty()) || field.contains(u"type(", Qt::CaseInsensitive);
        if (isBare || field.isEmpty() || field.startsWith(u'#'))
            continue;
        if (const QString problem = problemOfField(itemType, field); !problem.isEmpty()) {
            // After a comma too many, "Allies (Group), 5" still looks like a tag in its first half.
            const QStringView before = i > 0 ? trimBlanks(fields[i - 1]) : QStringView();
            const bool belongsToIt = !field.contains(u'(')
                && before.first(std::max(before.indexOf(u'('), qsizetype(0))).endsWith(u' ');
            tell(belongsToIt ? QStringView(before.begin(), field.end()) : field, problem);
            return; // others follow from it
        }
    }
    if (!hasType)
        tell(name, u"A skill needs a type, such as DX/A, for its level and cost."_qs);
}
