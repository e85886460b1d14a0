#include "pagecontrol.h"
#include "pagepainter.h"
#include "textfile.h"
#include "twips.h"

#include <QBuffer>
#include <QLibrary>
#include <QLocale>
#include <QPageRanges>
#include <QPdfWriter>
#include <QPrintEngine>
#include <QPrinter>
#include <QPrinterInfo>

// Everything that touches the system's printers.

namespace {

[[noreturn]] void fail(const QString &text) { throw PageError{PageError::PrinterError, text}; }

QPrinterInfo printerNamed(const QString &device)
{
    return device.isEmpty() ? QPrinterInfo::defaultPrinter() : QPrinterInfo::printerInfo(device);
}

QPageSize paperOf(const Page &page)
{
    const QSizeF points = QSizeF(page.width, page.height) / twipsPerPoint;
    return QPageSize(page.width > page.height ? points.transposed() : points, QPageSize::Point);
}

QPageSize paperOfCountry()
{
    using L = QLocale;
    constexpr L::Territory withLetter[] = {L::AnyTerritory, L::Belize,      L::Canada,     L::Chile,        L::Colombia,
                                           L::CostaRica,    L::ElSalvador,  L::Guatemala,  L::Mexico,       L::Nicaragua,
                                           L::Panama,       L::Philippines, L::PuertoRico, L::UnitedStates, L::Venezuela};
    const bool hasLetter = std::ranges::find(withLetter, L().territory()) != std::end(withLetter);
    return QPageSize(hasLetter ? QPageSize::Letter : QPageSize::A4);
}

/// Trays by the numbers that printer drivers use, and by the names that print queues have for them.
struct Tray
{
    int code;
    QPrinter::PaperSource source;
    QStringView name;
};
constexpr Tray trays[] = {
    {1, QPrinter::Upper, u"Upper"},
    {2, QPrinter::Lower, u"Lower"},
    {3, QPrinter::Middle, u"Middle"},
    {4, QPrinter::Manual, u"Manual"},
    {5, QPrinter::Envelope, u"Envelope"},
    {6, QPrinter::EnvelopeManual, u"EnvManual"},
    {7, QPrinter::Auto, u"Auto"},
    {8, QPrinter::Tractor, u"Tractor"},
    {9, QPrinter::SmallFormat, u"AnySmallFormat"},
    {10, QPrinter::LargeFormat, u"AnyLargeFormat"},
    {11, QPrinter::LargeCapacity, u"LargeCapacity"},
    {14, QPrinter::Cassette, u"Cassette"},
};

/// What the printer's queue is told beyond what QPrinter knows: names and values in turn. A queue passes over what its
/// printer doesn't have.
QStringList queueOptions(const PrinterSettings &settings)
{
    QStringList options;
    if (const auto tray = std::ranges::find(trays, settings.PaperBin, &Tray::code); tray != std::end(trays))
        options << QStringLiteral("InputSlot") << tray->name.toString();
    // From -1, a draft, to -4, the best; above 0 these are dots per inch.
    constexpr int grades[] = {3, 4, 4, 5};
    if (settings.PrintQuality < 0 && settings.PrintQuality >= -4)
        options << QStringLiteral("print-quality") << QString::number(grades[-settings.PrintQuality - 1]);
    else if (settings.PrintQuality > 0)
        options << QStringLiteral("Resolution") << QStringLiteral("%1dpi").arg(settings.PrintQuality);
    return options;
}

/// What the user chose in the printer's own dialog goes first.
void tellQueue(QPrinter &printer, const PrinterSettings &settings)
{
    constexpr auto queueKey = QPrintEngine::PrintEnginePropertyKey(0xfe00); // Qt has no name for it
    QStringList options = printer.printEngine()->property(queueKey).toStringList();
    const QStringList wanted = queueOptions(settings);
    for (qsizetype i = 0; i < wanted.size(); i += 2) {
        if (!options.contains(wanted[i]))
            options << wanted[i] << wanted[i + 1];
    }
    if (!options.isEmpty())
        printer.printEngine()->setProperty(queueKey, options);
}

/// Why the queue didn't take the last job; empty when it did. Qt doesn't ask.
QString queueRefusal()
{
    QLibrary cups(QStringLiteral("cups"), 2);
    const auto lastError = reinterpret_cast<int (*)()>(cups.resolve("cupsLastError"));
    const auto lastText = reinterpret_cast<const char *(*)()>(cups.resolve("cupsLastErrorString"));
    constexpr int firstError = 0x400;
    return lastError && lastText && lastError() >= firstError ? QString::fromUtf8(lastText()) : QString();
}

/// In the order and as often as they are to come out. Most printers see to copies themselves.
std::vector<int> pagesToPrint(const QPrinter &printer, int first, int last)
{
    std::vector<int> once;
    for (int number = first; number <= last; ++number) {
        if (printer.pageRanges().isEmpty() || printer.pageRanges().contains(number))
            once.push_back(number);
    }
    if (printer.pageOrder() == QPrinter::LastPageFirst)
        std::ranges::reverse(once);
    const int copies = printer.supportsMultipleCopies() ? 1 : printer.copyCount();
    std::vector<int> all;
    if (printer.collateCopies()) {
        for (int copy = 0; copy < copies; ++copy)
            all.insert(all.end(), once.begin(), once.end());
    } else {
        for (const int number : once)
            all.insert(all.end(), size_t(copies), number);
    }
    return all;
}

} // namespace

QStringList PageControl::Devices() const { return QPrinterInfo::availablePrinterNames(); }

/// The chosen paper, or else what usually lies in the printer, or without one that of the user's country. One that isn't
/// known here changes nothing.
void PageControl::takePaperOfDevice(int chosenPaper)
{
    const QPrinterInfo info = printerNamed(Device);
    const QPageSize usual = info.isNull() ? paperOfCountry() : info.defaultPageSize();
    const int paper = chosenPaper > 0 ? chosenPaper : usual.windowsId();
    if (paper > 0) {
        try {
            setPaperSize(paper);
        } catch (const PageError &) {
        }
    }
}

std::shared_ptr<QPrinter> PageControl::makePrinter() const
{
    const QPrinterInfo info = printerNamed(Device);
    auto printer = std::make_shared<QPrinter>(info, QPrinter::HighResolution);
    printer->setDocName(DocName);
    printer->setFullPage(true);
    printer->setCopyCount(std::clamp(Copies, 1, 9999));
    if (Collate != 0)
        printer->setCollateCopies(Collate != 1);
    if (ColorMode != 0)
        printer->setColorMode(ColorMode == 1 ? QPrinter::GrayScale : QPrinter::Color);
    if (Duplex != 0)
        printer->setDuplex(Duplex == 1       ? QPrinter::DuplexNone
                               : Duplex == 2 ? QPrinter::DuplexLongSide
                                             : QPrinter::DuplexShortSide);
    if (const auto tray = std::ranges::find(trays, PaperBin, &Tray::code); tray != std::end(trays))
        printer->setPaperSource(tray->source);
    if (PageCount() > 0) {
        // A printer without that paper keeps its own.
        const QPageSize paper = paperOf(*m_document.pages.front());
        const QList<QPageSize> known = info.supportedPageSizes();
        if (known.isEmpty() || info.supportsCustomPageSizes()
            || std::ranges::any_of(known, [&](const QPageSize &size) { return size.isEquivalentTo(paper); }))
            printer->setPageSize(paper);
    }
    return printer;
}

int PageControl::PrintDialog(int request)
{
    if (request != FirstPage && request != LastPage)
        return dialog ? dialog(*this, request) : 0;
    if (!chosenPrinter || chosenPrinter->pageRanges().isEmpty())
        return request == FirstPage ? 1 : PageCount();
    return request == FirstPage ? chosenPrinter->pageRanges().firstPage() : chosenPrinter->pageRanges().lastPage();
}

void PageControl::PrintDoc(int first, int last)
{
    if (!chosenPrinter && printerNamed(Device).isNull()) // another one would print it
        fail(QStringLiteral("There is no such printer"));
    const std::shared_ptr<QPrinter> printer = chosenPrinter ? chosenPrinter : makePrinter();
    const std::vector<int> numbers = pagesToPrint(*printer, std::max(first, 1),
                                                  last > 0 ? std::min(last, PageCount()) : PageCount());
    if (numbers.empty())
        fail(QStringLiteral("There are no such pages"));
    const bool hasPaper = printer->pageLayout().pageSize().isEquivalentTo(paperOf(*m_document.pages.front()));
    const PrintPaper paper = hasPaper ? PrintPaper::OfEachPage : PrintPaper::OfDevice;

    const double percent = std::clamp(ScaleOutput, 10, 400);

    const QString fileName = printer->outputFileName();
    if (fileName.isEmpty()) {
        tellQueue(*printer, *this);
        if (!printPages(*printer, m_document, numbers, paper, percent))
            fail(QStringLiteral("The printer failed"));
        if (const QString refusal = queueRefusal(); !refusal.isEmpty())
            fail(QStringLiteral("The printer's queue didn't take the job: %1").arg(refusal));
        return;
    }
    QBuffer pdf;
    pdf.open(QIODevice::WriteOnly);
    QPdfWriter writer(&pdf);
    writer.setResolution(twipsPerInch);
    writer.setTitle(m_document.title);
    writer.setPageLayout(printer->pageLayout());
    QString problem;
    if (!printPages(writer, m_document, numbers, paper, percent))
        fail(QStringLiteral("The pages can't be drawn"));
    if (!writeFile(fileName, pdf.data(), &problem))
        fail(QStringLiteral("The file '%1' can't be written: %2").arg(fileName, problem));
}

void PageControl::printWithDialog()
{
    if (PrintDialog(PrintSetup) != 0)
        PrintDoc(PrintDialog(FirstPage), PrintDialog(LastPage));
}
