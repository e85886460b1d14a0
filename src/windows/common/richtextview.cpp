#include "richtextview.h"

#include "readabletext.h"
#include "richdocument.h"
#include "richtext.h"

#include <QTextBlock>
#include <QTextCursor>

RichTextView::RichTextView(QWidget *parent) : QTextBrowser(parent)
{
    new ReadableText(*this);
    setOpenLinks(false);
    setUndoRedoEnabled(false);
    setTextInteractionFlags(textInteractionFlags() | Qt::TextSelectableByKeyboard);
}

void RichTextView::showRichText(const QString &rtf)
{
    TextFormat base;
    base.fontSize = 8; // what the program's own texts begin with
    clear();
    QTextCursor cursor(document());
    cursor.beginEditBlock();
    bool isFirst = true;
    for (const RichParagraph &paragraph : readRichText(rtf, base)) {
        if (!std::exchange(isFirst, false))
            cursor.insertBlock();
        for (const RichRun &run : paragraph.runs) {
            QTextCharFormat format = emphasis(run.format, base);
            format.setFontPointSize(std::max(1.0, font().pointSizeF() * run.format.fontSize / base.fontSize));
            cursor.insertText(run.text, format);
        }
    }
    cursor.endEditBlock();
    moveCursor(QTextCursor::Start);
}
