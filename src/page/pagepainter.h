#pragma once

#include "pagedocument.h"

class QPainter;
class QPagedPaintDevice;

/// Paints a page with a painter whose unit is the twip. The background is painted too.
void paintPage(QPainter &painter, const PageDocument &document, const Page &page);

/// A picture of a page at the given resolution. \a page counts from 1; empty when there is no such page.
QImage pageImage(const PageDocument &document, int page, double dotsPerInch = 96);

enum class PrintPaper {
    OfEachPage,
    OfDevice, ///< pages that are too large for it are made smaller
};

/// Prints these pages, counted from 1, on a printer or into a PDF writer. \a percent is their size on the paper.
/// False when the device fails.
bool printPages(QPagedPaintDevice &device, const PageDocument &document, const std::vector<int> &numbers,
                PrintPaper paper = PrintPaper::OfEachPage, double percent = 100);
