#include "textlayout.h"

#include "pagefont.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double tolerance = 0.5; // twips; a text must fit the width that was measured for it

double usableTab(double tab) { return tab > 1 ? tab : 720; }

bool isIdeograph(char16_t c) { return c >= 0x2E80 && c < 0xD7B0; }

/// The end of the word that starts at \a start, with the blanks behind it.
qsizetype wordEnd(QStringView text, qsizetype start)
{
    qsizetype i = start;
    if (text[i] == u'\t')
        return i + 1;
    while (i < text.size() && text[i] != u' ' && text[i] != u'\t') {
        const char16_t c = text[i++].unicode();
        const bool hyphen = c == u'-' && i < text.size() && i - start > 1 && text[i].isLetter();
        if (hyphen || c == 0x2013 || c == 0x2014 || c == 0xAD || isIdeograph(c))
            break;
    }
    while (i < text.size() && text[i] == u' ')
        ++i;
    return i;
}

/// Sets one paragraph. The words are handed over one after the other; the line under way is always the last.
class ParagraphSetter
{
public:
    ParagraphSetter(const RichParagraph &paragraph, const TextFrame &frame, PageDocument &document, bool first)
        : m_paragraph(paragraph), m_frame(frame), m_document(document)
    {
        m_left = frame.indentLeft + paragraph.indentLeft;
        m_right = frame.width > 0 ? std::max(m_left + 1, frame.width - frame.indentRight - paragraph.indentRight) : INFINITY;
        m_continues = first && !frame.startsLine;
        m_start = m_continues ? frame.start : m_left + frame.indentFirst + paragraph.indentFirst;
    }

    void set(std::vector<LaidLine> &lines)
    {
        m_lines = &lines;
        beginLine(m_start);
        const QString text = m_paragraph.text();
        for (qsizetype at = 0; at < text.size();) {
            const qsizetype end = wordEnd(text, at);
            takeWord(text, at, end);
            at = end;
        }
        endLine(LineEnd::Paragraph);
    }

private:
    LaidLine &line() { return m_lines->back(); }

    void beginLine(double x)
    {
        m_lines->emplace_back();
        line().x = float(x);
        m_width = 0;
        m_inkWidth = 0;
    }

    void takeWord(const QString &text, qsizetype from, qsizetype to)
    {
        qsizetype ink = to;
        while (ink > from && text[ink - 1] == u' ')
            --ink;
        const double inkWidth = text[from] == u'\t' ? tabWidth() : widthOf(from, ink);
        const double room = m_right - line().x - m_width + tolerance;
        if (inkWidth > room && (m_width > 0 || m_continues)) {
            endLine(LineEnd::Wrapped);
            beginLine(m_left);
        }
        if (inkWidth > m_right - line().x + tolerance && text[from] != u'\t')
            return cutWord(text, from, to);
        append(from, to, inkWidth);
        m_inkWidth = ink > from ? m_width - widthOf(ink, to) : m_inkWidth;
    }

    /// A word that is wider than the line: as many characters as fit on each.
    void cutWord(const QString &text, qsizetype from, qsizetype to)
    {
        for (qsizetype at = from; at < to;) {
            const qsizetype length = text[at].isHighSurrogate() && at + 1 < to ? 2 : 1;
            const double width = widthOf(at, at + length);
            if (text[at] != u' ' && m_width > 0 && line().x + m_width + width > m_right + tolerance) {
                endLine(LineEnd::Wrapped);
                beginLine(m_left);
            }
            append(at, at + length, width);
            m_inkWidth = m_width;
            at += length;
        }
    }

    double tabWidth() const
    {
        const double tab = usableTab(m_frame.tab);
        const double x = m_lines->back().x + m_width;
        return (std::floor(x / tab + 1e-6) + 1) * tab - x;
    }

    /// Calls \a use(run, text) for the parts of a stretch of the paragraph.
    template<class Use>
    void forParts(qsizetype from, qsizetype to, Use use) const
    {
        qsizetype start = 0;
        for (const RichRun &run : m_paragraph.runs) {
            const qsizetype end = start + run.text.size();
            const qsizetype first = std::max(from, start), last = std::min(to, end);
            if (first < last)
                use(run, QStringView(run.text).mid(first - start, last - first));
            if (end >= to)
                return;
            start = end;
        }
    }

    double widthOf(qsizetype from, qsizetype to) const
    {
        double width = 0;
        forParts(from, to, [&](const RichRun &run, QStringView text) { width += fontOf(run).width(text); });
        return width;
    }

    const PageFont &fontOf(const RichRun &run) const
    {
        if (m_fontRun != &run) {
            m_fontRun = &run;
            m_font = &PageFont::of(run.format);
        }
        return *m_font;
    }

    void append(qsizetype from, qsizetype to, double inkWidth)
    {
        forParts(from, to, [&](const RichRun &run, QStringView text) {
            const bool tab = text.front() == u'\t';
            const double width = tab ? inkWidth : fontOf(run).width(text);
            const int format = formatOf(run);
            std::vector<LineRun> &runs = line().runs;
            const bool apart = runs.empty() || runs.back().format != format || tab || runs.back().text == u"\t"
                || alignment() == Alignment::Justify;
            if (apart)
                runs.push_back({format, float(m_width), 0, {}});
            runs.back().text += text;
            runs.back().width += float(width);
            m_width += width;
            grow(run);
        });
    }

    int formatOf(const RichRun &run)
    {
        if (m_formatRun != &run) {
            m_formatRun = &run;
            TextFormat format = run.format;
            if (qAlpha(format.background) == 0)
                format.background = m_paragraph.background;
            m_format = m_document.formatIndex(format);
        }
        return m_format;
    }

    void grow(const RichRun &run)
    {
        const PageFont &font = fontOf(run);
        LaidLine &current = line();
        const double below = std::max(current.height - current.ascent, float(font.lineHeight() - font.ascent()));
        current.ascent = std::max(current.ascent, float(font.ascent()));
        current.height = float(current.ascent + below);
    }

    /// Of the paragraph itself, as a share of its font's height.
    double ownSpacing() const
    {
        constexpr double single = 240;
        const bool isTold = m_paragraph.lineSpacingIsMultiple && m_paragraph.lineSpacing > 0;
        return isTold ? std::clamp(m_paragraph.lineSpacing / single, 0.5, 5.0) : 1;
    }

    Alignment alignment() const { return m_paragraph.alignment.value_or(m_frame.alignment); }

    void endLine(LineEnd end)
    {
        LaidLine &current = line();
        if (current.runs.empty())
            grow(m_paragraph.runs.front());
        current.height *= float(std::max(1.0, m_frame.lineSpacing) / 100 * ownSpacing());
        current.width = float(m_inkWidth);
        current.end = end;
        current.alignment = alignment();
        m_continues = false;
        if (m_frame.width <= 0)
            return;
        const double room = m_right - current.x - m_inkWidth;
        if (room <= 0)
            return;
        if (alignment() == Alignment::Right)
            current.x += float(room);
        else if (alignment() == Alignment::Center)
            current.x += float(room / 2);
        else if (alignment() == Alignment::Justify && end == LineEnd::Wrapped)
            justify(current, room);
    }

    /// Each word is a run of its own here; the room goes between them.
    void justify(LaidLine &current, double room)
    {
        const auto gaps = std::ranges::count_if(current.runs, [](const LineRun &run) { return run.text.endsWith(u' '); })
            - (current.runs.back().text.endsWith(u' ') ? 1 : 0);
        const bool ordered = std::ranges::none_of(current.runs, [](const LineRun &run) {
            return run.text == u"\t" || run.text.isRightToLeft();
        });
        if (gaps <= 0 || !ordered)
            return;
        double shift = 0;
        for (LineRun &run : current.runs) {
            run.x += float(shift);
            if (run.text.endsWith(u' '))
                shift += room / double(gaps);
        }
        current.width += float(room);
    }

    const RichParagraph &m_paragraph;
    const TextFrame &m_frame;
    PageDocument &m_document;
    std::vector<LaidLine> *m_lines = nullptr;
    double m_left = 0;
    double m_right = 0;
    double m_start = 0;
    double m_width = 0;    ///< of the line under way
    double m_inkWidth = 0; ///< the same without the blanks at its end
    bool m_continues = false;
    mutable const RichRun *m_fontRun = nullptr;
    mutable const PageFont *m_font = nullptr;
    const RichRun *m_formatRun = nullptr;
    int m_format = 0;
};

} // namespace

TextLayout layText(const RichText &text, const TextFrame &frame, PageDocument &document)
{
    TextLayout layout;
    for (const RichParagraph &paragraph : text) {
        const size_t first = layout.lines.size();
        ParagraphSetter(paragraph, frame, document, first == 0).set(layout.lines);
        if (first > 0 || frame.startsLine)
            layout.lines[first].spaceBefore = float(layout.spaceAfter + paragraph.spaceBefore);
        layout.spaceAfter = paragraph.spaceAfter;
    }
    for (LaidLine &line : layout.lines) {
        layout.height += line.spaceBefore;
        line.y = float(layout.height);
        layout.height += line.height;
        layout.width = std::max(layout.width, double(line.width));
    }
    layout.height += layout.spaceAfter;
    return layout;
}

QSizeF measureText(const RichText &text, double tab)
{
    QSizeF size(0, 0);
    tab = usableTab(tab);
    for (const RichParagraph &paragraph : text) {
        double width = 0, ascent = 0, below = 0;
        for (const RichRun &run : paragraph.runs) {
            const PageFont &font = PageFont::of(run.format);
            QStringView rest = run.text;
            for (qsizetype at = rest.indexOf(u'\t'); at >= 0; at = rest.indexOf(u'\t')) {
                width += font.width(rest.left(at));
                width = (std::floor(width / tab + 1e-6) + 1) * tab;
                rest = rest.mid(at + 1);
            }
            width += font.width(rest);
            ascent = std::max(ascent, font.ascent());
            below = std::max(below, font.lineHeight() - font.ascent());
        }
        size.setWidth(std::max(size.width(), width));
        size.setHeight(size.height() + ascent + below);
    }
    return size;
}

double widestWord(const RichText &text)
{
    double widest = 0;
    for (const RichParagraph &paragraph : text) {
        for (const RichRun &run : paragraph.runs) {
            for (const QStringView word : QStringView(run.text).tokenize(u' '))
                widest = std::max(widest, PageFont::of(run.format).width(word));
        }
    }
    return widest;
}
