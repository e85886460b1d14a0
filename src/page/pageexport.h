#pragma once

#include "pagedocument.h"

/// What a document is exported as, by the numbers that scripts use.
enum class ExportKind {
    PlainHtml = 0,   ///< running text and tables for any browser
    DynamicHtml = 1, ///< everything at its place, pages below each other
    PagedHtml = 2,
    PagedDynamicHtml = 3,
    Rtf = 4,
    PagedRtf = 5,
};

/// Writes the file; an existing one is replaced only when all of it could be written.
bool exportPages(const PageDocument &document, const QString &fileName, ExportKind kind, QString *error = nullptr);

QString htmlFromPages(const PageDocument &document, ExportKind kind);
QString rtfFromPages(const PageDocument &document, ExportKind kind);

/// A picture as it goes into a file.
struct ExportedPicture
{
    QSize size; ///< in dots
    QByteArray png;
};
/// With no more dots than its place can show: a photo has many times as many.
ExportedPicture exportedPicture(const PlacedPicture &picture);
