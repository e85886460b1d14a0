#pragma once

#include <QString>

#include <optional>

/// How deep parentheses, and formulas within formulas, may nest. No honest data comes near it.
constexpr int maxNesting = 250;

/// The operators of formulas.
enum class FormulaOperator : quint8 {
    Power,
    Times,
    Divide,
    WholeQuotient,
    Remainder,
    Plus,
    Minus,
    AtLeast,
    AtMost,
    Differs,
    Above,
    Below,
    Equal,
    Or,
    And,
};

/// One step of arithmetic. Comparisons give -1 or 0. Not a number when the step is impossible: a zero
/// divisor, an impossible power, a result or a whole number out of range.
double calculate(FormulaOperator op, double a, double b);

/// What a number becomes when a formula writes it down and reads it again: 15 digits are left. Formulas do
/// so after every step, so 1/3*3 is .999999999999999.
double to15Digits(double number);

/// The value of a text of numbers, operators, parentheses and blanks; nothing when it makes no sense.
///
/// It works as if every step replaced its text by that of its result, and so also has answers where other
/// grammars have none: "2(3)" is 23, "1 0" is 10 and "3==3" is 0.
std::optional<double> Evaluate(QStringView text);

/// Without any blank, tab or line end.
QString StripWhitespace(QStringView text);

/// Stands for the minus of a value that was put into a formula. Other than "-" it is a part of its number
/// whatever comes next, so that -2 squared is 4 wherever it stands.
constexpr QChar boundMinus(0xE000);
/// Appends a number to a formula text, with the bound minus where it needs one.
void appendValue(QString &formula, double value);
/// The number that \a text begins with; it may have a bound minus.
double valueOf(QStringView text);

/// The signs that end an operand of a formula.
constexpr bool isFormulaSign(QChar c)
{
    switch (c.unicode()) {
    case u'(':
    case u')':
    case u'+':
    case u'-':
    case u'/':
    case u'*':
    case u'=':
    case u'>':
    case u'<':
    case u'&':
    case u'|':
    case u'^':
    case u'\\': return true;
    }
    return false;
}

/// Whether the character at \a sign is the sign of an exponent: "1E+20".
bool isExponentSign(QStringView text, qsizetype sign);
