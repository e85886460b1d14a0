#include "texts.h"

void ReplaceNoCase(QString &text, QStringView find, QStringView replacement)
{
    if (!find.isEmpty())
        text.replace(find.data(), find.size(), replacement.data(), replacement.size(), Qt::CaseInsensitive);
}

qsizetype CountOccurrences(QStringView text, QStringView find) { return find.isEmpty() ? 0 : text.count(find); }

void ParagraphMarksToCRLF(QString &text) { text.replace(u"~P"_qs, u"\r\n"_qs); }

QString BlankNullsAndTabs(QString text) { return text.replace(QChar(0), u' ').replace(u'\t', u' '); }

void SortStringArray(QStringList &texts, bool ignoreCase)
{
    if (!ignoreCase) {
        std::sort(texts.begin(), texts.end());
        return;
    }
    std::sort(texts.begin(), texts.end(), [](const QString &a, const QString &b) {
        const int order = Caseless::compare(a, b);
        return order != 0 ? order < 0 : a > b;
    });
}
