#pragma once

#include "richtext.h"
#include "twips.h"

#include <QTextFormat>
#include <QUrl>

// What a document of the editor knows beyond Qt's own formats, so that it can be written as it was read.

enum RichProperty {
    OtherWords = QTextFormat::UserProperty + 1, ///< control words of a text or paragraph
    FieldInstruction,
    FirstIndent, ///< of a list's paragraph, whose mark takes the place
    ListMark,
    CellWords,
    RowWords, ///< of the row that a cell begins
    CellEdges, ///< of a table, in twips
    IsFiller,  ///< a paragraph that the document needs before a table, and the text doesn't have
};

constexpr double pixelsPerTwip = 1.0 / twipsPerPixel;

/// The group that a picture stands for, and what stands before the text, are kept beside the document's pictures.
inline const QString pictureScheme = QStringLiteral("rtf");
inline const QUrl headAddress(QStringLiteral("rtf:head"));
inline QUrl groupAddress(const QUrl &picture) { return QUrl(picture.toString() + QStringLiteral(":group")); }

struct RichHead
{
    std::vector<RichFont> fonts;
    std::vector<std::optional<QRgb>> colors;
    QString words;
    int codePage = 0;
};
Q_DECLARE_METATYPE(RichHead)
