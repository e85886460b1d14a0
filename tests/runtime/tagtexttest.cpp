#include "tagtext.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

static Tag tag(const char16_t *name, const char16_t *value) { return {QString::fromUtf16(name), QString::fromUtf16(value)}; }

TEST(ReturnTagItems, ReadsNamesAndValues)
{
    EXPECT_THAT(ReturnTagItems(u",Name(Broadsword),cost( 2 ),x, a (1,2),b({x,y}),c("),
                ElementsAre(tag(u"name", u"Broadsword"), tag(u"cost", u"2"), tag(u"a", u"1,2"), tag(u"b", u"{x,y}"),
                            tag(u"c", u"")));
    EXPECT_THAT(ReturnTagItemsNoTrim(u"cost( 2 )"), ElementsAre(tag(u"cost", u" 2 ")));
}

TEST(ReturnTagItems, ALoneBraceInAValueSwallowsNothing)
{
    EXPECT_THAT(ReturnTagItems(u"notes(a{b),cost(2)"), ElementsAre(tag(u"notes", u"a{b"), tag(u"cost", u"2")));
}

TEST(ReturnTagValue, IsAPlainSearch)
{
    EXPECT_EQ(ReturnTagValue(u"COST", u",name(x),cost( 3 )"), u"3");
    EXPECT_EQ(ReturnTagValue(u"cost", u"cost(3),name(x)"), u"");
    EXPECT_EQ(ReturnTagValue(u"cost", u",x(a,cost(1)),cost(2)"), u"1");
    EXPECT_EQ(ReturnTagValue(u"cost", u",cost(1"), u"");
}

TEST(TagValue, PrefersItemsOutsideOtherValues)
{
    const QString tags = u",initmods(a,group(x),cost(1)),cost(2),upto()"_qs;
    EXPECT_EQ(tagValue(tags, u"cost"), u"2");
    EXPECT_EQ(tagValue(u",x(a,cost(1))", u"cost"), u"1");
    EXPECT_TRUE(tagValue(tags, u"group").isNull());
    EXPECT_TRUE(tagValue(tags, u"upto").isEmpty());
    EXPECT_FALSE(tagValue(tags, u"upto").isNull());
}

TEST(SetTag, ChangesInPlaceOrAppends)
{
    QString tags = u",x(a,cost(1)),Cost(f(2)),page(B1)"_qs;
    EXPECT_TRUE(setTag(tags, u"cost", u"3"));
    EXPECT_TRUE(setTag(tags, u"UpTo", u"4"));
    EXPECT_EQ(tags, u",x(a,cost(1)),Cost(3),page(B1),UpTo(4)");

    QString unclosed = u",cost(1"_qs;
    EXPECT_FALSE(setTag(unclosed, u"cost", u"2"));
    EXPECT_EQ(unclosed, u",cost(1");
}

TEST(ReturnTagValueExtractingTag, TakesTheWholeItemAndNothingInsideAnother)
{
    QString tags = u",x(a,cost(1)),cost(f(2)),page(B1)"_qs;
    EXPECT_EQ(ReturnTagValueExtractingTag(tags, u"cost"), u"f(2)");
    EXPECT_EQ(tags, u",x(a,cost(1)),page(B1)");
    EXPECT_FALSE(DeleteTagFromTagString(tags, u"cost"));
    EXPECT_EQ(tags, u",x(a,cost(1)),page(B1)");
}

TEST(Lists, KnowTheirEntries)
{
    EXPECT_TRUE(IsInList(u"B", u"a, b"));
    EXPECT_FALSE(IsInList(u" b", u"a, b"));
    EXPECT_TRUE(IsInListSep(u"x|y", u"a|\"x|y\"|b", u"|") == false);
    EXPECT_TRUE(IsInListSep(u"\"x|y\"", u"a|\"x|y\"|b", u"|"));
}

TEST(Lists, AddAndRemoveEntries)
{
    QString list;
    for (const QStringView item : {u"a", u" b ", u"B", u""})
        InsertItemIntoList(item, list);
    EXPECT_EQ(list, u"a, b");

    list = u"a,b, c"_qs;
    RemoveItemFromList(u"z", list);
    EXPECT_EQ(list, u"a,b, c");
    RemoveItemFromList(u"B", list);
    EXPECT_EQ(list, u"a, c");
    EXPECT_EQ(CreateListFromStringArray({u""_qs, u"a"_qs, u""_qs, u"b"_qs}), u"a, , b");
}

TEST(Strip, RemovesOnePair)
{
    EXPECT_EQ(StripQuotes(u"  \"x y\"  "), u"x y");
    EXPECT_EQ(StripQuotes(u" \"x"), u"\"x");
    EXPECT_EQ(StripQuotes(u"\""), u"\"");
    EXPECT_EQ(StripBraces(u"{ a }"), u" a ");
}
