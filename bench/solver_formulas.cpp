#include "../tests/solver/samplecharacter.h"

#include "arithmetic.h"
#include "texts.h"

#include <QHash>

#include <benchmark/benchmark.h>

#ifdef HAVE_QML
#include <QCoreApplication>
#include <QJSEngine>
#endif

namespace {

/// Finds traits as fast as a real character does.
class IndexedCharacter : public SampleCharacter
{
public:
    int itemByNameAndExt(QStringView nameAndExt, int type, int from = 0) const override
    {
        const int found = m_positions.value(trimBlanks(nameAndExt).toString().toLower(), -1);
        return found < from || (type != 0 && item(found)->ItemType() != type) ? -1 : found;
    }
    void index()
    {
        for (int i = 0; i < itemCount(); ++i)
            m_positions.insert(item(i)->FullName().toLower(), i);
    }

private:
    QHash<QString, int> m_positions;
};

struct Sample
{
    IndexedCharacter character;
    QStringList formulas;

    Sample()
    {
        character.add(ItemTypes::Attribute, u",name(Strength),symbol(ST),score(13),level(3)"_qs);
        character.add(ItemTypes::Attribute, u",name(DX),score(12),level(2)"_qs);
        for (int i = 2; i < 500; ++i) {
            character.add(i % 3 ? ItemTypes::Skill : ItemTypes::Advantage,
                          u",name(Trait %1),type(DX/A),baselevel(%2),level(%2),points(4),cat(Melee),page(B12)"_qs.arg(i).arg(
                              i % 17));
        }
        character.index();
        // clang-format off
        const QStringList patterns = {
            u"DX-%1"_qs, u"SK:Trait %1-4"_qs, u"ST:Strength+%1"_qs, u"{SK:Trait %1}+2"_qs, u"@max(DX, SK:Trait %1-2)"_qs,
            u"@if(ST > %1 then 1 else 2)"_qs, u"@int(ST:Strength/%1+.5)"_qs, u"%level*%1"_qs, u"me::level+%1"_qs,
            u"(AD:Trait %1::level+3)*5"_qs, u"%1*2.5-@min(DX, 10)"_qs, u"@if(AD:Trait %1 >= 1 then DX/2+3 else 0)"_qs,
            u"@indexedvalue(me::level, 5, 10, %1)"_qs, u"$if(ST > %1 then 4 else 5)+1"_qs, u"ST*ST/%1"_qs,
        };
        // clang-format on
        for (int i = 0; i < 1000; ++i)
            formulas += QString(patterns[i % patterns.size()]).replace(u"%1"_qs, QString::number(i % 499 + 1));
    }
};

void solveAll(benchmark::State &state, bool cached)
{
    static const Sample sample;
    for (auto _ : state) {
        if (!cached)
            sample.character.CachedTokens.Clear();
        double sum = 0;
        for (const QString &formula : sample.formulas)
            sum += Solver(formula, *sample.character.item(2));
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * sample.formulas.size());
}
BENCHMARK_CAPTURE(solveAll, cold, false);
BENCHMARK_CAPTURE(solveAll, fromCache, true);

const QStringList sums = {u"2+3*4"_qs, u"(12+3)*4/5-1"_qs, u"1.5*(7-2.25)+10"_qs, u"((3+4)*(5-2)-7)*2+100/8"_qs,
                          u"17-4-3*2+1"_qs};

/// Each text is new to the solver every time: nothing has a character to remember it.
void plainArithmetic(benchmark::State &state)
{
    const SampleItem loose(ItemTypes::Skill, 0, u",name(Loose)"_qs, nullptr);
    for (auto _ : state) {
        for (const QString &sum : sums)
            benchmark::DoNotOptimize(Solver(sum, loose));
    }
    state.SetItemsProcessed(state.iterations() * sums.size());
}
BENCHMARK(plainArithmetic);

void textArithmetic(benchmark::State &state)
{
    for (auto _ : state) {
        for (const QString &sum : sums)
            benchmark::DoNotOptimize(Evaluate(sum));
    }
    state.SetItemsProcessed(state.iterations() * sums.size());
}
BENCHMARK(textArithmetic);

#ifdef HAVE_QML
void scriptEngine(benchmark::State &state)
{
    int count = 1;
    char name[] = "bench";
    char *arguments[] = {name, nullptr};
    QCoreApplication application(count, arguments);
    QJSEngine engine;
    for (auto _ : state) {
        for (const QString &sum : sums)
            benchmark::DoNotOptimize(engine.evaluate(sum).toNumber());
    }
    state.SetItemsProcessed(state.iterations() * sums.size());
}
BENCHMARK(scriptEngine);

/// The engine's best case: parsed and compiled once.
void scriptEngineCompiled(benchmark::State &state)
{
    int count = 1;
    char name[] = "bench";
    char *arguments[] = {name, nullptr};
    QCoreApplication application(count, arguments);
    QJSEngine engine;
    QList<QJSValue> functions;
    for (const QString &sum : sums)
        functions += engine.evaluate(u"(function(){return "_qs + sum + u"})"_qs);
    for (auto _ : state) {
        for (const QJSValue &function : functions)
            benchmark::DoNotOptimize(function.call().toNumber());
    }
    state.SetItemsProcessed(state.iterations() * sums.size());
}
BENCHMARK(scriptEngineCompiled);
#endif

} // namespace

BENCHMARK_MAIN();
