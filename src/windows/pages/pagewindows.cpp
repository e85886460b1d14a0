#include "pagewindows.h"

#include "desk.h"
#include "dialogprompts.h"
#include "exportdialog.h"
#include "folders.h"
#include "log.h"
#include "previewwindow.h"
#include "printdialogs.h"
#include "sheetchooser.h"
#include "sheetrunner.h"

#include <QGuiApplication>
#include <QPointer>

namespace {

/// While one lives, the pointer says that the program is at work. Dialogs show their own meanwhile.
struct BusyPointer
{
    explicit BusyPointer(Program &program)
    {
        QGuiApplication::setOverrideCursor(Qt::WaitCursor);
        program.selectPrinter(); // may take a while
    }
    ~BusyPointer() { QGuiApplication::restoreOverrideCursor(); }
    Q_DISABLE_COPY_MOVE(BusyPointer)
};

/// Printing, preview and export of the current character.
class PageCommands : public QObject
{
public:
    explicit PageCommands(const Desk &desk) : QObject(&desk.frame), m_desk(desk), m_program(desk.program)
    {
        m_program.printer.dialog = [this](PageControl &control, int request) {
            return showPrinterDialog(control, request, m_desk.prompts.parent());
        };
        using Parameter = const QString &;
        Commands &commands = m_program.commands;
        commands.on(u"PRINT", [this](Parameter) { draw(ownSheet(), true); });
        commands.on(u"PRINTFAST", [this](Parameter sheet) { draw(sheet.isEmpty() ? ownSheet() : sheet, true); });
        commands.on(u"PREVIEW", [this](Parameter sheet) { draw(sheet.isEmpty() ? ownSheet() : sheet, false); });
        commands.on(u"PRINTUSING", [this](Parameter) { drawUsing(true); });
        commands.on(u"PREVIEWUSING", [this](Parameter) { drawUsing(false); });
        commands.on(u"PRINTSETUP", [this](Parameter) { setUpPrinter(); });
        commands.on(u"EXPORT", [this](Parameter) { exportWithDialog(); });
        for (const QString &format : {u"HTM"_qs, u"HTML"_qs, u"RTF"_qs, u"TXT"_qs}) {
            commands.on(u"EXPORT"_qs + format, [this, format](Parameter) {
                const BusyPointer busy(m_program);
                tellProblems({m_program.exporter.Export(format)});
            });
        }
        m_desk.samples[u"frmReport"_qs] = [this] { return sample(); };
        m_desk.samples[u"frmExport"_qs] = [this] { return exportDialog(); };
        m_desk.samples[u"frmPrintSetup"_qs] = [this] {
            return std::make_unique<PrintSetupDialog>(m_program.printer, &m_desk.frame);
        };
        m_desk.samples[u"frmChangeProfile"_qs] = [this] {
            return std::make_unique<SheetChooser>(folders().sheets, true, &m_desk.frame);
        };
    }
    ~PageCommands() override { closePreview(); }

private:
    KIVCharacter &character() const { return *m_program.characters.current(); }
    QString ownSheet() const { return character().FlexFile; }
    QString ownSheetPath() const { return ResolveAliasPath(PathKind::Sheets, BareName::InUserFolder, ownSheet()); }

    SheetResult run(const QString &sheet, bool print = false)
    {
        SheetJob job;
        job.SheetFile = sheet;
        job.PrintDirect = print;
        const BusyPointer busy(m_program);
        return PrintReport({m_program.config, m_desk.prompts, m_program.optionSets, m_program.characters.all(), &character(),
                            m_program.printer},
                           job);
    }

    void closePreview()
    {
        if (m_preview)
            m_preview->close(); // where it keeps its place
        delete m_preview;
    }

    void draw(const QString &sheet, bool print)
    {
        SheetResult result = run(sheet, print);
        if (result.pages)
            closePreview(); // its pages must not be taken for those of this run
        if (!result.problem.isEmpty())
            m_desk.prompts.report(Prompts::Severity::Error, result.problem);
        if (!result.isDone || result.isAborted || print)
            return;
        m_preview = new PreviewWindow(std::move(result.pages), m_desk.prompts);
        m_preview->show();
    }

    void drawUsing(bool print)
    {
        auto [folder, file] = SplitPath(ownSheetPath());
        if (ChooseFolderFile(m_desk.prompts.parent(), folder, file, true))
            draw(folder + file, print);
    }

    void setUpPrinter()
    {
        PageControl &printer = m_program.printer;
        m_program.selectPrinter();
        if (printer.PrintDialog(PageControl::PrinterSetup) == 0)
            return;
        m_program.config.ChosenPrinter = printer.Device;
        m_program.config.ChosenPaper = printer.PaperSize();
        m_program.config.ChosenLandscape = printer.Orientation() == 1;
        LogWrite(u"Current device is "_qs + printer.Device);
        LogWrite(u"Paper is %1"_qs.arg(printer.PaperSize()));
        m_program.refresh.page();
    }

    std::unique_ptr<ExportDialog> exportDialog()
    {
        const QString folder = SplitPath(ownSheetPath()).folder;
        return std::make_unique<ExportDialog>(m_program.exporter.ExportSheet, folder, m_desk.prompts, &m_desk.frame);
    }

    void exportWithDialog()
    {
        const auto dialog = exportDialog();
        if (!dialog->isAccepted())
            return;
        const ExportOrder order = dialog->order();
        m_program.exporter.ExportSheet = order.sheet; // the next dialog begins with it, whatever follows
        const QString file = m_desk.prompts.pickFile({.title = u"Export File To..."_qs,
                                                      .folder = folders().characters,
                                                      .fileName = proposedExportFile(character()),
                                                      .filters = {u"All Files (*.*)"_qs},
                                                      .save = true,
                                                      .asksToReplace = false}); // the formats add their extensions to this name
        if (file.isEmpty())
            return;
        const QString former = std::exchange(m_program.exporter.LastExportFile, file);
        if (const QStringList old = m_program.exporter.filesInTheWay(order); !old.isEmpty()) {
            const QString text = old.join(u'\n')
                + (old.size() == 1 ? u"\nThis file already exists. Overwrite it?"_qs
                                   : u"\nThese files already exist. Overwrite them?"_qs);
            if (m_desk.prompts.ask({.text = text, .destroys = true}) != Prompts::Answer::Yes) {
                m_program.exporter.LastExportFile = former; // direct exports go there without a question
                return;
            }
        }
        const BusyPointer busy(m_program);
        tellProblems(m_program.exporter.ExportAll(order));
    }

    void tellProblems(const QList<Exporter::Outcome> &outcomes)
    {
        QStringList problems;
        for (const Exporter::Outcome &outcome : outcomes) {
            if (!outcome.problem.isEmpty() && !outcome.isCancelled)
                problems += u"'%1' was not written: %2"_qs.arg(outcome.file, outcome.problem);
        }
        if (!problems.isEmpty())
            m_desk.prompts.report(Prompts::Severity::Error, problems.join(u"\n\n"_qs));
    }

    std::unique_ptr<QWidget> sample()
    {
        SheetResult result = run(ownSheet());
        return std::make_unique<PreviewWindow>(std::move(result.pages), m_desk.prompts);
    }

    Desk m_desk;
    Program &m_program;
    QPointer<PreviewWindow> m_preview;
};

} // namespace

void installPageWindows(Desk &desk)
{
    new PageCommands(desk); // the frame owns it
}
