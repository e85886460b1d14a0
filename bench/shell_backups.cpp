// What a command waits for before it runs: copies against a crash, with twelve characters of 300 traits open, of which one
// has changed. Beside it, the time that it takes to write them all.

#include "files/characterfile.h"
#include "folders.h"
#include "program.h"

#include <QGuiApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace {

struct Party
{
    Party()
    {
        folders() = Folders::under(QStringLiteral(PROGRAM_FOLDER), dir.filePath(u"settings"_qs), dir.filePath(u"documents"_qs));
        program = std::make_unique<Program>(StartArguments::read({}), *prompts);
        program->loadDataSet(program->chosenDataSet());
        for (int i = 0; i < 12; ++i)
            addCharacter();
        program->backups.SaveBackupCharacters();
    }
    void addCharacter()
    {
        program->loader.CreateNewCharacter();
        KIVCharacter &character = *program->characters.current();
        for (int type : {ItemTypes::Skill, ItemTypes::Equipment, ItemTypes::Spell}) {
            for (const clsSystemItem *item : program->library->ItemsByType(type)) {
                if (character.Items.count() < 300)
                    character.AddItemFromSystem(QString::number(type) + item->FullName(),
                                                {.noBuild = true, .noAutoAddNeeds = true, .forceDupes = true});
            }
        }
        character.Notes = u"{\\rtf1 "_qs + QString(1'480'000, u'7') + u'}'; // a picture
    }

    const QTemporaryDir dir;
    const std::unique_ptr<TraitPrompts> prompts = standardErrorPrompts();
    std::unique_ptr<Program> program;
};

Party &party()
{
    static Party party;
    return party;
}

void copyWhatChanged(benchmark::State &state)
{
    Program &program = *party().program;
    int age = 0;
    for (auto _ : state) {
        program.characters.current()->Age = QString::number(++age);
        program.backups.SaveBackupCharacters();
    }
}
BENCHMARK(copyWhatChanged)->Unit(benchmark::kMillisecond)->UseRealTime();

void findNothingChanged(benchmark::State &state)
{
    for (auto _ : state)
        party().program->backups.SaveBackupCharacters();
}
BENCHMARK(findNothingChanged)->Unit(benchmark::kMillisecond)->UseRealTime();

void copyAll(benchmark::State &state)
{
    for (auto _ : state) {
        for (KIVCharacter *character : party().program->characters.all())
            FileWriteTempBackup(*character);
    }
}
BENCHMARK(copyAll)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    party(); // making it is nobody's time
    benchmark::RunSpecifiedBenchmarks();
}
