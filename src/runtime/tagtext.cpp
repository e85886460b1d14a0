#include "tagtext.h"

#include "texts.h"
#include "textsplitter.h"

/// Calls \a use for each part between the commas outside parentheses and braces. Braces count only where no
/// parenthesis is open, so that a lone brace inside a value swallows nothing.
template<typename Use>
static void forEachItem(QStringView tags, Use use)
{
    int parens = 0;
    int braces = 0;
    qsizetype start = 0;
    for (qsizetype i = 0; i < tags.size(); ++i) {
        switch (tags[i].unicode()) {
        case u'(': ++parens; break;
        case u')': --parens; break;
        case u'{': braces += parens == 0; break;
        case u'}': braces -= parens == 0; break;
        case u',':
            if (parens == 0 && braces == 0) {
                use(tags.sliced(start, i - start));
                start = i + 1;
            }
            break;
        }
    }
    use(tags.sliced(start));
}

static QList<Tag> tagItems(QStringView tags, bool trimValues)
{
    QList<Tag> items;
    forEachItem(tags, [&](QStringView item) {
        item = trimBlanks(item);
        const qsizetype open = item.indexOf(u'(');
        const QStringView name = trimBlanks(item.first(qMax(open, qsizetype(0))));
        if (name.isEmpty())
            return;
        QStringView value = item.sliced(open + 1);
        if (trimValues)
            value = trimBlanks(value);
        value.chop(qMin(value.size(), qsizetype(1))); // the closing parenthesis
        items.append({name.toString().toLower(), (trimValues ? trimBlanks(value) : value).toString()});
    });
    return items;
}

QList<Tag> ReturnTagItems(QStringView tags) { return tagItems(tags, true); }

QList<Tag> ReturnTagItemsNoTrim(QStringView tags) { return tagItems(tags, false); }

bool hasPairedParens(QStringView value)
{
    int depth = 0;
    for (const QChar c : value) {
        depth += c == u'(';
        if (c == u')' && --depth < 0)
            return false;
    }
    return depth == 0;
}

bool isTagName(QStringView name)
{
    return !trimBlanks(name).isEmpty() && std::ranges::none_of(name, [](QChar c) { return c == u',' || c == u'(' || c == u')'; });
}

static bool beginsItem(QStringView tags, qsizetype comma, QStringView name)
{
    const qsizetype open = comma + 1 + name.size();
    return open < tags.size() && tags[open] == u'(' && equalsNoCase(tags.sliced(comma + 1, name.size()), name);
}

static TagPosition itemAt(QStringView tags, qsizetype comma, QStringView name)
{
    const qsizetype value = comma + name.size() + 2;
    const qsizetype length = MatchingParen(tags.sliced(value));
    return {comma, value, length < 0 ? -1 : value + length};
}

namespace {
struct FoundTags
{
    TagPosition outside; ///< the first outside all parentheses
    TagPosition inside;  ///< the first inside another value, if it comes before that
};
}

/// Hops from comma to comma, and counts parentheses only when an item with the name turns up.
static FoundTags findTags(QStringView tags, QStringView name)
{
    FoundTags found;
    int depth = 0;
    qsizetype counted = 0;
    for (qsizetype comma = tags.indexOf(u','); comma >= 0; comma = tags.indexOf(u',', comma + 1)) {
        if (!beginsItem(tags, comma, name))
            continue;
        for (; counted < comma; ++counted) {
            if (tags[counted] == u'(')
                ++depth;
            else if (tags[counted] == u')')
                depth = qMax(depth - 1, 0);
        }
        if (depth == 0) {
            found.outside = itemAt(tags, comma, name);
            return found;
        }
        if (!found.inside.exists())
            found.inside = itemAt(tags, comma, name);
    }
    return found;
}

TagPosition findTag(QStringView tags, QStringView name) { return findTags(tags, name).outside; }

static QStringView valueAt(QStringView tags, const TagPosition &item)
{
    return item.isClosed() ? tags.sliced(item.value, item.end - item.value) : QStringView();
}

QStringView tagValue(QStringView tags, QStringView name)
{
    const FoundTags found = findTags(tags, name);
    if (found.outside.exists() || equalsNoCase(name, u"group"))
        return valueAt(tags, found.outside);
    return valueAt(tags, found.inside);
}

bool setTag(QString &tags, QStringView name, QStringView value)
{
    const TagPosition item = findTag(tags, name);
    if (!item.exists())
        tags += u',' + name.toString() + u'(' + value.toString() + u')';
    else if (item.isClosed())
        tags.replace(item.value, item.end - item.value, value.data(), value.size());
    return !item.exists() || item.isClosed();
}

bool DeleteTagFromTagString(QString &tags, QStringView name)
{
    const TagPosition item = findTag(tags, name);
    if (item.isClosed())
        tags.remove(item.comma, item.end + 1 - item.comma);
    return item.isClosed();
}

QString ReturnTagValueExtractingTag(QString &tags, QStringView name)
{
    const QString value = valueAt(tags, findTag(tags, name)).toString();
    DeleteTagFromTagString(tags, name);
    return value;
}

QString ReturnTagValue(QStringView name, QStringView tags)
{
    const FoundTags found = findTags(tags, name);
    return trimBlanks(valueAt(tags, found.inside.exists() ? found.inside : found.outside)).toString();
}

static bool hasEntry(const TextViews &entries, QStringView item)
{
    return std::any_of(entries.begin(), entries.end(),
                       [item](QStringView entry) { return equalsNoCase(trimBlanks(entry), item); });
}

bool IsInList(QStringView item, QStringView list) { return hasEntry(ParseByChars(list, u",", Nesting::None), item); }

bool IsInListSep(QStringView item, QStringView list, QStringView separators)
{
    return hasEntry(ParseByChars(list, separators, allNesting), item);
}

static void insertUnless(bool isThere, QStringView item, QString &list, QStringView separator)
{
    if (!item.isEmpty() && (list.isEmpty() || !isThere))
        list += (list.isEmpty() ? QStringView() : separator).toString() + item.toString();
}

void InsertItemIntoList(QStringView item, QString &list)
{
    item = trimBlanks(item);
    insertUnless(IsInList(item, list), item, list, u", ");
}

void InsertItemIntoListAlt(QStringView item, QString &list, QStringView separator)
{
    item = trimBlanks(item);
    insertUnless(IsInListSep(item, list, separator), item, list, separator);
}

void insertIntoTag(QStringView tag, QStringView item, QString &list)
{
    tag == u"initmods" ? InsertItemIntoListAlt(item, list, u"|") : InsertItemIntoList(item, list);
}

void RemoveItemFromList(QStringView item, QString &list)
{
    item = trimBlanks(item);
    if (!list.contains(item, Qt::CaseInsensitive))
        return;
    QStringList kept = ParseToArray(list, u",", allNesting);
    kept.removeIf([item](const QString &entry) { return equalsNoCase(entry, item); });
    list = CreateListFromStringArray(kept);
}

QString CreateListFromStringArray(const QStringList &entries)
{
    QString list;
    for (const QString &entry : entries)
        list = list.isEmpty() ? entry : list + u", "_qs + entry;
    return list;
}

static bool isEnclosed(QStringView text, QChar open, QChar close)
{
    text = trimBlanks(text);
    return text.size() > 1 && text.front() == open && text.back() == close;
}

static QStringView strip(QStringView text, QChar open, QChar close)
{
    text = trimBlanks(text);
    return isEnclosed(text, open, close) ? text.sliced(1, text.size() - 2) : text;
}

bool IsQuoted(QStringView text) { return isEnclosed(text, u'"', u'"'); }
bool IsBraced(QStringView text) { return isEnclosed(text, u'{', u'}'); }
bool IsParened(QStringView text) { return isEnclosed(text, u'(', u')'); }
bool IsBracketed(QStringView text) { return isEnclosed(text, u'[', u']'); }
QStringView StripQuotes(QStringView text) { return strip(text, u'"', u'"'); }
QStringView StripBraces(QStringView text) { return strip(text, u'{', u'}'); }
QStringView StripParens(QStringView text) { return strip(text, u'(', u')'); }
QStringView StripBrackets(QStringView text) { return strip(text, u'[', u']'); }

void UnescapeQuotes(QString &text) { text.replace(u"\"\""_qs, u"\""_qs); }
