#pragma once

#include <QSyntaxHighlighter>

class QTextEdit;

/// Shows colours that a dark theme would swallow in a lighter shade. The text keeps its own: on paper they can be read.
class ReadableText : public QSyntaxHighlighter
{
public:
    explicit ReadableText(QTextEdit &view);

private:
    void highlightBlock(const QString &text) override;

    const QTextEdit &m_view;
};
