#pragma once

#include <QStringList>
#include <QVarLengthArray>

// The data language nests freely: a(1,2),b({x,y}),"p,q". These routines cut a text only at separators that
// stand outside all nesting of the kinds asked for.
//
// A character counts before its position is tested. Brackets count inside quotes too, and a closing bracket
// too many hides every later separator until it is balanced. Data texts rely on all of this.

/// The kinds of nesting that are honoured; characters of the others are ordinary ones.
enum class Nesting : quint8 {
    None = 0,
    Quotes = 1,
    Parens = 2,
    Brackets = 4,
    Braces = 8,
};
constexpr Nesting operator|(Nesting a, Nesting b) { return Nesting(quint8(a) | quint8(b)); }
constexpr bool operator&(Nesting a, Nesting b) { return (quint8(a) & quint8(b)) != 0; }
inline constexpr Nesting allNesting = Nesting::Quotes | Nesting::Parens | Nesting::Braces; ///< what data texts call nested

/// Follows the nesting of a text, character by character.
class NestingState
{
public:
    explicit constexpr NestingState(Nesting nesting) : m_nesting(nesting) { }

    /// Takes the next character and returns whether its position lies outside all nesting.
    constexpr bool next(QChar c)
    {
        switch (c.unicode()) {
        case u'"': m_inQuotes ^= m_nesting & Nesting::Quotes; break;
        case u'(': m_parens += m_nesting & Nesting::Parens; break;
        case u')': m_parens -= m_nesting & Nesting::Parens; break;
        case u'[': m_brackets += m_nesting & Nesting::Brackets; break;
        case u']': m_brackets -= m_nesting & Nesting::Brackets; break;
        case u'{': m_braces += m_nesting & Nesting::Braces; break;
        case u'}': m_braces -= m_nesting & Nesting::Braces; break;
        }
        return !m_inQuotes && (m_parens | m_brackets | m_braces) == 0;
    }

private:
    Nesting m_nesting;
    bool m_inQuotes = false;
    int m_parens = 0;
    int m_brackets = 0;
    int m_braces = 0;
};

/// Parts of a text that somebody else owns; it must outlive them.
using TextViews = QVarLengthArray<QStringView, 16>;

/// Splits at every character of \a separators. There is always one part more than separators, and parts are
/// not trimmed. An empty text gives one empty part.
TextViews ParseByChars(QStringView text, QStringView separators, Nesting nesting);
/// As above, and hands out the separator that ended each part but the last.
TextViews ParseByChars(QStringView text, QStringView separators, Nesting nesting, QString &found);

/// Splits at every occurrence of a word or sign, whatever its case: " then ". Parts are not trimmed.
TextViews ParseByString(QStringView text, QStringView separator, Nesting nesting);

/// The same two with copied parts, without the blanks around them. The first part has index 0.
QStringList ParseToArray(QStringView text, QStringView separators, Nesting nesting);
QStringList ParseStringToArray(QStringView text, QStringView separator, Nesting nesting);

/// "in X with a(1), in Y with b(2)" gives "", "X with a(1)" and "Y with b(2)". Names that hold such an "in " stand in
/// quotes or braces.
TextViews clausesAfterIn(QStringView text);

/// The index of the first \a separator, whatever its case, at or after \a start, or -1. What stands before
/// \a start does not count as nesting.
qsizetype InStrTopLevel(QStringView text, QStringView separator, Nesting nesting, qsizetype start = 0);

/// For the text after an opening parenthesis: the index of the ")" that closes it, or -1. Only parentheses
/// count, quotes and other brackets do not.
qsizetype MatchingParen(QStringView text);
