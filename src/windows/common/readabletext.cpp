#include "readabletext.h"

#include "answerdialog.h"

#include <QTextCursor>
#include <QTextEdit>
#include <QTextTable>

static int gray(const QColor &color) { return qGray(color.rgb()); }

static QColor readableOn(const QColor &background, QColor color)
{
    const double step = gray(background) < 128 ? 0.05 : -0.05;
    for (double lightness = color.lightnessF() + step;
         std::abs(gray(color) - gray(background)) < 120 && lightness > 0 && lightness < 1; lightness += step)
        color = QColor::fromHslF(color.hslHueF(), color.hslSaturationF(), float(lightness));
    return color;
}

ReadableText::ReadableText(QTextEdit &view) : QSyntaxHighlighter(view.document()), m_view(view) { }

void ReadableText::highlightBlock(const QString &)
{
    const QPalette palette = m_view.palette();
    if (!isDark(palette))
        return;
    const QTextBlock block = currentBlock();
    QBrush behind = block.blockFormat().background();
    const QTextCursor cursor(block);
    if (const QTextTable *table = cursor.currentTable(); table && behind.style() == Qt::NoBrush)
        behind = table->cellAt(cursor).format().background();
    if (behind.style() == Qt::NoBrush)
        behind = palette.base();
    for (auto part = block.begin(); !part.atEnd(); ++part) {
        const QTextCharFormat format = part.fragment().charFormat();
        const QColor own = format.hasProperty(QTextFormat::ForegroundBrush) ? format.foreground().color()
                                                                            : palette.color(QPalette::Text);
        const QBrush &background = format.background().style() == Qt::NoBrush ? behind : format.background();
        if (const QColor readable = readableOn(background.color(), own); readable != own) {
            QTextCharFormat shown;
            shown.setForeground(readable);
            setFormat(part.fragment().position() - block.position(), part.fragment().length(), shown);
        }
    }
}
