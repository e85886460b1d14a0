#include "datasetwindows.h"
#include "desk.h"
#include "editors.h"
#include "log.h"
#include "mainwindow.h"
#include "optionwindows.h"
#include "pagewindows.h"
#include "personwindows.h"
#include "program.h"
#include "quickviewwindow.h"
#include "templatewindows.h"
#include "traitwindows.h"

#include <QApplication>

#include <cstdio>

namespace {

/// A fault in one command ends that command, not the program with everybody's characters.
class Application : public QApplication
{
public:
    using QApplication::QApplication;
    Prompts *prompts = nullptr;

    bool notify(QObject *receiver, QEvent *event) override
    {
        try {
            return QApplication::notify(receiver, event);
        } catch (const std::exception &problem) {
            LogWrite(u"Error: "_qs + QString::fromLocal8Bit(problem.what()), LogKind::Warning);
            if (prompts)
                prompts->report(Prompts::Severity::Error, u"The last command could not be finished: %1"_qs.arg(
                                                              QString::fromLocal8Bit(problem.what())));
            return true;
        }
    }
};

void quietAboutRuntimeFolder(QtMsgType type, const QMessageLogContext &, const QString &text)
{
    // Scheduled jobs have no XDG_RUNTIME_DIR. Qt complains about that, but needs none for an export.
    if (type != QtDebugMsg && !text.startsWith(u"QStandardPaths:"))
        std::fputs(qPrintable(text + u'\n'), stderr);
}

int runExport(const StartArguments &start, int &argc, char **argv)
{
    // An export runs on machines without a display.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const QtMessageHandler usual = qInstallMessageHandler(quietAboutRuntimeFolder);
    QGuiApplication application(argc, argv);
    qInstallMessageHandler(usual);
    QGuiApplication::setApplicationName(u"Quarn Chartomy"_qs);
    const auto prompts = standardErrorPrompts();
    return Program(start, *prompts).runExport();
}

int runWindows(const StartArguments &start, int &argc, char **argv)
{
    Application application(argc, argv);
    QGuiApplication::setApplicationName(u"Quarn Chartomy"_qs);
    DialogPrompts prompts;
    application.prompts = &prompts;
    Program program(start, prompts);
    MainWindow window(program, prompts);
    Samples samples;
    Desk desk{program, prompts, window.windows(), window, samples};
    for (const auto install : {installTraitWindows, installEditors, installPersonWindows, installPageWindows, installQuickView,
                               installOptionWindows, installTemplateWindows, installDataSetWindows})
        install(desk);
    window.restorePlaces();
    window.show();
    program.loadDataSet(program.chosenDataSet());
    program.backups.ProcessTempFiles(program.loader);
    QStringList files;
    for (const QString &argument : start.arguments)
        files += ResolveAliasPath(PathKind::Characters, BareName::InUserFolder, argument);
    if (!files.isEmpty())
        program.documents.load(files);
    else if (program.config.NewCharOnStart)
        program.commands.DoCommand(u"NEW"_qs);
    return application.exec();
}

} // namespace

int main(int argc, char **argv)
{
    QStringList arguments;
    for (int i = 1; i < argc; ++i)
        arguments += QString::fromLocal8Bit(argv[i]);
    const StartArguments start = StartArguments::read(arguments);
    return start.mode == StartArguments::Mode::Export ? runExport(start, argc, argv) : runWindows(start, argc, argv);
}
