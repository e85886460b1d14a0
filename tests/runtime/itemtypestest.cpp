#include "itemtypes.h"

#include <gtest/gtest.h>

TEST(ItemTypes, KnowTheirWords)
{
    EXPECT_EQ(TypeIndexFromPrefix(u" sk_rl: "), ItemTypes::Skill);
    EXPECT_EQ(TypeIndexFromPrefix(u"Meta-Traits"), ItemTypes::Template);
    EXPECT_EQ(TypeIndexFromPrefix(u"SKILL"), ItemTypes::None);
    EXPECT_EQ(TypeFromListWord(u"POWERS"), ItemTypes::Perk);
    EXPECT_EQ(TypeFromListWord(u"feats", 7), 7);
    EXPECT_EQ(PrefixFromType(0), u"");
    EXPECT_EQ(PrefixFromType(9), u"TE");
    EXPECT_EQ(ListNameFromType(10), u"");
    EXPECT_EQ(ListNameFromType(9), u"Packages");
}

TEST(ParseItemReference, SplitsOffKnownPrefixesOnly)
{
    const struct
    {
        QStringView text, prefix, rest;
    } cases[] = {
        {u"SkillCat:Combat", u"SkillCat", u"Combat"},
        {u"Knight", u"", u"Knight"},
        {u"st:", u"st", u""},
        {u"adsX:y", u"", u"adsX:y"},
        {u" SK: a:b", u"SK", u" a:b"},
        {u"PECAT:x", u"", u"PECAT:x"},
    };
    for (const auto &[text, prefix, rest] : cases) {
        EXPECT_EQ(ParseItemReference(text).prefix, prefix);
        EXPECT_EQ(ParseItemReference(text).rest, rest);
    }
}

TEST(ParseNameAndExt, KeepsNestedParentheses)
{
    const struct
    {
        QStringView text, name, ext;
    } cases[] = {
        {u"Guns (Pistol (Light)) x", u"Guns", u"Pistol (Light)"},
        {u" Guns ", u"Guns", u""},
        {u"Guns (Pistol", u"Guns", u"Pistol"},
    };
    for (const auto &[text, name, ext] : cases) {
        EXPECT_EQ(ParseNameAndExt(text).name, name);
        EXPECT_EQ(ParseNameAndExt(text).ext, ext);
    }
}

TEST(SplitAtEquals, TakesTheFirst)
{
    EXPECT_EQ(SplitAtEquals(u" a = b = c ").key, u"a");
    EXPECT_EQ(SplitAtEquals(u" a = b = c ").value, u"b = c");
    EXPECT_EQ(SplitAtEquals(u"abc").value, u"");
}
