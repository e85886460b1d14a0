#include "richdocument.h"

#include "richgrid.h"
#include "richproperties.h"

#include <QBuffer>
#include <QImage>
#include <QImageReader>
#include <QPainter>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextDocumentFragment>
#include <QTextList>
#include <QTextTable>
#include <QUrl>

#include <atomic>

namespace {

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

/// Groups that show nothing, such as a bookmark, take next to no room.
bool isVisible(const QString &group)
{
    constexpr QStringView visible[] = {u"\\pict",     u"\\shppict", u"\\object", u"\\shp",
                                       u"\\footnote", u"\\do",      u"\\chpgn",  u"\\page"};
    return std::ranges::any_of(visible, [head = QStringView(group).left(16)](QStringView word) { return head.contains(word); });
}

constexpr int widestPicture = 600; // so that the text around stays in sight

/// Reads no more of the picture than is shown: a photograph has twenty times as many points.
QImage readImage(const RichPicture &picture, QSizeF &size)
{
    QBuffer buffer;
    buffer.setData(picture.data);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    size = picture.size * pixelsPerTwip;
    if (size.width() < 1 || size.height() < 1)
        size = reader.size();
    if (size.width() > widestPicture)
        size *= widestPicture / size.width();
    const QSize shown = (size * 2).toSize(); // sharp on fine screens, too
    if (!shown.isEmpty() && reader.size().width() > shown.width())
        reader.setScaledSize(shown);
    return reader.read();
}

void insertObject(QTextCursor &cursor, const RichRun &run, const QTextCharFormat &charFormat)
{
    static std::atomic_int objects; // a name of its own in all documents, as texts are copied between them
    const QUrl name(pictureScheme + u':' + QString::number(++objects));
    QTextImageFormat format;
    format.merge(charFormat);
    format.setName(name.toString());
    QSizeF size(1, 1);
    QImage image;
    if (isVisible(run.object)) {
        image = readImage(readPicture(run.object), size);
        if (image.isNull()) {
            image = placeholder();
            size = image.size();
        }
    } else {
        image = QImage(1, 1, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
    }
    format.setWidth(size.width());
    format.setHeight(size.height());
    cursor.document()->addResource(QTextDocument::ImageResource, name, image);
    cursor.document()->addResource(QTextDocument::UserResource, groupAddress(name), run.object);
    cursor.insertImage(format);
}

/// Where a link leads: {\*\fldinst HYPERLINK "https://example.org" }
QString linkOf(const QString &field)
{
    static const QRegularExpression begin(u"^\\{\\\\\\*\\s*\\\\fldinst"_qs);
    static const QRegularExpression link(u"HYPERLINK\\s+(\\\\l\\s+)?(?:\"([^\"]*)\"|(\\S+))"_qs);
    QString text = field;
    text.replace(begin, u"{"_qs);
    const QRegularExpressionMatch match = link.match(readRichText(text, {}).front().text());
    const QString address = match.captured(2) + match.captured(3);
    return match.hasCaptured(1) && !match.captured(1).isEmpty() ? u'#' + address : address;
}

QTextCharFormat charFormat(const RichRun &run, const TextFormat &base)
{
    QTextCharFormat result = emphasis(run.format, base);
    if (!run.format.fontName.isEmpty())
        result.setFontFamilies({run.format.fontName});
    result.setFontPointSize(std::max(1.0, run.format.fontSize));
    if (!run.words.isEmpty()) {
        result.setProperty(OtherWords, run.words);
        if (run.words.contains(u"\\scaps"_qs) || run.words.contains(u"\\caps"_qs))
            result.setFontCapitalization(run.words.contains(u"\\scaps"_qs) ? QFont::SmallCaps : QFont::AllUppercase);
    }
    if (!run.field.isEmpty()) {
        result.setProperty(FieldInstruction, run.field);
        if (const QString link = linkOf(run.field); !link.isEmpty()) {
            result.setAnchor(true);
            result.setAnchorHref(link);
        }
    }
    return result;
}

/// "\tqr\tx1440"
QList<QTextOption::Tab> tabPositions(const QString &words)
{
    QList<QTextOption::Tab> tabs;
    QTextOption::TabType type = QTextOption::LeftTab;
    for (const QStringView word : QStringView(words).split(u'\\', Qt::SkipEmptyParts)) {
        if (word == u"tqr" || word == u"tqc" || word == u"tqdec") {
            type = word == u"tqr" ? QTextOption::RightTab : word == u"tqc" ? QTextOption::CenterTab : QTextOption::DelimiterTab;
        } else if (word.startsWith(u"tx")) {
            tabs += QTextOption::Tab(word.sliced(2).toInt() * pixelsPerTwip, type, u'.');
            type = QTextOption::LeftTab;
        }
    }
    return tabs;
}

QTextBlockFormat blockFormat(const ParagraphFormat &paragraph)
{
    QTextBlockFormat result;
    if (paragraph.alignment) {
        constexpr Qt::Alignment alignments[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight, Qt::AlignJustify};
        result.setAlignment(alignments[int(*paragraph.alignment)]);
    }
    result.setLeftMargin(paragraph.indentLeft * pixelsPerTwip);
    result.setRightMargin(paragraph.indentRight * pixelsPerTwip);
    result.setTextIndent(paragraph.indentFirst * pixelsPerTwip);
    result.setTopMargin(paragraph.spaceBefore * pixelsPerTwip);
    result.setBottomMargin(paragraph.spaceAfter * pixelsPerTwip);
    if (paragraph.lineSpacing != 0 && paragraph.lineSpacingIsMultiple)
        result.setLineHeight(std::abs(paragraph.lineSpacing) / 2.4, QTextBlockFormat::ProportionalHeight);
    else if (paragraph.lineSpacing != 0)
        result.setLineHeight(std::abs(paragraph.lineSpacing) * pixelsPerTwip,
                             paragraph.lineSpacing < 0 ? QTextBlockFormat::FixedHeight : QTextBlockFormat::MinimumHeight);
    if (qAlpha(paragraph.background) > 0)
        result.setBackground(QColor(paragraph.background));
    if (!paragraph.words.isEmpty()) {
        result.setProperty(OtherWords, paragraph.words);
        result.setTabPositions(tabPositions(paragraph.words));
    }
    return result;
}

/// The lines around a cell, its colour and where its text stands: "\clbrdrt\brdrs\brdrw10\brdrcf#808080\clvertalc".
QTextTableCellFormat cellFormat(const QString &words)
{
    static const QRegularExpression side(u"\\\\clbrdr([tlbr])((?:\\\\brdr[a-z]+[#0-9a-f-]*)+)"_qs);
    static const QRegularExpression width(u"\\\\brdrw(\\d+)"_qs), color(u"\\\\brdrcf(#[0-9a-f]{6})"_qs),
        background(u"\\\\clcbpat(#[0-9a-f]{6})"_qs), merging(u"\\\\cl(v?mgf|v?mrg)(?![a-z])"_qs);
    QTextTableCellFormat format;
    for (auto sides = side.globalMatch(words); sides.hasNext();) {
        const QRegularExpressionMatch match = sides.next();
        const QString line = match.captured(2);
        if (line.contains(u"\\brdrnone"_qs) || line.contains(u"\\brdrnil"_qs))
            continue;
        const double thickness = std::clamp(width.match(line).captured(1).toDouble() * pixelsPerTwip, 1.0, 8.0);
        const QString name = color.match(line).captured(1);
        const QBrush brush(name.isEmpty() ? QColor(Qt::black) : QColor(name));
        constexpr auto solid = QTextFrameFormat::BorderStyle_Solid;
        switch (match.captured(1).front().unicode()) {
        case u't': format.setTopBorder(thickness), format.setTopBorderStyle(solid), format.setTopBorderBrush(brush); break;
        case u'l': format.setLeftBorder(thickness), format.setLeftBorderStyle(solid), format.setLeftBorderBrush(brush); break;
        case u'b':
            format.setBottomBorder(thickness), format.setBottomBorderStyle(solid), format.setBottomBorderBrush(brush);
            break;
        default: format.setRightBorder(thickness), format.setRightBorderStyle(solid), format.setRightBorderBrush(brush);
        }
    }
    if (const auto match = background.match(words); match.hasMatch())
        format.setBackground(QColor(match.captured(1)));
    if (words.contains(u"\\clvertalc"_qs))
        format.setVerticalAlignment(QTextCharFormat::AlignMiddle);
    else if (words.contains(u"\\clvertalb"_qs))
        format.setVerticalAlignment(QTextCharFormat::AlignBottom);
    format.setPadding(3);
    format.setProperty(CellWords, QString(words).remove(merging));
    return format;
}

class DocumentBuilder
{
public:
    DocumentBuilder(QTextDocument &document, const TextFormat &base) : m_cursor(&document), m_base(base) { }

    void build(const RichText &paragraphs)
    {
        for (auto paragraph = paragraphs.begin(); paragraph != paragraphs.end();) {
            if (!paragraph->row) {
                insert(*paragraph++);
                continue;
            }
            const auto end = std::find_if(paragraph, paragraphs.end(), [](const RichParagraph &p) { return !p.row; });
            insertTable({paragraph, end});
            paragraph = end;
        }
    }

private:
    void insert(const RichParagraph &paragraph)
    {
        if (std::exchange(m_isBlockFree, false))
            m_cursor.setBlockFormat(blockFormat(paragraph));
        else
            m_cursor.insertBlock(blockFormat(paragraph));
        const QTextCharFormat first = charFormat(paragraph.runs.front(), m_base);
        setEndFormat(first);
        if (!paragraph.mark.trimmed().isEmpty() && !putIntoList(paragraph))
            m_cursor.insertText(paragraph.mark, first);
        for (const RichRun &run : paragraph.runs) {
            const QTextCharFormat format = charFormat(run, m_base);
            if (run.object.isEmpty())
                m_cursor.insertText(run.text, format);
            else
                insertObject(m_cursor, run, format);
            setEndFormat(format);
        }
    }

    /// The end of a cell's first paragraph holds the cell's own format, too.
    void setEndFormat(const QTextCharFormat &format)
    {
        if (m_cursor.block().position() != m_cellBegin)
            return m_cursor.setBlockCharFormat(format);
        QTextCharFormat font;
        font.setFontFamilies(format.fontFamilies().toStringList());
        font.setFontPointSize(format.fontPointSize());
        m_cursor.mergeBlockCharFormat(font);
    }

    // Lists. A mark that the editor wouldn't count up to by itself stays text.

    bool putIntoList(const RichParagraph &paragraph)
    {
        const QString mark = paragraph.mark.trimmed();
        static const QRegularExpression number(u"^([^0-9A-Za-z]*)(?:([0-9]+)|([a-z]+)|([A-Z]+))([^0-9A-Za-z]*)$"_qs);
        const QRegularExpressionMatch match = number.match(mark);
        const bool isBullet = !match.hasMatch() || mark == u'o';
        if (isBullet && mark.size() > 2)
            return false;

        const auto key = std::pair(paragraph.list, paragraph.listLevel);
        QTextBlock block = m_cursor.block();
        const auto shows = [&](QTextList *list) {
            list->add(block);
            if (isBullet ? list->format().stringProperty(ListMark) == mark : list->itemText(block) == mark)
                return true;
            list->remove(block);
            return false;
        };
        QTextList *&known = m_lists[key];
        if (!known || !shows(known)) {
            QTextListFormat format;
            format.setIndent(0);
            if (isBullet) {
                const bool isCircle = mark == u'o' || mark == QChar(0x25E6);
                const bool isSquare = mark == QChar(0x25AA) || mark == QChar(0x25A0) || mark == QChar(0xF0A7);
                format.setStyle(isCircle       ? QTextListFormat::ListCircle
                                    : isSquare ? QTextListFormat::ListSquare
                                               : QTextListFormat::ListDisc);
                format.setProperty(ListMark, mark);
            } else {
                const bool isRoman = match.captured(3) == u'i' || match.captured(4) == u'I';
                format.setStyle(match.hasCaptured(2) && !match.captured(2).isEmpty() ? QTextListFormat::ListDecimal
                                    : !match.captured(3).isEmpty()
                                    ? (isRoman ? QTextListFormat::ListLowerRoman : QTextListFormat::ListLowerAlpha)
                                    : (isRoman ? QTextListFormat::ListUpperRoman : QTextListFormat::ListUpperAlpha));
                format.setNumberPrefix(match.captured(1));
                format.setNumberSuffix(match.captured(5));
            }
            const QTextBlockFormat plain = block.blockFormat();
            QTextList *list = m_cursor.createList(format);
            if (!isBullet && list->itemText(block) != mark) {
                list->remove(block);
                m_cursor.setBlockFormat(plain);
                return false;
            }
            known = list;
        }
        QTextBlockFormat place = m_cursor.blockFormat();
        place.setProperty(FirstIndent, paragraph.indentFirst);
        place.setTextIndent(0);
        m_cursor.setBlockFormat(place);
        return true;
    }

    // Tables

    void insertTable(std::span<const RichParagraph> paragraphs)
    {
        const RichGrid grid = RichGrid::of(paragraphs);
        if (grid.isEmpty()) {
            for (const RichParagraph &paragraph : paragraphs)
                insert(paragraph);
            return;
        }
        if (m_isBlockFree && m_cursor.block() == m_cursor.document()->begin())
            markFiller();
        QTextTable *table = m_cursor.insertTable(int(grid.rowWords.size()), int(grid.edges.size()), tableFormat(grid.edges));
        for (const RichGrid::Cell &cell : grid.cells)
            table->mergeCells(cell.row, cell.column, cell.rows, cell.columns);
        for (const RichGrid::Cell &cell : grid.cells) {
            const QTextTableCell place = table->cellAt(cell.row, cell.column);
            m_cursor = place.firstCursorPosition();
            m_isBlockFree = true;
            m_cellBegin = place.firstPosition();
            for (const RichParagraph *paragraph : cell.paragraphs)
                insert(*paragraph);
            setFormat(place, cell.words, grid.rowWords[size_t(cell.row)]);
        }
        m_cursor.setPosition(table->lastPosition() + 1);
        m_isBlockFree = true;
        m_cellBegin = -1;
    }

    void markFiller()
    {
        QTextBlockFormat format;
        format.setProperty(IsFiller, true);
        m_cursor.setBlockFormat(format);
    }

    static QTextTableFormat tableFormat(const std::vector<double> &edges)
    {
        QTextTableFormat format;
        format.setBorder(0);
        format.setBorderCollapse(true);
        format.setCellSpacing(0);
        QList<QTextLength> widths;
        QVariantList kept;
        double left = 0;
        const double whole = std::max(1.0, edges.back());
        const bool fits = whole * pixelsPerTwip <= widestPicture;
        for (const double edge : edges) {
            const double width = std::max(0.0, edge - left);
            widths += fits ? QTextLength(QTextLength::FixedLength, std::max(8.0, width * pixelsPerTwip))
                           : QTextLength(QTextLength::PercentageLength, 100 * width / whole);
            kept += edge;
            left = edge;
        }
        if (!fits)
            format.setWidth(QTextLength(QTextLength::PercentageLength, 100));
        format.setColumnWidthConstraints(widths);
        format.setProperty(CellEdges, kept);
        return format;
    }

    /// A cell's format is also that of its first paragraph's end, and knows how far the cell reaches.
    static void setFormat(QTextTableCell cell, const QString &words, const QString &rowWords)
    {
        QTextCharFormat format = cell.format();
        format.clearBackground();
        format.merge(cellFormat(words));
        format.setProperty(RowWords, rowWords);
        cell.setFormat(format);
    }

    QTextCursor m_cursor;
    TextFormat m_base;
    bool m_isBlockFree = true; ///< the cursor's paragraph waits for its text
    int m_cellBegin = -1;      ///< where the cell under way begins; the document knows its tables only when it is done
    std::map<std::pair<int, int>, QTextList *> m_lists;
};

TextFormat baseOf(const QTextDocument &document)
{
    TextFormat base;
    base.fontName = document.defaultFont().family();
    base.fontSize = document.defaultFont().pointSizeF();
    return base;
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
    if (qAlpha(format.background) > 0) {
        result.setBackground(QColor(format.background));
        result.setForeground(QColor(format.color)); // the theme's own could be as light as the background
    }
    return result;
}

/// A text that was saved as plain means its braces and backslashes as they stand.
static QString asRichText(QString text)
{
    if (text.trimmed().startsWith(u"{\\rtf"))
        return text;
    return text.replace(u'\\', u"\\\\"_qs).replace(u'{', u"\\{"_qs).replace(u'}', u"\\}"_qs);
}

void readIntoDocument(const QString &text, QTextDocument &document)
{
    const TextFormat base = baseOf(document);
    RichDocument rich = readRichDocument(asRichText(text), base);
    document.clear();
    document.addResource(QTextDocument::UserResource, headAddress,
                         QVariant::fromValue(
                             RichHead{std::move(rich.fonts), std::move(rich.colors), std::move(rich.head), rich.codePage}));
    QTextCursor cursor(&document);
    cursor.beginEditBlock();
    DocumentBuilder(document, base).build(rich.paragraphs);
    cursor.endEditBlock();
    document.clearUndoRedoStacks();
    document.setModified(false);
}

namespace {

/// Other programs hand on photographs as they were taken.
QVariant fittingPicture(const QVariant &kept)
{
    const QString group = kept.toString();
    constexpr qsizetype large = 500'000;
    if (group.size() < large || !(group.startsWith(u"{\\pict") || group.startsWith(u"{\\*\\shppict")))
        return kept;
    const RichPicture picture = readPicture(group);
    // As it is stored: the size isn't that of a photograph turned as the camera was held.
    const QString fitting = pictureGroup(QImage::fromData(picture.data), picture.size * pixelsPerTwip);
    return fitting.isEmpty() || fitting.size() > group.size() / 2 ? kept : fitting;
}

QVariant asItIs(const QVariant &kept) { return kept; }

/// Fragments leave their pictures behind.
void copyPictures(const QTextDocument &from, QTextDocument &to, const QTextDocument &names,
                  QVariant (*groupOf)(const QVariant &) = asItIs)
{
    for (QTextBlock block = names.begin(); block.isValid(); block = block.next()) {
        for (auto part = block.begin(); !part.atEnd(); ++part) {
            const QTextCharFormat format = part.fragment().charFormat();
            const QUrl name(format.toImageFormat().name());
            if (!format.isImageFormat())
                continue;
            to.addResource(QTextDocument::ImageResource, name, from.resource(QTextDocument::ImageResource, name));
            if (name.scheme() == pictureScheme)
                to.addResource(QTextDocument::UserResource, groupAddress(name),
                               groupOf(from.resource(QTextDocument::UserResource, groupAddress(name))));
        }
    }
}

} // namespace

void insertRichText(QTextCursor cursor, const QString &rtf)
{
    QTextDocument part;
    part.setDefaultFont(cursor.document()->defaultFont());
    readIntoDocument(rtf, part);
    copyPictures(part, *cursor.document(), part, fittingPicture);
    cursor.insertFragment(QTextDocumentFragment(&part));
}

void copySelection(const QTextCursor &cursor, QTextDocument &copy)
{
    const QTextDocument &whole = *cursor.document();
    copy.setDefaultFont(whole.defaultFont());
    copy.addResource(QTextDocument::UserResource, headAddress, whole.resource(QTextDocument::UserResource, headAddress));
    QTextCursor(&copy).insertFragment(cursor.selection());
    copyPictures(whole, copy, copy);
}
