#include "datasetwindows.h"

#include "changedatafilesdialog.h"
#include "datasets.h"
#include "datasetsdialog.h"
#include "desk.h"
#include "dialogprompts.h"
#include "findfiledialog.h"
#include "inifile.h"
#include "reportwindow.h"
#include "resyncdialog.h"
#include "settingslists.h"
#include "userfoldersdialog.h"

#include <QDir>

static void resynchronize(Desk &desk)
{
    KIVCharacter &character = *desk.program.characters.current();
    if (!canResync(character))
        return;
    ResyncDialog dialog(desk.prompts.parent());
    if (!dialog.isAccepted())
        return;
    const Refresh::Hold hold(desk.program.refresh);
    if (Resync(character, dialog.choice()))
        desk.program.refresh.everything();
}

static void validateCurrent(Desk &desk, const QString &firstLine = {}, const Report &lastLines = {})
{
    Report report = ValidateCurrent(*desk.program.characters.current(), firstLine);
    if (report.isEmpty())
        return; // stopped
    report += lastLines;
    const QString name = u"frmRTFReport"_qs;
    auto *window = static_cast<ReportWindow *>(desk.frame.findChild<QDialog *>(name, Qt::FindDirectChildrenOnly));
    if (!window)
        window = new ReportWindow(&desk.frame);
    window->showReport(u"Compliance Validation Report"_qs, report);
}

static void validateWithReference(Desk &desk)
{
    Program &program = desk.program;
    const QString question = u"The core rules alone will be loaded for this, and stay in use until you press Load Now in Tools > "
                             "Options... Do you want to go on?"_qs;
    if (program.prompts().confirm(question) != Prompts::Answer::Yes)
        return;
    const std::optional<ReferenceDataSet> reference = referenceDataSet(program.prompts());
    if (!reference)
        return;
    const Config options = program.config;
    const bool isLoaded = program.loadDataSet(reference->path) && program.library->Items.count() > 0
        && program.library->DataSet == SplitPath(reference->path).fileName;
    program.config = options; // the core rules bring their own, and this is only a look at the character
    if (!isLoaded) {
        program.prompts().report(Prompts::Severity::Warning,
                                 u"The data file to validate with wasn't loaded, so there is no report."_qs);
        return;
    }
    validateCurrent(desk, reference->warning,
                    {{}, {u"Only the core rules are in use now. Load Now in Tools > Options... brings your data set back."_qs}});
}

static bool chooseDataSet(DataSetsDialog &&dialog, QString &dataSet)
{
    if (!dialog.isAccepted())
        return false;
    dataSet = dialog.DataSet();
    return true;
}

static bool chooseDataSet(Desk &desk, QString &dataSet)
{
    return chooseDataSet(DataSetsDialog(desk.program, dataSet, desk.prompts.parent()), dataSet);
}

static bool chooseUserFolders(Desk &desk, Folders &folders)
{
    if (areUserFoldersFixed()) {
        desk.prompts.report(
            Prompts::Severity::Information,
            u"KIV was started with KIV_DOCUMENTS_FOLDER, so your folders can't be changed here. They are in:\n\n%1"_qs.arg(
                QDir::toNativeSeparators(folders.documents)));
        return false;
    }
    UserFoldersDialog dialog(folders, desk.prompts, desk.prompts.parent());
    if (!dialog.isAccepted())
        return false;
    folders = dialog.chosen();
    return true;
}

/// For data sets and data files that aren't where they should be.
static QStringList findFile(Desk &desk, const Prompts::FileQuestion &question)
{
    const QString filter = question.filters.value(0); // "Data Files (*.qdf)"
    const QString pattern = filter.sliced(filter.indexOf(u'(') + 1).chopped(1);
    if (pattern == u"*.qds") {
        QString dataSet = question.folder + question.fileName;
        return chooseDataSet(desk, dataSet) ? QStringList(dataSet) : QStringList();
    }
    FindFileDialog dialog(question.title, question.folder, pattern, desk.prompts.parent());
    if (!dialog.isAccepted())
        return {};
    return {dialog.Folder() + (dialog.FileName().isEmpty() ? question.fileName : dialog.FileName())};
}

void installDataSetWindows(Desk &desk)
{
    Commands &commands = desk.program.commands;
    commands.on(u"RESYNC", [&desk](const QString &) { resynchronize(desk); });
    commands.on(u"VALIDATECURRENT", [&desk](const QString &) { validateCurrent(desk); });
    commands.on(u"VALIDATE4TH", [&desk](const QString &) { validateWithReference(desk); });

    DialogPrompts::DataQuestions &questions = desk.prompts.data;
    questions.chooseDataSet = [&desk](QString &dataSet) { return chooseDataSet(desk, dataSet); };
    questions.changeDataFiles = [&desk](const QString &dataSet) {
        return ChangeDataFilesDialog(desk.program, dataSet, desk.prompts.parent()).isAccepted();
    };
    questions.chooseUserFolders = [&desk](Folders &folders) { return chooseUserFolders(desk, folders); };
    questions.findFile = [&desk](const Prompts::FileQuestion &question) { return findFile(desk, question); };

    Samples &samples = desk.samples;
    samples[u"data sets"_qs] = [&desk] {
        return std::make_unique<DataSetsDialog>(desk.program, desk.program.chosenDataSet(), &desk.frame);
    };
    samples[u"data files"_qs] = [&desk] {
        return std::make_unique<ChangeDataFilesDialog>(desk.program, desk.program.chosenDataSet(), &desk.frame);
    };
    samples[u"resynchronize"_qs] = [&desk] { return std::make_unique<ResyncDialog>(&desk.frame); };
    samples[u"user folders"_qs] = [&desk] { return std::make_unique<UserFoldersDialog>(folders(), desk.prompts, &desk.frame); };
    samples[u"find file"_qs] = [&desk] {
        return std::make_unique<FindFileDialog>(u"Find Folder Containing: house rules.qdf"_qs, folders().dataFilesSystem(),
                                                u"*.qdf"_qs, &desk.frame);
    };
    samples[u"report"_qs] = [&desk] {
        auto window = std::make_unique<ReportWindow>(&desk.frame);
        if (const KIVCharacter *character = desk.program.characters.current())
            window->showReport(u"Compliance Validation Report"_qs, ValidateCurrent(*character));
        return window;
    };
}

StartingDataSet ProcessSelectDataSet(Desk &desk)
{
    Program &program = desk.program;
    if (program.config.ChooseDataSetAtStartup) {
        QString dataSet = program.chosenDataSet();
        const QString hint = u"OK starts KIV with the current data set. Cancel closes KIV."_qs;
        if (!chooseDataSet(DataSetsDialog(program, dataSet, desk.prompts.parent(), hint), dataSet))
            return StartingDataSet::None;
        const auto [folder, name] = SplitPath(dataSet);
        program.config.DataSetPath = program.library->DataSetPath = folder;
        program.config.DataSet = program.library->DataSet = name;
        return StartingDataSet::HasToBeLoaded;
    }
    if (!program.config.CheckFilesAtStartup)
        return StartingDataSet::HasToBeLoaded;

    bool asks = false;
    changeIniFile(folders().settingsFile(), [&asks](IniFile &settings) { asks = hasNewDataFiles(settings); });
    const QString question =
        u"You appear to have new or different data files available. Would you like to see what you're currently "
        "loading, and perhaps change the data files you're using?"_qs;
    if (!asks || program.prompts().ask({question, {}, u"&Yes"_qs, u"&No"_qs, u"&Cancel"_qs}) != Prompts::Answer::Yes)
        return StartingDataSet::HasToBeLoaded;
    ChangeDataFilesDialog dialog(program, program.chosenDataSet(), desk.prompts.parent());
    return dialog.isAccepted() && dialog.FilesChanged() ? StartingDataSet::IsLoaded : StartingDataSet::HasToBeLoaded;
}
