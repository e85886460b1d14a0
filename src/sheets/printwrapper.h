#pragma once

#include "bodypicture.h"
#include "pagecontrol.h"

#include <QStringList>

#include <optional>
#include <vector>

class Prompts;
enum class LogKind;

/// What sheets draw with: text at edges and centres, boxes, pictures, font styles and footnotes, in the unit that
/// the sheet prefers. Everything ends up on a PageControl.
///
/// Members that a sheet can call but that only pass a value on to the page control live in the script's view of
/// this class alone. Errors are PageError.
class clsPrintWrapper
{
public:
    explicit clsPrintWrapper(Prompts &prompts) : m_prompts(prompts) { }

    void SetPrintPreviewObject(PageControl *control) { m_control = control; }
    /// Throws when none is set.
    PageControl &control() const;

    int ScaleMode() const { return m_scaleMode; } ///< 0 inches, 1 centimetres, 2 twips
    void setScaleMode(int mode) { m_scaleMode = mode == 1 || mode == 2 ? mode : 0; }
    /// Twips in a unit.
    int unitFactor() const;
    float fromTwips(double twips) const { return float(twips / unitFactor()); }
    double toTwips(double length) const { return unitFactor() * length; }
    int wholeTwips(double length) const;

    QString ScriptFile;
    QString ExportMode; ///< "HTM", "HTML", "RTF"; empty when the sheet isn't exported
    bool AbortPrintjob = false;
    bool InQuickView = false;

    // Text. None of these moves the current Y.
    void PrintAtLeft(const QString &text, double left);
    void PrintAtCenter(const QString &text, double middle);
    void PrintCentered(const QString &text, double left, double right);
    void PrintAtRight(const QString &text, double right);
    float ReturnCenterY(const QString &text, double top, double bottom) const;
    void TextBox(const QString &text, double left, double top, double width, double height, bool wrap = true, bool calc = false,
                 bool shade = false);

    // Shapes. Pen and brush of the page control are afterwards as they were.
    struct BoxLook
    {
        bool shadow = true;
        quint32 color = 0;
        quint32 fillColor = 0xFFFFFF; ///< quint32(-1): not filled
        quint32 shadowColor = 0xDDDDDD;
        double radiusX = 0, radiusY = 0;
    };
    void DrawBox(double left, double top, double right, double bottom, const BoxLook &look);
    void DrawLine(double x1, double y1, double x2, double y2, quint32 color = 0);
    void DrawCircle(double x, double y, double radius, quint32 color = 0, quint32 fillColor = 0xFFFFFF, double start = 0,
                    double end = 0);
    void DrawEllipse(double left, double top, double right, double bottom, quint32 color = 0, quint32 fillColor = 0xFFFFFF,
                     double start = 0, double end = 0);

    // Tables
    void AddTable(const QString &format, const QString &header, const QString &rows, std::optional<quint32> headerColor,
                  std::optional<quint32> backColor, bool append);
    /// The column widths of a table format in twips: "<1.5|>2" becomes "<2160|>2880".
    QString tableFormatInTwips(const QString &format) const;

    // Font styles
    struct FontStyle
    {
        QString name = QStringLiteral("Arial");
        double size = 8;
        bool bold = false;
        bool italic = false;
    };
    /// A font item is "Arial|10|true|false". A name that is taken keeps its style.
    int FontStyleNew(const QString &styleName, const QString &fontItem);
    void FontStyleSetData(const QString &style, const QString &fontItem);
    /// By position from 1 or by name; throws when there is none.
    FontStyle &fontStyle(const QString &style);
    void SetFontStyle(const QString &style);
    /// In twips, whatever the unit.
    float ReturnLargerFontStyleHeight(const QString &sample, const QString &styles);

    // Rich text, cut into paragraphs that can be printed one at a time
    void RTFBlockProcess(const QString &rtf);
    int RTFBlockCount() const { return int(m_rtfBlocks.size()); }
    QString RTFBlock(const QString &index) const;
    const QString &RTFHeader() const { return m_rtfHeader; }

    // Footnotes
    QString AddFootnote(const QString &text);
    int FootnoteCount() const { return int(m_footnotes.size()); }
    QString Footnote(int index) const { return m_footnotes.value(index - 1); }
    void setFootnote(int index, const QString &text);
    QString FootnoteSymbol(int index) const;
    void ClearFootnotes() { m_footnotes.clear(); }
    int FootnoteStyle() const { return m_footnoteStyle; } ///< 0 symbols, 1 numbers
    void setFootnoteStyle(int style) { m_footnoteStyle = style != 0; }

    // Pictures
    void Picture(const QString &name, double left, double top, double width, double height, bool stretch = false);
    void DrawBitmap(const QString &name, double left, double top, double right, double bottom, int align = 10,
                    bool shade = false);
    /// The picture's natural size in the sheet's unit; nothing, and a log line, when there is no such file.
    std::optional<QSizeF> CalcPicture(const QString &name);
    void DebugLog(const QString &text, int highlight = 0) const;

    void DrawBodyPartsPicture(const BodyPicture &body, double left, double top, double width, double height);
    void DrawBodyPartsPictureCache(const BodyPicture &body, double left, double top, double width, double height);
    void DrawShieldArcPicture(const ShieldPicture &shield, double left, double top, double width, double height);
    /// Lays the shield into the body picture kept before, and draws both.
    void DrawShieldArcPictureUsingCache(const ShieldPicture &shield, double left, double top, double width, double height);
    QSizeF naturalSize(QSize pixels) const;

private:
    void placeAt(double x, const QString &text);
    template<class Draw> void withColors(quint32 color, quint32 fillColor, Draw draw);
    void changeFontStyle(FontStyle &style, const QString &fontItem, const QString &procedure, LogKind kind);
    void report(const PageError &error, const QString &procedure, LogKind kind) const;
    std::optional<QString> pictureFile(const QString &name) const;
    QRectF wholeTwips(double left, double top, double width, double height) const;
    void drawInto(const QRectF &place, const QImage &image);

    Prompts &m_prompts;
    PageControl *m_control = nullptr;
    int m_scaleMode = 0;

    struct NamedStyle
    {
        QString key;
        FontStyle style;
    };
    std::vector<NamedStyle> m_fontStyles;
    QString m_rtfHeader;
    QStringList m_rtfBlocks;
    QStringList m_footnotes;
    int m_footnoteStyle = 0;

    struct TableFormat
    {
        int factor = 0;
        QString given, inTwips;
    };
    mutable TableFormat m_tableFormat;

    QImage m_bodyCache;
    QRectF m_bodyCachePlace; ///< on the page, in twips
};
