#pragma once

#include <QString>

class QTextCharFormat;
class QTextCursor;
class QTextDocument;
struct TextFormat;

// Rich texts (RTF) as documents that can be edited, and back. What the editor has no idea of stays with the text that it
// belongs to and goes back unchanged. Drawings of other programs stand in the document as a small picture.

/// Weight, slant, lines, script and colours of a text, without its font and size.
QTextCharFormat emphasis(const TextFormat &format, const TextFormat &base);

/// Takes a plain text, too.
void readIntoDocument(const QString &text, QTextDocument &document);

/// Puts a rich text in place of the selection, with its pictures. One step for Undo.
void insertRichText(QTextCursor cursor, const QString &rtf);

/// Each paragraph ends with "\par " outside of any group, and the colour table comes behind the fonts: sheets look for both
/// when they take a text apart.
QString rtfFromDocument(const QTextDocument &document);

/// Makes \a copy a document of the selected text alone, with its pictures.
void copySelection(const QTextCursor &cursor, QTextDocument &copy);
