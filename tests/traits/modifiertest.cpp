#include "modifier.h"

#include <QStringList>

#include <gtest/gtest.h>

/// What the modifiers hang on; the rules are the test's.
struct TestTrait : ModifierHolder
{
    QString TagItem(QStringView) const override { return {}; }
    QString FullName() const override { return u"Trait"_qs; }
    ModifierRules modifierRules() const override { return rules; }
    void updateBonusesOf(clsMod &modifier) override { valued += modifier.Name(); }

    ModifierRules rules;
    QStringList valued;
};

static std::shared_ptr<clsMod> add(ModifierHolder &owner, const QString &tags)
{
    static int lastKey = 0;
    auto modifier = std::make_shared<clsMod>();
    modifier->setIDKey(++lastKey);
    modifier->NewTagList(tags);
    owner.addModifier(modifier);
    return modifier;
}

TEST(Modifier, ReadsAndWritesItsTags)
{
    clsMod modifier;
    modifier.setTagList(u",name(Beta),nameext(C),group(Gamma),formula(2*(level+1)),x(upto(9),upto(8)),cost(  +5  )"_qs);
    EXPECT_EQ(modifier.SysCollectionKey(), u"gammabeta (c)");
    EXPECT_EQ(modifier.TagItem(u"COST"), u"+5");
    EXPECT_EQ(modifier.TagItem(u"formula"), u"2*(level+1)");
    modifier.setTagItem(u"Upto", u" 3 ");
    modifier.setTagItem(u"upto", u"4");
    modifier.setTagItem(u"upto", u"5)"); // would swallow what follows
    modifier.DeleteTag(u"name");
    modifier.DeleteTag(u"formula");
    EXPECT_EQ(modifier.TagList(), u",name(Beta),nameext(C),group(Gamma),x(upto(9),upto(8)),cost(  +5  ),Upto(4)");
    modifier.setTagItem(u"Name", u"Alpha");
    EXPECT_EQ(modifier.FullName(), u"Alpha (C)");
    modifier.NewTagList(u"name(A),page 5), cat(Mind(ful),x(1)"); // mistakes in a data file
    EXPECT_EQ(modifier.TagList(), u",name(A),x(1)");
}

struct ValueCase
{
    QStringView tags;
    QStringView value;
    QStringView number;
    QStringView level = {};
};

TEST(Modifier, ValuesItsCost)
{
    const ValueCase cases[] = {
        {u"cost(+5),level(3)", u"+5", u"5", u"1"},
        {u"cost(-10%),level(1)", u"-10%", u"-10"},
        {u"cost(+10%/+20%/+40%),level(2)", u"+20%", u"20"},
        {u"cost(+10%/+20%/+40%),level(5)", u"+80%", u"80"},
        {u"cost(+10%/+20%/+40%),level(0)", u"+0%", u"0"},
        {u"cost(+1/+3),upto(4),level(6)", u"+7", u"7", u"4"},
        {u"cost(+5/+10),formula(%level*5),level(4)", u"+20", u"20"},
        {u"cost(+5/+10),formula(%level*5),level(2)", u"+10", u"10"},
        {u"cost(+5/+10),formula(%level*3),forceformula(yes),level(1)", u"+3", u"3"},
        {u"cost(+2/+4),forceformula(x),level(1)", u"+2", u"2"},
        {u"cost(x2),level(1)", u"x2", u"2"},
        {u"cost(*1.5/*2),level(3)", u"*2.5", u"2.5"},
        {u"cost(x1/2),level(1)", u"x1/2", u"1/2"},
        {u"cost(/2),level(1)", u"/2", u"2"},
        {u"cost(/2),level(0)", u"*1", u"1"},
        {u"cost(+0.5cf),level(1)", u"+0.5 CF", u"0.5"},
        {u"cost(5),level(1)", u"+5", u"5"},
        {u"cost(X2),level(1)", u"+0", u"0"},
        {u"cost(+5/+10),level(-2)", u"+0", u"0", u"0"},
        {u"cost(+5/+10),level(2.5)", u"+10", u"10", u"2.5"},
        {u"cost(+5/+10),level(3.5)", u"+20", u"20", u"3.5"},
        {u"cost(),level(1)", u"", u""},
        {u"level(0)", u"*1", u"1"},
    };
    for (const ValueCase &test : cases) {
        clsMod modifier;
        modifier.NewTagList(test.tags);
        modifier.Calculate();
        EXPECT_EQ(modifier.TagItem(u"value"), test.value) << test.tags.toUtf8().constData();
        EXPECT_EQ(modifier.TagItem(u"valuenum"), test.number) << test.tags.toUtf8().constData();
        if (!test.level.isNull()) {
            EXPECT_EQ(modifier.TagItem(u"level"), test.level) << test.tags.toUtf8().constData();
        }
    }
}

struct NestedCase
{
    QStringView own;
    QList<QStringView> mods;
    QStringView value;
    ModifierRules rules = {};
};

TEST(Modifier, FoldsItsModifiersInTiers)
{
    const NestedCase cases[] = {
        {u"cost(+40%)", {u"cost(-50%)"}, u"+20%"},
        {u"cost(+40%)", {u"cost(-50%)", u"cost(-20%)"}, u"+12%"},
        {u"cost(+40%)", {u"cost(-50%)", u"cost(-20%)"}, u"+16%", {true, -80}},
        {u"cost(+40%)", {u"cost(-50%)", u"cost(-20%)"}, u"+30%", {false, -25}},
        {u"cost(+40%)", {u"cost(-50%)"}, u"+40%", {false, 0}},
        {u"cost(+15%)", {u"cost(-10%)"}, u"+13%"},
        {u"cost(+15%)", {u"cost(-10%),round(up)"}, u"+14%"},
        {u"cost(+15%),roundmods(no)", {u"cost(-10%)"}, u"+13.5%"},
        {u"cost(x2)", {u"cost(+1),tier(-3)"}, u"*3"},
        {u"cost(+10)", {u"cost(x2)", u"cost(+5),tier(-1)"}, u"+30"}, // without a tier it comes after -1
        {u"cost(+10)", {u"cost(x2)", u"cost(+5%)"}, u"+21"},
        {u"cost(x1.5)", {u"cost(+0)"}, u"*1"},
        {u"cost(x1.5),roundmods(NO)", {u"cost(+0)"}, u"*1.5"},
        {u"cost(+10)", {u"cost()", u"cost(+1)"}, u"+11"},
        {u"cost(+0.5 CF)", {u"cost(-50%)"}, u"+0.25 CF"},
        {u"cost(/2)", {u"cost(+50%)"}, u"/3"},
        {u"cost(/2)", {u"cost(-5)"}, u"/2"},
    };
    for (const NestedCase &test : cases) {
        TestTrait trait;
        trait.rules = test.rules;
        const auto modifier = add(trait, test.own.toString() + u",level(1)"_qs);
        for (const QStringView tags : test.mods)
            add(*modifier, tags.toString() + u",level(1)"_qs);
        modifier->Calculate();
        EXPECT_EQ(modifier->TagItem(u"value"), test.value) << test.own.toUtf8().constData();
        modifier->Calculate();
        EXPECT_EQ(modifier->TagItem(u"value"), test.value) << "a second time";
    }
}

TEST(Modifier, TellsItsTraitOncePerModifier)
{
    TestTrait trait;
    const auto outer = add(trait, u"name(Outer),cost(+1),level(1)"_qs);
    const auto inner = add(*outer, u"name(Inner),cost(+1),level(1)"_qs);
    outer->Calculate();
    EXPECT_EQ(trait.valued, (QStringList{u"Inner"_qs, u"Outer"_qs}));
}

TEST(Modifier, NamesItsLevels)
{
    const std::tuple<QStringView, int, QStringView> cases[] = {
        {u"levelnames([Off], Low, Mid, High)", 0, u"Off"},
        {u"levelnames([Off], Low, Mid, High)", 2, u"Mid"},
        {u"levelnames([Off], Low, Mid, High)", 5, u"High+2"},
        {u"levelnames(Low, High)", 0, u"none"},
        {u"levelnames(\"a, b\", High)", 1, u"a, b"},
        {u"levelnames(\"Low\" or so, High)", 1, u"Low"},
        {u"levelnames([\"No\"], High)", 0, u"No"},
        {u"levelnames([\"Off, or so\"], Low)", 0, u"Off, or so"},
        {u"levelnames([\"Off, or so\"], Low)", 1, u"Low"},
        {u"cost(+5/+10)", 2, u"+2"},
        {u"cost(+5)", 1, u""},
    };
    for (const auto &[tags, level, name] : cases) {
        clsMod modifier;
        modifier.NewTagList(tags);
        modifier.setTagItem(u"level", QString::number(level));
        EXPECT_EQ(modifier.LevelName(), name) << tags.toUtf8().constData();
    }
}

TEST(Modifier, CaptionsShowWhatItCarries)
{
    TestTrait trait;
    const auto modifier = add(trait, u"name(Alpha),levelnames(Low, Mid),level(2),cost(+40%/+60%),shortname(AL)"_qs);
    add(*modifier, u"name(Beta),cost(-50%),level(1)"_qs);
    modifier->Calculate();
    EXPECT_EQ(modifier->Caption(false), u"AL (Mid)");
    EXPECT_EQ(modifier->Caption(true), u"AL (Mid), +30%");
    EXPECT_EQ(modifier->CaptionExpanded(true), u"AL (Mid) (+60%; Beta, -50%), +30%");
    EXPECT_EQ(modifier->FullNameExpanded(false), u"Alpha (Beta)");
    EXPECT_EQ(modifier->ValueType(), u"%+");
}
