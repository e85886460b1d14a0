#include "richtext.h"
#include "textlayout.h"

#include <gtest/gtest.h>

namespace {

/// "plain [bold] /italic/", paragraphs separated by "|".
QString marked(const RichText &text)
{
    QStringList paragraphs;
    for (const RichParagraph &paragraph : text) {
        QString line;
        for (const RichRun &run : paragraph.runs) {
            const QString mark = run.format.bold ? u"[%1]"_qs : run.format.italic ? u"/%1/"_qs : u"%1"_qs;
            line += mark.arg(run.text);
        }
        paragraphs << line;
    }
    return paragraphs.join(u'|');
}

struct RichCase
{
    const char *name;
    const char *text;
    bool isRich;
    const char *expected;
};
class RichTextReads : public testing::TestWithParam<RichCase>
{ };

TEST_P(RichTextReads, Text)
{
    const QString text = QString::fromUtf8(GetParam().text);
    EXPECT_EQ(isRichText(text), GetParam().isRich);
    EXPECT_EQ(marked(readRichText(text, {})), QString::fromUtf8(GetParam().expected));
}

constexpr RichCase richCases[] = {
    {"Enclosed", "{plain}", true, "plain"},
    {"BoldGroup", "{\\b Name:} Bob", true, "[Name:] Bob"},
    {"NoGroup", "ST \\b 12", false, "ST [12]"},
    {"LoneBraces", "a {b} c", false, "a b c"},
    {"TwoGroups", "{a} {b}", false, "a b"},
    {"OtherWords", "see {C:\\bin\\x} here", false, "see C: here"},
    {"SubstituteSkipped", "{\\u8734?}", true, "∞"},
    {"SubstituteEndsWithGroup", "({\\u8734})", true, "(∞)"},
    {"HexSubstitute", "{\\u8734\\'3f!}", true, "∞!"},
    {"CodeOfAnotherLanguage", "{ \"a\": \"b\\u8217s\" }\n", false, " \"a\": \"b’\" |"},
    {"Unclosed", "{\\b a", true, "[a]"},
    {"TooManyClosed", "{\\i a}}} b", true, "/a/ b"},
    {"Document", "{\\rtf1{\\fonttbl{\\f0 Arial;}}{\\colortbl;}{\\*\\x y}{\\info{\\title t}}a\r\nb\\par c\\par }", true, "ab|c"},
    {"LineEndsOfSnippets", "{\\b a}\r\nb", true, "[a]|b"},
};
INSTANTIATE_TEST_SUITE_P(Texts, RichTextReads, testing::ValuesIn(richCases), [](const auto &info) { return info.param.name; });

TEST(RichText, TakesFontsSizesAndColors)
{
    const RichText text =
        readRichText(u"{\\rtf1{\\fonttbl{\\f0\\fswiss Arial;}{\\f1 Courier New;}}{\\colortbl ;\\red255\\green0\\blue0;}"
                     "\\pard\\qc\\li720\\f1\\fs30\\cf1 x}",
                     {});
    const TextFormat &format = text[0].runs[0].format;
    EXPECT_EQ(format.fontName, u"Courier New");
    EXPECT_EQ(format.fontSize, 15);
    EXPECT_EQ(format.color, qRgb(255, 0, 0));
    EXPECT_EQ(text[0].alignment, Alignment::Center);
    EXPECT_EQ(text[0].indentLeft, 720);
}

TEST(RichText, EscapedTextComesBack)
{
    const QString text = u"a\\b {c}\t<d> é \U0001F600 שלום"_qs;
    EXPECT_EQ(plainTextFromRtf(u"{\\rtf1 "_qs + rtfEscaped(text) + u"}"_qs), text);
}

TextFormat times(double size, bool bold = false)
{
    TextFormat format{u"Times New Roman"_qs, size};
    format.bold = bold;
    return format;
}

double widthOf(QStringView text) { return measureText(readPlainText(text, times(10))).width(); }

// In thousandths of the size, "D" and "X" are 722 wide in bold Times, and a line is 1149 high.
TEST(Measuring, FollowsTheFontsDesign)
{
    const QSizeF size = measureText(readPlainText(u"DX", times(11, true)));
    EXPECT_NEAR(size.width(), 1.444 * 220, 0.5);
    EXPECT_EQ(size.height(), 253);
    EXPECT_NEAR(widthOf(u"AVA fi"), widthOf(u"A") * 2 + widthOf(u"V") + widthOf(u" ") + widthOf(u"f") + widthOf(u"i"), 0.1);
}

QString wrapped(QStringView text, double width)
{
    PageDocument document;
    TextFrame frame;
    frame.width = width;
    QStringList lines;
    for (const LaidLine &line : layText(readPlainText(text, times(10)), frame, document).lines)
        lines << line.text();
    return lines.join(u'|');
}

TEST(Layout, BreaksWhereReadersExpectIt)
{
    EXPECT_EQ(wrapped(u"one two three", widthOf(u"one two")), u"one two |three");
    EXPECT_EQ(wrapped(u"one two three", widthOf(u"one two") - 2), u"one |two |three");
    EXPECT_EQ(wrapped(u"well-known", widthOf(u"well-kno")), u"well-|known");
    EXPECT_EQ(wrapped(u"DX-15", widthOf(u"DX-1")), u"DX-1|5");
    EXPECT_EQ(wrapped(u"\U0001F600\U0001F600", 1), u"\U0001F600|\U0001F600");
    EXPECT_EQ(wrapped(u"a\r\n\nb", 5000), u"a||b");
    EXPECT_EQ(wrapped(u"", 100), u"");
}

TEST(Layout, AlignsBetweenTheEdges)
{
    PageDocument document;
    TextFrame frame;
    frame.width = 3000;
    constexpr std::pair<Alignment, double> shares[] = {{Alignment::Left, 0}, {Alignment::Center, 0.5}, {Alignment::Right, 1}};
    for (const auto &[alignment, share] : shares) {
        frame.alignment = alignment;
        const LaidLine line = layText(readPlainText(u"word ", times(10)), frame, document).lines[0];
        EXPECT_NEAR(line.x, (3000 - line.width) * share, 0.5);
    }
    frame.alignment = Alignment::Justify;
    const auto lines = layText(readPlainText(u"some words that fill more than one line of it", times(10)), frame, document).lines;
    ASSERT_GT(lines.size(), 1);
    EXPECT_NEAR(lines[0].width, 3000, 1);
    EXPECT_LT(lines.back().width, 2900);
}

} // namespace
