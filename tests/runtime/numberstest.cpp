#include "numbers.h"

#include <gmock/gmock.h>

#include <cmath>

TEST(LeadingNumber, FollowsItsRules)
{
    const std::pair<QStringView, double> cases[] = {
        {u"1 000", 1000}, {u" 2.5 each", 2.5}, {u"-.5", -0.5}, {u"- 3", -3}, {u"+4", 4}, {u"1.2.3", 1.2},
        {u"7mod3", 7}, {u"2d6", 2}, {u"1D3", 1000}, {u"1E", 1}, {u"1E-2x", 0.01}, {u"E5", 0}, {u".", 0},
        {u"-", 0}, {u"", 0}, {u"abc", 0}, {u"Infinite", 0}, {u"nan", 0}, {u"&H10", 0}, {u"1E999", 0},
        {u"5.", 5}, {u"1,5", 1},
    };
    for (const auto &[text, expected] : cases)
        EXPECT_EQ(leadingNumber(text), expected) << text.toString().toStdString();
    EXPECT_EQ(readLeadingNumber(u" 2.5 each").length, 4);
    EXPECT_EQ(readLeadingNumber(u"1E+x").length, 1);
}

TEST(FormulaText, HasFifteenDigitsAndNoZeroBeforeThePoint)
{
    const std::pair<double, QStringView> cases[] = {
        {12, u"12"}, {0.5, u".5"}, {-0.25, u"-.25"}, {0, u"0"}, {-0.0, u"0"}, {1e15, u"1E+15"},
        {999999999999999, u"999999999999999"}, {999999999999999.9, u"1E+15"}, {1.5e-7, u"1.5E-07"},
        {0.0001, u".0001"}, {0.00001, u"1E-05"}, {-2.25e20, u"-2.25E+20"}, {1.0 / 3, u".333333333333333"},
        {100, u"100"}, {1e100, u"1E+100"}, {0.1 + 0.2, u".3"},
    };
    for (const auto &[number, expected] : cases)
        EXPECT_EQ(formulaText(number), expected);
    EXPECT_EQ(formulaTextWithSign(12), u" 12");
    EXPECT_EQ(formulaTextWithSign(-12), u"-12");
}

TEST(FileText, HasUpToFourDecimals)
{
    const std::tuple<double, QStringView, QStringView> cases[] = {
        {2.5, u"2.5", u"2.5"}, {5, u"5", u"5.0"}, {0.123456, u"0.1235", u"0.1235"}, {-0.5, u"-0.5", u"-0.5"},
        {1.00004, u"1", u"1.0"}, {2.25, u"2.25", u"2.25"}, {0, u"0", u"0.0"}, {0.99996, u"1", u"1.0"},
        {9.99995, u"10", u"10.0"}, {0.00001, u"0", u"0.0"}, {0.00005, u"0.0001", u"0.0001"},
        {-0.00001, u"0", u"0.0"}, {1e16, u"10000000000000000", u"10000000000000000.0"},
        {1200, u"1200", u"1200.0"},
    };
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
