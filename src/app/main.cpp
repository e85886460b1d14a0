#include "program.h"

#include <QGuiApplication>

#include <cstdio>

int main(int argc, char **argv)
{
    QStringList arguments;
    for (int i = 1; i < argc; ++i)
        arguments += QString::fromLocal8Bit(argv[i]);
    const StartArguments start = StartArguments::read(arguments);
    // An export runs on machines without a display.
    if (start.mode == StartArguments::Mode::Export && qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");

    QGuiApplication application(argc, argv);
    QGuiApplication::setApplicationName(u"Quarn Chartomy"_qs);
    if (start.mode != StartArguments::Mode::Export) {
        std::fputs("kiv4 exports characters: kiv4 '/export=SHEET>OUTPUT.txt' CHARACTER.kiv4 ...\n", stderr);
        return 1;
    }
    const auto prompts = standardErrorPrompts();
    return Program(start, *prompts).runExport();
}
