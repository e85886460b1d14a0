// Shows what a sheet draws: each page as a picture, and all of them as a printer would get them.
//
//   shell_pages charactersheet.qcs page- Bob.kiv4
//
// writes page-1.png, page-2.png and so on, and page-all.pdf. Without a character there is a new one. What the sheet logs and what
// fails goes to standard error.

#include "log.h"
#include "pagepainter.h"
#include "program.h"
#include "sheetrunner.h"

#include <QElapsedTimer>
#include <QFileInfo>
#include <QGuiApplication>
#include <QPrinter>

#include <cstdio>

int main(int argc, char **argv)
{
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.size() < 3) {
        std::fputs("usage: shell_pages SHEET PREFIX [CHARACTER]\n", stderr);
        return 2;
    }

    const auto prompts = standardErrorPrompts();
    Program program(StartArguments::read({u"/export=x"_qs}), *prompts);
    if (!program.loadDataSet(program.chosenDataSet()))
        return 1;
    if (arguments.size() < 4)
        program.loader.CreateNewCharacter();
    else if (!program.loader.load(QFileInfo(arguments[3]).absoluteFilePath()))
        return 1;

    Log &log = Log::instance();
    log.setEnabled(true);
    const size_t before = size_t(log.lines().size());
    SheetJob job;
    job.SheetFile = QFileInfo(arguments[1]).absoluteFilePath();
    QElapsedTimer timer;
    timer.start();
    const SheetResult result = PrintReport({program.config, *prompts, program.optionSets, program.characters.all(),
                                            program.characters.current(), program.printer, true},
                                           job);
    for (size_t i = before; i < size_t(log.lines().size()); ++i)
        std::fprintf(stderr, "%s\n", qPrintable(log.lines()[i].text));
    if (!result.isDone)
        return 1;
    const PageDocument &document = result.pages->document();
    std::printf("%d pages in %lld ms\n", int(document.pages.size()), timer.elapsed());
    for (int page = 1; page <= int(document.pages.size()); ++page)
        pageImage(document, page).save(arguments[2] + QString::number(page) + u".png"_qs);
    result.pages->chosenPrinter = result.pages->makePrinter();
    result.pages->chosenPrinter->setOutputFileName(QFileInfo(arguments[2] + u"all.pdf"_qs).absoluteFilePath());
    result.pages->PrintDoc();
    return 0;
}
