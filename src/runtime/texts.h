#pragma once

#include "caseless.h"

#include <QString>
#include <QStringList>

#include <algorithm>

// Small routines on texts that many rooms share. "Blank" means the space character only.

/// Without leading and trailing blanks. Tabs and other white space stay.
inline QStringView trimBlanks(QStringView text)
{
    while (text.startsWith(u' '))
        text = text.mid(1);
    while (text.endsWith(u' '))
        text.chop(1);
    return text;
}

inline bool equalsNoCase(QStringView a, QStringView b) { return Caseless::equal(a, b); }

/// The row of a table with this name, whatever its case; null when there is none.
template<class Row, std::size_t count>
const Row *findNamed(const Row (&rows)[count], QStringView name)
{
    const auto found = std::ranges::find_if(rows, [name](const Row &row) { return equalsNoCase(row.name, name); });
    return found == std::end(rows) ? nullptr : found;
}

/// Replaces every occurrence, whatever its case. What was inserted is not searched again.
void ReplaceNoCase(QString &text, QStringView find, QStringView replacement);

/// Overlapping occurrences count: "aa" occurs twice in "aaa".
qsizetype CountOccurrences(QStringView text, QStringView find);

/// Every "~P" becomes CR LF; "~p" stays.
void ParagraphMarksToCRLF(QString &text);

/// Null characters and tabs become blanks.
QString BlankNullsAndTabs(QString text);

/// Ascending by character code, after lower-casing if \a ignoreCase.
void SortStringArray(QStringList &texts, bool ignoreCase);
