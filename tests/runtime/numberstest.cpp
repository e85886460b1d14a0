#include "numbers.h"

#include <QLocale>

#include <gmock/gmock.h>

#include <cmath>

TEST(LeadingNumber, FollowsItsRules)
{
    const std::pair<QStringView, double> cases[] = {
        {u"1 000", 1000}, {u" 2.5 each", 2.5}, {u"-.5", -0.5}, {u"- 3", -3}, {u"+4", 4},       {u"1.2.3", 1.2},
        {u"7mod3", 7},    {u"2d6", 2},         {u"1D3", 1000}, {u"1E", 1},   {u"1E-2x", 0.01}, {u"E5", 0},
        {u".", 0},        {u"-", 0},           {u"", 0},       {u"abc", 0},  {u"Infinite", 0}, {u"nan", 0},
        {u"&H10", 0},     {u"1E999", 0},       {u"5.", 5},     {u"1,5", 1},
    };
    for (const auto &[text, expected] : cases)
        EXPECT_EQ(leadingNumber(text), expected) << text.toString().toStdString();
    EXPECT_EQ(readLeadingNumber(u" 2.5 each").length, 4);
    EXPECT_EQ(readLeadingNumber(u"1E+x").length, 1);
}

TEST(TypedNumber, IsReadAsPeopleWriteIt)
{
    const struct
    {
        QStringView text;
        std::optional<double> english, german, french;
    } cases[] = {
        {u"1.5", 1.5, 1.5, 1.5},
        {u"1,5", 1.5, 1.5, 1.5},
        {u"1,500", 1500, 1.5, 1.5},
        {u"1.500", 1.5, 1500, 1.5},
        {u"0,500", 0.5, 0.5, 0.5},
        {u"1,234,567", 1234567, 1234567, 1234567},
        {u"-1.234,5", -1234.5, -1234.5, -1234.5},
        {u"+1,234.5", 1234.5, 1234.5, 1234.5},
        {u"12,34,567.25", 1234567.25, 1234567.25, 1234567.25},
        {u"1 500", 1500, 1500, 1500},
        {u"1\u202F500,5", 1500.5, 1500.5, 1500.5},
        {u"1\u2019500.5", 1500.5, 1500.5, 1500.5},
        {u"\u2212\u0661\u0665\u066B\u0665", -15.5, -15.5, -15.5},
        {u"\uFF11\uFF16", 16, 16, 16},
        {u" 7. ", 7, 7, 7},
        {u".5", 0.5, 0.5, 0.5},
        {u"1e3", 1000, 1000, 1000},
        {u"$2,100", 2100, 2.1, 2.1},
        {u"- $40", -40, -40, -40},
        {u"\u201340 \u20AC", -40, -40, -40},
        {u"1,2,3", {}, {}, {}},
        {u"1 2", {}, {}, {}},
        {u"12 xp", {}, {}, {}},
        {u"nan", {}, {}, {}},
        {u"-", {}, {}, {}},
        {u",", {}, {}, {}},
        {u"", {}, {}, {}},
    };
    for (const auto &typed : cases) {
        for (const auto &[locale, expected] : {std::pair{QLocale(QLocale::English), typed.english},
                                               {QLocale(QLocale::German), typed.german},
                                               {QLocale(QLocale::French), typed.french}}) {
            QLocale::setDefault(locale);
            EXPECT_EQ(typedNumber(typed.text), expected) << typed.text.toString().toStdString() << qPrintable(locale.name());
        }
    }
    QLocale::setDefault(QLocale(QLocale::German, QLocale::Austria));
    EXPECT_EQ(typedNumber(u"4.250"), 4250);
    QLocale::setDefault(QLocale(QLocale::German, QLocale::Switzerland));
    EXPECT_EQ(typedNumber(u"4.250"), 4.25);
    QLocale::setDefault(QLocale::c());
    EXPECT_EQ(typedLeadingNumber(u"1,500 points"), 1500);
    EXPECT_EQ(typedLeadingNumber(u"$1,500 each"), 1500);
    EXPECT_EQ(typedLeadingNumber(u"10,5pt"), 10.5);
    EXPECT_EQ(typedLeadingNumber(u"- 3 or so"), -3);
    EXPECT_EQ(typedLeadingNumber(u"3 1/2 lbs"), 3);
    EXPECT_EQ(typedLeadingNumber(u"12 5"), 12);
    EXPECT_EQ(typedLeadingNumber(u"none"), std::nullopt);
}

TEST(FormulaText, HasFifteenDigitsAndNoZeroBeforeThePoint)
{
    // clang-format off
    const std::pair<double, QStringView> cases[] = {
        {12, u"12"}, {0.5, u".5"}, {-0.25, u"-.25"}, {0, u"0"}, {-0.0, u"0"}, {1e15, u"1E+15"},
        {999999999999999, u"999999999999999"}, {999999999999999.9, u"1E+15"}, {1.5e-7, u"1.5E-07"},
        {0.0001, u".0001"}, {0.00001, u"1E-05"}, {-2.25e20, u"-2.25E+20"}, {1.0 / 3, u".333333333333333"},
        {100, u"100"}, {1e100, u"1E+100"}, {0.1 + 0.2, u".3"},
    };
    // clang-format on
    for (const auto &[number, expected] : cases)
        EXPECT_EQ(formulaText(number), expected);
    EXPECT_EQ(formulaTextWithSign(12), u" 12");
    EXPECT_EQ(formulaTextWithSign(-12), u"-12");
}

TEST(FileText, HasUpToFourDecimals)
{
    // clang-format off
    const std::tuple<double, QStringView, QStringView> cases[] = {
        {2.5, u"2.5", u"2.5"}, {5, u"5", u"5.0"}, {0.123456, u"0.1235", u"0.1235"}, {-0.5, u"-0.5", u"-0.5"},
        {1.00004, u"1", u"1.0"}, {2.25, u"2.25", u"2.25"}, {0, u"0", u"0.0"}, {0.99996, u"1", u"1.0"},
        {9.99995, u"10", u"10.0"}, {0.00001, u"0", u"0.0"}, {0.00005, u"0.0001", u"0.0001"},
        {-0.00001, u"0", u"0.0"}, {1e16, u"10000000000000000", u"10000000000000000.0"},
        {1200, u"1200", u"1200.0"},
    };
    // clang-format on
    for (const auto &[number, upToFour, atLeastOne] : cases) {
        EXPECT_EQ(NumToText4(number), upToFour);
        EXPECT_EQ(NumToText1(number), atLeastOne);
    }
}

TEST(ToInt, RoundsHalvesToEvenAndStaysInRange)
{
    EXPECT_EQ(toInt(2.5), 2);
    EXPECT_EQ(toInt(3.5), 4);
    EXPECT_EQ(toInt(-2.5), -2);
    EXPECT_EQ(toInt(-3.5), -4);
    EXPECT_EQ(toInt(1e20), std::numeric_limits<int>::max());
    EXPECT_EQ(toInt(std::nan("")), 0);
    EXPECT_EQ(roundHalfEven(0.125, 2), 0.12);
}

TEST(LeadingNumberEnd, StopsAtTheFirstOtherCharacter)
{
    EXPECT_EQ(LeadingNumberEnd(u"-12x"), 3);
    EXPECT_EQ(LeadingNumberEnd(u"12"), -1);
    EXPECT_EQ(LeadingNumberEnd(u"x12"), 0);
    EXPECT_EQ(LeadingNumberEnd(u"1-2"), 1);
}
