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
        std::fputs("kiv4 has no windows yet, it exports characters: kiv4 '/export=SHEET>OUTPUT.html' 'CHARACTER.kiv4' ...\n"
                   "for example: kiv4 '/export=charactersheet.qcs>hedda.html' 'Hedda Varn, warrior.kiv4'\n", stderr);
        return 1;
    }
    // An export runs on machines without a display.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");

    // Scheduled jobs have no XDG_RUNTIME_DIR. Qt complains about that, but needs none for an export.
    const QtMessageHandler usual = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &, const QString &text) {
        if (type != QtDebugMsg && !text.startsWith(u"QStandardPaths:"))
            std::fputs(qPrintable(text + u'\n'), stderr);
    });
    QGuiApplication application(argc, argv);
    qInstallMessageHandler(usual);
    QGuiApplication::setApplicationName(u"Quarn Chartomy"_qs);
    const auto prompts = standardErrorPrompts();
    return Program(start, *prompts).runExport();
}
