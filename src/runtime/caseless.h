#pragma once

#include <QChar>
#include <QString>
#include <QStringView>

#include <algorithm>
#include <cstddef>

/// Keys and names that differ only in letter case are the same. Letters are compared one code unit at a
/// time, without rules of a language, so the order of a list is the same on every computer.
namespace Caseless {

inline char16_t lower(char16_t unit)
{
    if (unit < 0x80)
        return unit >= u'A' && unit <= u'Z' ? char16_t(unit + 32) : unit;
    return QChar(unit).toLower().unicode();
}

inline char16_t lower(QChar c) { return lower(c.unicode()); }

/// The same as QString::toLower(), and faster for long texts in plain letters.
inline QString lowered(const QString &text)
{
    char16_t bits = 0;
    for (const QChar c : text)
        bits |= c.unicode();
    if (bits >= 0x80)
        return text.toLower();
    QString result(text.size(), Qt::Uninitialized);
    std::ranges::transform(text, result.data(), [](QChar c) {
        const char16_t unit = c.unicode();
        return QChar(char16_t(unit + (unit >= u'A' && unit <= u'Z') * 32));
    });
    return result;
}

/// Negative, 0 or positive, as the lower-cased \a a sorts before, with or after the lower-cased \a b.
inline int compare(QStringView a, QStringView b)
{
    const qsizetype common = std::min(a.size(), b.size());
    for (qsizetype i = 0; i < common; ++i) {
        if (a[i] == b[i])
            continue;
        if (const int difference = int(lower(a[i])) - int(lower(b[i])))
            return difference;
    }
    return a.size() < b.size() ? -1 : a.size() > b.size();
}

inline bool equal(QStringView a, QStringView b) { return a.size() == b.size() && compare(a, b) == 0; }

inline std::size_t hash(QStringView text)
{
    std::size_t hash = 0xcbf29ce484222325u;
    for (const QChar c : text)
        hash = (hash ^ lower(c)) * 0x100000001b3u;
    return hash ^ (hash >> 32);
}

}
