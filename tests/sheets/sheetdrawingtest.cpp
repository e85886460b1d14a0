#include "folders.h"
#include "log.h"
#include "printwrapperscripting.h"
#include "prompts.h"
#include "scripthost.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

namespace {

class KeptReports : public Prompts
{
public:
    void report(Severity, const QString &text, const QString &) override { texts << text; }
    QStringList texts;
};

/// A sheet under way, with the objects that a run gives it.
class Sheet : public testing::Test
{
protected:
    Sheet()
    {
        preview->wrapper.SetPrintPreviewObject(&page);
        preview->bodyFormat = format;
        host.addObject(u"Preview"_qs, preview, true);
        host.addObject(u"Printer"_qs, makeShared<PageControlObject>(page));
        host.addObject(u"BodyFormat"_qs, format);
        page.StartDoc();
    }
    ~Sheet() override { folders() = Folders::under(); }

    /// Runs the statements and returns what was assigned to "result".
    QString run(const QString &code)
    {
        host.clearError();
        host.addCode(u"result = Empty\n"_qs + code);
        if (host.error().number != 0)
            return u"Error %1"_qs.arg(host.error().number);
        return host.evaluate(u"result"_qs)->toText();
    }

    template<class Item> std::vector<Item> drawn() const
    {
        std::vector<Item> items;
        for (const PageItem &item : page.document().pages.back()->items) {
            if (const auto *wanted = std::get_if<Item>(&item))
                items.push_back(*wanted);
        }
        return items;
    }

    KeptReports prompts;
    PageControl page;
    Shared<PrintWrapperObject> preview = makeShared<PrintWrapperObject>(prompts);
    Shared<clsBodyFormat> format = makeShared<clsBodyFormat>();
    ScriptHost host{prompts};
};

struct SheetCase
{
    const char *name;
    const char *code;
    const char *expected;
};

class SheetMember : public Sheet, public testing::WithParamInterface<SheetCase>
{ };

TEST_P(SheetMember, Gives) { EXPECT_EQ(run(QString::fromUtf8(GetParam().code)), QString::fromUtf8(GetParam().expected)); }

// clang-format off
constexpr SheetCase sheetCases[] = {
    {"StartsInInches", "result = ScaleMode", "0"},
    {"Centimetres", "ScaleMode = 1: MarginLeft = 2: result = Printer.MarginLeft & \" \" & MarginLeft", "1134 2"},
    {"UnknownUnitIsInches", "ScaleMode = 7: CurrentX = 1: result = ScaleMode & \" \" & Printer.CurrentX", "0 1440"},
    {"Twips", "ScaleMode = 2: CurrentX = 720: result = Printer.CurrentX", "720"},
    {"NegativeFontSize", "FontSize = 9: FontSize = -3: result = FontSize", "9"},
    {"HalfPointsReadEven", "Printer.FontSize = 10.5: a = FontSize: Printer.FontSize = 11.5: result = a & FontSize",
     "1012"},
    {"RawFont", "Printer.Font.Size = 14: Printer.HdrFont.Bold = True: result = FontSize & HeaderFontBold", "14True"},
    {"LengthsWithUnits", "Printer.MarginLeft = \"1.5in\": Printer.CurrentX = \"2 cm\": Printer.CurrentY = \"30\": result = "
                         "Printer.MarginLeft & \" \" & Printer.CurrentX & \" \" & Printer.CurrentY", "2160 1134 30"},
    {"PrinterIsItsParagraph", "y = Printer.CurrentY: Printer = \"a\": result = (Printer.CurrentY > y)", "True"},
    {"OtherObjectsStay", "Preview = 1", "Error 501"},
    {"MeasuresTabs", "IndentTab = 0: result = TextWidth(\"a\" & vbTab & \"b\") > 0.5", "True"},
    {"Overlay", "NewPage: Printer.StartOverlay 1: a = CurrentPage: Printer.EndOverlay: result = a & CurrentPage", "12"},
    {"UnknownStyles", "BrushStyle = 9: PenStyle = 7: a = PenStyle: PenStyle = 6: result = BrushStyle & a & PenStyle",
     "006"},
    {"OrientationStartsAnew", "NewPage: Orientation = 1: result = CurrentPage & PageWidth", "111"},
    {"TextReadsEmpty", "Text = \"abc\": result = \"[\" & Text & \"]\"", "[]"},
    {"TextKeepsLine", "y = CurrentY: Text = \"abc\": PrintAtLeft \"x\", 2: DrawBox 1, 1, 2, 2: result = (y = CurrentY)",
     "True"},
    {"ParagraphEndsLine", "y = Printer.CurrentY: PrintParagraph \"\": result = Printer.CurrentY - y = "
                          "Printer.TextHeight(\"X\")", "True"},
    {"CenterY", "ScaleMode = 2: h = TextHeight(\"X\"): result = ReturnCenterY(\"X\", 100, 100 + h + 20)", "110"},
    {"RichTextMeasured", "result = (TextWidth(\"{\\b Name:} Bob\") < TextWidth(\"Name: Bob__\"))", "True"},
    {"MeasureOnly", "ScaleMode = 2: y = CurrentY: TextBox \"one two three\", 0, 0, 700, 0, True, True\n"
                    "result = (TextHei > TextHeight(\"X\")) & (y = CurrentY)", "TrueTrue"},

    {"EmptyPageFollowsMargins", "MarginTop = 0.5: MarginLeft = 2: a = CurrentX & CurrentY: Text = \"x\": MarginTop = 3: result = "
                                "a & CurrentY", "20.50.5"},
    {"PlaceOfAScriptStays", "CurrentY = 4: MarginTop = 2: result = CurrentY", "4"},
    {"ColumnsBeginBelowTheTitle", "PrintParagraph \"Title\": y = CurrentY: Columns = 2: PrintParagraph \"left\": NewColumn: a = "
                                  "(CurrentY = y): NewPage: result = a & CurrentY", "True1"},
    {"NoTextBelowColumnsWithoutRoom", "CurrentY = PageHeight - MarginBottom - 0.4: PrintParagraph \"\": Columns = 2: FontSize = 40: "
                                      "PrintParagraph \"a\": result = CurrentPage & CurrentColumn", "21"},
    {"MoreColumnsBeginBelowTheOthers",
     "Columns = 2: PrintParagraph \"a\" & vbCrLf & \"b\": y = CurrentY: NewColumn: PrintParagraph \"right\": CurrentY = CurrentY + "
     "0.01: Columns = 3: PrintParagraph \"c\": result = (CurrentX = MarginLeft) & (CurrentY > y): NewColumn: result = result & "
     "(CurrentY = y)",
     "TrueTrueTrue"},
    {"ColumnsBeginAboveIfAScriptWantsIt", "DrawBox 1, 1, 2, 2: CurrentY = 5: Columns = 2: CurrentY = 2.5: PrintParagraph "
                                          "\"left\": NewColumn: result = CurrentY", "2.5"},

    {"FontItem", "f = \" Arial |10.5|TRUE|no\": result = ReturnFontName(f) & ReturnFontSize(f) & ReturnFontBold(f) & "
                 "ReturnFontItalic(f) & ReturnFontBold(\"Arial|10\")", "Arial10-100"},
    {"StyleByAnyCase", "a = FontStyleNew(\"Body\", \"Times New Roman|9\"): result = a & FontStyleSize(\"BODY\") & "
                       "FontStyleName(1)", "09Times New Roman"},
    {"TakenStyleStays", "FontStyleNew \"body\", \"Arial|9\": FontStyleNew \"BODY\", \"Arial|12\": result = "
                        "FontStyleSize(\"body\")", "9"},
    {"NumberIsAPosition", "FontStyleNew \"2\", \"Arial|9\": result = FontStyleSize(\"2\")", "Error 9"},
    {"UnknownStyle", "SetFontStyle \"none\"", "Error 5"},
    {"LargestStyleInTwips",
     "FontStyleNew \"a\", \"Arial|9\": FontStyleNew \"b\", \"Arial|20\": FontSize = 11: h = "
     "ReturnLargerFontStyleHeight(\"X\", \"a, 2\"): b = FontSize: SetFontStyle \"b\": result = "
     "(h = Printer.TextHeight(\"X\")) & b", "True11"},

    {"RtfBlocks",
     "RTFBlockProcess \"{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}{\\colortbl ;\\red0\\green0\\blue0;}Line one\\par Line "
     "two\\par }\"\nresult = RTFBlockCount & RTFHeader & \"|\" & RTFBlock(1) & \"|\" & RTFBlock(3) & \"|\" & RTFBlock(4)",
     "3\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}{\\colortbl ;\\red0\\green0\\blue0;}|Line one\\par |\\par |"},
    {"RtfBlocksBelowEachOther",
     "RTFBlockProcess \"{\\rtf1{\\colortbl;}one\\par two\\par }\": y = Printer.CurrentY: For i = 1 To 2: TextRTF = \"{\" & "
     "RTFHeader & RTFBlock(i) & \"}\": Next: result = (Printer.CurrentY - y = 2 * Printer.TextHeight(\"X\"))", "True"},
    {"NoColorsNoBlocks", "RTFBlockProcess \"{\\rtf1 a\\par }\": result = RTFBlockCount & RTFHeader & RTFBlock(1)", "0"},
    {"PlainText", "result = PlainText(\"{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}{\\colortbl ;}a \\{b\\} \\'e9\\u8734?\\par "
                  "}\")", "a {b} é∞"},

    {"FootnoteSymbols", "a = AddFootnote(\"x\"): b = AddFootnote(\"X\"): result = a & b & AddFootnote(\"x\") & "
                        "FootnoteCount", "*†*2"},
    {"FootnoteSeries", "result = FootnoteSymbol(5) & \" \" & FootnoteSymbol(6) & \" \" & FootnoteSymbol(10) & \" \" & "
                       "FootnoteSymbol(12)", "¶ ** ¶¶ †††"},
    {"FootnoteNumbers", "AddFootnote \"a\": AddFootnote \"b\": FootnoteStyle = -1: result = FootnoteStyle & "
                        "AddFootnote(\"c\") & Footnote(0) & Footnote(2) & Footnote(4)", "13b"},
    {"FootnoteZero", "result = FootnoteSymbol(0)", "Error 9"},
    {"FootnoteFarAway", "result = FootnoteSymbol(40000)", "Error 6"},
    {"FootnoteReplaced", "AddFootnote \"a\": Footnote(1) = \"b\": Footnote(2) = \"c\": a = Footnote(1): ClearFootnotes: "
                         "result = a & FootnoteCount & AddFootnote(\"n\")", "b0*"},

    {"Category", "result = InCatList(\"Skills\", \"Spells, skills\") & InCatList(\" skills\", \"Skills\")", "TrueFalse"},
    {"BodyFormatDefaults",
     "With BodyFormat: result = .ShrinkToFit & .MinShrinkSize & .DrawAreaBoxes & .PrintDBValues & .PrintHPValues & "
     ".FontName & .FontSize & .BodyParts.Count: End With", "True4TrueTrueFalseArial100"},
    {"BodyFormatLimits",
     "With BodyFormat: .MinShrinkSize = 2: a = .MinShrinkSize: .MinShrinkSize = 60: .FontName = \"\": .FontSize = -3: "
     "result = a & .MinShrinkSize & .FontName & .FontSize: End With", "450Arial10"},
    {"OptimalSizes", "BodyPartsPictureOptimalSize w, h: ScaleMode = 2: ShieldArcPictureOptimalSize a, b: result = w & "
                     "\" \" & h & \" \" & a & \" \" & b", "3.125 4.6875 2175 2175"},
    {"UnknownMask",
     "Class Fighter: Public ShieldFacingHexMask: Public Property Get ShieldFacingDB(s): ShieldFacingDB = s: End Property: "
     "End Class\nSet c = New Fighter: c.ShieldFacingHexMask = \"+-+-+-\": DrawShieldArcPicture c, 1, 1, 1, 1",
     "Error 326"},

    {"TableCells",
     "StartTable: AddTable \"<1|>2\", \"a|b\", \"c|d;e|f\", 0, 0, False: TableColumnWidth(2) = 1: TableCellText(1, 1, 2, 1) "
     "= \"x\"\nTableInsertRow 1: result = TableRows & TableColumns & TableColumnWidth(2) & TableCellText(3, 1, 3, 1) & "
     "TableCellText(0, 2, 0, 2): EndTable", "321xb"},
    {"RowsBeforeColumns",
     "StartTable: TableRows = 2: AddTable \"<1|>1\", \"\", \"a|b\", 0, 0, True: TableCellText(1, 1, 2, 2) = \"x\": result = "
     "TableRows & TableColumns & TableCellText(2, 2, 2, 2) & TableCellText(3, 2, 3, 2): EndTable",
     "32xb"},
    {"NoSuchCell", "StartTable: AddTable \"1\", \"\", \"a\", 0, 0, False: result = TableCellText(2, 1, 2, 1)", "Error 9"},
    {"FontSizeOfCellsIsANumber",
     "StartTable: AddTable \"1\", \"\", \"a\", 0, 0, False: TableCellFontSize(1, 1, 1, 1) = \"big\"", "Error 13"},
    {"TablePenInTwips", "TablePen = 20: result = TablePen & \" \" & Printer.TablePen", "20 20"},

    {"EditBarOfFixedCells", "ScaleMode = 2: t = \"barwidth=1000|<Name+600|>Points+400\": EditBarAdFormat = t: "
                            "EditBarSkillFormat = t: result = EditBarAdFormat & \" \" & EditBarSkillFormat",
     "<Name%60.0|>Points%40.0 barwidth=1000|<Name+600.0|>Points+400.0"},
    {"EditBarShares", "ScaleMode = 2: EditBarAdFormat = \"barwidth=510|<Name%50|UpDown|>Points%50\": result = "
                      "EditBarAdFormat", "<Name%25.0|UpDown|>Points%25.0"},
    {"EditBarDefaults", "ScaleMode = 2: EditBarAdFormat = \"<Name%78|UpDown%4.6|>Points%12.4\": result = "
                        "EditBarAdFormat", "<Name%82.3081|UpDown%4.8541|>Points%13.0849"},
    {"EditBarWholeWidth", "EditBarSkillFormat = \"barwidth=1.5|\": result = EditBarSkillFormat", "barwidth=2880|"},
    {"EditBarEmpty", "EditBarSkillFormat = \"\": EditBarAdFormat = \"\": result = EditBarSkillFormat & EditBarAdFormat",
     "barwidth=5535|"},
    {"EditBarFailureKeepsFormat", "EditBarAdFormat = \"a%1\": On Error Resume Next: EditBarAdFormat = \"barwidth=0|a+1|b%1\": "
                                  "result = Err.Number & EditBarAdFormat", "11a%100.0"},
};
// clang-format on
INSTANTIATE_TEST_SUITE_P(Members, SheetMember, testing::ValuesIn(sheetCases), [](const auto &info) { return info.param.name; });

TEST_F(Sheet, PlacesTextByItsWidth)
{
    const double width = page.TextWidth(u"word"_qs);
    run(u"PrintAtLeft \"word\", 1: PrintCentered \"word\", 1, 3: PrintAtRight \"word\", 3: PrintAtCenter \"word\", 2"_qs);
    const auto lines = drawn<PlacedLine>();
    ASSERT_EQ(lines.size(), 4);
    EXPECT_EQ(lines[0].position.x(), 1440);
    EXPECT_NEAR(lines[1].position.x(), 2880 - width / 2, 0.5);
    EXPECT_EQ(lines[2].position.x(), 4320 - width);
    EXPECT_NEAR(lines[3].position.x(), 2880 - width / 2, 0.5);
}

TEST_F(Sheet, BoxThrowsAShadowOfTwoStrips)
{
    run(u"PenColor = 5: BrushColor = 6: BrushStyle = 3: DrawBox 1, 1, 2, 2"_qs);
    const auto shapes = drawn<Shape>();
    ASSERT_EQ(shapes.size(), 3);
    EXPECT_EQ(shapes[0].box, QRectF(2880, 1512, 72, 1440));
    EXPECT_EQ(shapes[1].box, QRectF(1512, 2880, 1440, 72));
    EXPECT_EQ(shapes[2].box, QRectF(1440, 1440, 1440, 1440));
    EXPECT_EQ(shapes[0].brush.color, qRgb(0xDD, 0xDD, 0xDD));
    EXPECT_EQ(page.PenColor, 5);
    EXPECT_EQ(page.BrushColor, 6);
    EXPECT_EQ(page.BrushStyle, 3);
}

TEST_F(Sheet, ListsRepeatTheirHeaderInColumnsBelowATitle)
{
    run(u"CurrentY = 8: PrintParagraph \"Title\": Columns = 2: For i = 1 To 15: AddTable \"<1\", \"Name\", i, 0, 0, True: Next"_qs);
    const auto parts = drawn<PlacedTable>();
    ASSERT_EQ(parts.size(), 2);
    EXPECT_EQ(parts[1].position.y(), parts[0].position.y());
    EXPECT_TRUE(parts[1].withHeader);
}

TEST_F(Sheet, ColorsComeBackAfterAFailure)
{
    EXPECT_EQ(run(u"PenColor = 5: DrawLine 1, 1, 1e300, 1, 9"_qs), u"Error 380");
    EXPECT_EQ(page.PenColor, 5);
}

TEST_F(Sheet, TableWidthsAreInTheSheetsUnit)
{
    clsPrintWrapper &wrapper = preview->wrapper;
    EXPECT_EQ(wrapper.tableFormatInTwips(u"<1.5|>2"_qs), u"<2160|>2880");
    EXPECT_EQ(wrapper.tableFormatInTwips(u"1.234|0|abc|"_qs), u"1771.2|0|abc|");
    wrapper.setScaleMode(1);
    EXPECT_EQ(wrapper.tableFormatInTwips(u"1.234|0|abc|"_qs), u"697.41|0|abc|");
}

TEST_F(Sheet, WrongFontSizeIsReportedAndCostsOnlyTheSize)
{
    run(u"FontStyleNew \"x\", \"Courier New|big|true\": SetFontStyle \"x\""_qs);
    EXPECT_EQ(prompts.texts, QStringList{u"clsPrintWrapper:FontStyleNew: Error 13: Type mismatch"_qs});
    EXPECT_EQ(page.FontName, u"Courier New");
    EXPECT_TRUE(page.FontBold);
}

TEST_F(Sheet, PicturesKeepTheirProportions)
{
    QTemporaryDir folder;
    const QString file = folder.filePath(u"wide.png"_qs);
    QImage(200, 100, QImage::Format_RGB32).save(file);
    run(u"Picture \" %1 \", 1, 1, 1, 1: w = 7: CalcPicture \"%1\", w, h: result = w & h"_qs.arg(file));
    EXPECT_EQ(page.CurrentY, 1440 + 720);
    run(u"Picture \"%1\", 1, 1, 1, 1, True"_qs.arg(file));
    EXPECT_EQ(page.CurrentY, 2880);
    run(u"Picture \"%1\", 1, 1, 1, 1: Picture \"\", 1, 1, 1, 1: Picture \"%1x\", 1, 1, 1, 1"_qs.arg(file));
    EXPECT_EQ(run(u"result = LoadPicture(\"%1\").Width > 0"_qs.arg(file)), u"True"_qs);
    const auto pictures = drawn<PlacedPicture>();
    ASSERT_EQ(pictures.size(), 3);
    EXPECT_EQ(pictures[0].box, QRectF(1440, 1440, 1440, 720));
    EXPECT_EQ(Log::instance().lines().back().text, u"  Picture file '%1x' not found; not printing"_qs.arg(file));
}

TEST_F(Sheet, MissingBitmapBecomesACross)
{
    QTemporaryDir folder;
    folders().sheets = folder.path() + u'/';
    run(u"DrawBitmap \"map.bmp\", 1, 1, 2, 2"_qs);
    EXPECT_EQ(drawn<PlacedPicture>().size(), 1);
    EXPECT_EQ(Log::instance().lines().back().text, u"Print:DrawBitmap: File not found: "_qs + folder.path() + u"/map.bmp"_qs);
}

TEST_F(Sheet, MayOnlyAddFilesOfTheUser)
{
    QTemporaryDir documents, elsewhere;
    folders().documents = documents.path() + u'/';
    const QString own = documents.filePath(u"page.doc"_qs);
    EXPECT_EQ(run(u"Printer.SaveDoc \"%1\""_qs.arg(own)), u"");
    EXPECT_EQ(run(u"Printer.SaveDoc \"%1\""_qs.arg(own)), u"Error 70");
    EXPECT_EQ(run(u"Printer.SaveDoc \"%1\""_qs.arg(elsewhere.filePath(u"page.doc"_qs))), u"Error 70");
}

// A character as sheets see it, made by the script itself.
constexpr const char *fighter = R"(
Class Location
    Public Name, DR, DB, HP, Display, PosX, PosY
End Class
Class Locations
    Public Count, Parts(3)
    Public Default Property Get Item(i)
        Set Item = Parts(i)
    End Property
    Public Sub Add(n, shown, x)
        Count = Count + 1
        Set l = New Location
        l.Name = n: l.DR = "2": l.DB = "1": l.HP = "9": l.Display = shown: l.PosX = x: l.PosY = 100
        Set Parts(Count) = l
    End Sub
End Class
Class Person
    Public Body, ShieldFacingHexMask
    Public Property Get ShieldFacingDB(side)
        ShieldFacingDB = side
    End Property
End Class
Set someone = New Person
Set someone.Body = New Locations
someone.ShieldFacingHexMask = "++++--"
someone.Body.Add "Torso", -1, 10.5
someone.Body.Add "Hidden", 0, 50
someone.Body.Add "Feet", -1, 200
)";

TEST_F(Sheet, BodyBoxesTakeTheirLookByPosition)
{
    ASSERT_EQ(run(QString::fromLatin1(fighter)
                  + u"BodyFormat.InitializeBody someone: BodyFormat.BodyParts(\"feet\").TextColor = 255\n"
                    "result = BodyFormat.BodyParts.Count"_qs),
              u"3");
    const Value someone = *host.evaluate(u"someone"_qs);
    const BodyPicture picture = format->picture(*someone.toObject());
    ASSERT_EQ(picture.boxes.size(), 2);
    EXPECT_EQ(picture.boxes[0].position, QPoint(10, 100));
    EXPECT_EQ(picture.boxes[0].lines, (QStringList{u"DR: 2"_qs, u"DB: 1"_qs}));
    EXPECT_EQ(picture.boxes[1].textColor, qRgb(255, 0, 0));
    format->PrintHPValues = true;
    EXPECT_EQ(format->picture(*someone.toObject()).boxes[0].lines.back(), u"HP: 9");
}

TEST_F(Sheet, BodyPictureWaitsForItsShield)
{
    EXPECT_EQ(run(QString::fromLatin1(fighter) + u"DrawBodyPartsPictureCache someone, 1, 1, 3, 4.5"_qs), u"Error 9");
    run(u"BodyFormat.InitializeBody someone: DrawBodyPartsPictureCache someone, 1, 1, 3, 4.5"_qs);
    EXPECT_TRUE(drawn<PlacedPicture>().empty());
    EXPECT_EQ(run(u"DrawShieldArcPictureUsingCache someone, 1, 3, 1, 1, False"_qs), u"");
    const auto pictures = drawn<PlacedPicture>();
    ASSERT_EQ(pictures.size(), 1);
    EXPECT_EQ(pictures[0].box, QRectF(1440, 1440, 4320, 6480));
    // The top hex of the shield: 96 dots to the right and 288 down, scaled from 145 dots to 96.
    const QImage &image = pictures[0].image;
    const double scale = image.width() / 300.0;
    const QPoint top(int((96 + 70 * 96 / 145.0) * scale), int((288 + 25 * 96 / 145.0) * scale));
    EXPECT_EQ(image.pixel(top), qRgb(255, 198, 198));
}

TEST_F(Sheet, EqualLocationsCannotBothBeFormatted)
{
    EXPECT_EQ(run(QString::fromLatin1(fighter) + u"someone.Body(3).Name = \"TORSO\": BodyFormat.InitializeBody someone"_qs),
              u"Error 457");
    EXPECT_EQ(run(u"result = BodyFormat.BodyParts.Count"_qs), u"2");
}

TEST_F(Sheet, CollectionKeepsOrderAndKeys)
{
    host.addObject(u"Fields"_qs, makeShared<ScriptCollection>());
    EXPECT_EQ(run(u"Fields.Add 1: Fields.Add 2, \"Two\": Fields.Add 3, , 1: Fields.Remove \"two\"\n"
                  "For Each f In Fields: result = result & f: Next\nresult = result & Fields.Count & Fields(2)"_qs),
              u"3121");
    EXPECT_EQ(run(u"Fields.Add 1, \"a\": Fields.Add 1, \"A\""_qs), u"Error 457");
    EXPECT_EQ(run(u"result = Fields(9)"_qs), u"Error 9");
    EXPECT_EQ(run(u"result = Fields(\"zz\")"_qs), u"Error 5");
}

} // namespace
