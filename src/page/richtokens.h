#pragma once

#include <QStringView>

// Rich text (RTF) taken apart into braces, control words and letters.

namespace RichTokens {

inline bool isLetter(QChar c) { return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z'); }

inline bool isDigit(QChar c) { return c >= u'0' && c <= u'9'; }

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
            return {Token::Hex, {}, byte, true};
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

/// Behind the brace that closes the group at \a from.
qsizetype endOfGroup(QStringView text, qsizetype from);

} // namespace RichTokens
