#include "lexer.h"

#include "datetime.h"
#include "numbertext.h"

#include <cmath>

namespace {

Keyword keywordOf(const QString &lowerCase)
{
    static const QHash<QString, Keyword> keywords = [] {
        // In the order of the enumeration.
        constexpr const char *words =
            "and byref byval call case class const dim do each else elseif empty end eqv erase exit "
            "false for function get goto if imp in is let loop me mod new next not nothing null on "
            "option or preserve private public redim resume select set stop sub then to true until wend "
            "while with xor "
            "default error explicit property step";
        QHash<QString, Keyword> table;
        int number = int(Keyword::And);
        for (const QString &word : QString::fromLatin1(words).split(u' '))
            table.insert(word, Keyword(number++));
        return table;
    }();
    return keywords.value(lowerCase, Keyword::None);
}

bool startsName(QChar c) { return c.isLetter(); }

bool continuesName(QChar c) { return c.isLetterOrNumber() || c == u'_'; }

bool isDigit(QChar c) { return c >= u'0' && c <= u'9'; }

bool isBlank(QChar c) { return c == u' ' || c == u'\t' || c == u'\f' || c == u'\v' || c == QChar::Nbsp; }

class Lexer
{
public:
    Lexer(const QString &source, Names &names) : m_source(source), m_names(names) { }

    std::vector<Token> read()
    {
        if (at(0) == QChar::ByteOrderMark)
            ++m_position;
        while (skipBlanks(), m_position < m_source.size())
            readToken();
        add(Token::LineEnd);
        add(Token::End);
        return std::move(m_tokens);
    }

private:
    QChar at(qsizetype offset) const { return m_position + offset < m_source.size() ? m_source[m_position + offset] : QChar(); }

    [[noreturn]] void fail(int number)
    {
        ScriptError error(number);
        error.line = m_line;
        error.column = int(m_position - m_lineStart) + 1;
        throw error;
    }

    Token &add(Token::Kind kind)
    {
        Token token;
        token.kind = kind;
        token.line = m_line;
        token.column = int(m_start - m_lineStart) + 1;
        token.isSpaced = m_isSpaced;
        m_tokens.push_back(std::move(token));
        return m_tokens.back();
    }

    void skipBlanks()
    {
        m_isSpaced = false;
        for (;; m_isSpaced = true) {
            if (isBlank(at(0)))
                ++m_position;
            else if (!skipContinuation())
                break;
        }
        m_start = m_position;
    }

    /// An underscore at the end of a line joins the next one.
    bool skipContinuation()
    {
        if (at(0) != u'_'
            || (m_position > m_lineStart && !isBlank(m_source[m_position - 1]) && continuesName(m_source[m_position - 1])))
            return false;
        qsizetype end = m_position + 1;
        while (end < m_source.size() && isBlank(m_source[end]))
            ++end;
        if (end < m_source.size() && m_source[end] != u'\n' && m_source[end] != u'\r')
            return false;
        m_position = end;
        takeLineBreak();
        return true;
    }

    void takeLineBreak()
    {
        m_position += at(0) == u'\r' && at(1) == u'\n' ? 2 : 1;
        m_position = std::min(m_position, m_source.size());
        ++m_line;
        m_lineStart = m_position;
    }

    void skipLine()
    {
        while (m_position < m_source.size() && at(0) != u'\n' && at(0) != u'\r')
            ++m_position;
    }

    void readToken()
    {
        const QChar c = at(0);
        if (c == u'\n' || c == u'\r') {
            add(Token::LineEnd);
            takeLineBreak();
        } else if (c == u':') {
            add(Token::Colon);
            ++m_position;
        } else if (c == u'\'' || m_source.mid(m_position, 4) == u"<!--") {
            skipLine();
        } else if (c == u'"') {
            readText();
        } else if (isDigit(c) || (c == u'.' && isDigit(at(1)) && !followsName())) {
            readNumber();
        } else if (c == u'&' && (at(1).toLower() == u'h' || at(1).toLower() == u'o')) {
            readRadix();
        } else if (c == u'#') {
            readDate();
        } else if (c == u'[') {
            readBracketedName();
        } else if (startsName(c)) {
            readName();
        } else {
            readSign();
        }
    }

    bool followsName() const
    {
        return !m_isSpaced && !m_tokens.empty() && (m_tokens.back().kind == Token::Name || m_tokens.back() == u')');
    }

    void readText()
    {
        QString text;
        for (++m_position;; ++m_position) {
            if (m_position >= m_source.size() || at(0) == u'\n' || at(0) == u'\r')
                fail(ScriptError::UnterminatedText);
            if (at(0) == u'"') {
                if (at(1) != u'"')
                    break;
                ++m_position;
            }
            text += at(0);
        }
        ++m_position;
        add(Token::Literal).literal = text;
    }

    void readNumber()
    {
        qsizetype end = m_position;
        const auto skipDigits = [&] {
            while (end < m_source.size() && isDigit(m_source[end]))
                ++end;
        };
        skipDigits();
        bool isWhole = true;
        if (end < m_source.size() && m_source[end] == u'.') {
            isWhole = false;
            ++end;
            skipDigits();
        }
        if (end < m_source.size() && m_source[end].toLower() == u'e') {
            qsizetype digits = end + 1;
            if (digits < m_source.size() && (m_source[digits] == u'-' || m_source[digits] == u'+'))
                ++digits;
            if (digits < m_source.size() && isDigit(m_source[digits])) {
                isWhole = false;
                end = digits;
                skipDigits();
            }
        }
        const auto number = numberFromText(QStringView(m_source).sliced(m_position, end - m_position));
        if (!number || !std::isfinite(*number))
            fail(ScriptError::InvalidNumber);
        m_position = end;
        const bool fits = isWhole && *number <= 2147483647.0;
        add(Token::Literal).literal = fits ? Value(int(*number)) : Value(*number);
    }

    /// &HFF, &O17, with an optional & at the end. Sixteen bits set are -1, unless that & is there.
    void readRadix()
    {
        const int shift = at(1).toLower() == u'h' ? 4 : 3;
        qsizetype end = m_position + 2;
        quint64 number = 0;
        for (; end < m_source.size(); ++end) {
            const int c = m_source[end].toLower().unicode();
            const int digit = c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : 99;
            if (digit >= (1 << shift))
                break;
            number = (number << shift) | digit;
            if (number > 0xFFFFFFFFu)
                fail(ScriptError::InvalidNumber);
        }
        qsizetype wordEnd = end;
        while (wordEnd < m_source.size() && continuesName(m_source[wordEnd]))
            ++wordEnd;
        const QString word = m_source.mid(end, wordEnd - end).toLower(); // `&HFFor x` is a number and Or
        if (end == m_position + 2 || (!word.isEmpty() && keywordOf(word) == Keyword::None))
            return readSign(); // `text &hidden`
        const bool isLong = end < m_source.size() && m_source[end] == u'&';
        m_position = end + isLong;
        const int value = number <= 0xFFFF && !isLong ? qint16(number) : qint32(number);
        add(Token::Literal).literal = value == -32768 ? Value::fromLong(value) : Value(value);
    }

    void readDate()
    {
        const qsizetype end = m_source.indexOf(u'#', m_position + 1);
        if (end < 0)
            fail(ScriptError::InvalidCharacter);
        const auto date = dateFromText(QStringView(m_source).sliced(m_position + 1, end - m_position - 1));
        if (!date)
            fail(ScriptError::SyntaxError);
        add(Token::Literal).literal = Value::fromDate(*date);
        m_position = end + 1;
    }

    void readBracketedName()
    {
        qsizetype end = m_position + 1;
        while (end < m_source.size() && m_source[end] != u']' && m_source[end] != u'\n' && m_source[end] != u'\r')
            ++end;
        if (end >= m_source.size() || m_source[end] != u']')
            fail(ScriptError::ExpectedClosingBracket);
        const QStringView name = QStringView(m_source).sliced(m_position + 1, end - m_position - 1);
        add(Token::Name).name = m_names.find(name);
        m_position = end + 1;
    }

    void readName()
    {
        while (continuesName(at(0)))
            ++m_position;
        const QStringView text = QStringView(m_source).sliced(m_start, m_position - m_start);
        if (text.size() > 255)
            fail(ScriptError::IdentifierTooLong);
        const bool isMember = !m_tokens.empty() && m_tokens.back() == u'.';
        if (!isMember && text.compare(u"rem", Qt::CaseInsensitive) == 0)
            return skipLine();
        Token &token = add(Token::Name);
        token.name = m_names.find(text);
        if (!isMember)
            token.keyword = keywordOf(m_names.lowerCase(token.name));
    }

    void readSign()
    {
        const char16_t first = at(0).unicode(), second = at(1).unicode();
        char16_t sign = first;
        if ((first == u'<' && second == u'>') || (first == u'>' && second == u'<'))
            sign = signNotEqual;
        else if ((first == u'<' && second == u'=') || (first == u'=' && second == u'<'))
            sign = signLessEqual;
        else if ((first == u'>' && second == u'=') || (first == u'=' && second == u'>'))
            sign = signGreaterEqual;
        else if (!QStringView(u"+-*/\\^&=<>(),.").contains(first))
            fail(ScriptError::InvalidCharacter);
        add(Token::Sign).sign = sign;
        m_position += sign == first ? 1 : 2;
    }

    const QString &m_source;
    Names &m_names;
    std::vector<Token> m_tokens;
    qsizetype m_position = 0;
    qsizetype m_start = 0; ///< of the token being read
    qsizetype m_lineStart = 0;
    int m_line = 1;
    bool m_isSpaced = false;
};

} // namespace

int Names::find(QStringView text)
{
    const QString lowerCase = text.toString().toLower();
    const auto found = m_numbers.constFind(lowerCase);
    if (found != m_numbers.cend())
        return *found;
    const int number = int(m_spellings.size());
    m_numbers.insert(lowerCase, number);
    m_spellings.push_back(text.toString());
    m_lowerCase.push_back(lowerCase);
    return number;
}

std::vector<Token> tokensOf(const QString &source, Names &names) { return Lexer(source, names).read(); }
