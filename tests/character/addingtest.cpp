#include "testworld.h"

#include <gtest/gtest.h>

namespace {

using enum ItemTypes::Type;

class Adding : public testing::Test
{
protected:
    TestWorld world;
    KIVCharacter &character = world.start();
};

TEST_F(Adding, RefusesASecondOne)
{
    const int luck = world.add(Advantage, u"name(Luck)").IDKey();
    EXPECT_EQ(character.CreateNewItem(Advantage, u"name(Luck)"_qs, {}, {}), luck);
    EXPECT_EQ(character.LastKey, luck);
    EXPECT_EQ(character.CreateNewItem(Advantage, u"name(Luck)"_qs, {}, {.forceDupes = true}), luck + 1);

    const QString bond = u"name(Bond),nameext(%college%),x(#choicelist(list(Air, Fire), name(college)))"_qs;
    character.ResponseQueue = {u"2"_qs, u"2"_qs, u"1"_qs};
    const int fire = character.CreateNewItem(Advantage, bond, {}, {});
    EXPECT_EQ(character.itemByKey(fire)->FullName(), u"Bond (Fire)");
    EXPECT_EQ(character.CreateNewItem(Advantage, bond, {}, {}), fire) << "the answer names it";
    EXPECT_NE(character.CreateNewItem(Advantage, bond, {}, {}), fire);
    character.ResponseQueue = {u"2"_qs};
    EXPECT_EQ(character.CreateNewItem(Advantage, bond + u",y(#choicelist(list(A, B)))"_qs, {}, {}), 0) << "cancelled after that";
    character.ResponseQueue = {u"fear"_qs, u"2"_qs};
    const QString weak = u"notes(#input(Why?)),initmods({Weak, -5%}),"_qs + bond;
    EXPECT_EQ(character.CreateNewItem(Advantage, weak, {}, {}), fire);
    EXPECT_EQ(character.answersGiven, (QStringList{u"fear"_qs, u"2"_qs})) << "for whoever adds it all the same";

    world.config.RefuseDupes = {};
    EXPECT_NE(character.CreateNewItem(Advantage, u"name(Luck)"_qs, {}, {}), luck);
    const int dx = world.add(Attribute, u"name(DX)").IDKey();
    EXPECT_EQ(character.CreateNewItem(Attribute, u"name(DX)"_qs, {}, {}), dx);
}

TEST_F(Adding, RefusesWhatItDoesNotKnow)
{
    EXPECT_EQ(character.AddItemFromSystem(u"2Luck"_qs), 0);
    EXPECT_EQ(character.CreateNewItem(0, u"name(Luck)"_qs, {}, {}), 0);
    EXPECT_EQ(character.CreateNewItem(10, u"name(Luck)"_qs, {}, {}), 0);
    EXPECT_TRUE(character.Items.isEmpty());
}

struct StartCase
{
    const char *what;
    int type;
    QStringView tags;
    QStringView tag;
    QStringView expected;
};

class StartValue : public testing::TestWithParam<StartCase>
{ };

TEST_P(StartValue, FollowsTheType)
{
    TestWorld world;
    KIVCharacter &character = world.start();
    character.setTL(6);
    clsSkillCosts hard;
    hard.Name = u"IQ/H"_qs;
    hard.setCosts(u"2/4"_qs);
    character.SkillTypes.add(hard, hard.Name);
    EXPECT_EQ(world.add(GetParam().type, GetParam().tags).TagItem(GetParam().tag), GetParam().expected);
}

INSTANTIATE_TEST_SUITE_P(Types, StartValue,
                         testing::Values(StartCase{"Advantage", Advantage, u"name(A)", u"baselevel", u"1"},
                                         StartCase{"WithLevel", Advantage, u"name(A),init(1+2),cost(5/10)", u"baselevel", u"3"},
                                         StartCase{"Spell", Spell, u"name(A),type(iq/h)", u"basepoints", u"1"},
                                         StartCase{"SpellWithPoints", Spell, u"name(A),type(IQ/H),basepoints(4)", u"basepoints",
                                                   u"4"},
                                         StartCase{"Skill", Skill, u"name(A),type(IQ/H)", u"basepoints", u"2"},
                                         StartCase{"Equipment", Equipment, u"name(A),baseqty(2.5)", u"count", u"2"},
                                         StartCase{"HalvesToEven", Equipment, u"name(A),baseqty(3.5)", u"count", u"4"},
                                         StartCase{"TLWithin", Skill, u"name(A),tl(5-8)", u"tl", u"6"},
                                         StartCase{"TLBelow", Skill, u"name(A),tl(7-8)", u"tl", u"7"},
                                         StartCase{"TLAbove", Skill, u"name(A),tl(2-4)", u"tl", u"4"},
                                         StartCase{"NoWorkingTags", Skill, u"name(A),x(1),init(2)", u"x", u""}),
                         [](const auto &info) { return info.param.what; });

TEST_F(Adding, BringsInitialModifiersAndCategories)
{
    clsItem &item = world.add(Advantage,
                              u"name(Luck),cat(Social, New,,New),initmods({Rare, -10%}|\"Fixed, +5%, initmods({Deep, +1%})\")");
    ASSERT_EQ(item.Mods.count(), 2);
    const clsMod &fixed = *item.Mods.at(0);
    EXPECT_EQ(fixed.FullName(), u"Fixed");
    EXPECT_EQ(fixed.Group(), u"Initial");
    EXPECT_EQ(fixed.TagItem(u"level"), u"1");
    ASSERT_EQ(fixed.Mods.count(), 1);
    EXPECT_LT(fixed.Mods.at(0)->IDKey(), fixed.IDKey());
    EXPECT_EQ(item.TagItem(u"initmods"), u"");
    EXPECT_EQ(character.Cats.count(), 2);
    EXPECT_TRUE(world.add(Advantage, u"name(Wit),initmods(Rare)", {.noBuild = true}).Mods.isEmpty());
}

TEST_F(Adding, ACopyHasLinksOfItsOwn)
{
    clsItem &original = world.add(Advantage, u"name(Luck),cost(5/10/15),keep(9),owned(yes),pkids(8),initmods({Rare, -10%})");
    original.BaseLevel = 2;
    character.calculate(original);
    original.ChildKeyList = u"k8"_qs;

    clsItem *copy = character.itemByKey(character.addCopyOf(original));
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(copy->TagItem(u"keep") + copy->TagItem(u"owned") + copy->TagItem(u"pkids") + copy->ChildKeyList, u"");
    EXPECT_EQ(copy->Level, 2);
    EXPECT_EQ(copy->Points, original.Points);
    ASSERT_EQ(copy->Mods.count(), 1);
    EXPECT_NE(copy->Mods.at(0)->IDKey(), original.Mods.at(0)->IDKey());

    original.setTagItem(u"disabled", u"yes"_qs);
    EXPECT_EQ(character.addCopyOf(original), 0);
}

TEST_F(Adding, TellsWhenACopyLacksWhatTheOriginalHolds)
{
    clsItem &bag = world.add(Equipment, u"name(Bag)");
    clsItem &rope = world.add(Equipment, u"name(Rope)", {.parentKey = collectionKey(bag.IDKey())});
    character.addCopiesOf({&bag, &rope}, character);
    EXPECT_TRUE(world.prompts.seen.isEmpty());
    EXPECT_EQ(character.itemByKey(character.LastKey)->ParentKey, collectionKey(character.LastKey - 1)) << "in its own bag";
    character.addCopiesOf({&bag}, character);
    EXPECT_EQ(world.prompts.seen, QStringList{u"Duplicate|Duplicated without what belongs to it: Bag"_qs});
}

TEST_F(Adding, AGroupCostsElsewhereWhatItCostHere)
{
    clsItem &group = world.add(Advantage, u"name(Many Minds),cost(20),isparent(yes),childprofile(1)");
    const KIVCharacter::Adding inGroup{.parentKey = collectionKey(group.IDKey())};
    clsItem &far = world.add(Advantage, u"name(Far Strike),cost(60)", inGroup);
    clsItem &near = world.add(Advantage, u"name(Near Strike),cost(40),childof({AD:Many Minds})");
    character.calculate(group);
    ASSERT_EQ(group.Points, Money::fromWhole(88));

    KIVCharacter other(character.services());
    other.addCopiesOf({&near, &group, &far}, character);
    EXPECT_EQ(other.findItem(u"Many Minds")->Points, group.Points);
    const int count = other.Items.count();
    other.Name = u"Wren"_qs;
    other.addCopiesOf({&near}, character);
    EXPECT_EQ(other.Items.count(), count);
    EXPECT_EQ(world.prompts.seen.last(), u"Duplicate|Wren has these already: Near Strike");
    character.addCopiesOf({&group, &near, &far}, character);
    EXPECT_EQ(group.Points, Money::fromWhole(88)) << "the copies belong together";
}

TEST_F(Adding, ACopyForAnotherIsPackedAsTheRulesSay)
{
    world.define(Equipment, u"Ox Cart, basecost(320), baseweight(400), load(Left Behind)");
    world.define(Equipment, u"Rope, basecost(5), baseweight(2)");
    clsItem &cart = world.add(Equipment, u"name(Ox Cart),basecost(320),baseweight(400),count(1),load(Travel)");
    clsItem &rope = world.add(Equipment, u"name(Rope),basecost(5),baseweight(2),count(1),load(Travel)");

    KIVCharacter other(character.services());
    other.addCopiesOf({&cart, &rope}, character);
    EXPECT_EQ(other.findItem(u"Ox Cart")->TagItem(u"load"), u"Left Behind");
    EXPECT_EQ(other.findItem(u"Rope")->TagItem(u"load"), u"");
    EXPECT_EQ(other.CurrentLoad, Money::fromWhole(2)) << "also before it is shown";
}

TEST_F(Adding, ACopiedKitLacksWhatWasUsedUp)
{
    world.define(Equipment, u"Lunch, baseqty(1), owns(yes), adds({EQ:Bread}=3 #noneeds, {EQ:Cheese}=2 #noneeds)");
    world.define(Equipment, u"Bread, baseqty(1)");
    world.define(Equipment, u"Cheese, baseqty(1)");
    world.define(
        Equipment,
        u"Pack, baseqty(1), owns(yes), adds({EQ:Lunch} #noneeds), creates({EQ:Torch, count(1)} #noneeds, {EQ:Map, count(1)} #noneeds, {EQ:Ink, count(1)} #noneeds)");
    character.AddItemFromSystem(QString::number(Equipment) + u"Pack"_qs);
    character.RenameItem(*character.findItem(u"Map"), u"Chart"_qs, {}, true);
    character.RemoveItem(*character.findItem(u"Torch"));
    character.RemoveItem(*character.findItem(u"Cheese"));
    character.findItem(u"Bread")->setTagItem(u"count", u"1"_qs);

    KIVCharacter other(character.services());
    other.addCopiesOf({character.findItem(u"Pack")}, character);
    QStringList gear;
    for (const clsItem &item : other.ItemsByType[Equipment])
        gear += item.FullName() + u' ' + item.TagItem(u"count");
    EXPECT_EQ(gear, QStringList({u"Bread 1"_qs, u"Ink 1"_qs, u"Lunch 1"_qs, u"Map 1"_qs, u"Pack 1"_qs}));
}

TEST_F(Adding, ATraitHasAModifierOnce)
{
    clsItem &item = world.add(Advantage, u"name(Luck)");
    const int rare = character.CreateNewMod(u"name(Rare),cost(5)"_qs, u"G"_qs, item);
    const int last = character.LastKey;
    EXPECT_EQ(character.CreateNewMod(u"name(Rare),cost(7)"_qs, u"G"_qs, item), rare);
    EXPECT_EQ(character.LastKey, last);
    character.AddModsFromAndList(u"rare and {Odd, +5%} and \"Big, x2\""_qs, item);
    EXPECT_EQ(item.Mods.count(), 4);
}

TEST_F(Adding, AsksBeforeAModifierChangesAttackModes)
{
    clsItem &item = world.add(Equipment, u"name(Knife)");
    const QString tags = u"name(Long),addmode(Throw, reach(C))"_qs;
    EXPECT_EQ(character.CreateNewMod(tags, {}, item), 0);
    EXPECT_TRUE(item.Mods.isEmpty());
    world.prompts.agrees = true;
    EXPECT_NE(character.CreateNewMod(tags, {}, item), 0);
    EXPECT_TRUE(world.config.NeverAskAboutNewModes);
}

TEST_F(Adding, BringsPrerequisites)
{
    world.define(Skill, u"Stealth, DX/A");
    world.define(Advantage, u"Contact (Guild), 5");
    world.define(Advantage, u"Contact (Court), 5");
    world.config.AutoAddNeeds = true;
    world.prompts.choices = {1};
    clsItem &item = world.add(Advantage, u"name(Thief),needs(SK:Stealth, AD:Contact)");
    EXPECT_NE(character.findItem(u"Stealth", Skill), nullptr);
    EXPECT_EQ(character.findItem(u"Contact (Court)", Advantage), nullptr);
    EXPECT_NE(character.findItem(u"Contact (Guild)", Advantage), nullptr);
    EXPECT_EQ(item.ItemType(), Advantage);

    const int before = character.Items.count();
    world.add(Advantage, u"name(Spy),needs(SK:Unheard Of)", {.noAutoAddNeeds = true});
    EXPECT_EQ(character.Items.count(), before + 1);
}

TEST_F(Adding, RaisesAttributesThatNeedsNameByTheirSymbol)
{
    const clsItem &will = world.add(Attribute, u"name(Will),symbol(WL),basevalue(10),step(1),up(5)");
    for (const QStringView need : {u"WL>=11", u"ST:WL>=12"}) {
        const int score = int(will.Score);
        character.AddSpecifiedItems(u"Monk"_qs, need.toString(), false);
        EXPECT_EQ(will.Score, score + 1);
    }
}

TEST_F(Adding, CountsThePiecesThatAreNeeded)
{
    world.define(Equipment, u"Fine Arrow, basecost(50), baseqty(1)");
    character.AddSpecifiedItems(u"Bow"_qs, u"EQ:Fine Arrow>=20"_qs, false);
    const clsItem &arrows = *character.findItem(u"Fine Arrow");
    EXPECT_EQ(arrows.TagItem(u"count"), u"20");
    character.AddSpecifiedItems(u"Bow"_qs, u"EQ:Fine Arrow"_qs, false);
    EXPECT_EQ(arrows.TagItem(u"count"), u"20");
}

TEST_F(Adding, AsksWhetherADuplicateShallGo)
{
    clsItem &plain = world.add(Advantage, u"name(Luck)");
    character.CheckDupe(plain);
    EXPECT_EQ(character.Items.count(), 1);
    world.prompts.answers = {Prompts::Answer::Yes};
    character.CheckDupe(plain);
    EXPECT_TRUE(character.Items.isEmpty());

    clsItem &pack = world.add(Equipment, u"name(Pack),isparent(yes),baseqty(1)");
    clsItem &luck = world.add(Advantage, u"name(Charm)");
    character.addChild(pack, collectionKey(luck.IDKey()));
    luck.ParentKey = collectionKey(pack.IDKey());
    bool isShown = false;
    QObject::connect(&character, &KIVCharacter::listChanged, &character, [&](int type) { isShown |= type == Advantage; });
    world.prompts.answers = {Prompts::Answer::Yes};
    character.CheckDupe(pack);
    EXPECT_TRUE(luck.ParentKey.isEmpty() && isShown) << "it stands in its own list now";
    character.RemoveItem(luck);

    clsItem &component = world.add(Advantage, u"name(Luck),keep(7)");
    world.prompts.agrees = true;
    character.CheckDupe(component);
    EXPECT_TRUE(world.config.NeverAskAboutTemplateDuplicates);
    EXPECT_EQ(character.Items.count(), 1);
}

} // namespace
