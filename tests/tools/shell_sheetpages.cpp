// Shows what a sheet looks like: runs it on a character and writes each page as a picture.
//
//   KIV_PROGRAM_FOLDER=program shell_sheetpages program/sheets/charactersheet.qcs Bob.kiv4 /tmp/bob
//
// writes /tmp/bob-1.png and so on, and /tmp/bob.pdf.

#include "characterloader.h"
#include "folders.h"
#include "pagepainter.h"
#include "program.h"
#include "sheetrunner.h"

#include <QGuiApplication>

#include <cstdio>

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = QGuiApplication::arguments();
    if (arguments.size() != 4) {
        std::fputs("usage: KIV_PROGRAM_FOLDER=program shell_sheetpages SHEET CHARACTER OUTPUT\n", stderr);
        return 2;
    }
    const auto prompts = standardErrorPrompts();
    Program program(StartArguments::read({u"/export="_qs}), *prompts);
    CharacterLoader loader(program.characters, program.config, *prompts);
    if (!program.loadDataSet(program.chosenDataSet()) || !loader.load(arguments[2]))
        return 1;
    const SheetSurroundings surroundings{program.config, *prompts, program.optionSets, program.characters.all(),
                                         program.characters.current(), program.printer, true};
    SheetJob job;
    job.SheetFile = arguments[1];
    const SheetResult result = PrintReport(surroundings, job);
    if (!result.isDone) {
        std::fprintf(stderr, "%s\n", qPrintable(result.problem));
        return 1;
    }
    const PageDocument &document = result.pages->document();
    for (int page = 1; page <= int(document.pages.size()); ++page)
        pageImage(document, page, 110).save(u"%1-%2.png"_qs.arg(arguments[3]).arg(page));
    return writePdf(document, arguments[3] + u".pdf"_qs) ? 0 : 1;
}
