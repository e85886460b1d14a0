#include "sortedcollections.h"

#include <QStringList>

#include <gmock/gmock.h>

using testing::ElementsAre;

static QStringList texts(const clsSortedStringCollection &list)
{
    QStringList all;
    for (const QString &text : list)
        all += text;
    return all;
}

TEST(SortedCollection, KeepsLowerCasedOrderWhateverTheKeys)
{
    clsSortedStringCollection list;
    for (const QString &text : {u"beta"_qs, u"Gamma"_qs, u"alpha"_qs, u"Beta2"_qs})
        EXPECT_TRUE(list.add(text, u'k' + text));
    EXPECT_THAT(texts(list), ElementsAre(u"alpha", u"beta", u"Beta2", u"Gamma"));
    EXPECT_EQ(*list.item(u"KBETA2"), u"Beta2");
    EXPECT_EQ(list.item(u"beta2"), nullptr);
}

TEST(SortedCollection, AnEqualMemberGoesBehindTheOneThatTheSearchMeets)
{
    clsSortedStringCollection list;
    list.add(u"a"_qs, u"1"_qs);
    list.add(u"b"_qs, u"2"_qs);
    list.add(u"B"_qs, u"3"_qs);
    list.add(u"b"_qs, u"4"_qs);
    EXPECT_EQ(list.keyAt(3), u"3"); // the third "b" met the first one
    list.add(u"b"_qs, u"5"_qs);
    EXPECT_EQ(list.keyAt(2), u"5");
}

TEST(SortedCollection, RefusesAUsedKeyAndForgetsARemovedOne)
{
    clsSortedStringCollection list;
    EXPECT_TRUE(list.add(u"a"_qs, u"Key"_qs));
    EXPECT_FALSE(list.add(u"b"_qs, u"kEY"_qs));
    EXPECT_EQ(list.count(), 1);
    EXPECT_TRUE(list.remove(u"key"));
    EXPECT_FALSE(list.remove(u"key"));
    EXPECT_TRUE(list.add(u"b"_qs, u"key"_qs));
    EXPECT_EQ(list.at(1), nullptr);
}

TEST(Categories, AreCountedByTypeAndNeedAName)
{
    clsSortedCatCollection categories;
    categories.add({u"Combat"_qs, {}, 6}, u"6Combat"_qs);
    categories.add({u"combat"_qs, {}, 6}, u"6combat"_qs);
    categories.add({u"  "_qs, {}, 6}, u"6"_qs);
    EXPECT_EQ(categories.count(), 1);
    EXPECT_EQ(categories.TypeCount(6), 1);
    EXPECT_EQ(categories.TypeCount(0), 0);
    EXPECT_EQ(categories.TypeCount(10), 0);
}

TEST(References, AreFoundWithAndWithoutTheirExtension)
{
    clsSortedRefCollection references;
    references.add({u"Knife"_qs, u"A"_qs, 2, u"Weapons"_qs}, u"1"_qs);
    references.add({u"Knife"_qs, {}, 8, u"Weapons"_qs}, u"2"_qs);
    EXPECT_EQ(references.itemPositionNoExt(u"weapons", u"KNIFE", 8), 0);
    EXPECT_EQ(references.itemPositionNoExt(u"weapons", u"KNIFE", 0), 0);
    EXPECT_EQ(references.itemPositionNoExt(u"weapons", u"knife", 2), -1);
    EXPECT_EQ(references.itemPosition(u"weapons", u"knife", u"a", 2), 1);
    EXPECT_EQ(references.itemPosition(u"weapons", u"knife", {}, 2), -1);
}
