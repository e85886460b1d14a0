#pragma once

#include <QString>

class QTextCharFormat;
class QTextDocument;
struct TextFormat;

// Rich texts (RTF) as documents that can be edited, and back. What the editor can't show, such as drawings of other
// programs, stands in the document as a small picture and goes back unchanged.

/// Weight, slant, lines, script and colour of a text, without its font and size.
QTextCharFormat emphasis(const TextFormat &format, const TextFormat &base);

void readIntoDocument(const QString &rtf, QTextDocument &document);

/// Each paragraph ends with "\par " outside of any group, and the colour table comes behind the fonts: sheets look for both
/// when they take a text apart.
QString rtfFromDocument(const QTextDocument &document);
