#pragma once

#include <QString>

class QTextDocument;

// Rich texts (RTF) as documents that can be edited, and back. What the editor can't show, such as drawings of other
// programs, stands in the document as a small picture and goes back unchanged.

void readIntoDocument(const QString &rtf, QTextDocument &document);

/// Each paragraph ends with "\par " outside of any group, and the colour table comes behind the fonts: sheets look for both
/// when they take a text apart.
QString rtfFromDocument(const QTextDocument &document);
