#include "directives/traitdirectives.h"
#include "log.h"
#include "testworld.h"

#include <gtest/gtest.h>

namespace {

using enum ItemTypes::Type;

/// Adds templates written for one test to a character with two attributes and a few traits in the library.
class TemplateEffect : public testing::Test
{
protected:
    TemplateEffect()
    {
        world.config.NeverAskAboutTemplateDuplicates = true;
        world.define(Skill, u"Sword, DX/E");
        world.define(Skill, u"Instrument (Lute), DX/E");
        world.define(Skill, u"Instrument (Flute), DX/E");
        world.define(Skill, u"Lore, DX/E");
        world.define(Advantage, u"Luck, 5/10/15, cat(Fate)");
        world.define(Advantage, u"Badge, 3, x(#inputtotag(Guild, nameext))");
        world.define(Equipment, u"Torch, baseqty(1)");
        clsSkillCosts easy;
        easy.Name = u"DX/E"_qs;
        easy.setCosts(u"1/2/4/8"_qs);
        character.SkillTypes.add(easy, easy.Name);
        world.add(Attribute, u"name(DX),symbol(DX),basevalue(10),step(1),up(20)");
        world.add(Attribute, u"name(ST),symbol(ST),basevalue(10),step(1),up(10)");
    }

    clsItem *add(QStringView tags)
    {
        return character.itemByKey(character.CreateNewItem(Template, u"name(T),"_qs + tags.toString(), {}, {.forceDupes = true}));
    }
    clsItem *find(QStringView name) { return character.findItem(name); }
    QString names() const
    {
        QStringList names;
        for (const clsItem &item : character.Items) {
            if (item.ItemType() != Attribute && item.ItemType() != Template)
                names += item.FullName();
        }
        return names.join(u'|');
    }
    QString keyOf(QStringView name) { return QString::number(find(name)->IDKey()); }

    TestWorld world;
    KIVCharacter &character = world.start();
};

struct NeedsCase
{
    const char *name;
    QStringView tags;
    QStringView expectedNames;
    QStringView expectedNeeds;
};

class Bringing : public TemplateEffect, public testing::WithParamInterface<NeedsCase>
{ };

TEST_P(Bringing, AddsTraitsAndNeedsThem)
{
    const clsItem *item = add(GetParam().tags);
    ASSERT_TRUE(item);
    EXPECT_EQ(names(), GetParam().expectedNames);
    EXPECT_EQ(item->TagItem(u"needs"), GetParam().expectedNeeds);
}

INSTANTIATE_TEST_SUITE_P(
    Templates, Bringing,
    testing::Values(
        NeedsCase{"Plain", u"adds(SK:Sword = 12, {AD:Luck}=10pts)", u"Luck|Sword", u"{SK:Sword}=12, {AD:Luck}=10pts"},
        NeedsCase{"Unknown", u"adds(SK:Nothing >= 3, Nobody)", u"", u"SK:Nothing=3, Nobody"},
        NeedsCase{"CommaTooMany", u"adds(AD:Luck,),creates(,{SK:Signs, DX/E})", u"Luck|Signs", u"{SK:Signs}, {AD:Luck}"},
        NeedsCase{"WithoutPrefix", u"adds(luck)", u"Luck", u"{AD:Luck}"},
        NeedsCase{"Flags", u"adds(AD:Luck #noneeds, \"SK:Sword\" #DoNotOwn)", u"Luck|Sword", u""},
        NeedsCase{"KnownNeeds", u"adds(AD:Luck),needs(SK:Lore, {AD:Luck})", u"Lore|Luck", u"SK:Lore, {AD:Luck}"},
        NeedsCase{"MoreNeeds", u"needs(a | b),adds(AD:Luck, SK:Sword)", u"Luck|Sword", u"(a | b), {AD:Luck}, {SK:Sword}"},
        NeedsCase{"ExtensionOfGeneral", u"adds(SK:Lore (Town))", u"Lore (Town)", u"{SK:Lore (Town)}"},
        NeedsCase{"CancelledChoice", u"adds(SK:Instrument)", u"", u"SK:Instrument"},
        NeedsCase{"Creates", u"creates({SK:Signs, DX/E, cat(Odd)}=11, {Lost}, {SP:Spark, type(DX/E)})", u"Signs|Spark",
                  u"{SK:Signs}=11, {SP:Spark}"}),
    [](const auto &info) { return info.param.name; });

TEST_F(TemplateEffect, SetsWhatItBrings)
{
    add(u"adds(SK:Sword=12, AD:Luck=10pts, EQ:Torch=3, SK:Lore > 10)");
    EXPECT_EQ(find(u"Sword")->Level, 12);
    EXPECT_EQ(find(u"Luck")->Level, 2);
    EXPECT_EQ(find(u"Torch")->TagItem(u"count"), u"3");
    EXPECT_EQ(find(u"Lore")->Level, 11);
}

TEST_F(TemplateEffect, OwnsLocksAndHides)
{
    const clsItem *item = add(
        u"owns(yes),locks(yes),hides(yes),adds(SK:Sword with {Fine, +10%}, AD:Luck #donotown),creates({QU:Odd, -1, owned(yes)})");
    const clsItem &sword = *find(u"Sword");
    EXPECT_EQ(item->TagItem(u"pkids"), keyOf(u"Odd") + u", "_qs + keyOf(u"Sword"));
    EXPECT_EQ(sword.TagItem(u"keep"), QString::number(item->IDKey()));
    EXPECT_EQ(sword.TagItem(u"owned") + sword.TagItem(u"locked") + sword.TagItem(u"hide"), u"yesyesyes");
    EXPECT_EQ(sword.Mods.at(0)->Group(), u"Package");
    EXPECT_EQ(find(u"Luck")->TagItem(u"locked"), u"");
    character.RemoveItem(*find(u"T"));
    EXPECT_EQ(names(), u"Luck");
}

TEST_F(TemplateEffect, LetsTheUserChooseAmongVariants)
{
    world.prompts.choices = {1};
    add(u"adds(SK:Instrument)");
    EXPECT_EQ(names(), u"Instrument (Lute)");
    EXPECT_EQ(world.prompts.seen.value(0), u"Choose Item: Instrument|Instrument (Flute)|Instrument (Lute)");
}

TEST_F(TemplateEffect, AnswersForWhatItBrings)
{
    add(u"adds(AD:Badge respond {Masons, Free}, AD:Luck)");
    EXPECT_EQ(names(), u"Badge (Masons, Free)|Luck");
    EXPECT_TRUE(world.prompts.seen.isEmpty());
    EXPECT_EQ(character.ResponseCount(), 0);

    // The character refuses a second one at first; the answer still counts for it.
    add(u"adds(AD:Badge input \"Masons, Free\")");
    EXPECT_EQ(names(), u"Badge (Masons, Free)|Badge (Masons, Free)|Luck");
    EXPECT_EQ(world.prompts.seen.size(), 1); // whether the first shall go
    add(u"adds(EQ:Torch, EQ:Torch)");
    EXPECT_EQ(world.prompts.seen.size(), 1); // nobody asks to let go what the same template has just brought
}

TEST_F(TemplateEffect, DoesNotBringItselfAlong)
{
    world.define(Template, u"Egg, adds(TE:Hen, AD:Luck)");
    world.define(Template, u"Hen, adds(TE:Egg, TE:Hen (Black))");
    character.AddItemFromSystem(u"9Egg"_qs);
    EXPECT_EQ(character.ItemsByType[Template].count(), 2);
    EXPECT_EQ(names(), u"Luck");
    EXPECT_EQ(find(u"Hen")->TagItem(u"needs"), u"");
}

TEST_F(TemplateEffect, SetsExistingTraits)
{
    world.add(Skill, u"name(Sword),type(DX/E)");
    world.add(Advantage, u"name(Luck),cost(5/10/15)");
    add(u"sets(ST:ST=12, {SK:Sword}=8pts, SK:Nothing=3, AD:Luck=2 with Fixed and {Rare, -10%})");
    EXPECT_EQ(find(u"ST")->Score, 12);
    EXPECT_EQ(find(u"Sword")->BasePoints, Money::fromWhole(8));
    EXPECT_EQ(find(u"Luck")->Level, 2);
    EXPECT_EQ(find(u"Luck")->Mods.count(), 2);
    add(u"sets(ST:ST=9)");
    EXPECT_EQ(find(u"ST")->Score, 9);
}

struct CompareCase
{
    const char *name;
    TraitDirectives::CompareType type;
    int before;
    int expected;
};

class SettingExisting : public TemplateEffect, public testing::WithParamInterface<CompareCase>
{ };

TEST_P(SettingExisting, ComparesFirst)
{
    clsItem &st = *find(u"ST");
    TraitDirectives directives(character);
    directives.ForceExistingItemToValue(st, QString::number(GetParam().before), {});
    directives.SetExistingItemToValue(st, u"10+2"_qs, GetParam().type, {});
    EXPECT_EQ(st.Score, GetParam().expected);
}

INSTANTIATE_TEST_SUITE_P(Scores, SettingExisting,
                         testing::Values(CompareCase{"AtLeastRaises", TraitDirectives::AtLeast, 10, 12},
                                         CompareCase{"AtLeastStays", TraitDirectives::Equal, 14, 14},
                                         CompareCase{"Exactly", TraitDirectives::Exactly, 14, 12},
                                         CompareCase{"Above", TraitDirectives::Above, 12, 13},
                                         CompareCase{"AboveAlready", TraitDirectives::Above, 13, 13},
                                         CompareCase{"AtMost", TraitDirectives::AtMost, 14, 14},
                                         CompareCase{"Unequal", TraitDirectives::Unequal, 12, 12}),
                         [](const auto &info) { return info.param.name; });

TEST_F(TemplateEffect, KeepsSkillBonusesWhenAtLeastIsMet)
{
    world.add(Advantage, u"name(Talent),gives(+3 to SK:Sword)");
    clsItem &sword = world.add(Skill, u"name(Sword),type(DX/E),basepoints(4)");
    const int level = sword.Level;
    TraitDirectives(character).SetExistingItemToValue(sword, QString::number(level - 1), TraitDirectives::AtLeast, {});
    EXPECT_EQ(sword.Level, level);
}

TEST_F(TemplateEffect, ChangesModifiers)
{
    AddModItemFromDataFile(world.library, u"Well Made, +1 CF", u"Craft"_qs, 3);
    clsItem &sword = world.add(Equipment, u"name(Sword of Tomas)");
    world.add(Equipment, u"name(Axe)");
    Log::instance().clear();
    add(u"addmods((Craft:Well Made, #newmod(Mark, +5%), Craft:Ill Made) to ({EQ:Sword of Tomas}, Axe, Bow))");
    EXPECT_EQ(sword.FullNameExpanded(), u"Sword of Tomas (Mark; Well Made)");
    EXPECT_EQ(sword.Mods.at(0)->Group(), u"T");
    EXPECT_EQ(find(u"Axe")->Mods.count(), 2);
    EXPECT_EQ(std::ranges::count_if(Log::instance().lines(),
                                    [](const LogEntry &line) { return line.text.startsWith(u"AddMods()"); }),
              2);

    character.RemoveItem(*find(u"T"));
    add(u"removemods({well made} from Axe, Mark from Sword of Tomas from here, Mark from Axe)");
    EXPECT_EQ(find(u"Axe")->Mods.count(), 1);
    EXPECT_EQ(Log::instance().lines().last().text,
              u"RemoveMods() improperly specified in item: T. RemoveMods() did not finish processing as a result.");
}

TEST_F(TemplateEffect, GroupsTraits)
{
    clsItem &old = world.add(Equipment, u"name(Bag)");
    clsItem &torch = world.add(Equipment, u"name(Torch)", {.parentKey = collectionKey(old.IDKey())});
    clsItem *item = add(u"parentof({EQ:Torch}, EQ:Nothing)");
    EXPECT_EQ(old.ChildKeyList, u"");
    EXPECT_EQ(item->ChildKeyList, collectionKey(torch.IDKey()));
    EXPECT_EQ(torch.ParentKey, collectionKey(item->IDKey()));
    clsItem &wick = world.add(Equipment, u"name(Wick),childof(\"EQ:Torch\"),parentof(TE:T)");
    EXPECT_EQ(wick.ChildKeyList, collectionKey(item->IDKey()));
    EXPECT_EQ(wick.ParentKey, u""); // as the torch belongs to T
}

TEST_F(TemplateEffect, LeavesTheUsersOwnCopiesAlone)
{
    clsItem &own = world.add(Equipment, u"name(Torch)");
    const clsItem *item = add(u"adds(EQ:Torch),addmods(#newmod(Mark, +5%) to {EQ:Torch}),parentof(EQ:Torch),"
                              "mergetags(in EQ:Torch with cat(Odd))");
    EXPECT_EQ(own.TagItem(u"cat"), u"");
    EXPECT_EQ(own.Mods.count(), 0);
    EXPECT_EQ(own.ParentKey, u"");
    const clsItem *brought = character.Items.item(item->ChildKeyList);
    ASSERT_TRUE(brought);
    EXPECT_EQ(brought->FullNameExpanded(), u"Torch (Mark)");
}

struct ChangeCase
{
    const char *name;
    QStringView tags;
    QStringView luck; ///< the tag "cat" afterwards
    int changes;
};

class TagChange : public TemplateEffect, public testing::WithParamInterface<ChangeCase>
{ };

TEST_P(TagChange, EndsWithItsTemplate)
{
    world.add(Advantage, u"name(Luck),cat(Fate)");
    world.add(Advantage, u"name(Luck),nameext(Bad),cat(Fate)", {.forceDupes = true});
    world.add(Advantage, u"name(Inn in Arl),notes(Cheap,but  warm)");
    const QString before = traces(character);
    clsItem *item = add(GetParam().tags);
    EXPECT_EQ(find(u"Luck")->TagItem(u"cat"), GetParam().luck);
    EXPECT_EQ(character.ChangeLog.size(), GetParam().changes);
    character.RemoveItem(*item);
    if (GetParam().changes > 0) {
        EXPECT_EQ(traces(character), before);
    }
}

INSTANTIATE_TEST_SUITE_P(
    Templates, TagChange,
    testing::Values(ChangeCase{"Merge", u"mergetags(in AD:Luck with cat(Odd))", u"Fate, Odd", 1},
                    ChangeCase{"MergeKnown", u"mergetags(in {AD:Luck} with {cat(FATE), group(A)})", u"Fate", 2},
                    ChangeCase{"KeepsBlanks", u"mergetags(in {Inn in Arl} with notes(x))", u"Fate", 1},
                    ChangeCase{"InchMark", u"mergetags(in Luck with cat(6\" long), in {Inn in Arl} with notes(5\" wide))",
                               u"Fate, 6\" long", 2},
                    ChangeCase{"All", u"replacetags(in all Luck with cat(Odd))", u"Odd", 2},
                    ChangeCase{"TwoClauses", u"replacetags(in Luck with cat(A), in AD:Luck with \"cat(B)\")", u"B", 2},
                    ChangeCase{"InsideWords", u"mergetags(in {Inn in Arl} with cat(x), in Luck with notes(Berlin ))", u"Fate", 2},
                    ChangeCase{"Bonuses", u"mergetags(in Luck with {gives(+2 to ST:ST), conditional(+1 to DX), taboo(AD:Wit)})",
                               u"Fate", 3},
                    ChangeCase{"NameRefused", u"replacetags(in Luck with {name(X), cat(Odd)})", u"Odd", 0},
                    ChangeCase{"Malformed", u"replacetags(in Luck, in Luck with cat(Odd))", u"Fate", 0},
                    ChangeCase{"NoTarget", u"replacetags(in Wit with cat(Odd))", u"Fate", 0}),
    [](const auto &info) { return info.param.name; });

TEST_F(TemplateEffect, ChangedCategoriesCountAtOnce)
{
    world.add(Advantage, u"name(Talent),gives(+2 to CL:Wilds)");
    clsItem &sword = world.add(Skill, u"name(Sword),type(DX/E),basepoints(2)");
    const int level = sword.Level;
    clsItem *first = add(u"mergetags(in SK:Sword with cat(Wilds))");
    EXPECT_EQ(sword.Level, level + 2);
    clsItem &second = world.add(Template, u"name(U),mergetags(in SK:Sword with cat(Wilds))");
    character.RemoveItem(*first); // the other one still says so
    EXPECT_EQ(sword.Level, level + 2);
    character.RemoveItem(second);
    EXPECT_EQ(sword.Level, level);
}

TEST_F(TemplateEffect, ChangedBonusesCount)
{
    world.add(Advantage, u"name(Luck),gives(+1 to ST:ST)");
    EXPECT_EQ(find(u"ST")->Score, 11);
    const clsItem *item = add(u"mergetags(in Luck with gives(+2 to ST:ST))");
    EXPECT_EQ(find(u"ST")->Score, 13);
    find(u"Luck")->setTagItem(u"gives", find(u"Luck")->TagItem(u"gives") + u", +4 to ST:DX"_qs);
    character.RemoveItem(*character.itemByKey(item->IDKey()));
    EXPECT_EQ(find(u"Luck")->TagItem(u"gives"), u"+1 to ST:ST, +4 to ST:DX");
    EXPECT_EQ(find(u"ST")->Score, 11);
    EXPECT_EQ(find(u"DX")->Score, 14);
}

TEST_F(TemplateEffect, DescribesTheCharacter)
{
    clsItem *dwarf = add(u"race(Dwarf),bodytype(Winged),charweight(90 kg),charheight(4 feet)");
    EXPECT_EQ(character.Race + character.BodyType + character.Weight + character.Height, u"DwarfWinged90 kg4 feet");
    character.Height = u"5 feet"_qs;
    clsItem &elf = world.add(Template, u"name(E),race(Elf),charheight(7 feet)");
    character.RemoveItem(*dwarf);
    EXPECT_EQ(character.Race + character.BodyType + character.Weight, u"ElfHumanoid");
    character.RemoveItem(elf);
    EXPECT_EQ(character.Race + character.Height, u"Human5 feet") << "nobody takes back what the user typed";
}

TEST_F(TemplateEffect, EndsBeforeWhatItBrought)
{
    world.define(Advantage, u"Wings, 24, bodytype(Winged)");
    clsItem *bird = add(u"owns(yes),bodytype(Winged),adds(AD:Wings)");
    EXPECT_EQ(character.BodyType, u"Winged");
    character.RemoveItem(*bird);
    EXPECT_EQ(character.BodyType, u"Humanoid");
}

// Whichever goes first, the value is what the other one makes of it, and in the end the old one.
TEST_F(TemplateEffect, ChangesOfOneTagEndInAnyOrder)
{
    const QStringView insert = u"mergetags(in AD:Luck with cat(Odd))";
    const QStringView insertMore = u"mergetags(in AD:Luck with cat(Rare))";
    const QStringView replace = u"replacetags(in AD:Luck with cat(New))";
    const std::tuple<QStringView, QStringView, QStringView> cases[] = {
        {insert, insertMore, u"Fate, Rare"}, {insert, insert, u"Fate, Odd"}, {insert, replace, u"New"},
        {replace, insert, u"Fate, Odd"},     {replace, replace, u"New"},
    };
    clsItem &luck = world.add(Advantage, u"name(Luck),cat(Fate)");
    for (const auto &[first, second, left] : cases) {
        clsItem *one = add(first);
        clsItem *other = add(second);
        character.RemoveItem(*one);
        EXPECT_EQ(luck.TagItem(u"cat"), left) << qPrintable(first.toString() + u" and "_qs + second.toString());
        character.RemoveItem(*other);
        EXPECT_EQ(luck.TagItem(u"cat"), u"Fate") << qPrintable(first.toString() + u" and "_qs + second.toString());
    }
}

TEST_F(TemplateEffect, ListsWhatCameAlong)
{
    const clsItem *item = add(u"owns(yes),adds(AD:Luck, SK:Lore (Town)),notes(#message(You got %AddedItemsList%.))");
    EXPECT_EQ(world.prompts.seen.value(0), u"SK:Lore (Town).|You got AD:Luck"); // a comma begins the heading
    EXPECT_EQ(item->notes, u"%%message%%(You got AD:Luck, SK:Lore (Town).)");
}

TEST_F(TemplateEffect, BuildsCombinations)
{
    clsItem &cut = world.add(Skill, u"name(Cut),nameext(Swing)");
    clsItem &stab = world.add(Skill, u"name(Stab),nameext(Thrust)");
    const QString before = traces(character);
    EXPECT_EQ(add(u"x(#buildcombo(3)),gives(+1 to DX)"), nullptr);
    EXPECT_EQ(traces(character), before);

    world.prompts.combine = [&](Combination &combination) {
        EXPECT_EQ(combination.wantedAttacks, 3);
        combination.name = u"Double Strike"_qs;
        combination.attackKeys = {collectionKey(cut.IDKey()), collectionKey(stab.IDKey())};
        combination.isWeaponMaster = true;
        return true;
    };
    const clsItem *combo = add(u"x(#buildcombo(3))");
    EXPECT_EQ(combo->FullName(), u"Double Strike (Swing + Thrust)");
    EXPECT_EQ(combo->TagItem(u"combodeffrom"), u"Cut (Swing),Stab (Thrust)");
    EXPECT_EQ(combo->TagItem(u"comboflags") + combo->TagItem(u"comboattacks"), u"42");
    EXPECT_EQ(find(u"Double Strike (Swing + Thrust)"), combo);
}

TEST_F(TemplateEffect, ACancelledBuildAddsNoModifiers)
{
    world.prompts.edit = [&](clsItem &item) {
        character.CreateNewMod(u",name(Burning),cost(+20%)"_qs, {}, item);
        return false;
    };
    const clsItem *item = add(u"x(#buildit),cost(10)");
    ASSERT_TRUE(item);
    EXPECT_TRUE(item->Mods.isEmpty());
}

TEST_F(TemplateEffect, ACancelledEditRestoresTheTrait)
{
    world.prompts.edit = [&](clsItem &item) {
        item.setNames(u"Changed"_qs, u"Much"_qs);
        item.setTagItem(u"gives", u"+5 to ST:ST"_qs);
        item.setTagItem(u"notes", u"new"_qs);
        character.RemoveBonusesFromOwner(item, true);
        character.AddBonusesFromOwner(item);
        return false;
    };
    const clsItem *item = add(u"x(#edit),gives(+1 to ST:ST)");
    EXPECT_EQ(item->FullName(), u"T");
    EXPECT_EQ(item->notes, u"");
    EXPECT_EQ(find(u"T"), item);
    EXPECT_EQ(find(u"ST")->Score, 11);
}

} // namespace
