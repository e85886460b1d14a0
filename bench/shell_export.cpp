// What an export from the command line spends its time on, stage by stage, each from the start. The sheet has four
// pages.

#include "exporting.h"
#include "folders.h"
#include "log.h"
#include "program.h"
#include "textfile.h"

#include <QGuiApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace {

/// A user's folders as they are after the first start, with the data set in the cache.
struct User
{
    User()
    {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        static int argumentCount = 1;
        static char name[] = "bench";
        static char *arguments[] = {name, nullptr};
        static const QGuiApplication application(argumentCount, arguments);
        folders() = Folders::under(QStringLiteral(PROGRAM_FOLDER), dir.filePath(u"settings"_qs), dir.filePath(u"documents"_qs));
        Program(start, *prompts).loadDataSet(u"default.qds"_qs);
        // Large letters make four pages of it.
        writeFile(folders().appData + u"sheetoptions.ini"_qs,
                  "[Settings]\r\nFileVersion=2\r\n[charactersheet.qcs]\r\nTextFont=Arial|17|False|False\r\n");
    }

    const QTemporaryDir dir;
    const StartArguments start = StartArguments::read({u"/export="_qs});
    const std::unique_ptr<TraitPrompts> prompts = standardErrorPrompts();
};

const User &user()
{
    static const User user;
    return user;
}

const QString scout = u"Wren Ashby, scout.kiv4"_qs;

void startProgram(benchmark::State &state)
{
    for (auto _ : state)
        Program(user().start, *user().prompts);
}
BENCHMARK(startProgram)->Unit(benchmark::kMillisecond);

void loadCachedData(benchmark::State &state)
{
    Program program(user().start, *user().prompts);
    for (auto _ : state)
        program.loadDataSet(program.chosenDataSet());
}
BENCHMARK(loadCachedData)->Unit(benchmark::kMillisecond);

void loadCharacter(benchmark::State &state)
{
    Program program(user().start, *user().prompts);
    program.loadDataSet(program.chosenDataSet());
    for (auto _ : state) {
        program.loader.load(folders().characters + scout);
        program.characters.closeCurrent();
    }
}
BENCHMARK(loadCharacter)->Unit(benchmark::kMillisecond);

void runSheet(benchmark::State &state, const QString &format)
{
    Program program(user().start, *user().prompts);
    program.loadDataSet(program.chosenDataSet());
    program.loader.load(folders().characters + scout);
    Exporter exporter(program.characters, program.config, *user().prompts, program.optionSets, program.printer);
    exporter.ExportSheet = folders().sheets + u"charactersheet.qcs"_qs;
    for (auto _ : state) {
        if (const QString problem = exporter.Export(format).problem; !problem.isEmpty())
            state.SkipWithError(qPrintable(problem));
    }
}
BENCHMARK_CAPTURE(runSheet, html, u"HTML"_qs)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(runSheet, rtf, u"RTF"_qs)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
