#include "directives/traitdirectives.h"
#include "log.h"
#include "testworld.h"

#include <gtest/gtest.h>

namespace {

using enum ItemTypes::Type;

/// Runs directives on texts, with a few lists and traits at hand.
class DirectiveText : public testing::Test
{
protected:
    DirectiveText()
    {
        const auto entry = [](auto &list, const char *group, const char *name, const char *ext, int type) {
            clsRefItem item{QString::fromUtf8(name), QString::fromUtf8(ext), type, QString::fromUtf8(group)};
            list.add(item, item.Group + item.Name + item.NameExt);
        };
        entry(world.library.Lists, "Colors", "red", "", 0);
        entry(world.library.Lists, "Colors", "green", "", 0);
        entry(world.library.Lists, "Endless", "more #list(Endless)", "", 0);
        entry(world.library.Groups, "Swords", "Sword", "Long", Equipment);
        entry(world.library.Groups, "Swords", "Broadsword", "", Skill);
        world.start();
        world.add(Skill, u"name(Broadsword),cat(combat)");
        world.add(Skill, u"name(Shield),cat(combat, guard)");
        world.add(Skill, u"name(Singing),cat(arts)");
        Log::instance().clear();
    }

    QString run(QString text, const QStringList &protectedWords = {})
    {
        completed = TraitDirectives(*world.character).HandleDirectives(text, protectedWords);
        return text;
    }
    QString runInputs(QString text)
    {
        completed = TraitDirectives(*world.character).HandleSpecialDirectives(text, {u"%AddedItemsList%"_qs});
        return text;
    }
    static QStringList logged()
    {
        QStringList lines;
        for (const LogEntry &entry : Log::instance().lines())
            lines += entry.text;
        return lines;
    }

    TestWorld world;
    bool completed = false;
};

struct TextCase
{
    const char *name;
    QStringView text;
    QStringView expected;
};

class ListDirective : public DirectiveText, public testing::WithParamInterface<TextCase>
{ };

TEST_P(ListDirective, GivesWayToItsList)
{
    EXPECT_EQ(run(GetParam().text.toString()), GetParam().expected);
    EXPECT_TRUE(completed);
}

INSTANTIATE_TEST_SUITE_P(
    Texts, ListDirective,
    testing::Values(
        TextCase{"Empty", u"", u""}, TextCase{"List", u",a(#LIST(colors))", u",a(green, red)"},
        TextCase{"ListForm", u"#list(colors, prepend(*), append(!))", u"*green!, *red!"},
        TextCase{"UnknownList", u"a#list(nothing)b", u"ab"},
        TextCase{"Group", u"#grouplist(swords)", u"SK:Broadsword, EQ:Sword (Long)"},
        TextCase{"GroupWithoutPrefix", u"#grouplist(swords, flags(noprefix))", u"Broadsword, Sword (Long)"},
        TextCase{"Template", u"#buildlist(list(red, green), template(Color: %listitem%), flags(parens))",
                 u"Color: (red), Color: (green)"},
        TextCase{"BracedItem", u"#buildlist(list({a, b}, c))", u"a, b, c"},
        TextCase{"QuotedItem", u"#buildlist(list(\"say \"\"hi\"\"\"))", u"say \"hi\""},
        TextCase{"LaterFlagWins", u"#buildlist(list(a), flags(quotes, noquotes)) #buildlist(list(a), flags(noquotes, quotes))",
                 u"a \"a\""},
        TextCase{"OuterQuotes", u"#buildlist(list(a), template(x%listitem%y), flags(parens, masterquotes))", u"\"x(a)y\""},
        TextCase{"CharacterItems", u"#buildcharitemlist(skills where cat is combat, template(%listitem% bonus))",
                 u"Broadsword bonus"},
        TextCase{"ListIncludes", u"#buildcharitemlist(SK: where cat listincludes \"combat\")", u"Broadsword, Shield"},
        TextCase{"ListExcludes", u"#buildcharitemlist(skills where cat listexcludes combat)", u"Singing"},
        TextCase{"Nested", u"#buildlist(list(#list(colors)), flags(inbraces))", u"{green}, {red}"},
        TextCase{"BehindUnclosed", u"#list(colors #choice( #list(colors)", u"#list(colors #choice( green, red"},
        TextCase{"ForLater", u"#edit,#buildit,#list(colors)", u"#edit,#buildit,#list(colors)"}),
    [](const auto &info) { return info.param.name; });

TEST_F(DirectiveText, WaitForWhatIsProtected)
{
    const QString text = u"#List(%addeditemslist%),#list(colors),#grouplist(swords)"_qs;
    const QString later = run(text, {u"%AddedItemsList%"_qs});
    EXPECT_EQ(later, u"#list(%addeditemslist%),#list(colors),SK:Broadsword, EQ:Sword (Long)");
    EXPECT_EQ(run(later), u",green, red,SK:Broadsword, EQ:Sword (Long)");
}

TEST_F(DirectiveText, NameWhatNobodyKnows)
{
    EXPECT_EQ(run(u"step#(2),#foo(1),#editor(2),#list(colors)"_qs), u"step#(2),#foo(1),#editor(2),green, red");
    EXPECT_EQ(logged(), QStringList({u"Unknown directive: #("_qs, u"Unknown directive: #foo("_qs}));
    run(u"#buildcharitemlist(skills where  cat is combat)"_qs);
    EXPECT_EQ(logged().size(), 4);
}

TEST_F(DirectiveText, EndEvenWhenTheyBringThemselvesAlong)
{
    run(u"#list(Endless)"_qs);
    EXPECT_TRUE(logged().last().contains(u"without end"));
    run(u"#list("_qs.repeated(5000) + u")"_qs.repeated(5000));
    EXPECT_TRUE(completed);
}

TEST_F(DirectiveText, ShowMessages)
{
    EXPECT_EQ(run(u"x(#message(\"One, ~Ptwo\", Notes))"_qs), u"x(%%message%%(\"One, ~Ptwo\", Notes))");
    run(u"#message(Colors: #list(colors))"_qs);
    EXPECT_EQ(world.prompts.seen, QStringList({u"Notes|One, \r\ntwo"_qs, u"red|Colors: green"_qs}));
}

struct InputCase
{
    const char *name;
    QStringView text;
    QStringView answer;
    QStringView expected; ///< the same as text: cancelled
    QStringView question = u"";
};

class InputDirective : public DirectiveText, public testing::WithParamInterface<InputCase>
{ };

TEST_P(InputDirective, PutsTheAnswerIntoTheText)
{
    const InputCase &input = GetParam();
    world.prompts.texts = {input.answer.toString()};
    EXPECT_EQ(runInputs(input.text.toString()), input.expected);
    EXPECT_EQ(completed, input.text != input.expected);
    if (!input.question.isEmpty()) {
        EXPECT_EQ(world.prompts.seen.value(0), input.question);
    }
    if (input.answer.isEmpty()) {
        EXPECT_EQ(world.prompts.seen.size(), 2) << "it says why nothing is added";
    }

    // A prepared answer does the same without asking.
    world.prompts = {};
    world.character->PushResponse(input.answer.toString());
    EXPECT_EQ(runInputs(input.text.toString()), input.expected);
    EXPECT_FALSE(world.prompts.seen.join(u' ').contains(u"KIV Input"));
}

INSTANTIATE_TEST_SUITE_P(
    Texts, InputDirective,
    testing::Values(InputCase{"Everywhere", u"name(%INPUT%),height(%input%),#input(Height)", u"180", u"name(180),height(180),",
                              u"KIV Input|Height|"},
                    InputCase{"NotTwice", u"a(%input%)#input(x, y)", u"%input%", u"a(%input%)", u"KIV Input|x|y"},
                    InputCase{"StandardQuestion", u"#input()%input%", u"a", u"a", u"KIV Input|Please enter value:|"},
                    InputCase{"TooManyArguments", u"#input(a, b, c, d)%input%", u"a", u"a", u"KIV Input|Please enter value:|"},
                    InputCase{"AllArguments", u"#input({a, b}, \"c, d\", e)%input%", u"a", u"a", u"e|a, b|c, d"},
                    InputCase{"Empty", u"#input(a)%input%", u"", u"#input(a)%input%"},
                    InputCase{"Unbalanced", u"#input(a)b(%input%)", u")(", u"#input(a)b(%input%)"},
                    InputCase{"Replace", u"notes(Who is XX),#inputreplace(XX)", u"Bo", u"notes(Who is Bo),",
                              u"KIV Input|Please enter value:|"},
                    InputCase{"ReplaceNothing", u"a,#inputreplace(Who, )", u"Bo", u"a,#inputreplace(Who, )"},
                    InputCase{"NewTag", u",a(1),#inputtotag(W, Weight)", u"3", u",a(1),,weight(3)", u"KIV Input|W|"},
                    InputCase{"EmptyTag", u",weight(),#inputtotag(W, weight)", u"3", u",weight(3),"},
                    InputCase{"Overwrite", u",weight(7),#inputtotagreplace(W, weight, 8, T)", u"3", u",weight(3),", u"T|W|8"},
                    InputCase{"FirstTagHasNoComma", u"weight(7),#inputtotag(W, weight)", u"3", u"weight(7),,weight(3)"},
                    InputCase{"OneArgument", u"#inputtotag(W)", u"3", u"#inputtotag(W)"}),
    [](const auto &info) { return info.param.name; });

TEST_F(DirectiveText, AskNothingWhenTheTagHasAValue)
{
    EXPECT_EQ(runInputs(u",weight(150),#inputtotag(W, weight)"_qs), u",weight(150),");
    EXPECT_TRUE(world.prompts.seen.isEmpty());
    // An input behind another directive comes too late.
    EXPECT_EQ(runInputs(u"#list(colors)#input(a)"_qs), u"#list(colors)#input(a)");
    EXPECT_TRUE(world.prompts.seen.isEmpty());
}

struct ChoiceCase
{
    const char *name;
    QStringView text;
    QList<int> ticks;
    QStringView expected; ///< empty: cancelled
    QStringView question = u"";
};

class ChoiceDirective : public DirectiveText, public testing::WithParamInterface<ChoiceCase>
{ };

TEST_P(ChoiceDirective, FillsTheVariables)
{
    world.prompts.ticks = {GetParam().ticks};
    const QString text = GetParam().text.toString();
    const QString result = run(text);
    EXPECT_EQ(completed, !GetParam().expected.isEmpty());
    EXPECT_EQ(result, completed ? GetParam().expected : text);
    if (!GetParam().question.isEmpty()) {
        EXPECT_EQ(world.prompts.seen.value(0), GetParam().question);
    }
}

INSTANTIATE_TEST_SUITE_P(
    Texts, ChoiceDirective,
    testing::Values(
        ChoiceCase{"Plain",
                   u"%choice%/%CHOICECOST%/%choicenotlist%/%choicecostnotlist% #choice(a, b=2.5, c)",
                   {2},
                   u"b/2.5/a, c/0, 0 ",
                   u"Choose Items|Please select one of the choices below for use in your newly added item.|a, 0|b, 2.5|c, 0"},
        ChoiceCase{
            "Example",
            u"%elem% %elemcost% %elemalias% %elem1% %elem2% %elem1alias% %elem2alias% %elemcost2% [%elem3%%elemcost9%] "
            u"%elemlist%; %elemaliaslist%; %elemcostlist%; %elemnotlist% %elemaliasnotlist% %elemcostnotlist%[%elemalt1list%]"
            u"#choice(list(Fire=5, {Ice, Frost}=5, Storm=10), aliaslist(FI, IC, ST), name(elem), picksallowed(upto 2), "
            u"totalcost(upto 10), method(both))",
            {1, 2},
            u"Fire 5 FI Fire Ice, Frost FI IC 5 [] Fire, Ice, Frost; FI, IC; 5, 5; Storm ST 10[]"},
        ChoiceCase{"RowOrder", u"%choicelist%#choicelist(list(b, a, c), picksallowed(atleast 2))", {1, 2}, u"a, b"},
        ChoiceCase{"OneIsWanted", u"#choice(list(a, b), picksallowed(exactly 0))%choice%", {1, 2}, u""},
        ChoiceCase{"TooExpensive", u"#choice(list(a=6, b=5), method(cost), totalcost(upto 10))%choice%", {1, 2}, u""},
        ChoiceCase{"ByCostOnly", u"#choice(list(a=6, b=4), method(cost), totalcost(upto 10))%choicelist%", {1, 2}, u"a, b"},
        ChoiceCase{"ContradictingLimits", u"x%choicelist%#choice(list(a, b), picksallowed(atleast 2, upto 1))", {}, u"x"},
        ChoiceCase{"Alternates",
                   u"%c1alt2%%c2alt5%-%calt2list%#choice(list(a, b), alt2list(x, y), alt5list(, z), name(c), picksallowed(2))",
                   {1, 2},
                   u"xz-x, y"},
        ChoiceCase{"TenIsNeverCleared", u"%choice9%%choice10%#choice(a)", {1}, u"%choice10%"},
        ChoiceCase{"NothingToChoose", u"#choice(aliaslist(a))", {1}, u""},
        ChoiceCase{"OneEmptyEntry", u"x%choice%#choice()", {1}, u"x"}),
    [](const auto &info) { return info.param.name; });

TEST_F(DirectiveText, TakePreparedChoicesWhateverTheLimits)
{
    world.character->PushResponse(u"3, 1, 7"_qs);
    EXPECT_EQ(run(u"%choicelist%#choice(c, b, a)"_qs), u"a, c");
    EXPECT_EQ(world.character->ResponseCount(), 0);
    EXPECT_TRUE(world.prompts.seen.isEmpty());
    EXPECT_EQ(world.character->PopResponse(), QString());
}

TEST_F(DirectiveText, ACancelWithinAChoiceStillAsksTheOuterOne)
{
    world.prompts.ticks = {{}, {1}};
    EXPECT_EQ(run(u"#choice(list(#choice(a, b)))#list(colors)"_qs), u"#list(colors)");
    EXPECT_FALSE(completed);
}

} // namespace
