#include "texts.h"

#include <QDate>
#include <QLocale>

#include <algorithm>

void ReplaceNoCase(QString &text, QStringView find, QStringView replacement)
{
    if (!find.isEmpty())
        text.replace(find.data(), find.size(), replacement.data(), replacement.size(), Qt::CaseInsensitive);
}

qsizetype CountOccurrences(QStringView text, QStringView find)
{
    return find.isEmpty() ? 0 : text.count(find);
}

void ParagraphMarksToCRLF(QString &text)
{
    text.replace(u"~P"_qs, u"\r\n"_qs);
}

QString BlankNullsAndTabs(QString text)
{
    return text.replace(QChar(0), u' ').replace(u'\t', u' ');
}

void SortStringArray(QStringList &texts, bool ignoreCase)
{
    if (!ignoreCase) {
        std::sort(texts.begin(), texts.end());
        return;
    }
    std::stable_sort(texts.begin(), texts.end(),
                     [](const QString &a, const QString &b) { return a.toLower() < b.toLower(); });
}

static QDate dateFromText(const QString &text)
{
    const QLocale user;
    for (const QString &format : {user.dateFormat(QLocale::ShortFormat), user.dateFormat(QLocale::LongFormat),
                                  u"M/d/yyyy"_qs, u"yyyy-M-d"_qs, u"d MMM yyyy"_qs, u"MMM d, yyyy"_qs,
                                  u"d MMMM yyyy"_qs, u"MMMM d, yyyy"_qs}) {
        // A two-digit year would be read as one of the last century.
        if (const QDate date = user.toDate(text, format); date.isValid() && format.contains(u"yyyy"))
            return date;
        if (const QDate date = QLocale::c().toDate(text, format); date.isValid() && format.contains(u"yyyy"))
            return date;
    }
    return {};
}

bool FixDate(QString &text)
{
    const QDate date = dateFromText(text.trimmed());
    if (!date.isValid())
        return false;
    text = date.toString(u"MM/dd/yyyy");
    return date.year() >= 1800 && date.year() <= 2200;
}
