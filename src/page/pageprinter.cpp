#include "pagecontrol.h"
#include "pagepainter.h"

#include <QPrinter>
#include <QPrinterInfo>

// Everything that touches the system's printers.

QStringList PageControl::Devices() const
{
    return QPrinterInfo::availablePrinterNames();
}

void PageControl::PrintDoc(int first, int last)
{
    const QPrinterInfo info = Device.isEmpty() ? QPrinterInfo::defaultPrinter() : QPrinterInfo::printerInfo(Device);
    if (info.isNull())
        throw PageError{PageError::PrinterError, QStringLiteral("There is no such printer")};
    QPrinter printer(info, QPrinter::HighResolution);
    printer.setDocName(DocName);
    printer.setFullPage(true);
    printer.setCopyCount(std::clamp(Copies, 1, 9999));
    printer.setCollateCopies(Collate != 0);
    if (ColorMode != 0)
        printer.setColorMode(ColorMode == 1 ? QPrinter::GrayScale : QPrinter::Color);
    if (Duplex != 0)
        printer.setDuplex(Duplex == 1 ? QPrinter::DuplexNone : Duplex == 2 ? QPrinter::DuplexLongSide
                                                                           : QPrinter::DuplexShortSide);
    if (!printPages(printer, m_document, std::max(first, 1), last > 0 ? last : PageCount()))
        throw PageError{PageError::PrinterError, QStringLiteral("The printer failed")};
}
