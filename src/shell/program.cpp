#include "program.h"

#include "autoexport.h"
#include "datasetloader.h"
#include "datasets.h"
#include "firststart.h"
#include "log.h"
#include "richtext.h"
#include "settingslists.h"
#include "version.h"

#include <QDate>
#include <QLocale>
#include <QSysInfo>

#include <csignal>
#include <cstdio>

StartArguments StartArguments::read(const QStringList &arguments)
{
    StartArguments result;
    for (qsizetype i = 0; i < arguments.size(); ++i) {
        const QString &argument = arguments[i];
        if (argument == u"/launch" || argument.startsWith(u"/launch=")) {
            result.mode = Mode::Launch;
            const QString line = arguments.sliced(i).join(u' '); // the target may hold blanks
            const qsizetype equals = line.indexOf(u'=');
            result.launchTarget = equals < 0 ? QString() : line.sliced(equals + 1).trimmed();
            return result;
        }
        if (argument.startsWith(u"/export="))
            result.mode = Mode::Export;
        if (!argument.isEmpty())
            result.arguments += argument;
    }
    return result;
}

Program::Program(const StartArguments &arguments, TraitPrompts &prompts)
    : m_arguments(arguments), m_prompts(prompts), optionSets(prompts), characters({nullptr, &config, &prompts, plainTextFromRtf}),
      loader(characters, config, prompts), exporter(characters, config, prompts, optionSets, printer), refresh(characters),
      backups(characters, refresh, prompts), commands(characters, backups),
      documents(characters, loader, config, prompts, refresh)
{
    // The next start must not offer what has just been saved.
    QObject::connect(&documents, &Documents::saved, &backups, &CharacterBackups::SaveBackupCharacters);
#ifdef SIGXFSZ
    std::signal(SIGXFSZ, SIG_IGN); // a file that grows too large then fails like one on a full disk
#endif
    const IniFile settings(folders().settingsFile());
    IniReadUserFolders(settings);
    if (m_arguments.mode == StartArguments::Mode::Export) { // which can't ask
        for (const QString &folder : missingUserFolders(settings))
            prompts.note(u"This folder was missing, and is made anew: "_qs + folder);
    }
    fillNewUserFolders();
    folders().create();
    config = Config(); // some defaults name folders
    config.read(settings);
    startLog();
    config.UserFilesCheckOff = isUserFilesCheckOff(settings);
    if (!config.UserFilesCheckOff)
        config.UserFilesCheckOff = CheckUserFiles(prompts, m_arguments.mode != StartArguments::Mode::Interactive);
    UpgradeSheetOptions();
    documents.recentFiles = IniReadMRUList(settings);
    library = std::make_shared<KIVSystem>();
    characters.setLibrary(library.get());
    printer.Device = config.ChosenPrinter;
}

void Program::startLog()
{
    Log &log = Log::instance();
    // A switch turns the log off for this run alone, whatever the settings say.
    log.setEnabled(config.Debug && m_arguments.mode == StartArguments::Mode::Interactive);
    if (config.DebugEchoToRun && log.isEnabled())
        log.echoTo(folders().appData + u"debug.run"_qs);
    const QString lines[] = {
        u"Quarn Chartomy 4 (%1)"_qs.arg(VersionText()),
        u"OS is "_qs + QSysInfo::prettyProductName(),
        u"Today is "_qs + QLocale().toString(QDate::currentDate(), QLocale::LongFormat),
        {},
        u"Base Program Folder = "_qs + folders().app,
        u"Base App Data Folder = "_qs + folders().appData,
        u"Base Documents Folder = "_qs + folders().documents,
        {},
    };
    for (const QString &line : lines)
        LogWrite(line);
    if (config.NoAutoRecalc)
        LogWrite(u"NoAutoRecalc is ON"_qs, LogKind::Warning);
    if (config.NoCalcSecondaryFeatures)
        LogWrite(u"NoCalcSecondaryFeatures is ON"_qs, LogKind::Warning);
}

void Program::selectPrinter()
{
    if (std::exchange(m_isPrinterSelected, true))
        return;
    if (!printer.Device.isEmpty() && !printer.Devices().contains(printer.Device))
        printer.Device.clear();
    printer.takePaperOfDevice(config.ChosenPaper);
    printer.setOrientation(config.ChosenLandscape ? 1 : 0);
}

bool Program::loadDataSet(const QString &dataSet)
{
    std::shared_ptr<KIVSystem> loaded = LoadDataSet(dataSet, config, m_prompts);
    if (!loaded)
        return false;
    library.swap(loaded); // the old one goes after the characters have the new one
    characters.setLibrary(library.get());
    return true;
}

QString Program::chosenDataSet() const
{
    const QString chosen = config.DataSetPath + config.DataSet;
    const bool isUsual = chosen == Config().DataSetPath + Config().DataSet;
    return isUsual && !FileExists(ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, chosen)) ? shippedDataSet()
                                                                                                        : chosen;
}

bool Program::saveSettings()
{
    return changeIniFile(folders().settingsFile(), [this](IniFile &settings) {
        config.write(settings);
        IniWriteMRUList(settings, documents.recentFiles);
        IniWriteUserFolders(settings);
    });
}

int Program::runExport()
{
    if (!loadDataSet(chosenDataSet())) {
        m_prompts.report(Prompts::Severity::Error, u"The data set '%1' can't be loaded."_qs.arg(chosenDataSet()));
        return 1;
    }
    bool hasAllFiles = true;
    for (const DataFile &file : library->dataFiles) {
        if (file.fileName.isEmpty() || FileExists(file.path()))
            continue;
        hasAllFiles = false;
        m_prompts.report(Prompts::Severity::Error,
                         u"The data set '%1' names a data file that isn't there: %2"_qs.arg(library->DataSet, file.path()));
    }
    exporter.unattended = true;
    exporter.keepsOwnFiles = true;
    const ExportRequest request = ExportRequest::fromArguments(m_arguments.arguments);
    selectPrinter(); // for the paper
    const bool isExported = ProcessAutoExport(request, characters, loader, exporter, m_prompts);
    return isExported && hasAllFiles ? 0 : 1;
}

std::unique_ptr<TraitPrompts> standardErrorPrompts()
{
    struct StandardError : TraitPrompts
    {
        QStringList told;
        void report(Severity, const QString &text, const QString &) override { note(text); }
        void note(const QString &text) override
        {
            if (told.contains(text))
                return;
            told += text;
            QString line = text + u'\n';
            for (QChar &c : line) { // a damaged file must not steer the terminal
                if (c != u'\n' && c != u'\t' && c != u'\r' && c.category() == QChar::Other_Control)
                    c = u'?';
            }
            std::fputs(qPrintable(line), stderr);
        }
    };
    return std::make_unique<StandardError>();
}
