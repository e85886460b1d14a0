#include "richdocument.h"

#include "richtext.h"

#include <QBuffer>
#include <QFontInfo>
#include <QImage>
#include <QPainter>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextList>
#include <QUrl>

#include <atomic>

namespace {

enum Property { RawGroup = QTextFormat::UserProperty + 1 }; ///< the RTF that a picture of the document stands for

/// Groups that hold something else than text. They are taken out before the text is read, and a character of private use
/// keeps the place of each.
constexpr QStringView otherContents[] = {u"{\\pict", u"{\\*\\shppict", u"{\\object", u"{\\shp", u"{\\nonshppict"};
constexpr char16_t firstPlace = 0xE000;
constexpr qsizetype mostPlaces = 0x1000;

qsizetype endOfGroup(const QString &rtf, qsizetype from)
{
    int depth = 0;
    for (qsizetype i = from; i < rtf.size(); ++i) {
        const QChar c = rtf[i];
        if (c == u'\\')
            ++i;
        else if (c == u'{')
            ++depth;
        else if (c == u'}' && --depth == 0)
            return i + 1;
    }
    return rtf.size();
}

/// A group that the text breaks off in would take everything behind it along.
QString closed(QString group)
{
    int depth = 0;
    bool isEscaped = false;
    for (const QChar c : std::as_const(group)) {
        depth += isEscaped ? 0 : (c == u'{') - (c == u'}');
        isEscaped = !isEscaped && c == u'\\';
    }
    if (isEscaped)
        group.chop(1);
    return group + QString(std::max(0, depth), u'}');
}

QString takeOut(const QString &rtf, QStringList &groups)
{
    QString text;
    text.reserve(rtf.size());
    qsizetype from = 0;
    for (qsizetype i = rtf.indexOf(u'{'); i >= 0 && groups.size() < mostPlaces; i = rtf.indexOf(u'{', i + 1)) {
        const QStringView rest = QStringView(rtf).sliced(i);
        if (!std::ranges::any_of(otherContents, [&](QStringView begin) { return rest.startsWith(begin); }))
            continue;
        const qsizetype end = endOfGroup(rtf, i);
        const QString group = closed(rtf.mid(i, end - i));
        text += QStringView(rtf).sliced(from, i - from);
        if (!group.startsWith(u"{\\nonshppict")) // the same picture once more, for older programs
            text += u"\\u%1?"_qs.arg(qint16(firstPlace + groups.size()));
        if (!group.startsWith(u"{\\nonshppict"))
            groups += group;
        else if (!groups.isEmpty())
            groups.last() += group;
        from = end;
        i = end - 1;
    }
    text += QStringView(rtf).sliced(from);
    return text;
}

/// The picture of a group, if it is of a kind that can be shown.
QImage pictureOf(const QString &group)
{
    const qsizetype kind = std::max(group.indexOf(u"\\pngblip"), group.indexOf(u"\\jpegblip"));
    if (kind < 0)
        return {};
    // The data are hexadecimal digits behind the last control word.
    qsizetype begin = group.indexOf(u"\\pict");
    for (qsizetype word = group.indexOf(u'\\', begin); word >= 0; word = group.indexOf(u'\\', word + 1)) {
        begin = word + 1;
        while (begin < group.size() && (group[begin].isLetterOrNumber() || group[begin] == u'-' || group[begin] == u'*'))
            ++begin;
        if (group.indexOf(u'}', word) >= 0 && group.indexOf(u'}', word) < group.indexOf(u'\\', word + 1))
            begin = group.indexOf(u'}', word) + 1; // a group inside, such as the picture's number
    }
    return QImage::fromData(QByteArray::fromHex(QStringView(group).sliced(begin).toLatin1()));
}

QImage placeholder()
{
    QImage image(48, 32, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setPen(Qt::gray);
    painter.drawRect(0, 0, 47, 31);
    painter.drawLine(0, 0, 47, 31);
    painter.drawLine(47, 0, 0, 31);
    return image;
}

void insertPicture(QTextCursor &cursor, const QString &group)
{
    QImage image = pictureOf(group);
    if (image.isNull())
        image = placeholder();
    static std::atomic_int pictures; // a name of its own in all documents, as texts are copied between them
    const QUrl name(u"rtf:%1"_qs.arg(++pictures));
    cursor.document()->addResource(QTextDocument::ImageResource, name, image);
    QTextImageFormat format;
    format.setName(name.toString());
    format.setProperty(RawGroup, group);
    constexpr int widest = 600; // so that the text around stays in sight
    if (image.width() > widest)
        format.setWidth(widest);
    cursor.insertImage(format);
}

QTextCharFormat charFormat(const TextFormat &format, const TextFormat &base)
{
    QTextCharFormat result = emphasis(format, base);
    if (!format.fontName.isEmpty())
        result.setFontFamilies({format.fontName});
    result.setFontPointSize(std::max(1.0, format.fontSize));
    return result;
}

constexpr double pixelsPerTwip = 1 / 15.0;

QTextBlockFormat blockFormat(const RichParagraph &paragraph)
{
    QTextBlockFormat result;
    if (paragraph.alignment) {
        constexpr Qt::Alignment alignments[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight, Qt::AlignJustify};
        result.setAlignment(alignments[int(*paragraph.alignment)]);
    }
    result.setLeftMargin(paragraph.indentLeft * pixelsPerTwip);
    result.setRightMargin(paragraph.indentRight * pixelsPerTwip);
    result.setTextIndent(paragraph.indentFirst * pixelsPerTwip);
    return result;
}

} // namespace

QTextCharFormat emphasis(const TextFormat &format, const TextFormat &base)
{
    QTextCharFormat result;
    result.setFontWeight(format.bold ? QFont::Bold : QFont::Normal);
    result.setFontItalic(format.italic);
    result.setFontUnderline(format.underline);
    result.setFontStrikeOut(format.strikeout);
    if (format.script != 0)
        result.setVerticalAlignment(format.script > 0 ? QTextCharFormat::AlignSuperScript : QTextCharFormat::AlignSubScript);
    if (format.color != base.color)
        result.setForeground(QColor(format.color));
    return result;
}

void readIntoDocument(const QString &rtf, QTextDocument &document)
{
    QStringList groups;
    const QString text = takeOut(rtf, groups);
    TextFormat base;
    base.fontName = document.defaultFont().family();
    base.fontSize = document.defaultFont().pointSizeF();
    document.clear();
    QTextCursor cursor(&document);
    cursor.beginEditBlock();
    bool isFirst = true;
    bool isEnded = false;
    const RichText paragraphs = readRichText(text, base, &isEnded);
    for (const RichParagraph &paragraph : paragraphs) {
        if (std::exchange(isFirst, false))
            cursor.setBlockFormat(blockFormat(paragraph));
        else
            cursor.insertBlock(blockFormat(paragraph));
        for (const RichRun &run : paragraph.runs) {
            const QTextCharFormat format = charFormat(run.format, base);
            qsizetype from = 0;
            for (qsizetype i = 0; i < run.text.size(); ++i) {
                const int place = run.text[i].unicode() - firstPlace;
                if (place < 0 || place >= groups.size())
                    continue;
                cursor.insertText(run.text.mid(from, i - from), format);
                insertPicture(cursor, groups[place]);
                from = i + 1;
            }
            cursor.insertText(run.text.mid(from), format);
            cursor.setBlockCharFormat(format);
        }
    }
    cursor.endEditBlock();
    document.clearUndoRedoStacks();
    document.setModified(false);
}

namespace {

/// Numbers things in the order in which they are first used.
template<class Thing>
int numberOf(QList<Thing> &known, const Thing &thing)
{
    const qsizetype found = known.indexOf(thing);
    if (found >= 0)
        return int(found);
    known += thing;
    return int(known.size()) - 1;
}

class RtfWriter
{
public:
    explicit RtfWriter(const QTextDocument &document) : m_document(document) { m_fonts += family(document.defaultFont()); }

    QString write()
    {
        QString body;
        for (QTextBlock block = m_document.begin(); block.isValid(); block = block.next())
            body += paragraph(block);
        QString fonts;
        for (int i = 0; i < m_fonts.size(); ++i)
            fonts += u"{\\f%1\\fnil "_qs.arg(i) + rtfEscaped(m_fonts[i]) + u";}"_qs;
        QString colours;
        for (const QRgb colour : std::as_const(m_colours))
            colours += u"\\red%1\\green%2\\blue%3;"_qs.arg(qRed(colour)).arg(qGreen(colour)).arg(qBlue(colour));
        return u"{\\rtf1\\ansi\\deff0{\\fonttbl"_qs + fonts + u"}{\\colortbl ;"_qs + colours + u"}"_qs + body + u'}';
    }

private:
    static QString family(const QFont &font) { return font.family(); }

    QString paragraph(const QTextBlock &block)
    {
        const QTextBlockFormat format = block.blockFormat();
        QString text = u"\\pard"_qs;
        const Qt::Alignment alignment = format.alignment() & Qt::AlignHorizontal_Mask;
        text += alignment == Qt::AlignHCenter ? u"\\qc"_qs
            : alignment == Qt::AlignRight     ? u"\\qr"_qs
            : alignment == Qt::AlignJustify   ? u"\\qj"_qs
                                              : QString();
        const auto indent = [&](QStringView word, double pixels) {
            if (const int twips = qRound(pixels / pixelsPerTwip))
                text += word.toString() + QString::number(twips);
        };
        indent(u"\\li", format.leftMargin() + 24 * format.indent());
        indent(u"\\ri", format.rightMargin());
        indent(u"\\fi", format.textIndent());
        if (const QTextList *list = block.textList()) // from a paste: the marks become text
            text += run(block.charFormat()) + u' ' + rtfEscaped(list->itemText(block).isEmpty() ? QString(QChar(0x2022)) : list->itemText(block)) + u"\\tab"_qs;
        if (block.begin().atEnd())
            text += run(block.charFormat()) + u' ';
        for (auto part = block.begin(); !part.atEnd(); ++part)
            text += fragment(part.fragment());
        return text + u"\\par "_qs;
    }

    QString fragment(const QTextFragment &fragment)
    {
        const QTextCharFormat format = fragment.charFormat();
        if (format.isImageFormat())
            return pictures(format.toImageFormat()).repeated(fragment.length());
        return run(format) + u' ' + rtfEscaped(fragment.text().replace(QChar::LineSeparator, u'\n'));
    }

    QString run(const QTextCharFormat &format)
    {
        const QFont standard = m_document.defaultFont();
        const QStringList families = format.fontFamilies().toStringList();
        const QString name = families.isEmpty() ? family(standard) : families.first();
        const double size = format.hasProperty(QTextFormat::FontPointSize) ? format.fontPointSize()
            : format.hasProperty(QTextFormat::FontPixelSize)               ? format.intProperty(QTextFormat::FontPixelSize) * 0.75
                                                                           : standard.pointSizeF();
        QString text = u"\\plain\\f%1\\fs%2"_qs.arg(numberOf(m_fonts, name)).arg(std::max(1, qRound(size * 2)));
        if (format.fontWeight() > QFont::Medium)
            text += u"\\b"_qs;
        if (format.fontItalic())
            text += u"\\i"_qs;
        if (format.fontUnderline())
            text += u"\\ul"_qs;
        if (format.fontStrikeOut())
            text += u"\\strike"_qs;
        if (format.verticalAlignment() == QTextCharFormat::AlignSuperScript)
            text += u"\\super"_qs;
        if (format.verticalAlignment() == QTextCharFormat::AlignSubScript)
            text += u"\\sub"_qs;
        if (format.hasProperty(QTextFormat::ForegroundBrush))
            text += u"\\cf%1"_qs.arg(numberOf(m_colours, format.foreground().color().rgb()) + 1);
        return text;
    }

    QString pictures(const QTextImageFormat &format)
    {
        if (format.hasProperty(RawGroup))
            return format.stringProperty(RawGroup);
        const QVariant resource = m_document.resource(QTextDocument::ImageResource, QUrl(format.name()));
        const QImage image = resource.metaType() == QMetaType::fromType<QByteArray>() ? QImage::fromData(resource.toByteArray())
                                                                                      : resource.value<QImage>(); // of a pixmap, too
        if (image.isNull())
            return {};
        QByteArray bytes;
        QBuffer buffer(&bytes);
        image.save(&buffer, "PNG");
        constexpr int twipsPerPixel = 15;
        return u"{\\pict\\pngblip\\picw%1\\pich%2\\picwgoal%3\\pichgoal%4 "_qs.arg(image.width())
                   .arg(image.height())
                   .arg(image.width() * twipsPerPixel)
                   .arg(image.height() * twipsPerPixel)
            + QString::fromLatin1(bytes.toHex()) + u'}';
    }

    const QTextDocument &m_document;
    QStringList m_fonts;
    QList<QRgb> m_colours;
};

} // namespace

QString rtfFromDocument(const QTextDocument &document)
{
    return RtfWriter(document).write();
}
