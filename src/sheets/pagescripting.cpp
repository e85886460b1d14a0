#include "pagescripting.h"

#include "folders.h"
#include "numbers.h"
#include "picturefile.h"
#include "scriptfiles.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

using P = PageControlObject;
using M = HostMember<P>;

namespace {

/// Belongs to the window in which the pages appear. A sheet may say it, and it changes nothing.
constexpr M ofTheWindow(const char *name)
{
    return M::property(name, [](P &, Arguments &) -> Value { return true; }, [](P &, Arguments &, const Value &) {});
}

/// A property with a getter and a setter of the control.
template<auto Get, auto Set>
constexpr M property(const char *name)
{
    return M::property(
        name, [](P &p, Arguments &) -> Value { return (p.control.*Get)(); },
        [](P &p, Arguments &, const Value &v) {
            if constexpr (std::is_same_v<decltype((p.control.*Get)()), int>)
                (p.control.*Set)(v.toInt());
            else
                (p.control.*Set)(lengthFrom(v));
        });
}

double length(const Arguments &a, int position) { return lengthFrom(a[position]); }

double length(const Arguments &a, int position, double missing)
{
    return a.isMissing(position) ? missing : lengthFrom(a[position]);
}

CellRange cells(const Arguments &a, int first)
{
    return {a.integer(first, -1), a.integer(first + 1, -1), a.integer(first + 2, -1), a.integer(first + 3, -1)};
}

/// "100 200 1500 200": pairs of twips.
QPolygonF pointsFrom(const QString &text)
{
    QPolygonF points;
    const QStringList numbers = text.split(QRegularExpression(u"[\\s,;]+"_qs), Qt::SkipEmptyParts);
    for (qsizetype i = 0; i + 1 < numbers.size(); i += 2)
        points << QPointF(leadingNumber(numbers[i]), leadingNumber(numbers[i + 1]));
    return points;
}

QImage pictureArgument(const Value &value)
{
    if (value.isText())
        return loadPicture(realPath(value.toText()));
    const auto *picture = dynamic_cast<PictureObject *>(value.toObject());
    if (!picture)
        throw ScriptError(ScriptError::TypeMismatch);
    return picture->image;
}

Value saveDocument(P &p, Arguments &a)
{
    p.control.SaveDoc(newFileForScript(a.text(0)), a.integer(2, 1), a.integer(3, 0));
    return {};
}

/// "<2000|>1000;Sword|400;Shield|60": the format, then the rows.
void printTable(P &p, Arguments &, const Value &table)
{
    const QString text = table.toText();
    const qsizetype end = text.indexOf(u';');
    p.control.AddTable(text.left(end), {}, end < 0 ? QString() : text.mid(end + 1));
}

/// A run writes its export by itself, when all of the sheet has gone well.
void endDocument(PageControl &control)
{
    const QScopedValueRollback later(control.ExportFile, QString());
    control.EndDoc();
}

/// The old way of calling: Printer.Action = 3.
void perform(P &p, Arguments &, const Value &action)
{
    switch (action.toInt()) {
    case 0: return;
    case 3: return p.control.StartDoc();
    case 4: return p.control.NewPage();
    case 5: return p.control.NewColumn();
    case 6: return endDocument(p.control);
    case 7: return p.control.KillDoc();
    default: throw ScriptError(PageError::InvalidValue, u"Invalid property value"_qs);
    }
}

} // namespace

std::span<const M> PageControlObject::members()
{
    using C = PageControl;
    static constexpr M table[] = {
        printing<&C::Paragraph>("Paragraph").standard(),
        printing<&C::Text>("Text"),
        printing<&C::TextRTF>("TextRTF"),
        printing<&C::CalcText>("CalcText"),
        printing<&C::CalcText>("CalcParagraph"),
        printing<&C::CalcTextRTF>("CalcTextRTF"),
        printing<&C::ExportRaw>("ExportRaw"),
        M::method("TextWidth", 1, 1, [](P &p, Arguments &a) -> Value { return p.control.TextWidth(a.text(0)); }),
        M::method("TextHeight", 1, 1, [](P &p, Arguments &a) -> Value { return p.control.TextHeight(a.text(0)); }),
        setting<&C::TextWid>("TextWid"),
        setting<&C::TextHei>("TextHei"),
        M::method("TextBox", 5, 8,
                  [](P &p, Arguments &a) {
                      p.control.TextBox(a.text(0), length(a, 1), length(a, 2), length(a, 3), length(a, 4), a.boolean(5, true),
                                        a.boolean(6, false), a.boolean(7, false));
                  }),

        action<&C::StartDoc>("StartDoc"),
        M::method("EndDoc", 0, 0, [](P &p, Arguments &) { endDocument(p.control); }),
        action<&C::KillDoc>("KillDoc"),
        action<&C::NewPage>("NewPage"),
        action<&C::NewColumn>("NewColumn"),
        M::method("StartOverlay", 1, 2, [](P &p, Arguments &a) { p.control.StartOverlay(a.integer(0)); }),
        action<&C::EndOverlay>("EndOverlay"),
        M::property(
            "Action", [](P &, Arguments &) -> Value { return 0; }, perform),
        setting<&C::DocName>("DocName"),
        M::property("ExportFile", [](P &p, Arguments &) -> Value { return p.control.ExportFile; }),
        M::property("ExportFormat", [](P &p, Arguments &) -> Value { return p.control.ExportFormat; }),
        M::method("SaveDoc", 1, 4, saveDocument),
        M::method("LoadDoc", 1, 1, [](P &p, Arguments &a) { p.control.LoadDoc(realPath(a.text(0))); }),
        M::property("PageCount", [](P &p, Arguments &) -> Value { return p.control.PageCount(); }),
        M::property("CurrentPage", [](P &p, Arguments &) -> Value { return p.control.CurrentPage(); }),
        property<&C::CurrentColumn, &C::setCurrentColumn>("CurrentColumn"),

        property<&C::PageWidth, &C::setPageWidth>("PageWidth"),
        property<&C::PageHeight, &C::setPageHeight>("PageHeight"),
        property<&C::PageWidth, &C::setPageWidth>("PaperWidth"),
        property<&C::PageHeight, &C::setPageHeight>("PaperHeight"),
        property<&C::PaperSize, &C::setPaperSize>("PaperSize"),
        property<&C::Orientation, &C::setOrientation>("Orientation"),
        setting<&C::MarginLeft>("MarginLeft"),
        setting<&C::MarginTop>("MarginTop"),
        setting<&C::MarginRight>("MarginRight"),
        setting<&C::MarginBottom>("MarginBottom"),
        setting<&C::MarginHeader>("MarginHeader"),
        setting<&C::MarginFooter>("MarginFooter"),
        setting<&C::CurrentX>("CurrentX"),
        setting<&C::CurrentY>("CurrentY"),
        setting<&C::IndentFirst>("IndentFirst"),
        setting<&C::IndentLeft>("IndentLeft"),
        setting<&C::IndentRight>("IndentRight"),
        setting<&C::IndentTab>("IndentTab"),
        setting<&C::SpaceBefore>("SpaceBefore"),
        setting<&C::SpaceAfter>("SpaceAfter"),
        setting<&C::LineSpacing>("LineSpacing"),
        setting<&C::Columns>("Columns"),
        setting<&C::ColumnSpacing>("ColumnSpacing"),
        setting<&C::TextAlign>("TextAlign"),
        setting<&C::TextAngle>("TextAngle"),
        setting<&C::PageBorder>("PageBorder"),

        M::property("Font",
                    [](P &p, Arguments &) -> Value {
                        C &c = p.control;
                        return makeShared<PageFontObject>(c.FontName, c.FontSize, c.FontBold, c.FontItalic, c.FontUnderline);
                    }),
        M::property("HdrFont",
                    [](P &p, Arguments &) -> Value {
                        C &c = p.control;
                        return makeShared<PageFontObject>(c.HdrFontName, c.HdrFontSize, c.HdrFontBold, c.HdrFontItalic,
                                                          c.HdrFontUnderline);
                    }),
        setting<&C::FontName>("FontName"),
        setting<&C::FontSize>("FontSize"),
        setting<&C::FontBold>("FontBold"),
        setting<&C::FontItalic>("FontItalic"),
        setting<&C::FontUnderline>("FontUnderline"),
        setting<&C::FontStrikethru>("FontStrikethru"),
        setting<&C::TextColor>("TextColor"),
        setting<&C::Header>("Header"),
        setting<&C::Footer>("Footer"),
        setting<&C::HdrFontName>("HdrFontName"),
        setting<&C::HdrFontSize>("HdrFontSize"),
        setting<&C::HdrFontBold>("HdrFontBold"),
        setting<&C::HdrFontItalic>("HdrFontItalic"),
        setting<&C::HdrFontUnderline>("HdrFontUnderline"),
        setting<&C::HdrColor>("HdrColor"),

        setting<&C::BackColor>("BackColor"),
        setting<&C::BrushColor>("BrushColor"),
        setting<&C::BrushStyle>("BrushStyle"),
        setting<&C::PenColor>("PenColor"),
        setting<&C::PenStyle>("PenStyle"),
        setting<&C::PenWidth>("PenWidth"),
        M::method("DrawLine", 4, 4,
                  [](P &p, Arguments &a) { p.control.DrawLine(length(a, 0), length(a, 1), length(a, 2), length(a, 3)); }),
        M::method("DrawRectangle", 4, 6,
                  [](P &p, Arguments &a) {
                      p.control.DrawRectangle(length(a, 0), length(a, 1), length(a, 2), length(a, 3), length(a, 4, 0),
                                              length(a, 5, 0));
                  }),
        M::method("DrawCircle", 3, 5,
                  [](P &p, Arguments &a) {
                      p.control.DrawCircle(length(a, 0), length(a, 1), length(a, 2), a.number(3, 0), a.number(4, 0));
                  }),
        M::method("DrawEllipse", 4, 6,
                  [](P &p, Arguments &a) {
                      p.control.DrawEllipse(length(a, 0), length(a, 1), length(a, 2), length(a, 3), a.number(4, 0),
                                            a.number(5, 0));
                  }),
        M::method("DrawPicture", 3, 7,
                  [](P &p, Arguments &a) {
                      p.control.DrawPicture(pictureArgument(a[0]), length(a, 1), length(a, 2), length(a, 3, 0), length(a, 4, 0),
                                            a.integer(5, 10), a.boolean(6, false));
                  }),
        M::property(
            "Polygon", [](P &, Arguments &) -> Value { return QString(); },
            [](P &p, Arguments &, const Value &v) { p.control.DrawPolygon(pointsFrom(v.toText()), true); }),
        M::property(
            "Polyline", [](P &, Arguments &) -> Value { return QString(); },
            [](P &p, Arguments &, const Value &v) { p.control.DrawPolygon(pointsFrom(v.toText()), false); }),
        setting<&C::X1>("X1"),
        setting<&C::Y1>("Y1"),
        setting<&C::X2>("X2"),
        setting<&C::Y2>("Y2"),
        M::property(
            "Picture", [](P &, Arguments &) -> Value { return Value::nothing(); },
            [](P &p, Arguments &, const Value &v) { p.control.setPicture(pictureArgument(v)); }),

        M::method("AddTable", 3, 6,
                  [](P &p, Arguments &a) {
                      p.control.AddTable(a.text(0), a.text(1), a.text(2), colorArgument(a, 3), colorArgument(a, 4),
                                         a.boolean(5, false));
                  }),
        M::property(
            "Table", [](P &, Arguments &) -> Value { return QString(); }, printTable),
        action<&C::StartTable>("StartTable"),
        action<&C::EndTable>("EndTable"),
        M::property(
            "TableCell", 1, 5,
            [](P &p, Arguments &a) -> Value { return valueOf(p.control.TableCell(TableSetting(a.integer(0)), cells(a, 1))); },
            [](P &p, Arguments &a, const Value &v) {
                p.control.setTableCell(TableSetting(a.integer(0)), variantOf(v), cells(a, 1));
            }),
        setting<&C::TableBorder>("TableBorder"),
        setting<&C::TablePen>("TablePen"),
        setting<&C::TablePenTB>("TablePenTB"),
        setting<&C::TablePenLR>("TablePenLR"),
        setting<&C::TableSep>("TableSep"),

        setting<&C::Device>("Device"),
        M::property("NDevices", [](P &p, Arguments &) -> Value { return int(p.control.Devices().size()); }),
        M::property("Devices", 1, 1, [](P &p, Arguments &a) -> Value { return p.control.Devices().value(a.integer(0)); }),
        setting<&C::Collate>("Collate"),
        setting<&C::ColorMode>("ColorMode"),
        setting<&C::Copies>("Copies"),
        setting<&C::Duplex>("Duplex"),
        setting<&C::PaperBin>("PaperBin"),
        setting<&C::PrintQuality>("PrintQuality"),
        setting<&C::ScaleOutput>("ScaleOutput"),
        setting<&C::TrueType>("TrueType"),
        M::method("PrintDialog", 1, 1, [](P &p, Arguments &a) -> Value { return p.control.PrintDialog(a.integer(0)); }),
        M::method("PrintDoc", 0, 3,
                  [](P &p, Arguments &a) {
                      if (!a.boolean(0, false) || p.control.PrintDialog(C::PrintSetup) != 0)
                          p.control.PrintDoc(a.integer(1, 0), a.integer(2, 0));
                  }),
        property<&C::PreviewPage, &C::setPreviewPage>("PreviewPage"),
        setting<&C::PreviewPages>("PreviewPages"),
        ofTheWindow("Enabled"),
        ofTheWindow("Visible"),
        ofTheWindow("Preview"),
        setting<&C::ZoomMode>("ZoomMode"),
        setting<&C::Zoom>("Zoom"),
    };
    return table;
}

template<auto Member>
constexpr HostMember<PageFontObject> fontPart(const char *name)
{
    return HostMember<PageFontObject>::property(
        name, [](PageFontObject &f, Arguments &) -> Value { return Member(f); },
        [](PageFontObject &f, Arguments &, const Value &v) { setSetting(Member(f), v); });
}

std::span<const HostMember<PageFontObject>> PageFontObject::members()
{
    using F = PageFontObject;
    static constexpr HostMember<F> table[] = {
        fontPart<[](F &f) -> QString & { return f.name; }>("Name").standard(),
        fontPart<[](F &f) -> double & { return f.size; }>("Size"),
        fontPart<[](F &f) -> bool & { return f.bold; }>("Bold"),
        fontPart<[](F &f) -> bool & { return f.italic; }>("Italic"),
        fontPart<[](F &f) -> bool & { return f.underline; }>("Underline"),
    };
    return table;
}

std::span<const HostMember<PictureObject>> PictureObject::members()
{
    using Member = HostMember<PictureObject>;
    static constexpr Member table[] = {
        // In hundredths of a millimetre, as pictures have always told their size.
        Member::property("Width", [](PictureObject &p, Arguments &) -> Value { return qRound(p.image.width() * 2540 / 96.0); }),
        Member::property("Height", [](PictureObject &p, Arguments &) -> Value { return qRound(p.image.height() * 2540 / 96.0); }),
    };
    return table;
}

double lengthFrom(const Value &value)
{
    constexpr struct
    {
        QStringView name;
        double twips;
    } units[] = {{u"in", 1440}, {u"cm", 567}, {u"mm", 56.7}, {u"pt", 20}};
    if (value.isText()) {
        const QString text = value.toText().trimmed();
        const LeadingNumber number = readLeadingNumber(text);
        const QStringView unit = QStringView(text).sliced(number.length).trimmed();
        for (const auto &[name, twips] : units) {
            if (number.length > 0 && unit.compare(name, Qt::CaseInsensitive) == 0)
                return number.value * twips;
        }
    }
    return value.toDouble();
}

std::optional<quint32> colorArgument(const Arguments &arguments, int position)
{
    if (arguments.isMissing(position) || arguments[position].isEmpty())
        return {};
    if (arguments[position].isText() && arguments.text(position).isEmpty())
        return {};
    const quint32 color = quint32(arguments.integer(position));
    return color != 0 ? std::optional(color) : std::nullopt;
}

Value valueOf(const QVariant &variant)
{
    switch (variant.typeId()) {
    case QMetaType::Bool: return variant.toBool();
    case QMetaType::Int: return variant.toInt();
    case QMetaType::UInt: return Value::fromLong(qint32(variant.toUInt()));
    case QMetaType::Double: return variant.toDouble();
    default: return variant.toString();
    }
}

QVariant variantOf(const Value &value)
{
    if (value.type() == Value::Boolean)
        return value.toBool();
    if (value.isNumber())
        return value.toDouble();
    return value.toText();
}
