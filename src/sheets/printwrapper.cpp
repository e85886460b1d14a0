#include "printwrapper.h"

#include "folders.h"
#include "log.h"
#include "numbers.h"
#include "picturefile.h"
#include "prompts.h"
#include "scripterror.h"
#include "texts.h"
#include "textsplitter.h"
#include "twips.h"

#include <QPainter>
#include <QScopedValueRollback>

#include <algorithm>
#include <cmath>

namespace {

constexpr int shadowOffset = 72; // twips, whatever the unit
constexpr quint32 unfilled = quint32(-1);

PageError pageError(ScriptError::Number number) { return {number, errorText(number)}; }

/// A font item's size must be a number as a whole.
int wholePoints(const QString &field)
{
    bool isNumber = false;
    const double size = roundHalfEven(field.toDouble(&isNumber));
    if (!isNumber)
        throw pageError(ScriptError::TypeMismatch);
    if (std::abs(size) > 32767)
        throw pageError(ScriptError::Overflow);
    return int(size);
}

QImage missingPicture()
{
    QImage image(64, 64, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    paintPictureResource(painter, QStringLiteral("missing"), image.rect());
    return image;
}

} // namespace

PageControl &clsPrintWrapper::control() const
{
    if (!m_control)
        throw pageError(ScriptError::ObjectNotSet);
    return *m_control;
}

int clsPrintWrapper::unitFactor() const
{
    constexpr int factors[] = {1440, 567, 1};
    return factors[m_scaleMode];
}

int clsPrintWrapper::wholeTwips(double length) const { return toInt(toTwips(length)); }

// Text

void clsPrintWrapper::placeAt(double x, const QString &text)
{
    control().CurrentX = x;
    control().placeText(text);
}

void clsPrintWrapper::PrintAtLeft(const QString &text, double left) { placeAt(toTwips(left), text); }

void clsPrintWrapper::PrintAtCenter(const QString &text, double middle)
{
    placeAt(toInt(toTwips(middle) - control().TextWidth(text) / 2), text);
}

void clsPrintWrapper::PrintCentered(const QString &text, double left, double right)
{
    const double from = toTwips(left);
    placeAt(toInt(from + ((toTwips(right) - from) - control().TextWidth(text)) / 2), text);
}

void clsPrintWrapper::PrintAtRight(const QString &text, double right)
{
    placeAt(toInt(toTwips(right) - control().TextWidth(text)), text);
}

float clsPrintWrapper::ReturnCenterY(const QString &text, double top, double bottom) const
{
    const double from = toTwips(top);
    return fromTwips(toInt(from + ((toTwips(bottom) - from) - control().TextHeight(text)) / 2));
}

void clsPrintWrapper::TextBox(const QString &text, double left, double top, double width, double height, bool wrap, bool calc,
                              bool shade)
{
    control().TextBox(text, toTwips(left), toTwips(top), toTwips(width), toTwips(height), wrap, calc, shade);
}

// Shapes

/// Calls \a draw with pen and brush in these colours.
template<class Draw>
void clsPrintWrapper::withColors(quint32 color, quint32 fillColor, Draw draw)
{
    PageControl &page = control();
    const QScopedValueRollback pen(page.PenColor, color), brush(page.BrushColor, fillColor);
    const QScopedValueRollback style(page.BrushStyle, fillColor == unfilled ? int(Brush::None) : page.BrushStyle);
    draw(page);
}

void clsPrintWrapper::DrawBox(double left, double top, double right, double bottom, const BoxLook &look)
{
    const double l = wholeTwips(left), t = wholeTwips(top), r = wholeTwips(right), b = wholeTwips(bottom);
    if (look.shadow) {
        PageControl &page = control();
        const QScopedValueRollback pen(page.PenColor, look.shadowColor), brush(page.BrushColor, look.shadowColor);
        page.DrawRectangle(r, t + shadowOffset, r + shadowOffset, b + shadowOffset);
        page.DrawRectangle(l + shadowOffset, b, r + shadowOffset, b + shadowOffset);
    }
    withColors(look.color, look.fillColor, [&](PageControl &page) {
        page.DrawRectangle(l, t, r, b, look.radiusX > 0 ? wholeTwips(look.radiusX) : 0,
                           look.radiusY > 0 ? wholeTwips(look.radiusY) : 0);
    });
}

void clsPrintWrapper::DrawLine(double x1, double y1, double x2, double y2, quint32 color)
{
    PageControl &page = control();
    const QScopedValueRollback pen(page.PenColor, color);
    page.DrawLine(toTwips(x1), toTwips(y1), toTwips(x2), toTwips(y2));
}

void clsPrintWrapper::DrawCircle(double x, double y, double radius, quint32 color, quint32 fillColor, double start, double end)
{
    withColors(color, fillColor,
               [&](PageControl &page) { page.DrawCircle(wholeTwips(x), wholeTwips(y), wholeTwips(radius), start, end); });
}

void clsPrintWrapper::DrawEllipse(double left, double top, double right, double bottom, quint32 color, quint32 fillColor,
                                  double start, double end)
{
    withColors(color, fillColor, [&](PageControl &page) {
        page.DrawEllipse(wholeTwips(left), wholeTwips(top), wholeTwips(right), wholeTwips(bottom), start, end);
    });
}

// Tables

void clsPrintWrapper::AddTable(const QString &format, const QString &header, const QString &rows,
                               std::optional<quint32> headerColor, std::optional<quint32> backColor, bool append)
{
    control().AddTable(tableFormatInTwips(format), header, rows, headerColor, backColor, append);
}

QString clsPrintWrapper::tableFormatInTwips(const QString &format) const
{
    const int factor = unitFactor();
    if (m_tableFormat.factor == factor && m_tableFormat.given == format)
        return m_tableFormat.inTwips; // lists are often printed row by row
    QString marks, result;
    const TextViews parts = ParseByChars(format, u"<>^=+_~!|", Nesting::None, marks);
    for (qsizetype i = 0; i < parts.size(); ++i) {
        const double width = leadingNumber(parts[i]);
        if (width != 0)
            result += QString::number(roundHalfEven(width, 2) * factor, 'g', 15);
        else
            result += parts[i];
        if (i < marks.size())
            result += marks[i];
    }
    m_tableFormat = {factor, format, result};
    return result;
}

// Font styles

int clsPrintWrapper::FontStyleNew(const QString &styleName, const QString &fontItem)
{
    FontStyle style;
    changeFontStyle(style, fontItem, u"clsPrintWrapper:FontStyleNew"_qs, LogKind::Normal);
    const QString key = styleName.toLower();
    if (std::ranges::find(m_fontStyles, key, &NamedStyle::key) == m_fontStyles.end())
        m_fontStyles.push_back({key, style});
    return 0;
}

void clsPrintWrapper::FontStyleSetData(const QString &style, const QString &fontItem)
{
    const QString procedure = u"clsPrintWrapper:FontStyleSetData"_qs;
    try {
        changeFontStyle(fontStyle(style), fontItem, procedure, LogKind::Warning);
    } catch (const PageError &error) {
        report(error, procedure, LogKind::Warning);
    }
}

/// Takes each field that is there; a wrong size costs no more than the size.
void clsPrintWrapper::changeFontStyle(FontStyle &style, const QString &fontItem, const QString &procedure, LogKind kind)
{
    const QStringList fields = ParseToArray(fontItem, u"|", Nesting::None);
    const auto isTrue = [&](int field) { return fields[field].compare(u"true", Qt::CaseInsensitive) == 0; };
    style.name = fields[0];
    if (fields.size() > 1) {
        try {
            style.size = wholePoints(fields[1]);
        } catch (const PageError &error) {
            report(error, procedure, kind);
        }
    }
    if (fields.size() > 2)
        style.bold = isTrue(2);
    if (fields.size() > 3)
        style.italic = isTrue(3);
}

void clsPrintWrapper::report(const PageError &error, const QString &procedure, LogKind kind) const
{
    const QString text = procedure + u": Error "_qs + QString::number(error.number) + u": "_qs + error.text;
    LogWrite(text, kind);
    m_prompts.report(Prompts::Severity::Error, text);
}

clsPrintWrapper::FontStyle &clsPrintWrapper::fontStyle(const QString &style)
{
    if (const double position = leadingNumber(style); position != 0) {
        const int index = toInt(position) - 1;
        if (index < 0 || index >= int(m_fontStyles.size()))
            throw pageError(ScriptError::SubscriptOutOfRange);
        return m_fontStyles[size_t(index)].style;
    }
    const auto named = std::ranges::find(m_fontStyles, style.toLower(), &NamedStyle::key);
    if (named == m_fontStyles.end())
        throw pageError(ScriptError::InvalidCall);
    return named->style;
}

void clsPrintWrapper::SetFontStyle(const QString &style)
{
    const FontStyle &font = fontStyle(style);
    PageControl &page = control();
    page.FontName = font.name;
    page.FontSize = font.size;
    page.FontBold = font.bold;
    page.FontItalic = font.italic;
}

float clsPrintWrapper::ReturnLargerFontStyleHeight(const QString &sample, const QString &styles)
{
    PageControl &page = control();
    const QScopedValueRollback name(page.FontName);
    const QScopedValueRollback size(page.FontSize);
    const QScopedValueRollback bold(page.FontBold), italic(page.FontItalic);
    double largest = 0;
    for (const QString &style : ParseToArray(styles, u",", Nesting::None)) {
        SetFontStyle(style);
        largest = std::max(largest, page.TextHeight(sample));
    }
    return float(largest);
}

// Rich text

void clsPrintWrapper::RTFBlockProcess(const QString &rtf)
{
    m_rtfBlocks.clear();
    m_rtfHeader.clear();
    const qsizetype colors = rtf.indexOf(u"\\colortbl");
    const qsizetype end = colors < 0 ? -1 : rtf.indexOf(u'}', colors + 1);
    if (end < 0)
        return;
    m_rtfHeader = rtf.mid(1, end);
    const QStringView body = QStringView(rtf).mid(end + 1);
    if (body.isEmpty())
        throw pageError(ScriptError::InvalidCall);
    for (const QString &block : ParseStringToArray(body.chopped(1), u"\\par ", Nesting::Braces))
        m_rtfBlocks << block + u"\\par "_qs;
}

QString clsPrintWrapper::RTFBlock(const QString &index) const
{
    const int position = toInt(leadingNumber(index));
    if (position < 0)
        throw pageError(ScriptError::SubscriptOutOfRange);
    return m_rtfBlocks.value(position - 1);
}

// Footnotes

QString clsPrintWrapper::AddFootnote(const QString &text)
{
    qsizetype position = m_footnotes.indexOf(text);
    if (position < 0) {
        position = m_footnotes.size();
        m_footnotes << text;
    }
    return FootnoteSymbol(int(position) + 1);
}

void clsPrintWrapper::setFootnote(int index, const QString &text)
{
    if (index >= 1 && index <= m_footnotes.size())
        m_footnotes[index - 1] = text;
}

/// After the last symbol they come again doubled, then tripled.
QString clsPrintWrapper::FootnoteSymbol(int index) const
{
    if (m_footnoteStyle != 0)
        return QString::number(index);
    if (index < 1)
        throw pageError(ScriptError::SubscriptOutOfRange);
    constexpr char16_t symbols[] = {u'*', 0x2020, 0x2021, 0xA7, 0xB6};
    constexpr int count = int(std::size(symbols));
    return QString((index - 1) / count + 1, QChar(symbols[(index - 1) % count]));
}

// Pictures

void clsPrintWrapper::DebugLog(const QString &text, int highlight) const
{
    LogWrite(u"  "_qs + text, highlight == 1 ? LogKind::Warning : LogKind::Normal);
}

std::optional<QString> clsPrintWrapper::pictureFile(const QString &name) const
{
    const QString trimmed = trimBlanks(name).toString();
    if (SplitPath(trimmed).fileName.isEmpty()) {
        DebugLog(u"No picture; not printing"_qs);
        return {};
    }
    if (!FileExists(trimmed)) {
        const QString problem = u"Picture file '"_qs + trimmed + u"' not found; not printing"_qs;
        DebugLog(problem);
        m_prompts.note(problem);
        return {};
    }
    return realPath(trimmed);
}

void clsPrintWrapper::Picture(const QString &name, double left, double top, double width, double height, bool stretch)
{
    const auto file = pictureFile(name);
    if (!file)
        return;
    QString error;
    const QImage image = PictureCache::instance().picture(*file, &error);
    if (image.isNull()) {
        const QString problem = u"Picture file '"_qs + *file + u"' can't be read: "_qs + error;
        DebugLog(problem, 1);
        m_prompts.note(problem);
        return;
    }
    const double w = wholeTwips(width), h = wholeTwips(height);
    QSizeF size(w, h);
    if (!stretch) {
        size.setHeight(roundHalfEven(w * image.height() / image.width()));
        if (size.height() > h)
            size = {roundHalfEven(h * image.width() / image.height()), h};
    }
    PageControl &page = control();
    page.X1 = wholeTwips(left);
    page.Y1 = wholeTwips(top);
    page.X2 = page.X1 + size.width();
    page.Y2 = page.Y1 + size.height();
    page.setPicture(image);
    page.CurrentY = page.Y2;
}

void clsPrintWrapper::DrawBitmap(const QString &name, double left, double top, double right, double bottom, int align, bool shade)
{
    const int x = wholeTwips(left), y = wholeTwips(top);
    const int width = toInt(toTwips(right) - x), height = toInt(toTwips(bottom) - y);
    QString file = name;
    if (SplitPath(name).folder.isEmpty()) {
        const QString scriptFolder = SplitPath(trimBlanks(ScriptFile).toString()).folder;
        file.prepend(scriptFolder.isEmpty() ? folders().sheets : scriptFolder);
    }
    QImage image;
    if (FileExists(file)) {
        QString error;
        image = loadPicture(realPath(file), &error);
        if (image.isNull())
            throw PageError{PageError::InvalidPicture, u"Invalid picture"_qs};
    } else {
        LogWrite(u"Print:DrawBitmap: File not found: "_qs + file);
        image = missingPicture();
    }
    if (width > 0 && height > 0)
        control().DrawPicture(image, x, y, width, height, align, shade);
}

std::optional<QSizeF> clsPrintWrapper::CalcPicture(const QString &name)
{
    const auto file = pictureFile(name);
    const QImage image = file ? PictureCache::instance().picture(*file) : QImage();
    if (image.isNull())
        return {};
    return naturalSize(image.size());
}

QSizeF clsPrintWrapper::naturalSize(QSize pixels) const
{
    return {fromTwips(pixels.width() * twipsPerPixel), fromTwips(pixels.height() * twipsPerPixel)};
}

QRectF clsPrintWrapper::wholeTwips(double left, double top, double width, double height) const
{
    return QRectF(wholeTwips(left), wholeTwips(top), wholeTwips(width), wholeTwips(height));
}

void clsPrintWrapper::drawInto(const QRectF &place, const QImage &image)
{
    if (!place.isEmpty())
        control().DrawPicture(image, place.x(), place.y(), place.width(), place.height());
}

void clsPrintWrapper::DrawBodyPartsPicture(const BodyPicture &body, double left, double top, double width, double height)
{
    drawInto(wholeTwips(left, top, width, height), body.draw());
}

void clsPrintWrapper::DrawBodyPartsPictureCache(const BodyPicture &body, double left, double top, double width, double height)
{
    m_bodyCachePlace = wholeTwips(left, top, width, height);
    m_bodyCache = body.draw();
}

void clsPrintWrapper::DrawShieldArcPicture(const ShieldPicture &shield, double left, double top, double width, double height)
{
    if (!shield.exists())
        throw PageError{326, u"Resource with identifier '"_qs + shield.mask + u"' not found"_qs};
    drawInto(wholeTwips(left, top, width, height), shield.draw());
}

void clsPrintWrapper::DrawShieldArcPictureUsingCache(const ShieldPicture &shield, double left, double top, double width,
                                                     double height)
{
    if (!shield.exists())
        throw PageError{326, u"Resource with identifier '"_qs + shield.mask + u"' not found"_qs};
    if (m_bodyCache.isNull())
        m_bodyCache = bodyFigure();
    const auto dots = [this](double length) { return toInt(toTwips(length) / twipsPerPixel); };
    QPainter painter(&m_bodyCache);
    painter.scale(double(m_bodyCache.width()) / bodyPictureSize.width(), double(m_bodyCache.height()) / bodyPictureSize.height());
    painter.translate(dots(left), dots(top));
    painter.scale(double(dots(width)) / shieldPictureSize.width(), double(dots(height)) / shieldPictureSize.height());
    shield.paint(painter);
    painter.end();
    drawInto(m_bodyCachePlace, m_bodyCache);
    m_bodyCache = {};
}
