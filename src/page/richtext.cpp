#include "richtext.h"

#include "codepages.h"
#include "richtokens.h"
#include "richwords.h"

#include <QStringList>

#include <algorithm>

using namespace RichTokens;

namespace {

/// A group that the text breaks off in would take everything behind it along.
QString closedGroup(QStringView group)
{
    int depth = 0;
    bool isEscaped = false;
    for (const QChar c : group) {
        depth += isEscaped ? 0 : (c == u'{') - (c == u'}');
        isEscaped = !isEscaped && c == u'\\';
    }
    return (isEscaped ? group.chopped(1) : group).toString() + QString(std::max(0, depth), u'}');
}

/// The word behind the brace of a group, and whether programs that don't know it shall skip the group.
struct GroupName
{
    QStringView word;
    bool isOptional = false;

    bool isSkipped() const { return isOptional || RichWords::has(RichWords::skippedGroups, word); }
};

GroupName groupName(QStringView text)
{
    GroupName name;
    Tokenizer tokens(text);
    Token token = tokens.next();
    while (token.kind == Token::LineEnd || (token.kind == Token::Word && token.word == u"*")) {
        name.isOptional |= token.kind == Token::Word;
        token = tokens.next();
    }
    if (token.kind == Token::Word)
        name.word = token.word;
    return name;
}

QString plainWord(const Token &token)
{
    return u'\\' + token.word.toString() + (token.hasNumber ? QString::number(token.number) : QString());
}

class Reader
{
public:
    /// What is read besides paragraphs of text.
    enum Kind { TextOnly, TablesAndPictures, Everything };

    Reader(QStringView text, const TextFormat &base, Kind kind = TextOnly)
        : m_text(text), m_tokens(text), m_base(base), m_hasTables(kind != TextOnly), m_keepsAll(kind == Everything)
    {
        m_state.format = base;
        m_result.emplace_back();
    }

    RichText read()
    {
        for (Token token = m_tokens.next(); token.kind != Token::End; token = m_tokens.next()) {
            if (token.kind != Token::Open && token.kind != Token::Close && skipsSubstitute(token))
                continue;
            take(token);
        }
        closeParagraph();
        endRow();
        isEnded = m_isDocument && m_result.size() > 1 && m_result.back().text().isEmpty() && !m_result.back().row;
        if (isEnded)
            m_result.pop_back();
        return std::move(m_result);
    }

    RichDocument readDocument()
    {
        RichDocument document;
        document.paragraphs = read();
        document.fonts = std::move(m_fonts);
        document.colors = std::move(m_colors);
        document.head = std::move(m_head);
        document.codePage = m_codePage;
        return document;
    }

    bool isEnded = false;

private:
    enum class Destination : quint8 { Text, Mark, Fonts, Colors };

    struct State
    {
        TextFormat format;
        ParagraphFormat paragraph;
        QString words;
        QString field;
        int substituteLength = 1; ///< \uc
        int font = -1;            ///< its number; the standard font at first
        int codePage = 0;         ///< of the letters written as bytes; 0 until one comes
        Destination destination = Destination::Text;
        bool hidden = false;
        bool isInTable = false;
    };

    /// What stands behind a \u is for readers that don't know the character.
    bool skipsSubstitute(const Token &token)
    {
        if (m_substitutes <= 0 || token.kind == Token::LineEnd)
            return false;
        --m_substitutes;
        return token.kind == Token::Character || token.kind == Token::Hex;
    }

    void take(const Token &token)
    {
        switch (token.kind) {
        case Token::Open:
            m_substitutes = 0;
            if (!takeGroup()) {
                m_stack.push_back(m_state);
                m_groupStarts = true;
            }
            return;
        case Token::Close:
            m_substitutes = 0;
            if (m_state.destination == Destination::Fonts)
                endFont();
            if (!m_stack.empty()) {
                keepEmptyField();
                m_state = std::move(m_stack.back());
                m_stack.pop_back();
                m_isParagraphKept = false;
            }
            break;
        case Token::Word:
            if (!m_groupStarts || !startDestination(token))
                takeWord(token);
            break;
        case Token::LineEnd:
            if (!m_isDocument)
                newParagraph();
            return;
        case Token::Hex: takeCharacter(characterOfByte(uchar(token.number), codePage())); break;
        case Token::Character: takeCharacter(token.character); break;
        case Token::End: break;
        }
        m_groupStarts = false;
    }

    /// A group that is no text is passed over at once. A picture is long.
    bool takeGroup()
    {
        const qsizetype begin = m_tokens.position();
        const GroupName name = groupName(m_text.sliced(begin));
        const bool isDrawing = name.word == u"shp" && !m_keepsAll; // it may hold its text for those who can't draw it
        if (!name.isSkipped() || isDrawing)
            return false;
        const qsizetype end = endOfGroup(m_text, begin - 1);
        const bool isPicture = name.word == u"pict" || name.word == u"shppict";
        if (m_keepsAll ? !RichWords::has(RichWords::droppedGroups, name.word) : m_hasTables && isPicture && !m_state.hidden) {
            const QStringView group = m_text.sliced(begin - 1, end - begin + 1);
            keepGroup(name.word, end < m_text.size() ? group.toString() : closedGroup(group));
        }
        m_tokens.goTo(end);
        m_groupStarts = false;
        return true;
    }

    void keepGroup(QStringView name, const QString &group)
    {
        if (m_state.destination != Destination::Text)
            return;
        if (name == u"fldinst") {
            m_state.field = group;
            m_isFieldEmpty = true;
            return;
        }
        if (name == u"stylesheet")
            takeStandardFont();
        if (RichWords::has(RichWords::drawnGroups, name)) // a text may begin with a picture
            m_isHead = m_isSetup = false;
        std::vector<RichRun> &runs = m_result.back().runs;
        const bool isOldTwin = name == u"nonshppict"; // the same picture once more, for older programs
        if (isOldTwin && !runs.empty() && !runs.back().object.isEmpty())
            runs.back().object += group;
        else if (m_isHead && m_keepsAll)
            m_head += group;
        else
            appendObject(group);
    }

    /// Texts of word processors begin with their own font. Others leave that to the reader.
    void takeStandardFont()
    {
        m_base.fontName = fontName(m_standardFont);
        m_base.fontSize = 12;
        m_state.format = m_base;
    }

    /// A field without a result would go with its group.
    void keepEmptyField()
    {
        if (m_state.field == m_stack.back().field || !std::exchange(m_isFieldEmpty, false))
            return;
        const QString field = std::exchange(m_state.field, {});
        appendObject(u"{\\field"_qs + field + u"{\\fldrslt}}"_qs);
    }

    void appendObject(const QString &object)
    {
        m_isFieldEmpty = false;
        m_result.back().runs.push_back(
            {m_state.format, QString(QChar::ObjectReplacementCharacter), object, m_state.words, m_state.field});
        keepParagraphFormat();
    }

    bool startDestination(const Token &token)
    {
        if (token.word == u"fonttbl")
            m_state.destination = Destination::Fonts;
        else if (token.word == u"colortbl")
            m_state.destination = Destination::Colors;
        else if (m_keepsAll && (token.word == u"listtext" || token.word == u"pntext"))
            m_state.destination = Destination::Mark;
        else if (token.word == u"rtf")
            m_isDocument = true;
        else
            return false;
        return true;
    }

    void takeCharacter(QChar c)
    {
        switch (m_state.destination) {
        case Destination::Fonts:
            if (c == u';')
                endFont();
            else
                m_font.name += c;
            return;
        case Destination::Colors:
            if (c == u';') {
                m_colors.push_back(m_colorGiven ? std::optional(m_color) : std::nullopt);
                m_color = qRgb(0, 0, 0);
                m_colorGiven = false;
            }
            return;
        case Destination::Mark: m_result.back().mark += c; return;
        case Destination::Text:
            if (!m_state.hidden)
                append(c);
        }
    }

    void append(QChar c)
    {
        m_isHead = m_isSetup = m_isFieldEmpty = false;
        std::vector<RichRun> &runs = m_result.back().runs;
        if (runs.empty() || !runs.back().object.isEmpty() || runs.back().format != m_state.format
            || runs.back().words != m_state.words || runs.back().field != m_state.field)
            runs.push_back({m_state.format, {}, {}, m_state.words, m_state.field});
        runs.back().text += c;
        if (!std::exchange(m_isParagraphKept, true))
            keepParagraphFormat();
    }

    void endFont()
    {
        m_font.name = m_font.name.trimmed();
        if (!m_font.name.isEmpty())
            m_fonts.push_back(m_font);
        m_font = {m_font.number, {}, {}};
    }

    QString fontName(int number) const
    {
        const auto font = std::find_if(m_fonts.rbegin(), m_fonts.rend(), [&](const RichFont &f) { return f.number == number; });
        return font != m_fonts.rend() ? font->name : m_base.fontName;
    }

    /// The font's own, else the whole text's.
    int codePageOf(const RichFont &font) const
    {
        static const QString word = u"\\fcharset"_qs;
        const qsizetype at = font.words.indexOf(word);
        if (at < 0)
            return m_codePage;
        const QStringView number = QStringView(font.words).sliced(at + word.size());
        const int page = codePageOfFontSet(
            number.first(std::find_if_not(number.begin(), number.end(), isDigit) - number.begin()).toInt());
        return page != 0 ? page : m_codePage;
    }

    int codePage()
    {
        if (m_state.destination == Destination::Fonts)
            return codePageOf(m_font);
        if (m_state.codePage == 0) {
            const auto font = std::ranges::find(m_fonts, m_state.font < 0 ? m_standardFont : m_state.font, &RichFont::number);
            m_state.codePage = font != m_fonts.end() ? codePageOf(*font) : m_codePage;
        }
        return m_state.codePage;
    }

    void setFont(int number)
    {
        m_state.font = number;
        m_state.codePage = 0;
    }

    void closeParagraph()
    {
        if (m_result.back().runs.empty())
            m_result.back().runs.push_back({m_state.format, {}, {}, m_state.words});
    }

    /// The last text of a paragraph or its end decides.
    void keepParagraphFormat()
    {
        static_cast<ParagraphFormat &>(m_result.back()) = m_state.paragraph;
        if (m_isWithinParagraph)
            m_result.back().spaceBefore = m_result.back().indentFirst = 0;
    }

    /// A line of its own, but no space around it.
    void breakLine()
    {
        newParagraph();
        m_result[m_result.size() - 2].spaceAfter = 0;
        m_isWithinParagraph = true;
    }

    void newParagraph()
    {
        m_isHead = false;
        closeParagraph();
        keepParagraphFormat();
        if (m_hasTables && m_state.isInTable)
            putIntoCell();
        m_result.emplace_back();
        m_isParagraphKept = m_isWithinParagraph = false;
    }

    // Tables. The lines around a row's cells can be told before them, behind them or both.

    void putIntoCell()
    {
        if (!m_openRow)
            m_openRow = std::make_shared<RichRow>();
        m_result.back().row = m_openRow;
        m_result.back().cell = m_cell;
    }

    void endCell()
    {
        m_state.isInTable = true;
        newParagraph();
        ++m_cell;
    }

    void endRow()
    {
        if (m_openRow)
            *m_openRow = m_row;
        m_openRow.reset();
        m_cell = 0;
    }

    void takeWord(const Token &token);
    void takeTextWord(const Token &token);
    bool takeTableWord(const Token &token);
    bool takeHeadTable(const Token &token);
    bool takeFormat(const Token &token);
    bool takeParagraph(const Token &token);
    void keepWord(const Token &token);
    QString wordText(const Token &token) const;
    std::optional<QRgb> colorOf(const Token &token) const
    {
        const bool isKnown = token.number >= 0 && token.number < int(m_colors.size());
        return isKnown ? m_colors[size_t(token.number)] : std::nullopt;
    }

    QStringView m_text;
    Tokenizer m_tokens;
    TextFormat m_base;
    State m_state;
    std::vector<State> m_stack;
    RichText m_result;
    std::vector<RichFont> m_fonts;
    RichFont m_font;
    int m_standardFont = 0;
    int m_codePage = westernCodePage;
    std::vector<std::optional<QRgb>> m_colors;
    QRgb m_color = qRgb(0, 0, 0);
    bool m_colorGiven = false;
    int m_substitutes = 0;
    bool m_groupStarts = false;
    bool m_isDocument = false;
    bool m_isWithinParagraph = false; ///< behind a \line
    bool m_isParagraphKept = false; ///< the paragraph under way has the format that holds now

    const bool m_hasTables;
    const bool m_keepsAll;
    bool m_isHead = true;    ///< before the first text
    bool m_isSetup = true;   ///< words are about pages
    bool m_isInRowWords = false;
    bool m_isFieldEmpty = false; ///< nothing has come of the last field yet
    QString m_head;
    RichRow m_row;
    QString m_cellWords;
    std::shared_ptr<RichRow> m_openRow;
    int m_cell = 0;
};

void Reader::takeWord(const Token &token)
{
    const QStringView word = token.word;
    if (word == u"bin") {
        m_tokens.goTo(m_tokens.position() + std::max(0, token.number));
        return;
    }
    if (word == u"deff")
        m_standardFont = token.number;
    if (word == u"ansicpg")
        m_codePage = token.number;
    if (word == u"u") {
        takeCharacter(QChar(char16_t(token.number)));
        m_substitutes = m_state.substituteLength;
    } else if (word == u"uc") {
        m_state.substituteLength = std::clamp(token.number, 0, 64);
    } else if (takeHeadTable(token)) {
        return;
    } else if (const auto named = std::ranges::find(RichWords::namedCharacters, word, &RichWords::NamedCharacter::word);
               named != std::end(RichWords::namedCharacters)) {
        takeCharacter(QChar(named->character));
    } else if (m_state.destination == Destination::Text) {
        takeTextWord(token);
    }
}

void Reader::takeTextWord(const Token &token)
{
    const QStringView word = token.word;
    if (m_hasTables && takeTableWord(token))
        return;
    if (m_keepsAll && word == u"line")
        takeCharacter(QChar::LineSeparator);
    else if (m_keepsAll && RichWords::has(RichWords::contentWords, word))
        appendObject(u'{' + wordText(token) + u'}');
    else if (word == u"cell" || word == u"nestcell")
        takeCharacter(u'\t');
    else if (word == u"line")
        breakLine();
    else if (word == u"par" || word == u"row" || word == u"nestrow" || word == u"sect" || word == u"page")
        newParagraph();
    else if (!takeFormat(token) && !takeParagraph(token) && m_keepsAll)
        keepWord(token);
}

bool Reader::takeTableWord(const Token &token)
{
    const QStringView word = token.word;
    if (word == u"trowd") {
        m_row = {};
        m_cellWords.clear();
        m_isInRowWords = true;
        m_isHead = m_isSetup = false;
    } else if (word == u"cell") {
        endCell();
    } else if (word == u"row") {
        if (!m_result.back().runs.empty())
            endCell();
        endRow();
        m_isInRowWords = m_state.isInTable = false;
    } else if (word == u"cellx") {
        m_row.cells.push_back({std::exchange(m_cellWords, {}), double(std::clamp(token.number, -31680, 100000))});
    } else if (word == u"intbl") {
        m_state.isInTable = true;
        m_isInRowWords = false;
    } else if (word.startsWith(u"cl") || word.startsWith(u"tr") || (m_isInRowWords && word.startsWith(u"brdr"))) {
        const bool isOfRow = word.startsWith(u"tr") || (m_cellWords.isEmpty() && !word.startsWith(u"cl"));
        (isOfRow ? m_row.words : m_cellWords) += wordText(token);
    } else {
        return m_isInRowWords && (word == u"ltrrow" || word == u"rtlrow");
    }
    return true;
}

/// The words inside the font and the colour table.
bool Reader::takeHeadTable(const Token &token)
{
    if (m_state.destination == Destination::Fonts) {
        if (token.word == u"f")
            m_font.number = token.number;
        else if (!RichWords::has(RichWords::droppedWords, token.word))
            m_font.words += plainWord(token);
        return true;
    }
    if (m_state.destination != Destination::Colors)
        return false;
    const int part = std::clamp(token.number, 0, 255);
    if (token.word == u"red")
        m_color = qRgb(part, qGreen(m_color), qBlue(m_color));
    else if (token.word == u"green")
        m_color = qRgb(qRed(m_color), part, qBlue(m_color));
    else if (token.word == u"blue")
        m_color = qRgb(qRed(m_color), qGreen(m_color), part);
    m_colorGiven = true;
    return true;
}

bool Reader::takeFormat(const Token &token)
{
    TextFormat &format = m_state.format;
    const bool on = !token.hasNumber || token.number != 0;
    const QStringView word = token.word;
    if (word == u"b") {
        format.bold = on;
    } else if (word == u"i") {
        format.italic = on;
    } else if (word == u"ulnone") {
        format.underline = false;
    } else if (word.startsWith(u"ul") && word != u"ulc") {
        format.underline = on;
        if (m_keepsAll && on && word != u"ul")
            keepWord(token);
    } else if (word == u"strike" || word == u"striked") {
        format.strikeout = on;
    } else if (word == u"super" || word == u"up") {
        format.script = on ? 1 : 0;
    } else if (word == u"sub" || word == u"dn") {
        format.script = on ? -1 : 0;
    } else if (word == u"nosupersub") {
        format.script = 0;
    } else if (word == u"v" && !m_keepsAll) { // whoever edits a text sees all of it
        m_state.hidden = on;
    } else if (word == u"plain") {
        format = m_base;
        setFont(-1);
        m_state.hidden = false;
        m_state.words.clear();
        m_isSetup = false;
    } else if (word == u"fs") {
        format.fontSize = token.number > 0 ? token.number / 2.0 : m_base.fontSize;
    } else if (word == u"f") {
        format.fontName = fontName(token.number);
        setFont(token.number);
    } else if (word == u"cf") {
        format.color = colorOf(token).value_or(m_base.color);
    } else if (word == u"highlight" || word == u"chcbpat" || word == u"cb") {
        format.background = token.number > 0 ? colorOf(token).value_or(0) : 0;
    } else {
        return false;
    }
    return true;
}

bool Reader::takeParagraph(const Token &token)
{
    ParagraphFormat &format = m_state.paragraph;
    const QStringView word = token.word;
    const auto length = [&] { return std::clamp(token.number, -31680, 31680); };
    if (word == u"pard") {
        format = {};
        m_state.isInTable = false;
        m_isSetup = m_isInRowWords = false;
    } else if (word == u"ql") {
        format.alignment = Alignment::Left;
    } else if (word == u"qc") {
        format.alignment = Alignment::Center;
    } else if (word == u"qr") {
        format.alignment = Alignment::Right;
    } else if (word == u"qj") {
        format.alignment = Alignment::Justify;
    } else if (word == u"li") {
        format.indentLeft = length();
    } else if (word == u"ri") {
        format.indentRight = length();
    } else if (word == u"fi") {
        format.indentFirst = length();
    } else if (word == u"sb") {
        format.spaceBefore = std::max(0, length());
    } else if (word == u"sa") {
        format.spaceAfter = std::max(0, length());
    } else if (word == u"sl") {
        format.lineSpacing = length();
    } else if (word == u"slmult") {
        format.lineSpacingIsMultiple = token.number == 1;
    } else if (word == u"cbpat") {
        format.background = colorOf(token).value_or(0);
    } else if (word == u"ls") {
        format.list = token.number;
    } else if (word == u"ilvl") {
        format.listLevel = token.number;
    } else {
        return false;
    }
    m_isParagraphKept = false;
    return true;
}

QString Reader::wordText(const Token &token) const
{
    const auto color = RichWords::has(RichWords::colorWords, token.word) ? colorOf(token) : std::nullopt;
    return color ? u'\\' + token.word.toString() + QColor(*color).name() : plainWord(token);
}

/// Whatever else the text says stays with it, each word once; tabs and lines around a paragraph are told in several.
void Reader::keepWord(const Token &token)
{
    const QStringView word = token.word;
    if (word == u"sect" || word == u"sectd")
        m_isSetup = true;
    if (RichWords::has(RichWords::droppedWords, word) || word == u"*")
        return;
    if (m_isSetup) {
        if (m_isHead)
            m_head += plainWord(token);
        return;
    }
    const QString text = wordText(token);
    const bool isOfLine = word.startsWith(u"brdr") || word == u"box" || word == u"brsp";
    const bool isOfParagraph = isOfLine || RichWords::has(RichWords::paragraphWords, word);
    QString &words = isOfParagraph ? m_state.paragraph.words : m_state.words;
    const bool isOfSeveral = isOfLine || (word.startsWith(u't') && isOfParagraph);
    if (!isOfSeveral) {
        const QString begin = u'\\' + word.toString();
        for (qsizetype at = words.indexOf(begin); at >= 0; at = words.indexOf(begin, at + 1)) {
            const qsizetype end = words.indexOf(u'\\', at + 1);
            const QStringView old = QStringView(words).sliced(at, (end < 0 ? words.size() : end) - at);
            const QStringView number = old.sliced(begin.size());
            if (!number.isEmpty() && isLetter(number.front()))
                continue;
            words.remove(at, old.size());
            break;
        }
    }
    words += text;
    m_isParagraphKept &= !isOfParagraph;
}

/// "{\u8734}" is a sign; further on "\u" may be the text's own, as in { "name": "Zo\u00EB" }.
bool marksRichText(const Token &token, bool isBehindBrace)
{
    return token.word == u"b" || token.word == u"i" || token.word == u"ul" || token.word == u"rtf"
        || (token.word == u"u" && token.hasNumber && isBehindBrace);
}

} // namespace

QString RichParagraph::text() const
{
    QString result;
    for (const RichRun &run : runs)
        result += run.text;
    return result;
}

bool isRichText(QStringView text)
{
    const qsizetype brace = text.indexOf(u'{');
    if (brace < 0)
        return false;

    Tokenizer tokens(text);
    int depth = 0;
    bool enclosed = brace == 0;
    Token::Kind former = Token::End;
    for (Token token = tokens.next(); token.kind != Token::End; former = token.kind, token = tokens.next()) {
        if (token.kind == Token::Open)
            ++depth;
        else if (token.kind == Token::Close)
            depth = std::max(0, depth - 1);
        else if (depth > 0 && token.kind == Token::Word && marksRichText(token, former == Token::Open))
            return true;
        if (depth == 0 && tokens.position() < text.size())
            enclosed = false;
    }
    return enclosed && depth == 0;
}

static RichText readWith(Reader reader, bool *isEnded)
{
    RichText result = reader.read();
    if (isEnded)
        *isEnded = reader.isEnded;
    return result;
}

RichText readRichText(QStringView text, const TextFormat &base, bool *isEnded) { return readWith(Reader(text, base), isEnded); }

RichText readRichPage(QStringView text, const TextFormat &base, bool *isEnded)
{
    return readWith(Reader(text, base, Reader::TablesAndPictures), isEnded);
}

RichDocument readRichDocument(QStringView text, const TextFormat &base)
{
    return Reader(text, base, Reader::Everything).readDocument();
}

RichText readPlainText(QStringView text, const TextFormat &format)
{
    RichText result;
    qsizetype start = 0;
    for (qsizetype i = 0; i <= text.size(); ++i) {
        if (i < text.size() && text[i] != u'\n' && text[i] != u'\r')
            continue;
        result.emplace_back().runs = {{format, text.mid(start, i - start).toString()}};
        if (i + 1 < text.size() && text[i] == u'\r' && text[i + 1] == u'\n')
            ++i;
        start = i + 1;
    }
    return result;
}

RichText readText(QStringView text, const TextFormat &base)
{
    return isRichText(text) ? readRichText(text, base) : readPlainText(text, base);
}

QString plainTextFromRtf(QStringView rtf)
{
    if (!rtf.trimmed().startsWith(u"{\\rtf"))
        return rtf.toString();
    QStringList paragraphs;
    for (const RichParagraph &paragraph : readRichText(rtf, {}))
        paragraphs << paragraph.text();
    return paragraphs.join(u"\r\n");
}

QString rtfEscaped(QStringView text)
{
    QString result;
    result.reserve(text.size());
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char16_t c = text[i].unicode();
        if (c == u'\\' || c == u'{' || c == u'}') {
            result += u'\\';
            result += QChar(c);
        } else if (c == u'\t') {
            result += u"\\tab ";
        } else if (c == u'\n' || c == u'\r') {
            if (c == u'\r' && i + 1 < text.size() && text[i + 1] == u'\n')
                ++i;
            result += u"\\line ";
        } else if (c < 0x80) {
            result += QChar(c);
        } else {
            result += QStringLiteral("\\u%1?").arg(qint16(c));
        }
    }
    return result;
}
