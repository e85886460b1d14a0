#include "resync.h"

#include "calc/traitcalculation.h"
#include "playedworld.h"
#include "rulesections.h"
#include "texts.h"
#include "traitlines.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

using enum ItemTypes::Type;

const ResyncChoice everything = ResyncChoice().set();

class ResyncedCharacter : public testing::TestWithParam<const char *>
{
protected:
    void SetUp() override
    {
        const QString name = QString::fromLatin1(GetParam());
        name.startsWith(u"Large") ? world.live(name.back().digitValue()) : world.open(name);
        ASSERT_GT(world.character->Items.count(), 30);
    }

    PlayedWorld world;
};

TEST_P(ResyncedCharacter, StaysTheSameWithTheSameData)
{
    const QString before = savedText(*world.character);
    for (int time = 1; time <= 2; ++time) {
        ASSERT_TRUE(Resync(*world.character, everything));
        ASSERT_EQ(newLines(savedText(*world.character), before), u"") << time;
    }
}

INSTANTIATE_TEST_SUITE_P(Characters, ResyncedCharacter,
                         testing::Values("Gorm", "Hedda", "Tobin", "Wren", "Large1", "Large2", "Large3"),
                         [](const auto &info) { return std::string(info.param); });

/// A character whose data files change.
struct ChangedData : testing::Test
{
    ChangedData()
    {
        define(former, Attribute, u"DX, symbol(DX), basevalue(10), step(1)");
        define(former, Attribute, u"Tech Level, basevalue(3), step(1)");
        clsSkillCosts average;
        average.Name = u"DX/A"_qs;
        average.Base = -5;
        average.DefaultStat = u"ST:DX"_qs;
        average.setCosts(u"1/2/4/8"_qs);
        clsSkillCosts easy = average;
        easy.Name = u"DX/E"_qs;
        easy.Base = -4;
        clsSkillCosts trick = average;
        trick.Name = u"Trick"_qs;
        trick.DefaultStat = u"%default"_qs;
        for (KIVSystem *library : {&former, &current}) {
            library->SkillTypes.add(trick, trick.Name);
            library->SkillTypes.add(easy, easy.Name);
            library->SkillTypes.add(average, average.Name);
        }
    }
    static void define(KIVSystem &library, int type, QStringView line) { AddItemFromDataFile(library, type, line, {}, 3); }

    void start()
    {
        character.InitStartupValues();
        for (const clsSystemItem *item : former.Items) {
            if (item->ItemType() != Attribute)
                character.AddItemFromSystem(item->collectionKey());
        }
    }
    bool resync()
    {
        character.setLibrary(&current);
        return Resync(character, everything);
    }

    Config config;
    KIVSystem former;
    KIVSystem current;
    Agreeable prompts;
    KIVCharacter character{{&former, &config, &prompts}};
};

TEST_F(ChangedData, WhatKeepsItsOldRulesIsNamed)
{
    for (const QStringView line : {u"Luck, 5", u"Foe, 5", u"Friend, 5, noresync(yes)"})
        define(former, Advantage, line);
    for (const QStringView line : {u"Luck, 6", u"Foe, 5, x(#input(Who?))", u"Friend, 5, x(#input(Who?))"})
        define(current, Advantage, line);
    for (KIVSystem *library : {&former, &current}) {
        const bool isNew = library == &current;
        define(*library, Template, isNew ? u"Merrow, cost(19)" : u"Merrow, cost(9)");
        define(*library, Template, u"Finned, cost(9)");
        AddModItemFromDataFile(*library, isNew ? u"Near the Sea, -30%" : u"Near the Sea, -20%", u"Ways"_qs, 3);
        AddModItemFromDataFile(*library, u"Blessed, +10%", u"Ways"_qs, 3);
    }
    start();
    for (const clsMod &modifier : former.Mods)
        character.AddModFromSystem(modifier.SysCollectionKey(), *character.findItem(u"Luck"));
    character.setLibrary(&current);
    ASSERT_TRUE(Resync(character, ResyncChoice(1)));
    EXPECT_TRUE(prompts.messages.empty()) << "no rules were to be renewed";
    ASSERT_TRUE(resync());
    ASSERT_EQ(prompts.messages.size(), 1);
    EXPECT_EQ(prompts.messages[0].text,
              u"DX: not among the available traits\nTech Level: not among the available traits\nFoe\n"
              "Luck (Near the Sea)\nMerrow");
}

TEST_F(ChangedData, APriceOutOfRangeIsRenewed)
{
    define(former, Attribute, u"Grace, basevalue(10), step(1), up(99999999999999999999)");
    define(current, Attribute, u"Grace, basevalue(10), step(1), up(16)");
    start();
    EXPECT_TRUE(resync());
    EXPECT_EQ(character.findItem(u"Grace")->TagItem(u"up"), u"16");
}

TEST_F(ChangedData, NewPricesCountForWhatWasBoughtBeforePlayToo)
{
    define(former, Attribute, u"Grace, basevalue(10), step(1), up(10), inplaymult(2)");
    define(current, Attribute, u"Grace, basevalue(10), step(1), up(16), inplaymult(2)");
    start();
    clsItem &grace = *character.findItem(u"Grace");
    grace.Level = 3;
    character.calculate(grace);
    character.setInPlay(true);
    ASSERT_EQ(grace.Points, Money::fromWhole(30));
    for (int time = 1; time <= 2; ++time) {
        ASSERT_TRUE(resync());
        EXPECT_EQ(grace.Points, Money::fromWhole(48)) << time;
    }
}

struct RefreshCase
{
    const char *name;
    int type;
    QStringView formerLine;
    QStringView editedTags; ///< by the user, as tags
    QStringView currentLine;
    QStringView tag;
    QStringView expected;
};

class RefreshedTrait : public ChangedData, public testing::WithParamInterface<RefreshCase>
{ };

TEST_P(RefreshedTrait, TakesTheLibrarysValueOrKeepsItsOwn)
{
    const RefreshCase &refreshed = GetParam();
    define(former, refreshed.type, refreshed.formerLine);
    define(current, refreshed.type, refreshed.currentLine);
    start();
    clsItem &item = *character.ItemsByType[refreshed.type].at(0);
    const int key = item.IDKey();
    QString replaced;
    item.TagListSegmentReplace(refreshed.editedTags, replaced);
    ASSERT_TRUE(resync());
    EXPECT_EQ(character.itemByKey(key)->TagItem(refreshed.tag), refreshed.expected);
    const QString once = savedText(character);
    ASSERT_TRUE(resync());
    EXPECT_EQ(newLines(savedText(character), once), u"");
}

INSTANTIATE_TEST_SUITE_P(
    Traits, RefreshedTrait,
    testing::Values(
        RefreshCase{"NewValue", Advantage, u"Luck, 5, page(1)", u"", u"Luck, 5, page(2)", u"page", u"2"},
        RefreshCase{"OwnTagsFromEditing", Advantage, u"Luck, 5", u"page(9)", u"Luck, 5, page(2)", u"page", u"2"},
        RefreshCase{"OwnTechLevel", Skill, u"Smith, DX/A, tl(5-8)", u"tl(6)", u"Smith, DX/A, tl(7-9)", u"tl", u"6"},
        RefreshCase{"FittingTechLevel", Skill, u"Smith, DX/A", u"", u"Smith, DX/A, tl(5-8)", u"tl", u"5"},
        RefreshCase{"OwnCount", Equipment, u"Rope, basecost(5)", u"count(7)", u"Rope, basecost(6)", u"cost", u"42"},
        RefreshCase{"EmptyUserNotes", Advantage, u"Luck, 5", u"", u"Luck, 5, usernotes(of the maker)", u"usernotes", u""},
        RefreshCase{"WornArmor", Equipment, u"Coat, dr(2)", u"aa(1)", u"Coat, dr(3)", u"aa", u"1"},
        RefreshCase{"NoResync", Advantage, u"Luck, 5, page(1)", u"noresync(yes)", u"Luck, 5, page(2)", u"page", u"1"},
        RefreshCase{"Disabled", Advantage, u"Luck, 5, page(1)", u"disabled(yes)", u"Luck, 5, page(2)", u"page", u"1"},
        RefreshCase{"AskingTrait", Advantage, u"Foe, 5, page(1)", u"", u"Foe, 5, page(2), x(#input(Who?))", u"page", u"1"},
        RefreshCase{"TraitWithAList", Advantage, u"Foe, 5, page(1)", u"", u"Foe, 5, page(2), notes(#list(Foes))", u"page", u"1"},
        RefreshCase{"OnlyBuildIt", Advantage, u"Foe, 5, page(1)", u"", u"Foe, 5, page(2), x(#buildit)", u"page", u"2"},
        RefreshCase{"WorkingTags", Advantage, u"Luck, 5", u"", u"Luck, 5, init(3), initmods(Great, +10%)", u"initmods", u""},
        RefreshCase{"UnreadableNumber", Advantage, u"Luck, 5, page(1)", u"", u"Luck, 5, page(2), bonuspoints(many)", u"page",
                    u"1"},
        RefreshCase{"BasedOn", Advantage, u"Luck, 5", u"basedon(Fortune)", u"Fortune, 5, page(2)", u"page", u"2"},
        RefreshCase{"BasedOnWithoutExtension", Advantage, u"Luck, 5", u"basedon(Fortune)", u"Fortune (Good), 5, page(2)", u"page",
                    u"2"},
        RefreshCase{"BasedOnKeepsItsName", Advantage, u"Luck, 5", u"basedon(Fortune)", u"Fortune, 5", u"fullname", u"Luck"},
        RefreshCase{"GeneralTrait", Advantage, u"Ally (Bob), 5, page(1)", u"", u"Ally, 5, page(2)", u"page", u"2"},
        RefreshCase{"OnlyAnotherExtension", Advantage, u"Ally (Bob), 5, page(1)", u"", u"Ally (Ann), 5, page(2)", u"page", u"1"},
        RefreshCase{"OptionalSpecialty", Skill, u"Smith, DX/E", u"optspec(1)", u"Smith, DX/A", u"type", u"DX/E"},
        RefreshCase{"OtherCategory", Skill, u"Sneak, DX/A, cat(Wilds)", u"", u"Sneak, DX/A, cat(Town)", u"cat", u"Town"},
        RefreshCase{"NewDefault", Skill, u"Feint, Trick", u"", u"Feint, Trick, default(DX-3)", u"deffrom", u"DX"},
        RefreshCase{"LostDefault", Skill, u"Feint, Trick, default(DX-3)", u"", u"Feint, Trick", u"deffrom", u""},
        RefreshCase{"NeedsOfWhatItBrought", Advantage, u"Order, 5, needs(AD:Luck), creates({PE:Badge, 1})", u"",
                    u"Order, 5, needs(AD:Faith), creates({PE:Badge, 1})", u"needs", u"AD:Faith, {PE:Badge}"}),
    [](const auto &info) { return std::string(info.param.name); });

TEST_F(ChangedData, KeepsLevelsAndModifiersWithTheirModes)
{
    define(former, Equipment, u"Axe, mode(Chop), damage(1d), basecost(10)");
    define(current, Equipment, u"Axe, mode(Chop), damage(2d), basecost(20)");
    start();
    character.SetStatToValue(u"DX"_qs, u"12"_qs);
    clsItem &axe = *character.findItem(u"Axe");
    character.CreateNewMod(u"name(Handle),cost(+1)"_qs, u"Craft"_qs, axe);
    character.CreateNewMod(u"name(Hook),addmode({Pull, damage(1d-2)})"_qs, u"Craft"_qs, *axe.Mods.at(0));
    ASSERT_EQ(axe.TagItem(u"damage"), u"1d|1d-2");
    ASSERT_TRUE(resync());
    EXPECT_EQ(axe.TagItem(u"damage"), u"2d|1d-2");
    EXPECT_EQ(character.findItem(u"DX")->TagItem(u"score"), u"12");
}

TEST_F(ChangedData, KeepsWhatTemplatesChangedUntilTheyGo)
{
    define(former, Skill, u"Sneak, DX/A, cat(Wilds), page(1)");
    define(former, Template, u"Thief, 0, mergetags(in {SK:Sneak} with {cat(Town)}), replacetags(in {SK:Sneak} with {page(7)})");
    define(current, Skill, u"Sneak, DX/A, cat(Woods), page(2)");
    start();
    clsItem &sneak = *character.findItem(u"Sneak");
    ASSERT_EQ(sneak.TagItem(u"cat"), u"Wilds, Town");
    ASSERT_TRUE(resync());
    EXPECT_EQ(sneak.TagItem(u"cat"), u"Woods, Town");
    EXPECT_EQ(sneak.TagItem(u"page"), u"7");
    character.RemoveItem(*character.findItem(u"Thief"));
    EXPECT_EQ(sneak.TagItem(u"cat"), u"Woods");
    EXPECT_EQ(sneak.TagItem(u"page"), u"2");
}

TEST_F(ChangedData, GivesTheNewBonuses)
{
    define(former, Skill, u"Sneak, DX/A");
    define(former, Advantage, u"Soft Shoes, 5, gives(+1 to SK:Sneak)");
    define(current, Skill, u"Sneak, DX/A");
    define(current, Advantage, u"Soft Shoes, 5, gives(+3 to SK:Sneak)");
    start();
    const int level = character.findItem(u"Sneak")->Level;
    ASSERT_TRUE(resync());
    EXPECT_EQ(character.findItem(u"Sneak")->Level, level + 2);
    EXPECT_EQ(character.Bonuses.count(), 1);
}

TEST_F(ChangedData, AddsMissingAttributesOnce)
{
    start();
    character.RenameItem(*character.findItem(u"DX"), u"Nimbleness"_qs, {});
    define(current, Attribute, u"DX, symbol(DX), basevalue(10), step(1)");
    define(current, Attribute, u"Tech Level, basevalue(3), step(1)");
    define(current, Attribute, u"Courage, basevalue(4)");
    character.Campaign.BaseTL = 6;
    ASSERT_TRUE(resync());
    ASSERT_TRUE(resync());
    QStringList names;
    for (const clsItem &item : character.ItemsByType[Attribute])
        names += item.Name();
    EXPECT_EQ(names.join(u','), u"Courage,Nimbleness,Tech Level");
    EXPECT_EQ(character.TL(), 6);
}

TEST_F(ChangedData, KeepsCategoriesOfOwnTraits)
{
    define(current, Advantage, u"Luck, 5");
    start();
    character.CreateNewItem(Template, u"name(Mine),cat(My Own)"_qs, {}, {});
    ASSERT_TRUE(resync());
    EXPECT_TRUE(character.Cats.contains(u"9My Own"));
}

/// Somebody opens a character without one of the data files that it was made with.
struct MissingFile : ChangedData
{
    MissingFile()
    {
        clsSkillCosts tide = *former.SkillTypes.item(u"DX/E");
        tide.Name = u"Tide/E"_qs;
        former.SkillTypes.add(tide, tide.Name);
        tide.Name = u"Tide/A"_qs;
        tide.Base = -5;
        former.SkillTypes.add(tide, tide.Name);
        former.Cats.add({u"Isles"_qs, u"IS"_qs, Skill}, u"6Isles"_qs);
        define(former, Skill, u"Conch, Tide/A, cat(Isles)");
        define(former, Advantage, u"Islander, 5, gives(+1 to GR:Isle Arts)");
        for (KIVSystem *library : {&former, &current})
            define(*library, Skill, u"Boats, DX/A");
        for (const QStringView member : {u"Conch", u"Boats"})
            former.Groups.add({member.toString(), {}, Skill, u"Isle Arts"_qs}, member.toString());
        AddBodyPartFromDataFile(former, u"name(Fin), group(Fin, All), basedr(2)", u"Finned"_qs);
        former.Groups.add({u"Riding"_qs, {}, Skill, u"Unused"_qs}, u"Unused"_qs);
    }
    QString levels() const
    {
        QString text;
        for (const clsItem &skill : character.ItemsByType[Skill])
            text += u"%1 %2 "_qs.arg(skill.Name()).arg(skill.Level);
        return text;
    }
};

TEST_F(MissingFile, KeepsTheTablesThatItsTraitsUse)
{
    start();
    character.BodyType = u"Finned"_qs;
    character.InitBodyParts();
    ASSERT_EQ(levels(), u"Boats 7 Conch 7 ");
    ASSERT_TRUE(resync());
    EXPECT_EQ(levels(), u"Boats 7 Conch 7 ");
    EXPECT_TRUE(character.Body->item(u"Fin"));
    EXPECT_EQ(character.Groups.count(), 2);
    EXPECT_EQ(character.Cats.item(u"6Isles")->Code, u"IS");
}

TEST_F(MissingFile, ComesWithTheTraitsThatAreAddedLater)
{
    define(current, Attribute, u"DX, symbol(DX), basevalue(10), step(1)");
    character.setLibrary(&current);
    character.InitStartupValues();
    character.setLibrary(&former);
    for (const QStringView key : {u"6Boats", u"2Islander", u"6Conch"})
        character.AddItemFromSystem(key.toString());
    EXPECT_EQ(levels(), u"Boats 7 Conch 7 ");
    EXPECT_EQ(character.Cats.item(u"6Isles")->Code, u"IS");
}

TEST_F(ChangedData, ANewSkillTypeStandsBesideItsNeighbour)
{
    clsSkillCosts type = *former.SkillTypes.item(u"DX/A");
    for (const auto &[name, libraries] : {std::pair{u"DX/H"_qs, QList{&current}}, {u"IQ/E"_qs, QList{&former, &current}}}) {
        type.Name = name;
        for (KIVSystem *library : libraries)
            library->SkillTypes.add(type, name);
    }
    start();
    define(current, Skill, u"Leap, DX/H");
    character.setLibrary(&current);
    clsItem &leap = *character.itemByKey(character.AddItemFromSystem(u"6Leap"_qs));
    TraitCalculation(character, leap).SetOptionalSpecialtyStatus(true);
    EXPECT_EQ(leap.SkillType, u"DX/A");
}

TEST_F(ChangedData, NeedsALibrary)
{
    start();
    const QString before = savedText(character);
    EXPECT_FALSE(resync());
    EXPECT_EQ(savedText(character), before);
    EXPECT_EQ(prompts.seen.size(), 1);
}

struct InterruptedResync : testing::Test
{
    InterruptedResync()
    {
        world.live(4);
        for (clsItem &item : world.character->Items) // so that there is much to change
            item.DeleteTag(u"page");
        before = savedText(*world.character);
    }

    PlayedWorld world;
    QString before;
};

TEST_F(InterruptedResync, LeavesTheCharacterAsItWas)
{
    for (int steps = 0;; steps += 97) {
        world.prompts.patience = steps;
        if (Resync(*world.character, everything))
            break;
        ASSERT_EQ(newLines(savedText(*world.character), before), u"") << steps;
        ASSERT_LT(steps, 10'000);
    }
    EXPECT_NE(savedText(*world.character), before);
}

TEST_F(InterruptedResync, TakesBackWhatWasDoneBeforeAFailure)
{
    world.prompts.patience = 200;
    world.prompts.failsWhenTired = true;
    EXPECT_THROW(Resync(*world.character, everything), std::runtime_error);
    EXPECT_EQ(newLines(savedText(*world.character), before), u"");
}

} // namespace
