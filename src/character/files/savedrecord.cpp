#include "savedrecord.h"

#include "characterlayout.h"
#include "log.h"
#include "texts.h"
#include "textsplitter.h"

#include <QRegularExpression>

#include <algorithm>

qsizetype openParentheses(QStringView text) { return text.count(u'(') - text.count(u')'); }

bool isWellFormed(QStringView record)
{
    enum { AtStart, BeforeName, InName, AfterValue } place = AtStart;
    int open = 0;
    for (const QChar c : record) {
        if (open > 0) {
            open += c == u'(' ? 1 : c == u')' ? -1 : 0;
        } else if (c == u'(') {
            if (place == AfterValue)
                return false;
            open = 1;
            place = AfterValue;
        } else if (place == InName) {
            if (c == u')' || c == u',') // a damaged "(" would take the next value along
                return false;
        } else if (c == u',') {
            place = BeforeName;
        } else if (c != u' ') {
            if (place == AfterValue || c == u')')
                return false;
            place = InName;
        }
    }
    return open == 0 && (place == AfterValue || place == AtStart);
}

namespace {

// Blanks at the end mean nothing to readers that don't know the mark.
const QString byKeysMark = QStringLiteral("  ");

/// Whether a value comes back as it is from a record without the mark.
bool isPlain(const QString &value, SavedRecord::Lines lines, SavedRecord::Blanks blanks)
{
    static const QRegularExpression lineLikeItem(u"\n[a-z]+\\("_qs, QRegularExpression::CaseInsensitiveOption);
    if (blanks == SavedRecord::Blanks::Trim && trimBlanks(value).size() != value.size())
        return false;
    if (lines == SavedRecord::Lines::One && value.contains(u'\n'))
        return false;
    const bool hasParens = value.contains(u'(') || value.contains(u')');
    return !hasParens || (MatchingParen(QString(value + u')')) == value.size() && !lineLikeItem.match(value).hasMatch());
}

/// Each value runs to where the next key stands, the last one to the last parenthesis.
QList<Tag> itemsByKeys(QStringView record, const QStringList &keys)
{
    QList<Tag> items;
    qsizetype from = 0;
    for (qsizetype k = 0; k < keys.size(); ++k) {
        const QString start = keys[k] + u'(';
        if (!record.sliced(from).startsWith(start, Qt::CaseInsensitive))
            continue;
        from += start.size();
        qsizetype end = -1;
        for (qsizetype next = k + 1; next < keys.size() && end < 0; ++next)
            end = record.indexOf(QString(u"),"_qs + keys[next] + u'('), from, Qt::CaseInsensitive);
        const bool isLast = end < 0;
        if (isLast)
            end = std::max(from, record.endsWith(u')') ? record.size() - 1 : record.size());
        items.append({keys[k], record.sliced(from, end - from).toString()});
        if (isLast)
            break;
        from = end + 2;
    }
    return items;
}

} // namespace

SavedRecord::SavedRecord(QStringView record, const QStringList &keys, Blanks blanks)
{
    if (isMarked(record)) {
        m_items = itemsByKeys(trimBlanks(record), keys);
        for (Tag &item : m_items)
            ReplaceNoCase(item.value, CharacterLayout::lineBreakMark, u"\r\n");
    } else if (isWellFormed(record)) {
        m_items = blanks == Blanks::Trim ? ReturnTagItems(record) : ReturnTagItemsNoTrim(record);
    } else {
        m_items = itemsByKeys(trimBlanks(record), keys);
        m_isWhole = false;
    }
}

bool SavedRecord::isMarked(QStringView record) { return record.endsWith(byKeysMark); }

bool SavedRecord::isSound(const QStringList &keys) const
{
    return m_isWhole && !m_items.isEmpty()
        && std::ranges::all_of(m_items, [&](const Tag &item) { return keys.contains(item.name); });
}

QString SavedRecord::fromItems(const QList<Tag> &items, Lines lines, Blanks blanks)
{
    QString record;
    for (const Tag &item : items) {
        if (!record.isEmpty())
            record += u',';
        record += item.name + u'(' + item.value + u')';
    }
    if (std::ranges::all_of(items, [&](const Tag &item) { return isPlain(item.value, lines, blanks); }))
        return record;
    return record.replace(u"\r\n"_qs, CharacterLayout::lineBreakMark) + byKeysMark;
}

bool SavedRecord::has(QStringView key) const
{
    return std::ranges::any_of(m_items, [key](const Tag &item) { return equalsNoCase(item.name, key); });
}

QString SavedRecord::text(QStringView key) const
{
    const auto last = std::find_if(m_items.crbegin(), m_items.crend(),
                                   [key](const Tag &item) { return equalsNoCase(item.name, key); });
    return last == m_items.crend() ? QString() : last->value;
}

double SavedRecord::real(QStringView key) const
{
    QString value = text(key);
    value.replace(u',', u'.'); // as older versions wrote it in some countries
    const LeadingNumber number = readLeadingNumber(value);
    if (number.length < trimBlanks(value).size() || value.isEmpty())
        LogWrite(u"'%1(%2)' in a character file should be a number."_qs.arg(key, value), LogKind::Warning);
    return leadingNumber(value);
}

bool SavedRecord::flag(QStringView key) const
{
    const QString value = text(key);
    return equalsNoCase(trimBlanks(value), u"true") || (!equalsNoCase(trimBlanks(value), u"false") && has(key) && real(key) != 0);
}
