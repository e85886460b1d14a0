#include "textsplitter.h"

#include <gmock/gmock.h>

struct SplitCase
{
    const char *name;
    QString text;
    QString separators;
    int nesting;
    QStringList expected;
};

class ParseToArrayTest : public testing::TestWithParam<SplitCase>
{ };

TEST_P(ParseToArrayTest, SplitsOutsideNesting)
{
    const SplitCase &c = GetParam();
    EXPECT_EQ(ParseToArray(c.text, c.separators, Nesting(c.nesting)), c.expected);
}

INSTANTIATE_TEST_SUITE_P(
    Texts, ParseToArrayTest,
    testing::Values(SplitCase{"TrimsBlanksOnly", u"a, b ,\tc"_qs, u","_qs, 0, {u"a"_qs, u"b"_qs, u"\tc"_qs}},
                    SplitCase{"Parentheses", u"x(1,2),y"_qs, u","_qs, 2, {u"x(1,2)"_qs, u"y"_qs}},
                    SplitCase{"ParenthesesNotAskedFor", u"x(1,2),y"_qs, u","_qs, 0, {u"x(1"_qs, u"2)"_qs, u"y"_qs}},
                    SplitCase{"Quotes", u"\"a,b\",c"_qs, u","_qs, 1, {u"\"a,b\""_qs, u"c"_qs}},
                    SplitCase{"StrayCloserHidesTheRest", u"a),b,c"_qs, u","_qs, 2, {u"a),b,c"_qs}},
                    SplitCase{"BracketsCountInsideQuotes", u"\"(\",b"_qs, u","_qs, 3, {u"\"(\",b"_qs}},
                    SplitCase{"Empty", u""_qs, u""_qs, 11, {u""_qs}},
                    SplitCase{"EmptyParts", u",a,,b,"_qs, u","_qs, 11, {u""_qs, u"a"_qs, u""_qs, u"b"_qs, u""_qs}},
                    SplitCase{"SeveralSeparators", u"a|b,c"_qs, u"|,"_qs, 0, {u"a"_qs, u"b"_qs, u"c"_qs}}),
    [](const auto &info) { return info.param.name; });

TEST(ParseByChars, HandsOutTheSeparators)
{
    QString found;
    EXPECT_EQ(ParseByChars(u"a|b,c", u"|,", Nesting::None, found).size(), 3);
    EXPECT_EQ(found, u"|,");
}

TEST(ParseByString, IgnoresCaseAndNeverOverlaps)
{
    EXPECT_EQ(ParseStringToArray(u"x WITH y with z", u" with ", Nesting::None), (QStringList{u"x"_qs, u"y"_qs, u"z"_qs}));
    EXPECT_EQ(ParseStringToArray(u"a===b", u"==", Nesting::None), (QStringList{u"a"_qs, u"=b"_qs}));
    EXPECT_EQ(ParseStringToArray(u"ab", u"", Nesting::None), QStringList{u"ab"_qs});
}

TEST(InStrTopLevel, FindsTheFirstOutsideNesting)
{
    EXPECT_EQ(InStrTopLevel(u"f(a then b) then c", u" Then ", Nesting::Parens), 11);
    EXPECT_EQ(InStrTopLevel(u"f(a then b) then c", u" then ", Nesting::Parens, 2), 3);
    EXPECT_EQ(InStrTopLevel(u"(a then b)", u" then ", Nesting::Parens), -1);
}

TEST(MatchingParen, CountsParenthesesOnly)
{
    EXPECT_EQ(MatchingParen(u"a(b)c)d"), 5);
    EXPECT_EQ(MatchingParen(u"\")\")"), 1);
    EXPECT_EQ(MatchingParen(u"abc"), -1);
}
