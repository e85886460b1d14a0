#include "dates.h"

#include <gtest/gtest.h>

#include <QLocale>

TEST(FixDate, WritesMonthDayYear)
{
    const struct
    {
        QString text, expected;
        bool good;
    } cases[] = {
        {u"2005-12-31"_qs, u"12/31/2005"_qs, true},   {u"1/2/2003"_qs, u"01/02/2003"_qs, true},
        {u"1/1/1700"_qs, u"01/01/1700"_qs, false},    {u"soon"_qs, u"soon"_qs, false},
        {u"3 March 2010"_qs, u"03/03/2010"_qs, true}, {u"13/1/2010"_qs, u"01/13/2010"_qs, true},
        {u"2/30/2010"_qs, u"2/30/2010"_qs, false},    {u"1/2/03"_qs, u"01/02/2003"_qs, true},
        {u"1/2/75"_qs, u"01/02/1975"_qs, true},       {u"March 2010"_qs, u"03/01/2010"_qs, true},
        {u"12/2010"_qs, u"12/01/2010"_qs, true},      {u"2010-12"_qs, u"12/01/2010"_qs, true},
        {u"13/2010"_qs, u"13/2010"_qs, false},        {u"12:30"_qs, u"12:30"_qs, false},
    };
    for (auto [text, expected, good] : cases) {
        EXPECT_EQ(FixDate(text), good) << expected.toStdString();
        EXPECT_EQ(text, expected);
    }
}

TEST(DateFromText, ReadsTheShortFormOfEveryLanguage)
{
    const QDate date(2026, 12, 25);
    for (const QLocale &locale : QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::AnyScript, QLocale::AnyCountry)) {
        QLocale::setDefault(locale);
        QString format = locale.dateFormat(QLocale::ShortFormat);
        if (!format.contains(u"yyyy"))
            format.replace(u"yy"_qs, u"yyyy"_qs);
        const QString text = locale.toString(date, format);
        EXPECT_EQ(typedDate(text), date) << qPrintable(locale.name() + u": "_qs + text);
    }
    QLocale::setDefault(QLocale::c());
}
