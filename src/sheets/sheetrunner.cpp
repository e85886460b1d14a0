#include "sheetrunner.h"

#include "character.h"
#include "characterfacade.h"
#include "config.h"
#include "fieldrecord.h"
#include "folders.h"
#include "log.h"
#include "pageexport.h"
#include "printwrapperscripting.h"
#include "prompts.h"
#include "restorepoint.h"
#include "scripthost.h"
#include "sheetoptionsets.h"
#include "sheetprofiles.h"
#include "textfile.h"
#include "texts.h"

#include <QPointer>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

QString resolved(const QString &sheetFile) { return ResolveAliasPath(PathKind::Sheets, BareName::InUserFolder, sheetFile); }

/// The Quick View's sheet runs by itself, to draw one character. What it does to others must not stay.
class OtherCharacters
{
public:
    ~OtherCharacters()
    {
        for (const auto &[character, before] : m_before) {
            if (character)
                before->restore();
        }
    }
    void keep(KIVCharacter &character)
    {
        if (std::ranges::none_of(m_before, [&](const Before &before) { return before.first == &character; }))
            m_before.emplace_back(&character, std::make_unique<RestorePoint>(character));
    }

private:
    using Before = std::pair<QPointer<KIVCharacter>, std::unique_ptr<RestorePoint>>;
    std::vector<Before> m_before;
};

/// One run from the question about recalculation to the finished pages.
class SheetRun
{
public:
    SheetRun(const SheetSurroundings &surroundings, const SheetJob &job)
        : m_around(surroundings), m_job(job), m_config(surroundings.config)
    {
    }

    SheetResult run()
    {
        if (!recalculate() || !findSheet() || !readScript())
            return std::move(m_result);
        m_result.pages = std::make_unique<PageControl>();
        copyPrinter();
        startExport();
        m_result.isDone = runScript() && finish();
        return std::move(m_result);
    }

private:
    /// Whoever started the run tells the user.
    bool fail(const QString &message)
    {
        m_result.problem = message;
        return false;
    }

    bool recalculate()
    {
        if (m_job.inQuickView || m_job.isRecalculated)
            return true; // the Quick View shows what there is
        if (!m_config.NoAutoRecalc && !m_config.NoCalcSecondaryFeatures) {
            for (KIVCharacter *character : m_around.characters)
                character->CalcPointCosts();
            return true;
        }
        const Prompts::Answer answer = m_around.unattended
            ? Prompts::Answer::Yes
            : m_around.prompts.confirm(
                  u"You currently have some level of calculation disabled in Options. This means many of the values "
                  "that would be printed are likely incorrect right now. Would you like KIV to recalculate them now, "
                  "before printing/previewing?"_qs,
                  u"Recalc character?"_qs);
        if (answer == Prompts::Answer::Yes) {
            const QScopedValueRollback trickling(m_config.NoAutoRecalc, false);
            const QScopedValueRollback details(m_config.NoCalcSecondaryFeatures, false);
            for (KIVCharacter *character : m_around.characters) {
                character->CalcPointCosts();
                character->RecalculateAll();
            }
        }
        return answer != Prompts::Answer::Cancel;
    }

    void takeSheet(const QString &path)
    {
        m_sheet = ParseSheetProfile(path);
        m_result.sheetKey = m_sheet.key();
    }
    QString path() const { return m_sheet.folder + m_sheet.file; }

    /// What goes on, for those who print. The Quick View would fill the log with it.
    void tell(const QString &text)
    {
        if (!m_job.inQuickView)
            LogWrite(text);
    }

    /// The sheet asked for, else one of that name in the user's folder, else the default sheet.
    bool findSheet()
    {
        takeSheet(resolved(m_job.SheetFile));
        const QString wanted = path();
        tell(u"Print: Loading "_qs + m_sheet.file + u'.');
        bool isFound = FileExists(wanted);
        if (m_job.inQuickView)
            return isFound || fail(u"The character sheet file '%1' does not exist."_qs.arg(wanted));
        if (!isFound) {
            LogWrite(u"Error: The character sheet file "_qs + wanted + u" does not exist."_qs, LogKind::Warning);
            const QString own = resolved(folders().sheets + m_sheet.file);
            if (!m_sheet.file.isEmpty() && FileExists(own)) {
                takeSheet(own);
                isFound = true;
                LogWrite(u"Recovery: Found character sheet file "_qs + own + u'.', LogKind::Warning);
            }
        }
        if (trimBlanks(m_sheet.file).isEmpty()) {
            LogWrite(u"Error: The character sheet file has no name."_qs, LogKind::Warning);
            isFound = false;
        }
        if (isFound)
            return true;
        const QString usual = resolved(m_config.DefaultQCSPath + m_config.DefaultQCS);
        LogWrite(u"Attempting: Default character sheet file "_qs + usual + u'.', LogKind::Warning);
        if (!FileExists(usual)) {
            return fail(u"The character sheet file '%1' does not exist, and the default character sheet could not be "
                        "found. Please specify a file that does exist."_qs.arg(wanted));
        }
        LogWrite(u"Recovery: Reverting to the default character sheet."_qs, LogKind::Warning);
        takeSheet(usual);
        return true;
    }

    bool readScript()
    {
        m_script = ReadTextFile(path());
        if (m_script.isEmpty()) {
            LogWrite(u"Print: QCS file appears to be empty."_qs);
            LogWrite(u"Print: Aborted"_qs);
            return fail(u"The QCS file could not be read properly for some reason."_qs);
        }
        // One empty line may come first, such as "Encoding=UTF-8" leaves.
        static const QRegularExpression mark(u"^(\r\n|\n|\r)?'vbscript"_qs, QRegularExpression::CaseInsensitiveOption);
        if (!m_script.contains(mark)) {
            LogWrite(u"Print: 'VBScript designation missing from start of file."_qs);
            LogWrite(u"Print: Getting script lines: Aborted"_qs);
            return fail(u"The QCS file is not marked as a VBScript file, so it can't be run..\r\nYou should have "
                        "\"'VBScript\" as the first line of the file if it's a proper VBScript QCS file."_qs);
        }
        return true;
    }

    void copyPrinter()
    {
        PageControl &pages = *m_result.pages;
        static_cast<PrinterSettings &>(pages) = m_around.printer;
        pages.dialog = m_around.printer.dialog;
        const auto copy = [](const char *step, auto &&set) {
            try {
                set();
            } catch (const PageError &error) {
                LogWrite(u"modPrintReport:PrintReport: Action: Setting .%1: Error %2: %3"_qs.arg(QString::fromLatin1(step),
                                                                                                 QString::number(error.number),
                                                                                                 error.text));
            }
        };
        copy("PaperSize", [&] { pages.setPaperSize(m_around.printer.PaperSize()); });
        copy("Orientation", [&] { pages.setOrientation(m_around.printer.Orientation()); });
        tell(u"Print: Device is "_qs + pages.Device);
        tell(u"Print: PaperSize is %1"_qs.arg(pages.PaperSize()));
    }

    bool isExport() const { return !m_job.ExportFile.isEmpty(); }

    void startExport()
    {
        PageControl &pages = *m_result.pages;
        pages.DocName = m_around.current->Name; // a sheet may choose another
        if (isExport()) {
            pages.ExportFile = m_job.ExportFile;
            static const QHash<QString, ExportKind> kinds = {
                {u"HTM"_qs, ExportKind::PlainHtml},
                {u"HTML"_qs, ExportKind::DynamicHtml},
                {u"RTF"_qs, ExportKind::Rtf},
            };
            if (const auto kind = kinds.find(m_job.ExportMode.toUpper()); kind != kinds.end())
                pages.ExportFormat = int(*kind);
        }
        if (m_job.inQuickView)
            static_cast<PageSettings &>(pages) = quickViewSettings();
        pages.StartDoc();
    }

    bool runScript()
    {
        const QString &key = m_result.sheetKey;
        SheetOptionSets &sets = m_around.optionSets;
        sets.removeOutdated(key, path());
        const bool declaresOptions = sets.SheetOptionsAdded(key);
        tell(u"Print: Using sheet options from: "_qs + key);
        // Also after a failure: the next run declares the options anew.
        auto removeOptions = qScopeGuard([&] { sets.SheetOptionsRemove(key); });

        PageControl &pages = *m_result.pages;
        const auto preview = makeShared<PrintWrapperObject>(m_around.prompts);
        preview->wrapper.SetPrintPreviewObject(&pages);
        preview->wrapper.ScriptFile = key;
        preview->wrapper.ExportMode = m_job.ExportMode;
        preview->bodyFormat = makeShared<clsBodyFormat>();

        OtherCharacters others; // ends after the host, whose objects may still do something at their end
        ScriptHost host(m_around.prompts);
        host.addObject(u"Preview"_qs, preview, true);
        host.addObject(u"Char"_qs, characterObject(*m_around.current));
        host.addObject(u"Chars"_qs, charactersObject(m_around.characters, [&](KIVCharacter &character) {
                           if (m_job.inQuickView && &character != m_around.current)
                               others.keep(character);
                       }));
        host.addObject(u"Printer"_qs, makeShared<PageControlObject>(pages));
        host.addObject(u"Options"_qs, sets.find(key));
        host.addObject(u"BodyFormat"_qs, preview->bodyFormat);
        const auto fields = makeShared<ScriptCollection>();
        host.addObject(u"Fields"_qs, fields);
        host.addObject(u"Field"_qs, makeShared<clsField>());

        if (!host.addCode(m_script))
            return scriptFailed(host);
        preview->wrapper.AbortPrintjob = false;
        preview->wrapper.InQuickView = m_job.inQuickView;
        tell(u"Print: Setting Options."_qs);
        if (!declaresOptions)
            tell(u"Print: Options already set."_qs);
        else if (!declareOptions(host))
            return scriptFailed(host);
        if (!host.hasProcedure(u"main"))
            return scriptFailed(u"The sheet has no procedure Main."_qs);
        if (!host.run(u"main"_qs))
            return scriptFailed(host);
        try {
            pages.EndDoc();
        } catch (const PageError &error) {
            return fail(isExport() ? error.text : m_sheet.file + u": "_qs + error.text); // who exports knows the file
        }
        pages.ExportFile.clear();
        if (m_job.inQuickView) {
            removeOptions.dismiss();
            m_result.fields = pageFields(*fields, *m_around.current);
            return true;
        }
        m_result.isAborted = preview->wrapper.AbortPrintjob;
        return true;
    }

    bool declareOptions(ScriptHost &host)
    {
        SheetOptionSets &sets = m_around.optionSets;
        if (!sets.declareOptions(host))
            return false;
        if (sets.find(m_result.sheetKey)->OptionCount() == 0)
            tell(u"Print: No options found."_qs);
        sets.SheetOptionsGetPrefs(m_result.sheetKey);
        return true;
    }

    bool scriptFailed(const ScriptHost &host)
    {
        const ScriptReport &error = host.error();
        m_result.wasStopped = error.number == ScriptError::Stopped;
        return scriptFailed(error.message(), u"text is: "_qs + error.text);
    }

    bool scriptFailed(const QString &report, const QString &details = {})
    {
        LogWrite(report);
        if (!details.isEmpty())
            LogWrite(details);
        if (!m_job.ExportMode.isEmpty())
            LogWrite(u"Export aborted due to script error."_qs);
        m_result.problem = m_sheet.file + u": "_qs + report;
        m_result.pages->KillDoc();
        return false;
    }

    bool finish()
    {
        if (isExport())
            LogWrite(u"Export complete. "_qs);
        if (isExport() || m_result.isAborted || !m_job.PrintDirect)
            return true;
        PageControl &pages = *m_result.pages;
        try {
            if (m_job.NoPrintDialog)
                pages.PrintDoc();
            else
                pages.printWithDialog();
        } catch (const PageError &error) {
            return fail(u"The sheet can't be printed: "_qs + error.text);
        }
        return true;
    }

    const SheetSurroundings &m_around;
    const SheetJob &m_job;
    Config &m_config;
    SheetResult m_result;
    SheetProfile m_sheet;
    QString m_script;
};

} // namespace

PageSettings quickViewSettings()
{
    PageSettings settings;
    settings.MarginLeft = settings.MarginTop = settings.MarginRight = settings.MarginBottom = 720;
    return settings;
}

SheetResult PrintReport(const SheetSurroundings &surroundings, const SheetJob &job) { return SheetRun(surroundings, job).run(); }
