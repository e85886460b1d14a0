#include "testworld.h"

#include <gtest/gtest.h>

namespace {

using enum ItemTypes::Type;

class Removing : public testing::Test
{
protected:
    /// A template with two components, as the directives leave it.
    void addTemplate()
    {
        owner = &world.add(Template, u"name(Knight)");
        const auto tags = [this](QStringView name) {
            return u"name(%1),cost(12),owned(yes),keep(%2)"_qs.arg(name).arg(owner->IDKey());
        };
        first = &world.add(Advantage, tags(u"Brave"));
        second = &world.add(Advantage, tags(u"Loyal"));
        owner->setTagItem(u"pkids", u"%1, %2"_qs.arg(first->IDKey()).arg(second->IDKey()));
    }
    QStringList names() const
    {
        QStringList names;
        for (const clsItem &item : character.Items)
            names += item.FullName();
        return names;
    }

    TestWorld world;
    KIVCharacter &character = world.start();
    clsItem *owner = nullptr;
    clsItem *first = nullptr;
    clsItem *second = nullptr;
};

TEST_F(Removing, TakesChildrenAlong)
{
    clsItem &parent = world.add(Advantage, u"name(Parent),isparent(1)");
    const auto under = [](const clsItem &item) { return KIVCharacter::Adding{.parentKey = collectionKey(item.IDKey())}; };
    clsItem &child = world.add(Skill, u"name(Child)", under(parent));
    world.add(Skill, u"name(Grandchild)", under(child));
    clsItem &other = world.add(Skill, u"name(Other)", under(parent));
    EXPECT_EQ(parent.ChildKeyList, u"k2,k4");

    character.RemoveItem(child);
    EXPECT_EQ(names(), (QStringList{u"Other"_qs, u"Parent"_qs}));
    EXPECT_EQ(parent.ChildKeyList, collectionKey(other.IDKey()));
    character.RemoveItem(parent);
    EXPECT_TRUE(character.Items.isEmpty());
    EXPECT_TRUE(character.ItemsByType[Skill].isEmpty());
}

TEST_F(Removing, LeavesAttributesBehind)
{
    clsItem &bag = world.add(Equipment, u"name(Bag)");
    const clsItem &health = world.add(Attribute, u"name(HT),basevalue(10)", {.parentKey = collectionKey(bag.IDKey())});
    character.RemoveItem(bag);
    EXPECT_EQ(names(), QStringList{u"HT"_qs});
    EXPECT_EQ(health.ParentKey, u"");
}

TEST_F(Removing, TheLastPieceOfTheCarriedLoadLeavesTheRestToCarry)
{
    clsItem &sack = world.add(Equipment, u"name(Sack),baseweight(3),load(Trip, Camp),count(1)");
    clsItem &rope = world.add(Equipment, u"name(Rope),baseweight(4),load(trip),count(1)");
    clsItem &cart = world.add(Equipment, u"name(Cart),baseweight(50),isparent(1),count(1)");
    character.CurrentLoadout = u"Trip"_qs;
    character.RemoveItem(sack);
    EXPECT_EQ(character.TagItem(u"currentload"), u"4");
    world.prompts.choices = {0};
    character.MakeChild({&rope});
    EXPECT_EQ(character.CurrentLoadout, u"");
    EXPECT_EQ(character.TagItem(u"currentload"), cart.TagItem(u"weight"));
}

TEST_F(Removing, LeavesTraitsThatOnlyTheTextOfTheNewOneNames)
{
    world.add(Skill, u"name(Old)");
    character.RemoveItem(world.add(Skill, u"name(New),childkeylist(k1)"));
    EXPECT_EQ(names(), QStringList{u"Old"_qs});
}

TEST_F(Removing, ATemplateLosesOrTakesItsComponents)
{
    addTemplate();
    character.RemoveItem(*first);
    EXPECT_EQ(owner->TagItem(u"pkids"), QString::number(second->IDKey()));
    character.RemoveItem(*owner);
    EXPECT_TRUE(character.Items.isEmpty());
}

TEST_F(Removing, SurvivesLinksInACircle)
{
    clsItem &a = world.add(Advantage, u"name(A),owned(yes),keep(2),pkids(2)");
    clsItem &b = world.add(Advantage, u"name(B),owned(yes),keep(1),pkids(1)");
    a.ParentKey = b.ChildKeyList = u"k1"_qs;
    b.ParentKey = a.ChildKeyList = u"k2"_qs;
    character.RemoveItem(a);
    EXPECT_TRUE(character.Items.isEmpty());
}

TEST_F(Removing, DisablingPutsASubstituteBeside)
{
    addTemplate();
    first->setTagItem(u"cost", u"12/18"_qs);
    first->BaseLevel = 1;
    character.calculate(*first);
    first->setTagItem(u"needs", u"AD:Loyal"_qs);
    const QString components = owner->TagItem(u"pkids");

    character.DisableItem(*owner);
    EXPECT_EQ(character.Items.count(), 3);
    character.DisableItem(*first);
    clsItem *substitute = character.findItem(u"NO Brave", Disadvantage);
    ASSERT_NE(substitute, nullptr);
    EXPECT_EQ(first->Name(), u"Brave*DISABLED*");
    EXPECT_EQ(first->TagItem(u"needs"), u"");
    EXPECT_EQ(substitute->TagItem(u"cost"), u"-12");
    EXPECT_EQ(substitute->TagItem(u"owned"), u"");
    first->BaseLevel = 2;
    character.calculate(*first);
    EXPECT_EQ(substitute->Points, Money::fromWhole(-18)) << "what costs otherwise now is made up for all the same";

    character.EnableItem(*substitute);
    EXPECT_EQ(names(), (QStringList{u"Brave"_qs, u"Knight"_qs, u"Loyal"_qs}));
    EXPECT_EQ(first->TagItem(u"needs"), u"AD:Loyal");
    EXPECT_EQ(owner->TagItem(u"pkids"), components);

    character.DisableItem(*first);
    character.RemoveItem(*first);
    EXPECT_EQ(names(), (QStringList{u"Knight"_qs, u"Loyal"_qs}));
}

TEST_F(Removing, DisabledGearCostsAndWeighsNothing)
{
    clsItem &pack = world.add(Equipment, u"name(Pack),owns(yes),basecost(5),baseweight(1),count(1),pkids(2)");
    clsItem &oil = world.add(Equipment, u"name(Oil),basecost(3),baseweight(2),count(2),owned(yes),keep(1)");
    character.calculate(oil);
    ASSERT_EQ(pack.TagItem(u"cost"), u"11");

    character.DisableItem(oil);
    EXPECT_EQ(names(), (QStringList{u"Oil*DISABLED*"_qs, u"Pack"_qs}));
    EXPECT_EQ(pack.TagItem(u"cost"), u"5");
    EXPECT_EQ(pack.TagItem(u"weight"), u"1");
    character.EnableItem(oil);
    EXPECT_EQ(pack.TagItem(u"cost"), u"11");
    EXPECT_EQ(pack.TagItem(u"weight"), u"5");
}

TEST_F(Removing, BonusesReachADisabledTraitOnlyWhenItIsEnabled)
{
    addTemplate();
    world.add(Advantage, u"name(Praise),cost(1),gives(=2 to AD:Brave)");
    const int level = first->Level;
    character.DisableItem(*first);
    EXPECT_EQ(first->Level, level - 2);
    character.EnableItem(*first);
    EXPECT_EQ(first->Level, level);
}

TEST_F(Removing, RenamingRemembersTheLibrarysName)
{
    clsItem &item = world.add(Skill, u"name(Guns),nameext(Pistol)");
    character.RenameItem(item, u"Guns "_qs, u"Pistol"_qs); // as every cancelled edit does
    EXPECT_EQ(item.TagItem(u"basedon"), u"");
    character.RenameItem(item, u"Zap"_qs, {});
    character.RenameItem(item, u"Aim"_qs, u"Long"_qs);
    EXPECT_EQ(item.TagItem(u"basedon"), u"Guns (Pistol)");
    EXPECT_EQ(character.findItem(u"aim (long)", Skill), &item);
    character.RenameItem(item, u"Aim)"_qs, {});
    EXPECT_EQ(item.FullName(), u"Aim (Long)");
}

TEST_F(Removing, GroupsUnderAParentOfTheUsersChoice)
{
    clsItem &child = world.add(Skill, u"name(Child)");
    clsItem &owned = world.add(Skill, u"name(Owned),owned(yes)");
    character.MakeChild({&child});
    EXPECT_TRUE(world.prompts.seen.last().startsWith(u"No Parents|No parent candidates found. You must"));

    clsItem &oldParent = world.add(Advantage, u"name(Old),isparent(1)");
    clsItem &newParent = world.add(Advantage, u"name(New),isparent(1)");
    world.prompts.choices = {1, 0, 0};
    character.MakeChild({&child, &owned});
    EXPECT_EQ(child.ParentKey, collectionKey(oldParent.IDKey()));
    EXPECT_EQ(owned.ParentKey, u"");
    character.MakeChild({&child});
    EXPECT_EQ(oldParent.ChildKeyList, u"");
    EXPECT_EQ(newParent.ChildKeyList, collectionKey(child.IDKey()));
    EXPECT_TRUE(character.DisallowParent(newParent, child));

    child.setTagItem(u"isparent", u"1"_qs);
    clsItem &inner = world.add(Skill, u"name(Inner)", {.parentKey = collectionKey(child.IDKey())});
    world.prompts.choices = {1};
    character.MakeChild({&inner, &child});
    EXPECT_EQ(child.ParentKey, collectionKey(oldParent.IDKey()));
    EXPECT_EQ(inner.ParentKey, collectionKey(child.IDKey())) << "what is in something goes with it";

    character.UnmakeChild({&child});
    EXPECT_EQ(child.ParentKey + newParent.ChildKeyList, u"");

    inner.ParentKey = collectionKey(inner.IDKey()); // as in a damaged file
    character.MakeChild({&inner});
    EXPECT_TRUE(world.prompts.seen.last().endsWith(u"None were made children"));
    character.MakeChild({&owned});
    EXPECT_TRUE(world.prompts.seen.last().endsWith(u"\r\n'Owned' is owned by another item, and can't be made a child."));
}

TEST_F(Removing, WhatComesOutOfABagOrOffAHorseIsCarried)
{
    clsItem &mule = world.add(Equipment, u"name(Mule),isparent(1),load(On the Road)");
    clsItem &bag = world.add(Equipment, u"name(Bag),isparent(1)", {.parentKey = collectionKey(mule.IDKey())});
    world.add(Equipment, u"name(Coat),load(In Town)");
    const struct
    {
        QString carried, load, expected;
    } cases[] = {
        {u""_qs, u""_qs, u""_qs},
        {u""_qs, u"In Town"_qs, u""_qs},
        {u"In Town"_qs, u""_qs, u"In Town"_qs},
        {u"In Town"_qs, u"Deleted"_qs, u"In Town"_qs},
        {u"On the Road"_qs, u"In Town"_qs, u"In Town, On the Road"_qs},
    };
    for (const auto &[carried, load, expected] : cases) {
        character.CurrentLoadout = carried;
        clsItem &rope = world.add(Equipment, u"name(Rope)", {.parentKey = collectionKey(bag.IDKey())});
        rope.setOrDeleteTag(u"load", load);
        character.UnmakeChild({&rope});
        EXPECT_EQ(rope.TagItem(u"load"), expected) << carried.toStdString();
        character.RemoveItem(rope);
    }
}

} // namespace
