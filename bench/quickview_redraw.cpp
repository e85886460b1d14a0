// From a typed value to the new page, for a character of 200 traits.

#include "builtinpages.h"
#include "fieldediting.h"
#include "folders.h"
#include "program.h"

#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QTemporaryDir>

namespace {

struct World
{
    World()
    {
        folders() = Folders::under(QStringLiteral(PROGRAM_FOLDER), user.filePath(u"settings"_qs), user.filePath(u"documents"_qs));
        program = std::make_unique<Program>(StartArguments::read({u"/export="_qs}), prompts);
        program->config.AutoAddNeeds = false;
        program->loadDataSet(program->chosenDataSet());
        program->loader.CreateNewCharacter();
        KIVCharacter &character = *program->characters.current();
        for (int i = 0; character.Items.count() < 200; ++i) {
            for (const int type :
                 {ItemTypes::Advantage, ItemTypes::Skill, ItemTypes::Disadvantage, ItemTypes::Spell, ItemTypes::Equipment}) {
                const auto items = program->library->ItemsByType(type);
                if (i < int(items.size()))
                    character.AddItemFromSystem(items[size_t(i)]->collectionKey(), {.noBuild = true, .noAutoAddNeeds = true});
            }
        }
    }

    const QTemporaryDir user;
    TraitPrompts prompts;
    std::unique_ptr<Program> program;
};

void typeDexterity(benchmark::State &state)
{
    World world;
    KIVCharacter &character = *world.program->characters.current();
    const PageField field{0, 1, {}, &character, character.findItem(u"DX", ItemTypes::Attribute)->IDKey(), u"score"_qs, {}};
    int score = 10;
    for (auto _ : state) {
        storeValue(field, QString::number(10 + ++score % 5));
        benchmark::DoNotOptimize(drawBuiltInPage(character, int(state.range(0))));
    }
}
BENCHMARK(typeDexterity)->DenseRange(1, builtInPages)->Unit(benchmark::kMillisecond);

void drawPage(benchmark::State &state)
{
    World world;
    for (auto _ : state)
        benchmark::DoNotOptimize(drawBuiltInPage(*world.program->characters.current(), int(state.range(0))));
}
BENCHMARK(drawPage)->DenseRange(1, builtInPages)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
