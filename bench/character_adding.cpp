// Adding and removing one skill in a character of 200 traits, and in one of 2,000: the second may take twice as long
// at most.

#include "character.h"
#include "config.h"
#include "kivsystem.h"
#include "log.h"
#include "restorepoint.h"
#include "traitlines.h"
#include "traitprompts.h"

#include <benchmark/benchmark.h>

namespace {

/// A word of its own for each number, as texts name traits by whole words.
QString nameOf(int number)
{
    QString name = u"Art"_qs;
    for (; number > 0; number /= 26)
        name += QChar(u'a' + number % 26);
    return name;
}

struct World
{
    explicit World(int traits)
    {
        Log::instance().setEnabled(false);
        clsSkillCosts average;
        average.Name = u"DX/A"_qs;
        average.setCosts(u"1/2/4/8"_qs);
        character.SkillTypes.add(average, average.Name);
        character.CreateNewItem(ItemTypes::Attribute, u"name(DX),symbol(DX),basevalue(10),step(1)"_qs, {}, {});
        // As in play: everybody depends on DX, some on each other, and a few give bonuses.
        for (int i = 0; i < traits; ++i) {
            const QString bonus = i % 10 ? QString() : u",gives(+1 to SK:%1)"_qs.arg(nameOf(i + 1));
            add(u"name(%1),type(DX/A),default(DX-5, SK:%2-2)%3"_qs.arg(nameOf(i), nameOf(i - i % 4), bonus));
        }
    }
    clsItem *add(const QString &tags) { return character.itemByKey(character.CreateNewItem(ItemTypes::Skill, tags, {}, {})); }

    Config config;
    KIVSystem library;
    TraitPrompts prompts;
    KIVCharacter character{{&library, &config, &prompts}};
};

} // namespace

static void addAndRemove(benchmark::State &state)
{
    World world(int(state.range(0)));
    for (auto _ : state)
        world.character.RemoveItem(*world.add(u"name(New),type(DX/A),default(DX-5, SK:Artd-2)"_qs));
}
BENCHMARK(addAndRemove)->Arg(200)->Arg(2000);

/// A template that creates so many skills: twice as many may take a little more than twice as long.
static void addTemplate(benchmark::State &state)
{
    QStringList skills;
    for (int i = 0; i < state.range(0); ++i)
        skills += u"{SK:%1, DX/A, default(DX-5, SK:%2-2)}"_qs.arg(nameOf(i), nameOf(i - i % 4));
    const QString tags = u"name(All Arts),owns(yes),creates(%1)"_qs.arg(skills.join(u", "));
    for (auto _ : state) {
        state.PauseTiming();
        auto world = std::make_unique<World>(0);
        state.ResumeTiming();
        world->character.CreateNewItem(ItemTypes::Template, tags, {}, {});
        state.PauseTiming();
        world.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(addTemplate)->Arg(500)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);

/// A new character with so many attributes, "Damage Base" not among them: the game may have no such thing.
static void startWithAttributes(benchmark::State &state)
{
    World world(0);
    for (int i = 0; i < state.range(0); ++i)
        AddItemFromDataFile(world.library, ItemTypes::Attribute, u"%1, basevalue(10), step(1)"_qs.arg(nameOf(i)), {}, 3);
    for (auto _ : state) {
        world.character.Clear();
        world.character.InitStartupValues();
    }
}
BENCHMARK(startWithAttributes)->Arg(500)->Arg(2000)->Unit(benchmark::kMillisecond);

static void findByName(benchmark::State &state)
{
    World world(int(state.range(0)));
    for (auto _ : state)
        benchmark::DoNotOptimize(world.character.itemByNameAndExt(u"Artdc", ItemTypes::Skill));
}
BENCHMARK(findByName)->Arg(200)->Arg(2000);

static void takeRestorePoint(benchmark::State &state)
{
    World world(int(state.range(0)));
    for (auto _ : state)
        RestorePoint point(world.character);
}
BENCHMARK(takeRestorePoint)->Arg(200)->Arg(2000);

static void restore(benchmark::State &state)
{
    World world(int(state.range(0)));
    const RestorePoint point(world.character);
    for (auto _ : state)
        point.restore();
}
BENCHMARK(restore)->Arg(200)->Arg(2000);

static void readMissingTag(benchmark::State &state)
{
    World world(1);
    const clsItem &item = *world.character.Items.at(1);
    for (auto _ : state)
        benchmark::DoNotOptimize(item.TagItem(u"rangehalfdam"));
}
BENCHMARK(readMissingTag);

BENCHMARK_MAIN();
