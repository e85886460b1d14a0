#include "damagerows.h"
#include "skilltypes.h"

#include <gtest/gtest.h>

static clsSkillCosts skillType(QStringView tags)
{
    clsSkillCosts type;
    EXPECT_TRUE(type.NewTagList(tags));
    return type;
}

TEST(SkillTypes, CostsGoOnWithTheLastStep)
{
    const clsSkillCosts type = skillType(u"name(M/H),COSTS(1/2/4/8),baseadj(-1.5),zeropointsokay(Yes),subzero(no)");
    EXPECT_EQ(type.Name, u"M/H");
    EXPECT_EQ(type.Base, -2);
    EXPECT_TRUE(type.ZeroPointsOkay);
    EXPECT_FALSE(type.SubZero);
    EXPECT_EQ(type.MinCost, Money::fromWhole(1));
    const int expected[] = {0, 1, 2, 4, 8, 12, 16};
    for (int step = 0; step <= 6; ++step)
        EXPECT_EQ(type.LevelCost(step), Money::fromWhole(expected[step]));
}

TEST(SkillTypes, PointsBuyTheLowerStepInsideAndTheNearerBeyond)
{
    const clsSkillCosts type = skillType(u"costs(1/2/4/8)");
    const std::pair<double, int> cases[] = {{0, 0},  {0.5, 0}, {4, 3},  {5, 3},  {8, 4},
                                            {10, 4}, {12, 5},  {13, 5}, {14, 6}, {15, 6}};
    for (const auto &[points, step] : cases)
        EXPECT_EQ(type.ReturnStepForCost(Money::fromDouble(points)), step) << points;
    EXPECT_EQ(skillType(u"costs(1/2/2)").ReturnStepForCost(Money::fromWhole(9)), 3);
}

TEST(SkillTypes, AValueThatIsNoNumberLeavesTheFieldAndTheRestCounts)
{
    clsSkillCosts type;
    EXPECT_FALSE(type.NewTagList(u"base(3.5),base(x),costs(0.5/1/2)"));
    EXPECT_EQ(type.Base, 4);
    EXPECT_EQ(type.MinCost, Money::fromDouble(0.5));
    EXPECT_EQ(type.CostDiff, Money::fromWhole(1));
}

TEST(SkillTypes, AddsFollowTheirOwnProgression)
{
    EXPECT_EQ(clsSkillCosts().LevelAdds(1), 0);
    EXPECT_EQ(skillType(u"adds(1/2/3)").LevelAdds(5), 5);
    EXPECT_EQ(skillType(u"stepadds(2)").AddDiff, 2);
}

TEST(DamageBreaks, EachRowSeesWhatTheOthersLeft)
{
    const std::vector<clsDamageBreak> rows = {{7, 2, 7}, {0, 9, 9}, {4, 1, 4}};
    EXPECT_EQ(convertAddsToDice({1, 11}, rows), (DiceAndAdds{4, 0}));
    EXPECT_EQ(convertAddsToDice({2, 3}, rows), (DiceAndAdds{2, 3}));
    EXPECT_EQ(convertAddsToDice({2, -9}, rows), (DiceAndAdds{2, -9}));
}
