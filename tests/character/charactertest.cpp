#include "testworld.h"

#include <gtest/gtest.h>

#include <QDate>

#include <limits>

namespace {

using enum ItemTypes::Type;

class Character : public testing::Test
{
protected:
    TestWorld world;
    KIVCharacter &character = world.start();
};

TEST_F(Character, StartsAsAHuman)
{
    EXPECT_EQ(character.Race, u"Human");
    EXPECT_EQ(character.DateCreated, QDate::currentDate().toString(u"MM-dd-yyyy"));
    EXPECT_EQ(character.ShieldFacingHexMask, u"------");
    EXPECT_EQ(character.NewKey(), 1);
    EXPECT_EQ(character.NewKeyTemp(), 1);
    EXPECT_FALSE(character.Dirty());
    EXPECT_EQ(character.Body->count(), 24);
    EXPECT_EQ(character.Body->item(u"Skull")->DR(), u"2");
    EXPECT_EQ(character.Body->item(u"Head")->DR(), u"0");
}

TEST_F(Character, KnowsWhatIsNotSaved)
{
    character.Notes = u"tall"_qs;
    EXPECT_TRUE(character.Dirty());
    character.setDirty(false);
    EXPECT_FALSE(character.Dirty());
    character.setTagItem(u"refreshads", u"0"_qs);
    character.listShown(Advantage);
    EXPECT_FALSE(character.Dirty());
    character.setRefreshList(Advantage, false);
    EXPECT_TRUE(character.Dirty());

    character.setDirty(false);
    character.Campaign.DisadLimit = Money::fromWhole(-40);
    EXPECT_TRUE(character.Dirty());
    character.setDirty(false);
    character.Body->at(0)->setDR(u"3"_qs);
    EXPECT_TRUE(character.Dirty());
    character.setDirty(false);
    character.Body->at(0)->Display = !character.Body->at(0)->Display;
    EXPECT_TRUE(character.Dirty());
}

TEST_F(Character, KnowsWhichTraitsAreNotSaved)
{
    clsItem &sword = world.add(Skill, u"name(Sword),parryat(3)");
    const int axe = world.add(Skill, u"name(Axe),parryat(3)").IDKey();
    character.CreateNewMod(u"name(Odd),cost(+0%)"_qs, {}, sword);
    const auto saved = [&] {
        character.setDirty(false);
        character.RecalculateAll(); // brings nothing new, and chooses a skill to parry with
        return !character.Dirty();
    };
    const std::function<void()> edits[] = {
        [&] { sword.setTagItem(u"notes", u"from the duke"_qs); },
        [&] { sword.setTagItem(u"highlight", u"1"_qs); },
        [&] { sword.BonusPoints = Money::fromWhole(1); },
        [&] { sword.Mods.at(0)->setTagItem(u"notes", u"x"); },
        [&] { character.RemoveMod(sword, *sword.Mods.at(0)); },
        [&] { character.SkillTypes.add(clsSkillCosts(), u"odd"_qs); },
        [&] { character.SkillTypes.at(0)->SubZero = true; },
        [&] { character.BasicDamageList.push_back({}); },
        [&] { character.DamageBreaks.push_back({}); },
        [&] { character.Cats.add({u"Odd"_qs, {}, Skill}, u"6Odd"_qs); },
        [&] { character.Groups.add(clsRefItem{u"Axe"_qs, {}, Skill, u"Odd"_qs}, u"odd"_qs); },
        [&] { character.Body->at(0)->BaseDR = u"6"_qs; },
        [&] { character.ParryIDKey = character.ParryIDKey == axe ? sword.IDKey() : axe; },
    };
    for (const auto &edit : edits) {
        ASSERT_TRUE(saved());
        edit();
        EXPECT_TRUE(character.Dirty()) << &edit - edits;
    }
}

TEST_F(Character, GivesNoKeyTwice)
{
    clsItem &first = world.add(Advantage, u"name(First)");
    character.CreateNewMod(u"name(Loud)"_qs, {}, first);
    character.setTagItem(u"lastkey", u"0"_qs);
    EXPECT_EQ(character.NewKey(), 3);
    character.setLastKey(std::numeric_limits<int>::max());
    EXPECT_EQ(character.NewKey(), 3);
}

TEST_F(Character, AnswersByTag)
{
    EXPECT_TRUE(character.setTagItem(u"NAME", u"Ann"_qs));
    EXPECT_EQ(character.Name, u"Ann");
    EXPECT_TRUE(character.setTagItem(u"Mood", u" gay "_qs));
    EXPECT_TRUE(character.setTagItem(u"mood", u" sad"_qs));
    EXPECT_EQ(character.CharTagList, u",mood(sad)");
    EXPECT_FALSE(character.setTagItem(u"mood", u"blue (dark"_qs));
    EXPECT_EQ(character.TagItem(u"MOOD"), u"sad");

    const Money weight = character.TotalWeight;
    EXPECT_TRUE(character.setTagItem(u"totalweight", u"12"_qs));
    EXPECT_EQ(character.TotalWeight, weight);
    EXPECT_NE(character.TagItem(u"totalweight"), u"12");
    EXPECT_FALSE(character.setTagItem(u"baseswdice", u"many"_qs));
}

TEST_F(Character, TakesOverABody)
{
    clsBodyItem torso;
    torso.Name = u"Torso"_qs;
    torso.Cat = u"Fish"_qs;
    clsBodyItem tail = torso;
    tail.Name = u"Tail"_qs;
    tail.setDR(u"3"_qs);
    world.library.BodyParts.add(torso, u"1"_qs);
    world.library.BodyParts.add(tail, u"2"_qs);
    character.Body->item(u"Torso")->setDR(u"7"_qs);

    character.BodyType = u"Fish"_qs;
    character.updateBody();
    ASSERT_EQ(character.Body->count(), 2);
    EXPECT_EQ(character.Body->item(u"Torso")->DR(), u"7");
    EXPECT_EQ(character.Body->item(u"Tail")->DR(), u"3");
}

TEST_F(Character, HasTheLibrarysAttributes)
{
    character.InitStartupValues();
    ASSERT_EQ(character.Items.count(), 1);
    EXPECT_EQ(character.Items.at(0)->FullName(), u"NO DATA");
    EXPECT_EQ(character.LastKey, 1);

    world.define(Attribute, u"DX, basevalue(10)");
    world.define(Attribute, u"Tech Level, basevalue(0)");
    KIVCharacter &another = world.start();
    another.InitStartupValues();
    EXPECT_EQ(another.Items.count(), 2);
    EXPECT_EQ(another.findItem(u"Tech Level")->TagItem(u"basevalue"), QString::number(world.config.DefaultTL));

    another.findItem(u"DX")->Level = 4;
    another.InitStats();
    EXPECT_EQ(another.findItem(u"DX")->Level, 4);
}

TEST_F(Character, AddsUpItsCampaign)
{
    clsCampaignInfo &campaign = character.Campaign;
    for (const qint64 units : {100'000, 25'000, -10'000}) {
        clsLogEntry entry;
        entry.CharPoints = Money::fromUnits(units);
        campaign.Log += entry;
    }
    campaign.setOtherPoints(Money::fromWhole(5));
    EXPECT_EQ(campaign.LoggedPoints().toText(), u"11.5");
    EXPECT_EQ(campaign.TotalPoints.toText(), u"16.5");

    campaign.Name = u"West"_qs;
    campaign.Clear(world.config);
    EXPECT_EQ(campaign.Name, u"West");
    EXPECT_TRUE(campaign.Log.isEmpty());

    clsLogEntry entry;
    EXPECT_EQ(entry.SortDate(), QDate::currentDate().toString(u"yyyyMMdd"));
    entry.EntryDate = u"next Tuesday"_qs;
    EXPECT_EQ(entry.SortDate(), u"next Tuesday");
    EXPECT_EQ(entry.DateMedium(), u"next Tuesday");
}

} // namespace
