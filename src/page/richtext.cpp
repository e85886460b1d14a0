#include "richtext.h"

#include "textfile.h"

#include <QStringList>

#include <algorithm>

namespace {

bool isLetter(QChar c)
{
    return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z');
}

bool isDigit(QChar c)
{
    return c >= u'0' && c <= u'9';
}

/// A control word, a control symbol or something else in the text.
struct Token
{
    enum Kind { End, Open, Close, Word, Hex, Character, LineEnd };

    Kind kind = End;
    QStringView word = {};
    int number = 0;
    bool hasNumber = false;
    QChar character = {};
};

class Tokenizer
{
public:
    explicit Tokenizer(QStringView text) : m_text(text) { }

    Token next()
    {
        if (m_at >= m_text.size())
            return {};
        const QChar c = m_text[m_at++];
        switch (c.unicode()) {
        case u'{': return {Token::Open};
        case u'}': return {Token::Close};
        case u'\r':
            if (m_at < m_text.size() && m_text[m_at] == u'\n')
                ++m_at;
            return {Token::LineEnd};
        case u'\n': return {Token::LineEnd};
        case u'\\': return control();
        default: return {Token::Character, {}, 0, false, c};
        }
    }

    qsizetype position() const { return m_at; }
    void goTo(qsizetype position) { m_at = std::min(position, m_text.size()); }

private:
    Token control()
    {
        if (m_at >= m_text.size())
            return {Token::Character, {}, 0, false, u'\\'};
        const qsizetype start = m_at;
        if (!isLetter(m_text[m_at]))
            return symbol(m_text[m_at++]);
        while (m_at < m_text.size() && isLetter(m_text[m_at]))
            ++m_at;
        Token token{Token::Word, m_text.mid(start, m_at - start)};
        readNumber(token);
        if (m_at < m_text.size() && m_text[m_at] == u' ')
            ++m_at;
        return token;
    }

    void readNumber(Token &token)
    {
        qsizetype at = m_at;
        const bool negative = at < m_text.size() && m_text[at] == u'-';
        at += negative;
        qint64 number = 0;
        const qsizetype digits = at;
        while (at < m_text.size() && isDigit(m_text[at]))
            number = std::min<qint64>(number * 10 + m_text[at++].digitValue(), INT_MAX);
        if (at == digits)
            return;
        token.hasNumber = true;
        token.number = int(negative ? -number : number);
        m_at = at;
    }

    Token symbol(QChar c)
    {
        const auto character = [](char16_t c) { return Token{Token::Character, {}, 0, false, QChar(c)}; };
        switch (c.unicode()) {
        case u'\'': {
            bool valid = false;
            const int byte = m_text.mid(m_at, 2).toInt(&valid, 16);
            if (!valid)
                return character(u'\'');
            m_at += std::min<qsizetype>(2, m_text.size() - m_at);
            return {Token::Hex, {}, byte, true, fromAnsi(QByteArray(1, char(byte))).front()};
        }
        case u'~': return character(0xA0);
        case u'_': return character(0x2011);
        case u'-': return character(0xAD);
        case u'*': return {Token::Word, u"*"};
        case u'\r':
        case u'\n': return {Token::Word, u"par"};
        default: return character(c.unicode());
        }
    }

    QStringView m_text;
    qsizetype m_at = 0;
};

/// Groups that hold something other than running text.
constexpr QStringView skippedGroups[] = {
    u"*",       u"author",   u"bkmkend", u"bkmkstart",  u"comment", u"company",    u"creatim", u"filetbl",
    u"fldinst", u"footer",   u"footerf", u"footerl",    u"footerr", u"footnote",   u"header",  u"headerf",
    u"headerl", u"headerr",  u"info",    u"listtable",  u"nonshppict", u"object",  u"operator", u"pict",
    u"printim", u"revtbl",   u"revtim",  u"stylesheet", u"subject", u"title",      u"xe",
};

struct NamedCharacter { QStringView word; char16_t character; };
constexpr NamedCharacter namedCharacters[] = {
    {u"bullet", 0x2022}, {u"emdash", 0x2014}, {u"emspace", 0x2003}, {u"endash", 0x2013},    {u"enspace", 0x2002},
    {u"ldblquote", 0x201C}, {u"lquote", 0x2018}, {u"rdblquote", 0x201D}, {u"rquote", 0x2019}, {u"tab", u'\t'},
    {u"cell", u'\t'},
};

class Reader
{
public:
    Reader(QStringView text, const TextFormat &base) : m_tokens(text), m_base(base)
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
        isEnded = m_isDocument && m_result.size() > 1 && m_result.back().text().isEmpty();
        if (isEnded)
            m_result.pop_back();
        return std::move(m_result);
    }

    bool isEnded = false;

private:
    enum class Destination : quint8 { Text, Skipped, Fonts, Colors };

    struct State
    {
        TextFormat format;
        std::optional<Alignment> alignment;
        double left = 0, right = 0, first = 0;
        int substituteLength = 1; ///< \uc
        Destination destination = Destination::Text;
        bool hidden = false;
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
            m_stack.push_back(m_state);
            m_groupStarts = true;
            return;
        case Token::Close:
            m_substitutes = 0;
            if (m_state.destination == Destination::Fonts)
                endFont();
            if (!m_stack.empty()) {
                m_state = std::move(m_stack.back());
                m_stack.pop_back();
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
        case Token::Hex:
        case Token::Character:
            takeCharacter(token.character);
            break;
        case Token::End:
            break;
        }
        m_groupStarts = false;
    }

    bool startDestination(const Token &token)
    {
        if (std::ranges::find(skippedGroups, token.word) != std::end(skippedGroups))
            m_state.destination = Destination::Skipped;
        else if (token.word == u"fonttbl")
            m_state.destination = Destination::Fonts;
        else if (token.word == u"colortbl")
            m_state.destination = Destination::Colors;
        else if (token.word == u"rtf")
            m_isDocument = true;
        else
            return false;
        return true;
    }

    void takeCharacter(QChar c)
    {
        switch (m_state.destination) {
        case Destination::Skipped:
            return;
        case Destination::Fonts:
            if (c == u';')
                endFont();
            else
                m_fontName += c;
            return;
        case Destination::Colors:
            if (c == u';') {
                m_colors.push_back(m_colorGiven ? std::optional(m_color) : std::nullopt);
                m_color = qRgb(0, 0, 0);
                m_colorGiven = false;
            }
            return;
        case Destination::Text:
            if (!m_state.hidden)
                append(c);
        }
    }

    void append(QChar c)
    {
        std::vector<RichRun> &runs = m_result.back().runs;
        if (runs.empty() || runs.back().format != m_state.format)
            runs.push_back({m_state.format, {}});
        runs.back().text += c;
        keepParagraphFormat();
    }

    void endFont()
    {
        if (!m_fontName.isEmpty())
            m_fonts.insert(m_fontNumber, m_fontName.trimmed());
        m_fontName.clear();
    }

    void closeParagraph()
    {
        if (m_result.back().runs.empty())
            m_result.back().runs.push_back({m_state.format, {}});
    }

    /// The last text of a paragraph or its end decides.
    void keepParagraphFormat()
    {
        RichParagraph &paragraph = m_result.back();
        paragraph.alignment = m_state.alignment;
        paragraph.indentLeft = m_state.left;
        paragraph.indentRight = m_state.right;
        paragraph.indentFirst = m_state.first;
    }

    void newParagraph()
    {
        closeParagraph();
        keepParagraphFormat();
        m_result.emplace_back();
    }

    void takeWord(const Token &token);
    bool takeFormat(const Token &token);
    bool takeParagraph(const Token &token);
    bool takeTable(const Token &token);

    Tokenizer m_tokens;
    TextFormat m_base;
    State m_state;
    std::vector<State> m_stack;
    RichText m_result;
    QHash<int, QString> m_fonts;
    std::vector<std::optional<QRgb>> m_colors;
    int m_fontNumber = 0;
    QString m_fontName;
    QRgb m_color = qRgb(0, 0, 0);
    bool m_colorGiven = false;
    int m_substitutes = 0;
    bool m_groupStarts = false;
    bool m_isDocument = false;
};

void Reader::takeWord(const Token &token)
{
    const QStringView word = token.word;
    if (word == u"bin") {
        m_tokens.goTo(m_tokens.position() + std::max(0, token.number));
        return;
    }
    if (takeTable(token) || m_state.destination != Destination::Text)
        return;
    if (word == u"u") {
        takeCharacter(QChar(char16_t(token.number)));
        m_substitutes = m_state.substituteLength;
    } else if (word == u"uc") {
        m_state.substituteLength = std::clamp(token.number, 0, 64);
    } else if (word == u"par" || word == u"line" || word == u"row" || word == u"sect" || word == u"page") {
        newParagraph();
    } else if (const auto named = std::ranges::find(namedCharacters, word, &NamedCharacter::word);
               named != std::end(namedCharacters)) {
        takeCharacter(QChar(named->character));
    } else if (!takeFormat(token)) {
        takeParagraph(token);
    }
}

/// The words inside the font and the colour table.
bool Reader::takeTable(const Token &token)
{
    if (m_state.destination == Destination::Fonts) {
        if (token.word == u"f")
            m_fontNumber = token.number;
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
    } else if (word.startsWith(u"ul")) {
        format.underline = on;
    } else if (word == u"strike") {
        format.strikeout = on;
    } else if (word == u"super") {
        format.script = on ? 1 : 0;
    } else if (word == u"sub") {
        format.script = on ? -1 : 0;
    } else if (word == u"nosupersub") {
        format.script = 0;
    } else if (word == u"v") {
        m_state.hidden = on;
    } else if (word == u"plain") {
        format = m_base;
        m_state.hidden = false;
    } else if (word == u"fs") {
        format.fontSize = token.number > 0 ? token.number / 2.0 : m_base.fontSize;
    } else if (word == u"f") {
        format.fontName = m_fonts.value(token.number, m_base.fontName);
    } else if (word == u"cf") {
        const bool known = token.number >= 0 && token.number < int(m_colors.size());
        format.color = known ? m_colors[size_t(token.number)].value_or(m_base.color) : m_base.color;
    } else {
        return false;
    }
    return true;
}

bool Reader::takeParagraph(const Token &token)
{
    const QStringView word = token.word;
    const auto length = [&] { return std::clamp(token.number, -31680, 31680); };
    if (word == u"pard") {
        m_state.alignment = {};
        m_state.left = m_state.right = m_state.first = 0;
    } else if (word == u"ql") {
        m_state.alignment = Alignment::Left;
    } else if (word == u"qc") {
        m_state.alignment = Alignment::Center;
    } else if (word == u"qr") {
        m_state.alignment = Alignment::Right;
    } else if (word == u"qj") {
        m_state.alignment = Alignment::Justify;
    } else if (word == u"li") {
        m_state.left = length();
    } else if (word == u"ri") {
        m_state.right = length();
    } else if (word == u"fi") {
        m_state.first = length();
    } else {
        return false;
    }
    return true;
}

bool marksRichText(const Token &token)
{
    return token.word == u"b" || token.word == u"i" || token.word == u"ul" || token.word == u"rtf"
        || (token.word == u"u" && token.hasNumber);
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
    for (Token token = tokens.next(); token.kind != Token::End; token = tokens.next()) {
        if (token.kind == Token::Open)
            ++depth;
        else if (token.kind == Token::Close)
            depth = std::max(0, depth - 1);
        else if (depth > 0 && token.kind == Token::Word && marksRichText(token))
            return true;
        if (depth == 0 && tokens.position() < text.size())
            enclosed = false;
    }
    return enclosed && depth == 0;
}

RichText readRichText(QStringView text, const TextFormat &base, bool *isEnded)
{
    Reader reader(text, base);
    RichText result = reader.read();
    if (isEnded)
        *isEnded = reader.isEnded;
    return result;
}

RichText readPlainText(QStringView text, const TextFormat &format)
{
    RichText result;
    qsizetype start = 0;
    for (qsizetype i = 0; i <= text.size(); ++i) {
        if (i < text.size() && text[i] != u'\n' && text[i] != u'\r')
            continue;
        result.push_back({{{format, text.mid(start, i - start).toString()}}, {}, 0, 0, 0});
        if (i + 1 < text.size() && text[i] == u'\r' && text[i + 1] == u'\n')
            ++i;
        start = i + 1;
    }
    return result;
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
