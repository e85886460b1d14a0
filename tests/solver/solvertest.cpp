#include "log.h"
#include "samplecharacter.h"

#include <gtest/gtest.h>

#include <random>

namespace {

/// A small character. Everything is solved for its skill, which has the key 1.
class SolverTest : public testing::Test
{
protected:
    SolverTest()
    {
        character.tags = u",race(Elf),speed(6)"_qs;
        character.add(ItemTypes::Attribute, u",name(Dexterity),symbol(DX),score(13),level(3),points(60)"_qs);
        character.add(ItemTypes::Advantage, u",name(Luck),level(2),word(high),self#(AD:Luck::self#+1),none()"_qs);
        character.add(ItemTypes::Attribute, u",name(ST),score(12),level(2),raiseruleof(3)"_qs);
        character.add(ItemTypes::Disadvantage, u",name(Curse),level(-2)"_qs);
        character.add(ItemTypes::Equipment, u",name(Rope),cost(4.5)"_qs);
        character.add(ItemTypes::Skill, u",name(Broadsword),nameext(Main),baselevel(14),level(15)"_qs);
        character.damage = {{10, u"1"_qs, u"1"_qs}, {20, u"2"_qs, u"3.7"_qs}, {30, u"st:x/10"_qs, u"(st:x-5)/5"_qs}};
        skill.addMod(u",name(Accurate),level(3)"_qs);
        skill.addMod(u",name(Range),nameext(Long),level(2)"_qs);
    }

    SampleCharacter character;
    SampleItem &skill = character.add(ItemTypes::Skill,
                                      u",name(Skill),level(3),count(2.5),race(Elf),formula(me::level*2),"
                                      u"needs(ST:DX>=12, AD:Luck|SK:Broadsword (Main)),deffrom(DX-4, ST-5),"
                                      u"loop($textvalue(me::loop)x)"_qs);
};

struct Case
{
    QStringView formula;
    double value;
};

TEST_F(SolverTest, SolvesFormulas)
{
    // clang-format off
    const Case cases[] = {
        {u"", 0}, {u"   ", 0}, {u" 12 ", 12}, {u"1E+20", 1e20}, {u"1E+20-1E+20+2", 2}, {u"1,000", 1},
        // References
        {u"DX", 13}, {u"dexterity+1", 14}, {u"ST:DX", 13}, {u"ST:Dexterity::level", 3}, {u"DX pts", 60},
        {u"AD:Luck", 2}, {u"AD:DX", 0}, {u"Luck", 0}, {u"EQ:Rope*2", 9}, {u"{SK:Broadsword (Main)}+1", 15},
        {u"{SK:Broadsword (Main)}::level*2", 30}, {u"1+\"SK:Broadsword (Main)\"::level", 16}, {u"{me}::level", 3},
        {u"\"SK:Broadsword (Main)\"+1", 15}, {u"SK:Broadsword", 0}, {u"GR:Luck", 0}, {u"GR:Luck::level", 2},
        {u"AD:Luck::word", 0}, {u"AD:Luck::none", 0}, {u"2*DI:Curse^2", 8}, {u"-DX", -13}, {u"12 pts", 12},
        {u"DX+AD:Nobody", 13}, {u"2*{}", 0}, {u"{12}+\"3\"", 15}, {u"ST::level", 2},
        // Words
        {u"me", 3}, {u"me::formula", 6}, {u"owner::speed", 6}, {u"char::speed+1", 7}, {u"%level*2", 6}, {u"%LEVEL", 3},
        {u"%count*2", 5}, {u"prereq", 14}, {u"lowprereq", 2}, {u"default", 7},
        // Functions
        {u"@max(1, 5, 3)*2", 10}, {u"@MAX(1,2)", 2}, {u"3-@min(-2, 4)", 5}, {u"@max(3)", 3}, {u"@max()", 0},
        {u"@max(1, 2*5, 4)", 10}, {u"@min(@max(1,2), 0)", 0}, {u"@power(2, 10)", 1024}, {u"@power(2)", 1},
        {u"@power(-8, 1/3)", 1}, {u"@power(-2, 3)", -8}, {u"@iseven(4)", -1}, {u"@iseven(3)", 0}, {u"@iseven(0)", -1},
        {u"@iseven(-4)", -1}, {u"@iseven(2.5)", 0}, {u"@int(-2.5)", -3}, {u"@fix(-2.5)", -2}, {u"@fac(5)", 120},
        {u"@fac(0)", 1}, {u"@fac(-3)", 1}, {u"@factorial(2.5)", 2}, {u"@logn(0)", 1}, {u"@log(1000)", 3},
        {u"@round(2.5)", 2}, {u"@round(3.5)", 4}, {u"@round(0.125, 2)", .12}, {u"@round(7.456, -1)", 7},
        {u"@round(1, 2, 3)", 1}, {u"@modulo(7, 3)", 1}, {u"@modulo(-7, 3)", -1}, {u"@modulo(7.5, 2)", -.5},
        {u"@modulo(7)", -1}, {u"@modulo(7, 3, 1)", -1}, {u"@sqrt(16)", 4}, {u"@sqr(2+2)", 2},
        {u"@if(1 > 2 then 5 else 7)", 7}, {u"@if(0 then 5)", 0}, {u"@if(2 THEN 5)", 5}, {u"@if(3)", 0},
        {u"@if(0 then 1 elseif 0 then 2 elseif 1 then 3 else 4)", 3},
        {u"@if(0 then 1 elseif 1 then  elseif 1 then 3)", 3},
        {u"@if(0 then 1 elseif 1 THEN 2 else 4)", 4}, {u"@if(DX > 12 then @max(1,2) else 0)", 2},
        {u"@sametext(Human, human)", 1}, {u"@sametext(\"a\", {a})", 1}, {u"@sametext(a, b, c)", 0},
        {u"@sametext(f(a,b), c)", 0}, {u"@sametext(3, 1+2)", 0}, {u"@sametext($textvalue(me::race), elf)", 0},
        {u"@sametext($textvalue(me::race), elf)+%level-%level", 1},
        {u"@indexedvalue(2, 10, 20, 30)", 20}, {u"@indexedvalue(0, 10, 20)", 0}, {u"@indexedvalue(7, 10, 20, 30)", 30},
        {u"@indexedvalue(1.5, 10, 20, 30)", 20}, {u"@indexedvalue(2.5, 10, 20, 30)", 20}, {u"@indexedvalue(1)", 0},
        {u"@textindexedvalue(Red, (red, 1), (blue, 2))", 1}, {u"@textindexedvalue(green, (red, 1), ELSE 5)", 5},
        {u"@textindexedvalue(blue, (red, 1), (blue, @max(DX, 2)))", 13}, {u"@textindexedvalue(x, (red, 1))", 0},
        {u"@hasmod(accurate)", 3}, {u"@hasmod({Range (Long)})*2", 4}, {u"@hasmod(Range)", 0}, {u"@ownerhasmod(x)", 0},
        {u"@itemhasmod(SK:Skill, Accurate)", 3}, {u"@itemhasmod(SK:Skill)", 0}, {u"@itemhasmod(AD:Luck, Accurate)", 0},
        {u"@baseswdice(10)", 1}, {u"@baseswdice(11)", 3}, {u"@baseswdice(25)", 4}, {u"@basethdice(ST)", 2},
        {u"@basethdice(47)", 4},
        {u"$eval(2+3)*2", 10}, {u"@max($if(1 then 4 else 5), 2)", 4},
        // Impossible
        {u"@sqrt(-1)", 0}, {u"@log(0)", 0}, {u"@fac(171)", 0}, {u"@modulo(5, .2)", 0}, {u"@nosuch(3)", 0}, {u"@", 0},
        {u"5@", 5}, {u"@max(1, 2", 0}, {u"AD:Luck::self#", 0}, {u"(((1)", 0},
    };
    // clang-format on
    for (const Case &c : cases) {
        const std::string text = c.formula.toString().toStdString();
        EXPECT_NEAR(Solver(c.formula, skill), c.value, 1e-12 * std::abs(c.value)) << text;
        EXPECT_NEAR(Solver(c.formula, skill), c.value, 1e-12 * std::abs(c.value)) << text << " from the cache";
    }
}

TEST_F(SolverTest, SolvesTexts)
{
    struct
    {
        QStringView text;
        QStringView result;
    } cases[] = {
        {u"  ", u""},
        {u"Level $solver(2*3)", u"Level 6"},
        {u"$eval(1/4)", u"0.25"},
        {u"$EVALUATE(0-1/4)", u"-0.25"},
        {u"$if(1 then Yes else No)", u"Yes"},
        {u"$if(0 then Yes else No)", u"No"},
        {u"$if(0 then Yes)", u""},
        {u"$if(1 then {a, b} else c)", u"a, b"},
        {u"$if(1 then a then b)", u""},
        {u"$IF(1 THEN a ELSE b)", u"a"},
        {u"$unknown(1)", u"$unknown(1)"},
        {u"Cost: $5", u"Cost: $5"},
        {u"$if(%level > 2 then High else Low)", u"High"},
        {u"$if(1 then $solver(2+2) else 0)", u"4"},
        {u"$indexedvalue(2, a, \"b c\")", u"b c"},
        {u"$if(1 then a", u"$if(1 then a"},
        {u"$if(0 then a)$if(1 then {$$eval(2)})!", u"$2!"},
        {u"$textindexedvalue(b, (a, 1), else {x, y})", u"x, y"},
        {u"%level $textvalue(owner::race)", u" 3 Elf"},
        {u"%$textvalue(prereq)", u"%13,2,14"},
        {u"%$textvalue(AD:Luck::word)", u"%high"},
        {u"%$textvalue(AD:No)", u"%0"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(TextFunctionSolver(c.text, skill), c.result.toString()) << c.text.toString().toStdString();
}

TEST_F(SolverTest, KeepsResultsThatHoldForEveryTrait)
{
    const auto isKept = [&](QStringView formula) {
        character.CachedTokens.Clear();
        Solver(formula, skill);
        return character.CachedTokens.Item(formula) != nullptr;
    };
    EXPECT_TRUE(isKept(u"2+3"));
    EXPECT_TRUE(isKept(u"5/0"));
    EXPECT_TRUE(isKept(u"DX+Nobody"));
    EXPECT_FALSE(isKept(u" 12 "));
    EXPECT_FALSE(isKept(u"%level*2"));
    EXPECT_FALSE(isKept(u"me"));
    EXPECT_FALSE(isKept(u"@max(me, DX+1)")); // the last argument depends on nothing
    EXPECT_FALSE(isKept(u"1+@if(1 then owner::speed)"));
    EXPECT_FALSE(isKept(u"AD:Default Luck+1"));
    EXPECT_FALSE(isKept(u"@itemhasmod(a)"));

    EXPECT_TRUE(character.CachedTokens.Count() == 0);
    Solver(u"AD:Luck+AD:Nobody+Nobody", skill);
    ASSERT_TRUE(character.CachedTokens.Reference(u"ad:luck"));
    EXPECT_EQ(character.CachedTokens.Reference(u"ad:luck")->sourceKey, 3);
    EXPECT_EQ(character.CachedTokens.Reference(u"AD:Nobody")->sourceKey, 0);
    EXPECT_FALSE(character.CachedTokens.Reference(u"Nobody"));
}

TEST_F(SolverTest, KeepsFormulasApartFromReferencesOfTheSameText)
{
    const double level = Solver(u"{SK:Broadsword (Main)}", skill);
    EXPECT_NE(level, 0);
    character.CachedTokens.Clear();
    Solver(u"SK:Broadsword (Main)", skill); // arithmetic, as the name isn't in braces
    EXPECT_EQ(Solver(u"{SK:Broadsword (Main)}-4", skill), level - 4);
}

// Whatever is edited, as long as the edited trait's tokens are dropped, no answer is an old one.
TEST_F(SolverTest, GivesTheSameAnswersWithAndWithoutTheCache)
{
    std::mt19937 random(7);
    const QStringList operands = {u"DX"_qs,
                                  u"ST"_qs,
                                  u"AD:Luck"_qs,
                                  u"me::level"_qs,
                                  u"ST:DX::level"_qs,
                                  u"ST:ST"_qs,
                                  u"{SK:Broadsword (Main)}"_qs,
                                  u"me"_qs,
                                  u"@max(DX, me, 7)"_qs,
                                  u"%level"_qs,
                                  u"@if(ST > DX then AD:Luck else me)"_qs,
                                  u"dexterity"_qs,
                                  u"5"_qs};
    for (int i = 0; i < 2000; ++i) {
        SampleItem &edited = *character.items[random() % character.items.size()];
        const QStringView tag = edited.ItemType() == ItemTypes::Attribute ? u"score" : u"level";
        setTag(edited.tags, tag, QString::number(random() % 20));
        setTag(edited.tags, u"baselevel", QString::number(random() % 20));
        character.CachedTokens.ClearTokensForItem(edited);
        for (int n = 0; n < 4; ++n) {
            const QString formula = operands[random() % operands.size()] + u'+' + operands[random() % operands.size()];
            const SampleItem &item = *character.items[random() % character.items.size()];
            const double cached = Solver(formula, item);
            clsTokenCollection kept;
            std::swap(kept, character.CachedTokens);
            ASSERT_EQ(cached, Solver(formula, item)) << formula.toStdString();
            std::swap(kept, character.CachedTokens);
        }
    }
}

TEST_F(SolverTest, EndsWhateverItIsGiven)
{
    static int run = 0; // a formula is complained about only once
    const QString circle = u"AD:Luck::circle%1#"_qs.arg(++run);
    setTag(character.items[2]->tags, QStringView(circle).sliced(9), circle + u"+1"_qs);
    Log::instance().clear();
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(Solver(circle, skill), 0);
    ASSERT_EQ(Log::instance().lines().size(), 1);
    EXPECT_TRUE(Log::instance().lines()[0].text.contains(u"'Luck'"));

    // A harmless trait that was being read when the circle was given up has its value afterwards.
    setTag(skill.tags, u"spiral#", u"@max(AD:Luck::fine#, me::spiral#)");
    setTag(character.items[2]->tags, u"fine#", u"@max(2, 3)");
    Solver(u"me::spiral#", skill);
    EXPECT_EQ(Solver(u"AD:Luck::fine#", skill), 3);

    setTag(skill.tags, u"twice", u"@max(me::twice, me::twice)+me::twice");
    EXPECT_EQ(Solver(u"me::twice", skill), 0);
    EXPECT_TRUE(TextFunctionSolver(u"%$textvalue(me::loop)", skill).startsWith(u'%'));

    for (const QStringView piece : {u"(", u"@max(", u"$if(", u"-", u"{", u"@", u"$", u"%level", u"1+", u"$eval(1)", u"@max(1)"}) {
        const int times = piece.contains(u'(') && !piece.contains(u')') ? 100'000 : 5'000;
        const QString repeated = piece.toString().repeated(times);
        Solver(repeated, skill);
        Solver(repeated + u'1' + u")"_qs.repeated(times), skill);
        TextFunctionSolver(repeated, skill);
    }
    EXPECT_EQ(Solver(u"DX", skill), 13);
}

TEST_F(SolverTest, SolvesWithoutACharacter)
{
    const SampleItem loose(ItemTypes::Skill, 1, u",name(Loose),level(4)"_qs, nullptr);
    EXPECT_EQ(Solver(u"DX+AD:Luck+me*2+owner+char::speed+@baseswdice(3)", loose), 8);
}

TEST_F(SolverTest, CapsDefaultsByTheRuleOf)
{
    setTag(character.items[3]->tags, u"score", u"25");
    struct
    {
        QStringView formula;
        int ruleOf;
        bool global;
        double value;
        int key;
        QStringView from;
    } cases[] = {
        {u"4?\?-4", 20, false, 19, 4, u"ST"},
        {u"4?\?-4", 0, false, 21, 4, u"ST"},
        {u"2?\?-4", 10, false, 6, 2, u"Dexterity"},
        {u"7?\?-2", 10, false, 12, 7, u"Broadsword (Main)"},
        {u"7?\?-2", 10, true, 8, 7, u"Broadsword (Main)"},
        {u"7?\?::level-AD:Luck", 10, true, 13, 7, u"Broadsword (Main)"},
        {u"2?\?-@max(1, AD:Luck)", 0, false, 11, 2, u"Dexterity"},
        {u"DX-5", 10, true, 8, 0, u"DX"},
        {u"99?\?-5", 10, true, -5, 99, u"99?\?"},
        {u" ", 10, true, 0, 0, u""},
    };
    for (const auto &c : cases) {
        character.ruleOf = c.ruleOf;
        character.globalRuleOf = c.global;
        const DefaultValue value = SolverForDefaults(c.formula, skill);
        const std::string text = c.formula.toString().toStdString();
        EXPECT_EQ(value.value, c.value) << text;
        EXPECT_EQ(value.defaultKey, c.key) << text;
        EXPECT_EQ(value.defaultedFrom, c.from.toString()) << text;
    }
    setTag(skill.tags, u"sd", u"1");
    EXPECT_EQ(SolverForDefaults(u"7?\?-2", skill).value, 12) << "a technique follows its skill";
}

TEST_F(SolverTest, ListsPrerequisites)
{
    setTag(skill.tags, u"needs", u"SK:Sword >= 12, ST:DX|ST:HT, A =< B");
    EXPECT_EQ(GetPrereqArray(skill), QStringList({u"SK:Sword"_qs, u"ST:DX"_qs, u"ST:HT"_qs, u"A ="_qs}));
    setTag(skill.tags, u"needs", u"");
    EXPECT_EQ(GetPrereqArray(skill), QStringList(QString()));

    character.groups = {{u"Gifts"_qs, u"Luck"_qs, {}, ItemTypes::Advantage}, {u"Gifts"_qs, u"ST"_qs, {}, ItemTypes::Attribute}};
    EXPECT_EQ(GetValueList(u"GR:gifts, ST:DX|GR:none, ", skill), u"2,12,13,0"_qs);
    setTag(skill.tags, u"sd", u"1");
    EXPECT_EQ(GetValueList(u"GR:Gifts, ST:DX, {SK:Broadsword (Main)}, ST:DX::score", skill), u"2,12,13,15,0"_qs);
}

} // namespace
