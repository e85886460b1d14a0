#pragma once

#include "value.h"

#include <QHash>

#include <vector>

// clang-format off
/// Every word with a meaning of its own. All may be names after a dot or in brackets, the last group
/// anywhere.
enum class Keyword : quint8 {
    None,
    And, ByRef, ByVal, Call, Case, Class, Const, Dim, Do, Each, Else, ElseIf, Empty, End, Eqv, Erase, Exit,
    False, For, Function, Get, GoTo, If, Imp, In, Is, Let, Loop, Me, Mod, New, Next, Not, Nothing, Null, On,
    Option, Or, Preserve, Private, Public, ReDim, Resume, Select, Set, Stop, Sub, Then, To, True, Until, Wend,
    While, With, Xor,
    Default, Error, Explicit, Property, Step,
};
// clang-format on

struct Token
{
    enum Kind : quint8 { End, LineEnd, Colon, Name, Literal, Sign };

    Kind kind = End;
    Keyword keyword = Keyword::None;
    char16_t sign = 0;  ///< two-character signs have their own value below
    bool isSpaced = false; ///< blanks stand before it
    int name = -1;      ///< in Names
    int line = 0;
    int column = 0;
    Value literal;

    bool operator==(Keyword word) const { return keyword == word && word != Keyword::None; }
    bool operator==(char16_t character) const { return kind == Sign && sign == character; }
    bool operator==(Kind wanted) const { return kind == wanted; }
    bool isSeparator() const { return kind <= Colon; }
    /// Could name a variable.
    bool isName() const { return kind == Name && (keyword == Keyword::None || keyword >= Keyword::Default); }
};

constexpr char16_t signNotEqual = 0xE000;
constexpr char16_t signLessEqual = 0xE001;
constexpr char16_t signGreaterEqual = 0xE002;

/// Names ignore case, so each becomes a number once. Keeps the spelling that came first.
class Names
{
public:
    int find(QStringView text);
    const QString &spelling(int name) const { return m_spellings[name]; }
    const QString &lowerCase(int name) const { return m_lowerCase[name]; }

private:
    QHash<QString, int> m_numbers;
    std::vector<QString> m_spellings;
    std::vector<QString> m_lowerCase;
};

/// Throws ScriptError with a position. The last token is an End.
std::vector<Token> tokensOf(const QString &source, Names &names);
