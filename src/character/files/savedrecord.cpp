#include "savedrecord.h"

#include "log.h"
#include "numbers.h"
#include "texts.h"
#include "textsplitter.h"

#include <algorithm>

bool hasOpenParenthesis(QStringView text)
{
    return text.count(u'(') > text.count(u')');
}

namespace {

/// Whether the text is nothing but items, each closed where the next begins.
bool isWellFormed(QStringView record)
{
    while (!record.isEmpty()) {
        const qsizetype open = record.indexOf(u'(');
        if (open < 0)
            return trimBlanks(record).isEmpty();
        record = record.sliced(open + 1);
        const qsizetype close = MatchingParen(record);
        if (close < 0)
            return false;
        record = trimBlanks(record.sliced(close + 1));
        if (!record.isEmpty() && !record.startsWith(u','))
            return false;
    }
    return true;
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
    if (isWellFormed(record))
        m_items = blanks == Blanks::Trim ? ReturnTagItems(record) : ReturnTagItemsNoTrim(record);
    else
        m_items = itemsByKeys(trimBlanks(record), keys);
}

bool SavedRecord::has(QStringView key) const
{
    return std::ranges::any_of(m_items, [key](const Tag &item) { return item.name == key; });
}

QString SavedRecord::text(QStringView key, const QString &otherwise) const
{
    const auto last = std::find_if(m_items.crbegin(), m_items.crend(), [key](const Tag &item) { return item.name == key; });
    return last == m_items.crend() ? otherwise : last->value;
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

int SavedRecord::number(QStringView key, int otherwise) const
{
    return has(key) ? toInt(real(key)) : otherwise;
}

bool SavedRecord::flag(QStringView key) const
{
    const QString value = text(key);
    return equalsNoCase(trimBlanks(value), u"true") || (!equalsNoCase(trimBlanks(value), u"false") && has(key) && real(key) != 0);
}
