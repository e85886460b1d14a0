// What one call costs on the tag text of an ordinary skill, with QString::split beside it.

#include "numbers.h"
#include "tagtext.h"
#include "textsplitter.h"

#include <benchmark/benchmark.h>

static const QString tags =
    u",name(Broadsword),type(DX/A),default(DX-5, SK:Shortsword-2, SK:Rapier-4),cat(Combat/Weapons, Melee),"
    "damage(sw+1, thr+2),reach(1),parry(@int(%level/2)+3),minst(10),page(B208),shortcat(Melee)"_qs;

template<typename Function>
static void measure(benchmark::State &state, Function function)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(function());
}

static void splitByQt(benchmark::State &state)
{
    measure(state, [] { return tags.split(u','); });
}
BENCHMARK(splitByQt);

static void splitToViews(benchmark::State &state)
{
    measure(state, [] { return ParseByChars(tags, u",", Nesting::Parens).size(); });
}
BENCHMARK(splitToViews);

static void splitToTexts(benchmark::State &state)
{
    measure(state, [] { return ParseToArray(tags, u",", Nesting::Parens); });
}
BENCHMARK(splitToTexts);

static void readLastTag(benchmark::State &state)
{
    measure(state, [] { return tagValue(tags, u"shortcat"); });
}
BENCHMARK(readLastTag);

static void readMissingTag(benchmark::State &state)
{
    measure(state, [] { return tagValue(tags, u"upto"); });
}
BENCHMARK(readMissingTag);

static void readAllTags(benchmark::State &state)
{
    measure(state, [] { return ReturnTagItems(tags); });
}
BENCHMARK(readAllTags);

static void readNumber(benchmark::State &state)
{
    measure(state, [] { return leadingNumber(u"12.5"); });
}
BENCHMARK(readNumber);

static void writeNumber(benchmark::State &state)
{
    measure(state, [] { return formulaText(12.5); });
}
BENCHMARK(writeNumber);

BENCHMARK_MAIN();
