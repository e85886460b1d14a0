#include "program.h"

#include <QGuiApplication>

#include <cstdio>

int main(int argc, char **argv)
{
    QStringList arguments;
    for (int i = 1; i < argc; ++i)
        arguments += QString::fromLocal8Bit(argv[i]);
    const StartArguments start = StartArguments::read(arguments);
    if (start.mode != StartArguments::Mode::Export) {
        std::fputs("kiv4 has no windows yet, it exports characters: kiv4 '/export=SHEET>OUTPUT.txt' CHARACTER.kiv4 ...\n",
                   stderr);
        return 1;
    }
    // An export runs on machines without a display.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");

    QGuiApplication application(argc, argv);
    QGuiApplication::setApplicationName(u"Quarn Chartomy"_qs);
    const auto prompts = standardErrorPrompts();
    return Program(start, *prompts).runExport();
}
