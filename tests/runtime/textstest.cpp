#include "texts.h"

#include <gtest/gtest.h>

TEST(ReplaceNoCase, NeverSearchesWhatItInserted)
{
    QString text = u"AbA"_qs;
    ReplaceNoCase(text, u"a", u"aa");
    EXPECT_EQ(text, u"aabaa");
    ReplaceNoCase(text, u"", u"x");
    EXPECT_EQ(text, u"aabaa");
}

TEST(CountOccurrences, CountsOverlappingOnes)
{
    EXPECT_EQ(CountOccurrences(u"aaa", u"aa"), 2);
    EXPECT_EQ(CountOccurrences(u"", u"x"), 0);
}

TEST(SortStringArray, ComparesCodesOrIgnoresCase)
{
    QStringList texts{u"b"_qs, u"A"_qs, u"a"_qs};
    SortStringArray(texts, false);
    EXPECT_EQ(texts, (QStringList{u"A"_qs, u"a"_qs, u"b"_qs}));
    SortStringArray(texts, true);
    EXPECT_EQ(texts.last(), u"b");
}
