#include "directives/selectitems.h"
#include "directives/traitdirectives.h"
#include "testworld.h"

#include <gtest/gtest.h>

namespace {

using enum ItemTypes::Type;

/// Templates that let the user pick traits. The character has the skill Sword already.
class Selection : public testing::Test
{
protected:
    Selection()
    {
        world.define(Skill, u"Climbing, DX/E");
        world.define(Skill, u"Stealth, DX/E");
        world.define(Advantage, u"Ally (Small), 5/10");
        world.define(Template, u"Inner, select1(list(AD:Ally (Small)), pointswanted(5))");
        clsSkillCosts easy;
        easy.Name = u"DX/E"_qs;
        easy.setCosts(u"1/2/4/8"_qs);
        character.SkillTypes.add(easy, easy.Name);
        world.add(Attribute, u"name(DX),symbol(DX),basevalue(10),step(1),up(20)");
        world.add(Skill, u"name(Sword),type(DX/E),basepoints(2),cat(weapons),group(),keep(9),owned(old)");
        before = traces(character);
    }

    clsItem *add(const QString &selections)
    {
        return character.itemByKey(character.CreateNewItem(Template, u"name(T),"_qs + selections, {}, {.forceDupes = true}));
    }
    clsItem &sword() { return *character.findItem(u"Sword"); }
    static void raise(SelectItems &selection, int steps) { selection.step({selection.picks().last().key}, steps); }

    TestWorld world;
    KIVCharacter &character = world.start();
    QString before;
};

constexpr QStringView swordSelection =
    u"(list(#newitem(SK:Sword, existing(SK:Sword)) #codes(upto %level+1)), pointswanted(upto 6), tagwith(group(Drill)))";

TEST_F(Selection, OffersCandidates)
{
    world.prompts.selections = {[&](SelectItems &selection) {
        EXPECT_EQ(selection.listNumber, Advantage);
        EXPECT_TRUE(selection.isMultiType);
        const clsItem *climbing = selection.candidates.item(u"6Climbing");
        ASSERT_TRUE(climbing);
        EXPECT_EQ(climbing->TagItem(u"control_upto") + climbing->TagItem(u"control_downto"), u"%level+24");
        EXPECT_EQ(selection.candidates.item(u"2Charm")->TagItem(u"cost"), u"5");
        EXPECT_EQ(selection.numberStatus().want, u"Want: at least 2");
        EXPECT_EQ(selection.costStatus().want, u"Want: 10 to 20");
    }};
    EXPECT_EQ(
        add(u"select1(text(\"One.~PTwo.\"), multitype(YES), itemswanted(atleast 2, At Least 9), pointswanted(atleast 10, upto 20), "
            "list(SK:Climbing #codes(upto %level+2, downto 4), SK:Climbing, Nothing, #newitem(Odd, 1), #newitem(AD:Charm, 5), "
            "\"AD:Ally (Small)\")),select3(list(SK:Stealth))"_qs),
        nullptr);
    EXPECT_EQ(world.prompts.seen, QStringList{u"Dialog 1 of 1|One.\r\nTwo.|Ally (Small)|Charm|Climbing"_qs});
    EXPECT_EQ(traces(character), before);
}

struct LimitCase
{
    const char *name;
    int least;
    int most;
    int picks;
    bool isMet;
    QStringView want;
};

class SelectionLimit : public testing::TestWithParam<LimitCase>
{ };

TEST_P(SelectionLimit, SaysWhatIsWanted)
{
    const PickLimits<int> limits{GetParam().least, GetParam().most};
    EXPECT_EQ(limits.accepts(GetParam().picks), GetParam().isMet);
    EXPECT_EQ(limits.wanted(), GetParam().want);
}

INSTANTIATE_TEST_SUITE_P(Limits, SelectionLimit,
                         testing::Values(LimitCase{"Exactly", 1, 1, 2, false, u"Want: 1"},
                                         LimitCase{"Range", 0, 3, 0, true, u"Want: 0 to 3"},
                                         LimitCase{"AtLeast", 2, 0, 1, false, u"Want: at least 2"},
                                         LimitCase{"Contradiction", 3, 2, 9, true, u"dunno"}),
                         [](const auto &info) { return info.param.name; });

TEST_F(Selection, PicksAreTraitsAtOnce)
{
    world.prompts.selections = {[&](SelectItems &selection) {
        selection.add({u"6Climbing"_qs, u"6Nothing"_qs, u"6Stealth"_qs});
        EXPECT_EQ(selection.count(), 2);
        selection.add({u"6Climbing"_qs}); // the character has it now
        EXPECT_EQ(selection.count(), 2);
        EXPECT_FALSE(selection.canAccept());
        selection.remove({selection.picks().first().key});
        EXPECT_FALSE(character.findItem(u"Climbing"));
        selection.add({u"6Climbing"_qs});
        character.RemoveItem(*character.findItem(u"Climbing")); // as a template does when it brings its own
        EXPECT_EQ(selection.count(), 1);
        raise(selection, 2); // it began with 1 point
        EXPECT_EQ(selection.totalCost(), Money::fromWhole(4));
        EXPECT_TRUE(selection.canAccept());
    }};
    const clsItem *item = add(u"owns(yes),select1(list(SK:Climbing, SK:Stealth), pointswanted(4), tagwith(group(Drill)))"_qs);
    const clsItem &stealth = *character.findItem(u"Stealth");
    EXPECT_EQ(stealth.TagItem(u"group") + stealth.TagItem(u"owned"), u"Drillyes");
    EXPECT_EQ(item->TagItem(u"pkids"), QString::number(stealth.IDKey()));
    EXPECT_EQ(stealth.TagItem(u"keep"), QString::number(item->IDKey()));
}

TEST_F(Selection, NamesWhatTheCharacterHadBefore)
{
    world.prompts.selections = {[](SelectItems &selection) {
        EXPECT_EQ(selection.add({u"6Climbing"_qs, u"6Sword"_qs}), QStringList{u"Sword"_qs});
        EXPECT_EQ(selection.add({u"6Climbing"_qs}), QStringList()) << "everybody sees it among the picks";
    }};
    ASSERT_TRUE(add(u"select1(list(SK:Climbing, #newitem(SK:Sword, DX/E)), pointswanted(1))"_qs));
}

TEST_F(Selection, RaisesWhatTheCharacterHas)
{
    const int level = sword().Level;
    world.prompts.selections = {[&](SelectItems &selection) {
        selection.add({u"6Sword"_qs, u"6Sword"_qs});
        EXPECT_EQ(selection.count(), 1);
        EXPECT_EQ(selection.totalCost(), Money());
        raise(selection, 3); // one is allowed
        EXPECT_EQ(selection.totalCost(), Money::fromWhole(2));
    }};
    ASSERT_TRUE(add(u"select1"_qs + swordSelection.toString()));
    EXPECT_EQ(sword().Level, level + 1);
    EXPECT_EQ(sword().TagItem(u"group") + sword().TagItem(u"control_upto"), u"Drill");
}

TEST_F(Selection, ACancelGivesBackTheFormerCharacter)
{
    const auto pickSword = [&](SelectItems &selection) {
        selection.add({u"6Sword"_qs});
        raise(selection, 1);
    };
    // In the dialog itself; then in one after it, when the picks of the first were accepted.
    world.prompts.selections = {[&](SelectItems &selection) {
        pickSword(selection);
        selection.add({u"6Sword"_qs});
        selection.cost = {Money::fromWhole(99), Money::fromWhole(99)};
    }};
    EXPECT_FALSE(add(u"select1"_qs + swordSelection.toString()));
    EXPECT_EQ(traces(character), before);

    world.prompts.selections = {pickSword, [](SelectItems &selection) { selection.add({u"6Stealth"_qs}); }};
    EXPECT_FALSE(add(u"owns(yes),select1"_qs + swordSelection.toString()
                     + u",select2(list(SK:Stealth), pointswanted(upto 5)),select3(list(SK:Climbing))"_qs));
    EXPECT_EQ(world.prompts.seen.last(), u"Dialog 3 of 3|Select from the items below.|Climbing");
    EXPECT_EQ(traces(character), before);
}

TEST_F(Selection, ACancelUndoesWhatPicksDid)
{
    world.define(
        Template,
        u"Kit, adds(AD:Ally (Small), SK:Stealth),sets(SK:Sword=15, ST:DX=12 with Trained),mergetags(in SK:Sword with cat(Odd))");
    const auto pickKit = [](SelectItems &selection) { selection.add({u"9Kit"_qs}); };
    const auto pickNothing = [](SelectItems &) { };
    for (const QStringView selections :
         {u"select1(list(TE:Kit), itemswanted(9))", u"select1(list(TE:Kit)),select2(list(SK:Stealth))"}) {
        world.prompts.selections = {pickKit, pickNothing};
        EXPECT_FALSE(add(selections.toString()));
        EXPECT_EQ(traces(character), before);
    }
}

TEST_F(Selection, TagsForPicksCount)
{
    world.add(Advantage, u"name(Wit),cost(5)");
    before = traces(character);
    const auto pick = [](SelectItems &selection) { selection.add({u"2Wit"_qs}); };
    const QString selection = u"select1(list(#newitem(AD:Wit, existing(AD:Wit))), tagwith(gives(+1 to ST:DX)))"_qs;
    world.prompts.selections = {pick};
    EXPECT_FALSE(add(selection + u",select2(list(SK:Stealth))"_qs));
    EXPECT_EQ(traces(character), before);
    world.prompts.selections = {pick};
    EXPECT_TRUE(add(selection));
    EXPECT_EQ(character.findItem(u"DX")->Score, 11);
}

TEST_F(Selection, SelectionsNest)
{
    world.prompts.selections = {[](SelectItems &outer) {
                                    outer.add({u"9Inner"_qs});
                                    EXPECT_EQ(outer.count(), 1);
                                    EXPECT_TRUE(outer.canAccept());
                                },
                                [](SelectItems &inner) { inner.add({u"2Ally (Small)"_qs}); }};
    EXPECT_TRUE(add(u"select1(list(TE:Inner))"_qs));
    EXPECT_TRUE(character.findItem(u"Inner") && character.findItem(u"Ally (Small)"));
}

TEST_F(Selection, LimitsOutliveACancelWithin)
{
    world.define(Template, u"Force, sets(SK:Sword=11)");
    world.define(Template, u"Camp, select1(list(TE:Force)), select2(list(SK:Stealth))");
    const int level = sword().Level;
    world.prompts.selections = {[&](SelectItems &outer) {
                                    outer.add({u"6Sword"_qs, u"9Camp"_qs});
                                    EXPECT_EQ(outer.count(), 1);
                                    raise(outer, 3);
                                },
                                [](SelectItems &inner) { inner.add({u"9Force"_qs}); }};
    ASSERT_TRUE(
        add(u"select1(pointswanted(upto 6),list(TE:Camp, #newitem(SK:Sword, existing(SK:Sword)) #codes(upto %level+1)))"_qs));
    EXPECT_EQ(sword().Level, level + 1);
}

TEST_F(Selection, OffersTraitsOfTheCharacter)
{
    add(u"select1(list(#buildselectlist(skills where cat is weapons, template(#newitem(SK:%ListItem%, existing(SK:%ListItem%))))))"_qs);
    EXPECT_EQ(world.prompts.seen, QStringList{u"Dialog 1 of 1|Select from the items below.|Sword"_qs});
}

TEST_F(Selection, MakesNewTraitsOfAnyType)
{
    world.prompts.selections = {[&](SelectItems &selection) {
        for (const QString &key : {u"9Kit"_qs, u"1Nerve"_qs, u"1Pluck"_qs}) {
            EXPECT_TRUE(selection.candidates.item(key)) << qPrintable(key);
        }
    }};
    add(u"select1(list(#newitem(TE:Kit, 0, notes(x)), #newitem(ST:Nerve, basevalue(10)), #newitem(ST:name(Pluck),basevalue(9))))"_qs);
}

TEST_F(Selection, EndsTheLimitsOfWhatWasPicked)
{
    world.prompts.selections = {[&](SelectItems &selection) {
        selection.add({u"6Climbing"_qs});
        raise(selection, 1);
    }};
    add(u"select1(list(SK:Climbing #codes(upto 4)), pointswanted(atleast 1))"_qs);
    clsItem *picked = character.findItem(u"Climbing");
    ASSERT_TRUE(picked);
    clsItem &climbing = *picked;
    const int level = climbing.Level;
    EXPECT_GT(level, 4);
    character.calculate(climbing);
    EXPECT_EQ(climbing.Level, level);
}

} // namespace
