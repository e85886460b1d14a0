#include "printwrapperscripting.h"

#include "editbarformats.h"
#include "folders.h"
#include "numbers.h"
#include "picturefile.h"
#include "scriptmembers.h"
#include "tagtext.h"
#include "textsplitter.h"
#include "version.h"

using W = PrintWrapperObject;
using M = HostMember<W>;
using C = PageControl;

namespace {

// The kinds of members that only pass a value on.

/// A length: the page control has it in twips, the sheet in its own unit.
template<auto Member>
constexpr M length(const char *name)
{
    return M::property(
        name, [](W &w, Arguments &) -> Value { return Value::fromSingle(w.wrapper.fromTwips(pageOf(w).*Member)); },
        [](W &w, Arguments &, const Value &v) {
            pageOf(w).*Member = float(w.wrapper.toTwips(v.toDouble()));
            pageOf(w).followSettings();
        });
}

/// The current position can be asked for at any time, even without a page.
template<double C::*Member>
constexpr M position(const char *name)
{
    return M::property(
        name,
        [](W &w, Arguments &) -> Value {
            try {
                return Value::fromSingle(w.wrapper.fromTwips(pageOf(w).*Member));
            } catch (const PageError &) {
                return 0;
            }
        },
        [](W &w, Arguments &, const Value &v) { pageOf(w).*Member = float(w.wrapper.toTwips(v.toDouble())); });
}

template<auto Get, auto Set>
constexpr M pageSize(const char *name)
{
    return M::property(
        name, [](W &w, Arguments &) -> Value { return Value::fromSingle(w.wrapper.fromTwips((pageOf(w).*Get)())); },
        [](W &w, Arguments &, const Value &v) { (pageOf(w).*Set)(w.wrapper.toTwips(v.toDouble())); });
}

/// A length that can only be read.
template<auto Member>
constexpr M measured(const char *name)
{
    return M::property(name,
                       [](W &w, Arguments &) -> Value { return Value::fromSingle(w.wrapper.fromTwips(pageOf(w).*Member)); });
}

template<auto Member>
constexpr M points(const char *name, bool negativesToo)
{
    const auto read = [](W &w, Arguments &) -> Value { return toInt(pageOf(w).*Member); };
    return negativesToo ? M::property(name, read, [](W &w, Arguments &, const Value &v) { pageOf(w).*Member = v.toDouble(); })
                        : M::property(name, read, [](W &w, Arguments &, const Value &v) {
                              if (const double size = v.toDouble(); size >= 0)
                                  pageOf(w).*Member = size;
                          });
}

/// Twips whatever the sheet's unit.
template<auto Member>
constexpr M wholeNumber(const char *name)
{
    return M::property(
        name, [](W &w, Arguments &) -> Value { return toInt(pageOf(w).*Member); },
        [](W &w, Arguments &, const Value &v) { pageOf(w).*Member = v.toInt(); });
}

/// Brush and pen styles; what there is no style for becomes 0.
template<auto Member, int Last>
constexpr M style(const char *name)
{
    return M::property(
        name, [](W &w, Arguments &) -> Value { return pageOf(w).*Member; },
        [](W &w, Arguments &, const Value &v) {
            const int style = v.toInt();
            pageOf(w).*Member = style < 0 || style > Last ? 0 : style;
        });
}

/// Prints as a method, too.
template<void (C::*Print)(const QString &)>
constexpr M printMethod(const char *name)
{
    return M::method(name, 1, 1, [](W &w, Arguments &a) { (pageOf(w).*Print)(a.text(0)); });
}

CellRange range(const Arguments &a) { return {a.integer(0), a.integer(1), a.integer(2), a.integer(3)}; }

/// A setting of the cells from row1, col1 to row2, col2.
template<TableSetting Setting>
constexpr M cells(const char *name)
{
    return M::property(
        name, 4, 4, [](W &w, Arguments &a) -> Value { return valueOf(pageOf(w).TableCell(Setting, range(a))); },
        [](W &w, Arguments &a, const Value &v) {
            const QVariant value = Setting == TableSetting::FontSize ? QVariant(v.toInt()) : variantOf(v);
            pageOf(w).setTableCell(Setting, value, range(a));
        });
}

template<TableSetting Setting>
constexpr M tableSize(const char *name)
{
    return M::property(
        name, [](W &w, Arguments &) -> Value { return valueOf(pageOf(w).TableCell(Setting)); },
        [](W &w, Arguments &, const Value &v) { pageOf(w).setTableCell(Setting, variantOf(v)); });
}

CellRange column(const Arguments &a) { return {1, a.integer(0), -1, -1}; }

/// A value that the wrapper itself keeps.
template<auto Member>
constexpr M own(const char *name)
{
    return M::property(
        name, [](W &w, Arguments &) -> Value { return settingValue(w.wrapper.*Member); },
        [](W &w, Arguments &, const Value &v) { setSetting(w.wrapper.*Member, v); });
}

template<QString EditBarFormats::*Member>
constexpr M editBarFormat(const char *name)
{
    return M::property(
        name, [](W &, Arguments &) -> Value { return editBarFormats().*Member; },
        [](W &w, Arguments &, const Value &v) {
            constexpr bool forSkills = Member == &EditBarFormats::skill;
            editBarFormats().*Member = fittedEditBarFormat(v.toText(), w.wrapper.unitFactor(), forSkills);
        });
}

/// Footnotes are counted in 16 bits.
int footnote(const Arguments &a)
{
    const int position = a.integer(0);
    if (position != qint16(position))
        throw ScriptError(ScriptError::Overflow);
    return position;
}

// Flags of font items and styles have always been -1 and 0.
Value flag(bool on) { return on ? -1 : 0; }

QString fontField(const Arguments &a, int field) { return ParseToArray(a.text(0), u"|", Nesting::None).value(field); }

template<auto Member>
constexpr M fontStyle(const char *name)
{
    using Style = clsPrintWrapper::FontStyle;
    return M::property(
        name, 1, 1,
        [](W &w, Arguments &a) -> Value {
            const Style &style = w.wrapper.fontStyle(a.text(0));
            if constexpr (std::is_same_v<decltype(Member), double Style::*>)
                return toInt(style.*Member);
            else if constexpr (std::is_same_v<decltype(Member), bool Style::*>)
                return flag(style.*Member);
            else
                return style.*Member;
        },
        [](W &w, Arguments &a, const Value &v) {
            Style &style = w.wrapper.fontStyle(a.text(0));
            if constexpr (std::is_same_v<decltype(Member), double Style::*>)
                style.*Member = v.toInt();
            else if constexpr (std::is_same_v<decltype(Member), bool Style::*>)
                style.*Member = v.toInt() != 0;
            else
                style.*Member = v.toText();
        });
}

quint32 color(const Arguments &a, int position, quint32 missing)
{
    return a.isMissing(position) ? missing : quint32(a.integer(position));
}

// Longer members

Value drawBox(W &w, Arguments &a)
{
    w.wrapper.DrawBox(a.number(0), a.number(1), a.number(2), a.number(3),
                      {a.boolean(4, true), color(a, 5, 0), color(a, 6, 0xFFFFFF), color(a, 7, 0xDDDDDD), a.number(8, 0),
                       a.number(9, 0)});
    return {};
}

/// Shield and body pictures take their place first.
template<auto Draw>
Value drawBody(W &w, Arguments &a)
{
    (w.wrapper.*Draw)(w.format().picture(required(a[0])), a.number(1), a.number(2), a.number(3), a.number(4));
    return {};
}

template<auto Draw>
Value drawShield(W &w, Arguments &a)
{
    ShieldPicture shield = w.format().shield(required(a[0]));
    shield.showsDefenses = a.boolean(5, true);
    shield.textColor = rgbFromColor(color(a, 6, 0));
    shield.boxColor = rgbFromColor(color(a, 7, 0));
    shield.shadeColor = rgbFromColor(color(a, 8, 0xFFFFFF));
    shield.boxesText = a.boolean(9, true);
    shield.shadesText = a.boolean(10, true);
    shield.activeColor = rgbFromColor(color(a, 11, 0xC6C6FF));
    shield.inactiveColor = rgbFromColor(color(a, 12, 0xFFFFFF));
    (w.wrapper.*Draw)(shield, a.number(1), a.number(2), a.number(3), a.number(4));
    return {};
}

void giveSize(Arguments &a, int position, QSizeF size)
{
    a.assign(position, Value::fromSingle(float(size.width())));
    a.assign(position + 1, Value::fromSingle(float(size.height())));
}

template<class T>
T *objectOf(const Arguments &a)
{
    auto *object = dynamic_cast<T *>(a.object(0));
    if (!object)
        throw ScriptError(ScriptError::TypeMismatch);
    return object;
}

} // namespace

clsBodyFormat &PrintWrapperObject::format() const
{
    if (!bodyFormat)
        throw ScriptError(ScriptError::ObjectNotSet);
    return *bodyFormat;
}

std::span<const M> PrintWrapperObject::members()
{
    using Wrapper = clsPrintWrapper;
    using Style = clsPrintWrapper::FontStyle;
    static constexpr M table[] = {
        // The page
        M::method("SetPrintPreviewObject", 1, 1,
                  [](W &w, Arguments &a) { w.wrapper.SetPrintPreviewObject(&objectOf<PageControlObject>(a)->control); }),
        M::property(
            "ScaleMode", [](W &w, Arguments &) -> Value { return w.wrapper.ScaleMode(); },
            [](W &w, Arguments &, const Value &v) { w.wrapper.setScaleMode(v.toInt()); }),
        length<&C::MarginLeft>("MarginLeft"),
        length<&C::MarginRight>("MarginRight"),
        length<&C::MarginTop>("MarginTop"),
        length<&C::MarginBottom>("MarginBottom"),
        pageSize<&C::PageHeight, &C::setPageHeight>("PageHeight"),
        pageSize<&C::PageWidth, &C::setPageWidth>("PageWidth"),
        setting<&C::PageBorder>("PageBorder"),
        M::property(
            "Orientation", [](W &w, Arguments &) -> Value { return pageOf(w).Orientation(); },
            [](W &w, Arguments &, const Value &v) {
                pageOf(w).setOrientation(v.toInt());
                pageOf(w).StartDoc(); // sheets rely on it
            }),
        setting<&C::Columns>("Columns"),
        length<&C::ColumnSpacing>("ColumnSpacing"),
        M::property(
            "CurrentColumn", [](W &w, Arguments &) -> Value { return pageOf(w).CurrentColumn(); },
            [](W &w, Arguments &, const Value &v) { pageOf(w).setCurrentColumn(v.toInt()); }),
        M::property("CurrentPage", [](W &w, Arguments &) -> Value { return pageOf(w).CurrentPage(); }),
        action<&C::NewPage>("NewPage"),
        action<&C::NewColumn>("NewColumn"),
        position<&C::CurrentX>("CurrentX"),
        position<&C::CurrentY>("CurrentY"),
        length<&C::IndentFirst>("IndentFirst"),
        length<&C::IndentLeft>("IndentLeft"),
        length<&C::IndentRight>("IndentRight"),
        length<&C::IndentTab>("IndentTab"),
        setting<&C::LineSpacing>("LineSpacing"),
        setting<&C::TextAlign>("TextAlign"),
        setting<&C::Header>("Header"),
        setting<&C::Footer>("Footer"),
        setting<&C::HdrColor>("HeaderColor"),
        setting<&C::HdrFontName>("HeaderFont"),
        points<&C::HdrFontSize>("HeaderFontSize", true),
        setting<&C::HdrFontBold>("HeaderFontBold"),
        setting<&C::HdrFontItalic>("HeaderFontItalic"),
        setting<&C::HdrFontUnderline>("HeaderFontUnderline"),

        // Text
        setting<&C::FontName>("FontName"),
        points<&C::FontSize>("FontSize", false),
        setting<&C::FontBold>("FontBold"),
        setting<&C::FontItalic>("FontItalic"),
        setting<&C::FontUnderline>("FontUnderline"),
        setting<&C::TextColor>("TextColor"),
        printing<&C::Text>("Text"),
        printing<&C::TextRTF>("TextRTF"),
        printing<&C::Paragraph>("Paragraph"),
        printing<&C::CalcText>("CalcText"),
        printing<&C::ExportRaw>("ExportRaw"),
        printMethod<&C::Text>("PrintText"),
        printMethod<&C::TextRTF>("PrintTextRTF"),
        printMethod<&C::Paragraph>("PrintParagraph"),
        measured<&C::TextHei>("TextHei"),
        measured<&C::TextWid>("TextWid"),
        M::property("TextWidth", 1, 1,
                    [](W &w, Arguments &a) -> Value {
                        return Value::fromSingle(w.wrapper.fromTwips(pageOf(w).TextWidth(a.text(0))));
                    }),
        M::property("TextHeight", 1, 1,
                    [](W &w, Arguments &a) -> Value {
                        return Value::fromSingle(w.wrapper.fromTwips(pageOf(w).TextHeight(a.text(0))));
                    }),
        M::method("PrintAtLeft", 2, 2, [](W &w, Arguments &a) { w.wrapper.PrintAtLeft(a.text(0), a.number(1)); }),
        M::method("PrintAtCenter", 2, 2, [](W &w, Arguments &a) { w.wrapper.PrintAtCenter(a.text(0), a.number(1)); }),
        M::method("PrintCentered", 3, 3,
                  [](W &w, Arguments &a) { w.wrapper.PrintCentered(a.text(0), a.number(1), a.number(2)); }),
        M::method("PrintAtRight", 2, 2, [](W &w, Arguments &a) { w.wrapper.PrintAtRight(a.text(0), a.number(1)); }),
        M::method("ReturnCenterY", 3, 3,
                  [](W &w, Arguments &a) -> Value {
                      return Value::fromSingle(w.wrapper.ReturnCenterY(a.text(0), a.number(1), a.number(2)));
                  }),
        M::method("TextBox", 5, 8,
                  [](W &w, Arguments &a) {
                      w.wrapper.TextBox(a.text(0), a.number(1), a.number(2), a.number(3), a.number(4), a.boolean(5, true),
                                        a.boolean(6, false), a.boolean(7, false));
                  }),

        // Shapes
        setting<&C::BrushColor>("BrushColor"),
        setting<&C::PenColor>("PenColor"),
        style<&C::BrushStyle, 7>("BrushStyle"),
        style<&C::PenStyle, 6>("PenStyle"),
        length<&C::PenWidth>("PenWidth"),
        M::method("DrawBox", 4, 10, drawBox),
        M::method("DrawLine", 4, 5,
                  [](W &w, Arguments &a) {
                      w.wrapper.DrawLine(a.number(0), a.number(1), a.number(2), a.number(3), color(a, 4, 0));
                  }),
        M::method("DrawCircle", 3, 7,
                  [](W &w, Arguments &a) {
                      w.wrapper.DrawCircle(a.number(0), a.number(1), a.number(2), color(a, 3, 0), color(a, 4, 0xFFFFFF),
                                           a.number(5, 0), a.number(6, 0));
                  }),
        M::method("DrawEllipse", 4, 8,
                  [](W &w, Arguments &a) {
                      w.wrapper.DrawEllipse(a.number(0), a.number(1), a.number(2), a.number(3), color(a, 4, 0),
                                            color(a, 5, 0xFFFFFF), a.number(6, 0), a.number(7, 0));
                  }),

        // Tables
        M::method("AddTable", 6, 6,
                  [](W &w, Arguments &a) {
                      w.wrapper.AddTable(a.text(0), a.text(1), a.text(2), colorArgument(a, 3), colorArgument(a, 4), a.boolean(5));
                  }),
        action<&C::StartTable>("StartTable"),
        action<&C::EndTable>("EndTable"),
        setting<&C::TableBorder>("TableBorder"),
        wholeNumber<&C::TablePen>("TablePen"),
        wholeNumber<&C::TablePenTB>("TablePenTB"),
        wholeNumber<&C::TablePenLR>("TablePenLR"),
        tableSize<TableSetting::Columns>("TableColumns"),
        tableSize<TableSetting::Rows>("TableRows"),
        M::method("TableInsertRow", 1, 1,
                  [](W &w, Arguments &a) { pageOf(w).setTableCell(TableSetting::InsertRow, a.integer(0)); }),
        M::property(
            "TableColumnWidth", 1, 1,
            [](W &w, Arguments &a) -> Value {
                const double twips = pageOf(w).TableCell(TableSetting::ColumnWidth, column(a)).toDouble();
                return roundHalfEven(twips, 4) / w.wrapper.unitFactor();
            },
            [](W &w, Arguments &a, const Value &v) {
                const double width = double(v.toCurrency()) / 10000;
                pageOf(w).setTableCell(TableSetting::ColumnWidth, w.wrapper.toTwips(width), column(a));
            }),
        M::property(
            "TableColumnAlign", 1, 1,
            [](W &w, Arguments &a) -> Value { return valueOf(pageOf(w).TableCell(TableSetting::ColumnAlign, column(a))); },
            [](W &w, Arguments &a, const Value &v) {
                pageOf(w).setTableCell(TableSetting::ColumnAlign, variantOf(v), column(a));
            }),
        cells<TableSetting::Text>("TableCellText"),
        cells<TableSetting::FontName>("TableCellFontName"),
        cells<TableSetting::FontSize>("TableCellFontSize"),
        cells<TableSetting::BackColor>("TableCellBackColor"),
        cells<TableSetting::ForeColor>("TableCellForeColor"),
        cells<TableSetting::RowSpan>("TableCellRowSpan"),
        cells<TableSetting::ColumnSpan>("TableCellColumnSpan"),
        cells<TableSetting::FontBold>("TableCellFontBold"),
        cells<TableSetting::FontItalic>("TableCellFontItalic"),
        cells<TableSetting::Align>("TableCellAlign"),

        // Font items and styles
        M::method("ReturnFontName", 1, 1, [](W &, Arguments &a) -> Value { return fontField(a, 0); }),
        M::method("ReturnFontSize", 1, 1, [](W &, Arguments &a) -> Value { return toInt(leadingNumber(fontField(a, 1))); }),
        M::method("ReturnFontBold", 1, 1, [](W &, Arguments &a) -> Value { return flag(fontField(a, 2).toLower() == u"true"); }),
        M::method("ReturnFontItalic", 1, 1,
                  [](W &, Arguments &a) -> Value { return flag(fontField(a, 3).toLower() == u"true"); }),
        M::method("FontStyleNew", 2, 2, [](W &w, Arguments &a) -> Value { return w.wrapper.FontStyleNew(a.text(0), a.text(1)); }),
        M::method("FontStyleSetData", 2, 2, [](W &w, Arguments &a) { w.wrapper.FontStyleSetData(a.text(0), a.text(1)); }),
        fontStyle<&Style::name>("FontStyleName"),
        fontStyle<&Style::size>("FontStyleSize"),
        fontStyle<&Style::bold>("FontStyleBold"),
        fontStyle<&Style::italic>("FontStyleItalic"),
        M::method("SetFontStyle", 1, 1, [](W &w, Arguments &a) { w.wrapper.SetFontStyle(a.text(0)); }),
        M::method("ReturnLargerFontStyleHeight", 2, 2,
                  [](W &w, Arguments &a) -> Value {
                      return Value::fromSingle(w.wrapper.ReturnLargerFontStyleHeight(a.text(0), a.text(1)));
                  }),

        // Rich text
        M::method("RTFBlockProcess", 1, 1, [](W &w, Arguments &a) { w.wrapper.RTFBlockProcess(a.text(0)); }),
        M::property("RTFBlockCount", [](W &w, Arguments &) -> Value { return Value::fromLong(w.wrapper.RTFBlockCount()); }),
        M::property("RTFBlock", 1, 1, [](W &w, Arguments &a) -> Value { return w.wrapper.RTFBlock(a.text(0)); }),
        M::property("RTFHeader", [](W &w, Arguments &) -> Value { return w.wrapper.RTFHeader(); }),
        M::method("PlainText", 1, 1, [](W &, Arguments &a) -> Value { return plainTextFromRtf(a.text(0)); }),

        // Footnotes
        M::method("AddFootnote", 1, 1, [](W &w, Arguments &a) -> Value { return w.wrapper.AddFootnote(a.text(0)); }),
        M::property("FootnoteCount", [](W &w, Arguments &) -> Value { return w.wrapper.FootnoteCount(); }),
        M::property(
            "Footnote", 1, 1, [](W &w, Arguments &a) -> Value { return w.wrapper.Footnote(footnote(a)); },
            [](W &w, Arguments &a, const Value &v) { w.wrapper.setFootnote(footnote(a), v.toText()); }),
        M::method("FootnoteSymbol", 1, 1, [](W &w, Arguments &a) -> Value { return w.wrapper.FootnoteSymbol(footnote(a)); }),
        M::method("ClearFootnotes", 0, 0, [](W &w, Arguments &) { w.wrapper.ClearFootnotes(); }),
        M::property(
            "FootnoteStyle", [](W &w, Arguments &) -> Value { return w.wrapper.FootnoteStyle(); },
            [](W &w, Arguments &, const Value &v) { w.wrapper.setFootnoteStyle(v.toInt()); }),

        // Pictures
        M::method("Picture", 5, 6,
                  [](W &w, Arguments &a) {
                      w.wrapper.Picture(a.text(0), a.number(1), a.number(2), a.number(3), a.number(4),
                                        !a.isMissing(5) && !a[5].isEmpty() && a.boolean(5));
                  }),
        M::method("DrawBitmap", 5, 7,
                  [](W &w, Arguments &a) {
                      w.wrapper.DrawBitmap(a.text(0), a.number(1), a.number(2), a.number(3), a.number(4), a.integer(5, 10),
                                           a.boolean(6, false));
                  }),
        M::method("CalcPicture", 3, 3,
                  [](W &w, Arguments &a) {
                      if (const auto size = w.wrapper.CalcPicture(a.text(0)))
                          giveSize(a, 1, *size);
                  }),
        M::method("LoadPicture", 1, 1,
                  [](W &, Arguments &a) -> Value {
                      if (!FileExists(a.text(0)))
                          throw ScriptError(PageError::FileNotFound);
                      const QImage image = loadPicture(realPath(a.text(0)));
                      if (image.isNull())
                          throw PageError{PageError::InvalidPicture, u"Invalid picture"_qs};
                      return makeShared<PictureObject>(image);
                  }),
        M::method("SetBodyFormatObject", 1, 1, [](W &w, Arguments &a) { w.bodyFormat = Shared(objectOf<clsBodyFormat>(a)); }),
        M::method("DrawBodyPartsPicture", 5, 5, drawBody<&Wrapper::DrawBodyPartsPicture>),
        M::method("DrawBodyPartsPictureCache", 5, 5, drawBody<&Wrapper::DrawBodyPartsPictureCache>),
        M::method("BodyPartsPictureOptimalSize", 2, 2,
                  [](W &w, Arguments &a) { giveSize(a, 0, w.wrapper.naturalSize(bodyPictureSize)); }),
        M::method("DrawShieldArcPicture", 5, 13, drawShield<&Wrapper::DrawShieldArcPicture>),
        M::method("DrawShieldArcPictureUsingCache", 5, 13, drawShield<&Wrapper::DrawShieldArcPictureUsingCache>),
        M::method("ShieldArcPictureOptimalSize", 2, 2,
                  [](W &w, Arguments &a) { giveSize(a, 0, w.wrapper.naturalSize(shieldPictureSize)); }),

        // The run
        own<&Wrapper::ScriptFile>("ScriptFile"),
        own<&Wrapper::ExportMode>("ExportMode"),
        own<&Wrapper::AbortPrintjob>("AbortPrintjob"),
        own<&Wrapper::InQuickView>("InQuickView"),
        editBarFormat<&EditBarFormats::ad>("EditBarAdFormat"),
        editBarFormat<&EditBarFormats::skill>("EditBarSkillFormat"),
        editBarFormat<&EditBarFormats::equipment>("EditBarEquipmentFormat"),
        M::method("DebugLog", 1, 2, [](W &w, Arguments &a) { w.wrapper.DebugLog(a.text(0), a.integer(1, 0)); }),
        M::method("InCatList", 2, 2, [](W &, Arguments &a) -> Value { return IsInList(a.text(0), a.text(1)); }),
        M::method("KIVVer", 0, 0, [](W &, Arguments &) -> Value { return VersionText(); }),
        M::property("SysPathToSheets", [](W &, Arguments &) -> Value { return folders().sheets; }),
    };
    return table;
}
