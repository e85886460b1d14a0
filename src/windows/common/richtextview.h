#pragma once

#include <QTextBrowser>

/// Shows a rich text (RTF) to read, in the font and colours of the user's theme where the text names none of its own.
class RichTextView : public QTextBrowser
{
public:
    explicit RichTextView(QWidget *parent = nullptr);

    void showRichText(const QString &rtf);
};
