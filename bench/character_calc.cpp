// What one edit and a full recalculation cost, by the number of traits.

#include "calc/traitcalculation.h"
#include "character.h"
#include "config.h"
#include "kivsystem.h"
#include "traitprompts.h"

#include <benchmark/benchmark.h>

namespace {

using enum ItemTypes::Type;

/// Ten attributes, and for the rest skills, spells, gear and advantages that lean on each other.
struct World
{
    explicit World(int traits)
    {
        config.RefuseDupes = {};
        clsSkillCosts type;
        type.NewTagList(u"name(DX/A),costs(1/2/4/8),baseadj(-1),defaultstat(DX)");
        character.SkillTypes.add(type, type.Name);
        for (int strength = 1; strength < 20; ++strength)
            character.BasicDamageList.push_back({strength, u"1"_qs, u"0"_qs, u"2"_qs, u"0"_qs});
        for (const QStringView name : {u"ST", u"DX", u"IQ", u"HT", u"Perception", u"Will"})
            add(Attribute, u"name(%1),basevalue(10),step(1),up(10)"_qs.arg(name));
        for (const QStringView name : {u"Striking ST", u"Damage Base", u"Basic Lift"})
            add(Attribute, u"name(%1),basevalue(ST),step(1)"_qs.arg(name));
        add(Attribute, u"name(Two Arm Reach),step(1)"_qs);
        for (int i = 0; character.Items.count() < traits; ++i)
            addTrait(i);
    }

    void add(int type, const QString &tags) { character.CreateNewItem(type, tags, {}, {.noAutoAddNeeds = true}); }
    void addTrait(int i)
    {
        const QString name = wordOf(i);
        const QString other = wordOf(i - i % 10);
        switch (i % 10) {
        case 7:
            add(Advantage, u"name(Gift of %1),cost(5/10),cat(Mental),page(40),gives(+1 to SK:%2 upto 3)"_qs.arg(name, other));
            break;
        case 8:
            add(Equipment,
                u"name(Sword of %1),basecost(100),baseweight(3),count(1),damage(sw+1|thr+2),mode(Swing|Thrust),"
                "reach(1),parry(0),minst(10),skillused(SK:%2, DX-5),dr(2)"_qs.arg(name, other));
            break;
        case 9: add(Spell, u"name(Spell of %1),type(DX/A),cat(Fire),basepoints(1),needs(SK:%2)"_qs.arg(name, other)); break;
        default:
            add(Skill,
                u"name(%1),type(DX/A),cat(Everyday, Outdoor),page(190),basepoints(2),default(DX-5, SK:%2-3)"_qs.arg(name, other));
        }
    }

    /// A name of letters only, so that each is a word of its own.
    static QString wordOf(int number)
    {
        QString word = u"Craft"_qs;
        for (int digits = number + 1; digits > 0; digits /= 26)
            word += QChar(u'a' + digits % 26);
        return word;
    }

    Config config;
    KIVSystem library;
    TraitPrompts prompts;
    KIVCharacter character{{&library, &config, &prompts}};
};

template<bool showsTotals>
void stepOneSkill(benchmark::State &state)
{
    World world(int(state.range(0)));
    TraitCalculation skill(world.character, *world.character.findItem(World::wordOf(0)));
    bool up = true;
    for (auto _ : state) {
        up ? skill.Increment() : skill.Decrement();
        up = !up;
        if (showsTotals)
            world.character.CalcPointCosts();
    }
}
BENCHMARK(stepOneSkill<false>)->Arg(200)->Arg(2000)->Unit(benchmark::kMicrosecond);
BENCHMARK(stepOneSkill<true>)->Arg(200)->Arg(2000)->Unit(benchmark::kMicrosecond);

void stepTheAttributeOfAllSkills(benchmark::State &state)
{
    World world(int(state.range(0)));
    TraitCalculation dexterity(world.character, *world.character.findItem(u"DX"));
    bool up = true;
    for (auto _ : state) {
        up ? dexterity.Increment() : dexterity.Decrement();
        up = !up;
    }
}
BENCHMARK(stepTheAttributeOfAllSkills)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);

void addAndRemoveASkill(benchmark::State &state)
{
    World world(int(state.range(0)));
    for (auto _ : state) {
        world.addTrait(100'001);
        world.character.RemoveItem(*world.character.findItem(World::wordOf(100'001)));
    }
}
BENCHMARK(addAndRemoveASkill)->Arg(200)->Arg(2000)->Unit(benchmark::kMicrosecond);

void readATotal(benchmark::State &state)
{
    World world(int(state.range(0)));
    for (auto _ : state)
        benchmark::DoNotOptimize(world.character.TagItem(u"totalcost"));
}
BENCHMARK(readATotal)->Arg(200)->Arg(2000)->Unit(benchmark::kMicrosecond);

void recalculateAll(benchmark::State &state)
{
    World world(int(state.range(0)));
    for (auto _ : state)
        world.character.RecalculateAll();
}
BENCHMARK(recalculateAll)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);

}

BENCHMARK_MAIN();
