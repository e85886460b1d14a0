#include "pagedrawing.h"

#include "characterrows.h"
#include "numbers.h"
#include "rowpictures.h"
#include "sheetrunner.h"
#include "traitprompts.h"

#include <QHash>
#include <QPainter>
#include <QScopedValueRollback>
#include <QSvgRenderer>

PageDrawing::PageDrawing(KIVCharacter &character)
    : character(character), config(character.config()), m_printer(character.prompts())
{
    static_cast<PageSettings &>(paper) = quickViewSettings();
    m_printer.SetPrintPreviewObject(&paper);
    m_printer.setScaleMode(2);
    paper.StartDoc();
}

double PageDrawing::setFontSize(double points)
{
    paper.FontSize = points;
    const QScopedValueRollback bold(paper.FontBold, true);
    return paper.TextHeight(u"DX"_qs);
}

double PageDrawing::textWidth(const QString &text, bool bold)
{
    const QScopedValueRollback look(paper.FontBold, bold);
    return paper.TextWidth(text);
}

void PageDrawing::printAtLeft(const QString &text, double left, double top, quint32 color)
{
    const QScopedValueRollback ink(paper.TextColor, color);
    paper.CurrentY = top;
    m_printer.PrintAtLeft(text, left);
}

void PageDrawing::printAtRight(const QString &text, double right, double top, quint32 color)
{
    const QScopedValueRollback ink(paper.TextColor, color);
    paper.CurrentY = top;
    m_printer.PrintAtRight(text, right);
}

/// What there is room for, with the font as small as that takes. What has to be cut stays well legible.
QString PageDrawing::fitted(const QString &text, double width)
{
    constexpr double smallest = 6;
    QString line = text.simplified();
    while (paper.FontSize > smallest && paper.TextWidth(line) > width)
        paper.FontSize = std::max(paper.FontSize - 1, smallest);
    if (paper.TextWidth(line) <= width)
        return line;
    paper.FontSize = smallestSize;
    qsizetype length = 0;
    for (qsizetype step = line.size(); step > 0; step /= 2) {
        while (length + step < line.size() && paper.TextWidth(line.first(length + step) + u'…') <= width)
            length += step;
    }
    return line.first(length) + u'…';
}

void PageDrawing::printBetween(const QString &text, double left, double right, double top, quint32 color)
{
    const QScopedValueRollback size(paper.FontSize);
    const double height = paper.TextHeight(u"DX"_qs);
    const QString line = fitted(text, right - left);
    printAtLeft(line, left, top + (height - paper.TextHeight(u"DX"_qs)) / 2, color);
}

void PageDrawing::printCentered(const QString &text, double left, double right, double top, quint32 color)
{
    const double spare = right - left - paper.TextWidth(text);
    printBetween(text, left + std::max(spare / 2, 0.0), right, top, color);
}

void PageDrawing::printAtCenter(const QString &text, double middle, double top)
{
    paper.CurrentY = top;
    m_printer.PrintAtCenter(text, middle);
}

void PageDrawing::printPoints(const QString &points, double left, double right, double top, quint32 color)
{
    printAtLeft(u"["_qs, left, top);
    printAtRight(u"]"_qs, right, top);
    constexpr double bracket = 75;
    printCentered(regionalText(points), left + bracket, right - bracket, top, color);
}

double PageDrawing::heightOf(const QString &text, double width)
{
    m_printer.TextBox(text, 0, 0, width, 0, true, true);
    return paper.TextHei;
}

void PageDrawing::printWrapped(const QString &text, const QRectF &box, quint32 color)
{
    const QScopedValueRollback ink(paper.TextColor, color);
    m_printer.TextBox(text, box.left(), box.top(), box.width(), box.height());
}

void PageDrawing::drawBox(const QRectF &box, const clsPrintWrapper::BoxLook &look)
{
    m_printer.DrawBox(box.left(), box.top(), box.right(), box.bottom(), look);
}

void PageDrawing::shade(const QRectF &box) { drawBox(box, {.shadow = false, .color = grey, .fillColor = grey}); }

void PageDrawing::drawValueBox(const QRectF &box) { drawBox(box, {}); }

void PageDrawing::drawPanel(const QRectF &box) { drawBox(box, {.fillColor = quint32(-1)}); }

PageField &PageDrawing::addField(const QRectF &box, PageField::Type type, const QString &tag, const clsItem *trait)
{
    fields.push_back({type, paper.CurrentPage(), box, &character, trait ? trait->IDKey() : 0, tag, {}});
    return fields.back();
}

/// Finer than the 16 dots of its grid, for paper.
static QImage flagImage(const QString &name)
{
    constexpr int size = 64;
    QImage image(size, size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    QSvgRenderer(rowPictureDrawing(name).replace("currentColor", "#000000")).render(&painter);
    return image;
}

void PageDrawing::drawFlag(const clsItem &item, double left, double top, double lineHeight)
{
    const QString name = rowPicture(item);
    if (name.isEmpty())
        return;
    static QHash<QString, QImage> flags;
    QImage &flag = flags[name];
    if (flag.isNull())
        flag = flagImage(name);
    const double size = std::min(240.0, lineHeight);
    paper.DrawPicture(flag, left, top, size, size);
}
