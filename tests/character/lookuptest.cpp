#include "testworld.h"

#include <gtest/gtest.h>

namespace {

using enum ItemTypes::Type;

class Lookup : public testing::Test
{
protected:
    Lookup()
    {
        KIVCharacter &character = world.start();
        int key = 0;
        for (const auto &[type, tags] :
             std::initializer_list<std::pair<int, QStringView>>{{Skill, u"name(Guns),nameext(Rifle)"},
                                                                {Skill, u"name(guns),nameext(Pistol)"},
                                                                {Advantage, u"name(Luck)"},
                                                                {Skill, u"name(Luck)"},
                                                                {Attribute, u"name(Strength),symbol(ST)"},
                                                                {Advantage, u"name(Zeal)"}}) {
            auto item = std::make_shared<clsItem>();
            item->NewTagList(tags);
            item->setItemType(type);
            item->setIDKey(++key);
            character.fileItem(item);
        }
    }
    int found(QStringView name, int type, int from = 0) { return keyAt(world.character->itemByNameAndExt(name, type, from)); }
    int foundByName(QStringView name, int type, int from = 0) { return keyAt(world.character->itemByNameOnly(name, type, from)); }
    int keyAt(int position) { return position < 0 ? 0 : world.character->Items.at(position)->IDKey(); }

    TestWorld world;
};

TEST_F(Lookup, ByNameAndExtension)
{
    EXPECT_EQ(found(u"guns (RIFLE)", Skill), 1);
    EXPECT_EQ(found(u"Guns", Skill), 0);
    EXPECT_EQ(found(u"Luck", 0), 3); // the first of two
    EXPECT_EQ(found(u"Luck", Skill), 4);
    EXPECT_EQ(found(u"Luck", 0, 3), 4);
    EXPECT_EQ(found(u"Luck", Quirk), 0);
}

TEST_F(Lookup, ByNameAlone)
{
    EXPECT_EQ(foundByName(u"Guns (Shotgun)", Skill), 2);
    EXPECT_EQ(foundByName(u"Guns", Skill, 1), 1);
    EXPECT_EQ(foundByName(u"Luck", Skill), 4);
    EXPECT_EQ(foundByName(u"Gun", 0), 0);
}

TEST_F(Lookup, BySymbol)
{
    EXPECT_EQ(keyAt(world.character->itemBySymbol(u"st", Attribute)), 5);
    EXPECT_EQ(keyAt(world.character->itemBySymbol(u"st", 0)), 0);
}

TEST_F(Lookup, FollowsANewName)
{
    clsItem &zeal = *world.character->itemByKey(6);
    zeal.setTagItem(u"name", u"Art"_qs);
    EXPECT_EQ(found(u"Art", Advantage), 6);
    EXPECT_EQ(found(u"Zeal", 0), 0);
    EXPECT_EQ(found(u"Luck", Skill), 4);
    EXPECT_EQ(world.character->ItemsByType[Advantage].at(0), &zeal);
}

TEST_F(Lookup, FindsModifiersOfModifiers)
{
    auto outer = std::make_shared<clsMod>();
    outer->setIDKey(20);
    world.character->itemByKey(3)->addModifier(outer);
    auto inner = std::make_shared<clsMod>();
    inner->setIDKey(21);
    outer->addModifier(inner);
    EXPECT_EQ(world.character->objectByKey(21), inner.get());
    EXPECT_EQ(world.character->objectByKey(22), nullptr);
}

TEST_F(Lookup, SortsListsOfKeys)
{
    const KIVCharacter &character = *world.character;
    EXPECT_EQ(character.KeyListSortByTag(u"k6, k3,k2"_qs, u"fullname"), u"k2,k3,k6");
    EXPECT_EQ(character.KeyListSortByTag(u"k2,k3,k6"_qs, u"fullname", true), u"k6,k3,k2");
    character.itemByKey(2)->Points = Money::fromWhole(10);
    EXPECT_EQ(character.KeyListSortByPoints(u"k6,k2,k3"_qs), u"k3,k6,k2");
    EXPECT_EQ(character.KeyListSortByPoints(u"k6,k2,k3"_qs, true), u"k2,k3,k6");
    EXPECT_EQ(character.KeyListGroupByType(u"k5,k1,k6,k4,k3"_qs), u"k6,k3,k1,k4,k5");
}

} // namespace
