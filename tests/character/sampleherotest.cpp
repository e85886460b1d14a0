#include "calc/traitcalculation.h"
#include "testworld.h"

#include <gtest/gtest.h>

using enum ItemTypes::Type;

/// A knight made with the core rules: the whole way from the data file to the numbers on the sheet.
struct SampleHero : testing::Test
{
    SampleHero()
    {
        world.readShippedData(u"Quarn Core Rules--Characters.qdf"_qs);
        applySettings(world.library.settings, world.config);
        hero = &world.start();
        hero->InitStartupValues();
    }
    clsItem &add(int type, const QString &name, int level = 0)
    {
        hero->AddItemFromSystem(QString::number(type) + name, {.noAutoAddNeeds = true});
        clsItem *item = hero->findItem(name, type);
        EXPECT_TRUE(item) << qPrintable(name);
        if (level != 0)
            TraitCalculation(*hero, *item).SetScoreTo(level);
        return *item;
    }
    QString score(const QString &attribute) const { return hero->findItem(attribute, Attribute)->TagItem(u"score"); }

    TestWorld world;
    KIVCharacter *hero = nullptr;
};

TEST_F(SampleHero, StartsWithNothing)
{
    hero->CalcPointCosts();
    EXPECT_EQ(hero->TotalCost, Money());
    EXPECT_EQ(hero->BaseTH + u' ' + hero->BaseSW, u"1d-1 1d+1");
    const std::pair<QString, QString> scores[] = {
        {u"Hit Points"_qs, u"10"_qs},      {u"Basic Lift"_qs, u"25"_qs}, {u"Basic Speed"_qs, u"5"_qs},
        {u"Basic Move"_qs, u"5"_qs},       {u"Dodge"_qs, u"8"_qs},       {u"Light Encumbrance"_qs, u"50"_qs},
        {u"Starting Funds"_qs, u"400"_qs},
    };
    for (const auto &[attribute, expected] : scores)
        EXPECT_EQ(score(attribute), expected) << qPrintable(attribute);
}

TEST_F(SampleHero, BuysSkillsAndWeapons)
{
    hero->SetStatToValue(u"ST"_qs, u"13"_qs);
    hero->SetStatToValue(u"DX"_qs, u"12"_qs);
    const clsItem &sword = add(Skill, u"Sword"_qs, 13);
    const clsItem &shield = add(Skill, u"Shield"_qs, 13);
    const clsItem &blade = add(Equipment, u"Longsword"_qs);
    const clsItem &coat = add(Equipment, u"Ring Shirt"_qs);
    add(Advantage, u"Wealthy"_qs, 2);
    add(Advantage, u"Battle Calm"_qs);
    hero->CalcPointCosts();

    EXPECT_EQ(hero->BaseTH + u' ' + hero->BaseSW, u"1d 2d-1");
    EXPECT_EQ(sword.TagItem(u"points"), u"6");
    EXPECT_EQ(sword.TagItem(u"parrylevel"), u"10"); // 13/2+3, and 1 from Battle Calm
    EXPECT_EQ(shield.TagItem(u"blocklevel"), u"10");
    EXPECT_EQ(blade.TagItem(u"chardamage"), u"2d|1d+1");
    EXPECT_EQ(blade.TagItem(u"charskillscore"), u"13|13");
    EXPECT_EQ(blade.TagItem(u"charparryscore"), u"10|10");
    EXPECT_EQ(coat.TagItem(u"chardr"), u"4/2");

    EXPECT_EQ(hero->TotalCost, Money::fromWhole(3 * 8 + 2 * 16 + 6 + 3 + 16 + 18));
    EXPECT_EQ(score(u"Starting Funds"_qs), u"1600");
    EXPECT_EQ(score(u"Remaining Funds"_qs), u"1010");
    EXPECT_EQ(hero->TotalWeight, Money::fromWhole(21));
    EXPECT_EQ(score(u"Load Level"_qs), u"0");
}
