#include "richdocument.h"
#include "richtext.h"
#include "textsplitter.h"

#include <QBuffer>
#include <QImage>
#include <QTextCursor>
#include <QTextDocument>

#include <gmock/gmock.h>

namespace {

QString pictureGroup(const QImage &image)
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    image.save(&buffer, "PNG");
    return u"{\\pict{\\*\\picprop}\\picscalex50\\pngblip\\picw9 "_qs + QString::fromLatin1(bytes.toHex()) + u'}';
}

QString edited(const QString &rtf)
{
    QTextDocument document;
    readIntoDocument(rtf, document);
    return rtfFromDocument(document);
}

} // namespace

TEST(RichDocuments, StayTheSameOverManyRounds)
{
    QImage dot(4, 4, QImage::Format_RGB32);
    dot.fill(Qt::red);
    const QString picture = pictureGroup(dot);
    const QString drawing = u"{\\object\\objemb{\\*\\objdata 00ff}}"_qs;
    const QString text = u"{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}{\\f1 Courier New;}}{\\colortbl ;\\red255\\green0\\blue0;}"
                         "\\pard\\qc\\li300\\fi-150\\f0\\fs22 One {\\b bold \\i both}\\cf1 red\\cf0\\f1\\fs30 large\\par "
                         "\\par \\pard x\\super 2\\nosupersub  {\\ul\\strike y}\\tab \\{a\\\\b\\} \\u21073?\\line next "_qs
        + picture + u" and "_qs + drawing + u"\\par }"_qs;
    const QString once = edited(text);
    QString often = once;
    for (int round = 0; round < 5; ++round)
        often = edited(often);
    EXPECT_EQ(often, once);
    EXPECT_EQ(once.count(picture), 1);
    EXPECT_EQ(once.count(drawing), 1);
    const QString plain = plainTextFromRtf(once);
    EXPECT_EQ(plain.trimmed(), plainTextFromRtf(text).trimmed());

    // What one sees is the same, too.
    const auto runs = [](const QString &rtf) {
        QStringList seen;
        for (const RichParagraph &paragraph : readRichText(rtf, {})) {
            seen += u"%1 %2 %3"_qs.arg(paragraph.indentLeft).arg(paragraph.indentFirst).arg(int(paragraph.alignment.value_or(Alignment::Left)));
            for (const RichRun &run : paragraph.runs) {
                const TextFormat &f = run.format;
                if (!run.text.trimmed().isEmpty())
                    seen += run.text.trimmed() + u"|%1|%2|%3%4%5%6%7|%8"_qs.arg(f.fontName).arg(f.fontSize).arg(f.bold).arg(f.italic).arg(f.underline).arg(f.strikeout).arg(f.script).arg(f.color);
            }
        }
        return seen;
    };
    EXPECT_EQ(runs(once).filter(u"|"_qs), runs(text).filter(u"|"_qs));
}

/// Sheets take the head with the colours and each paragraph by itself.
TEST(RichDocuments, CanBeTakenApartBySheets)
{
    QTextDocument document;
    QTextCursor cursor(&document);
    cursor.insertHtml(u"<p>one <b>two</b></p><ul><li>three</li></ul><p style='color:red'>fo}ur</p>"_qs);
    const QString rtf = rtfFromDocument(document);
    const qsizetype head = rtf.indexOf(u'}', rtf.indexOf(u"\\colortbl"));
    ASSERT_GT(head, 0);
    EXPECT_TRUE(rtf.endsWith(u"\\par }"));
    const QStringList blocks = ParseStringToArray(rtf.sliced(head + 1).chopped(1), u"\\par ", Nesting::Braces);
    QStringList texts;
    for (const QString &block : blocks) {
        if (!block.isEmpty())
            texts += plainTextFromRtf(rtf.left(head + 1) + block + u"\\par }"_qs).trimmed();
    }
    EXPECT_THAT(texts, testing::ElementsAre(u"one two", testing::Truly([](const QString &t) { return t.endsWith(u"three"); }), u"fo}ur"));
}

TEST(RichDocuments, PutUpWithDamage)
{
    for (const QString &text : {u"{"_qs, u"{\\rtf1 {\\pict"_qs, u"{\\rtf1 {\\pict\\pngblip zz}"_qs, u"\\"_qs, u"{\\rtf1 a}}} b"_qs, u"plain {text"_qs,
                                u"{\\rtf1 \\{\\pict b\\}\\par }"_qs})
        EXPECT_EQ(edited(edited(text)), edited(text)) << qPrintable(text);
}
