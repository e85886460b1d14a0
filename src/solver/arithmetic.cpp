#include "arithmetic.h"

#include "numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

static constexpr double impossible = std::numeric_limits<double>::quiet_NaN();

/// Whole operands have 32 bits.
static std::optional<int> wholeOperand(double number)
{
    const double whole = roundHalfEven(number);
    if (!(std::abs(whole) <= std::numeric_limits<int>::max()) && whole != std::numeric_limits<int>::min())
        return {};
    return int(whole);
}

static double calculateWhole(FormulaOperator op, double a, double b)
{
    const std::optional<int> left = wholeOperand(a);
    const std::optional<int> right = wholeOperand(b);
    if (!left || !right)
        return impossible;
    if (op == FormulaOperator::Or)
        return *left | *right;
    if (op == FormulaOperator::And)
        return *left & *right;
    if (*right == 0)
        return impossible;
    return double(op == FormulaOperator::WholeQuotient ? qint64(*left) / *right : qint64(*left) % *right);
}

double calculate(FormulaOperator op, double a, double b)
{
    const auto truth = [](bool holds) { return holds ? -1.0 : 0.0; };
    const auto possible = [](double result) { return std::isfinite(result) ? result : impossible; };
    switch (op) {
    case FormulaOperator::Power: return possible(std::pow(a, b));
    case FormulaOperator::Times: return possible(a * b);
    case FormulaOperator::Divide: return possible(a / b);
    case FormulaOperator::Plus: return possible(a + b);
    case FormulaOperator::Minus: return possible(a - b);
    case FormulaOperator::AtLeast: return truth(a >= b);
    case FormulaOperator::AtMost: return truth(a <= b);
    case FormulaOperator::Differs: return truth(a != b);
    case FormulaOperator::Above: return truth(a > b);
    case FormulaOperator::Below: return truth(a < b);
    case FormulaOperator::Equal: return truth(a == b);
    case FormulaOperator::WholeQuotient:
    case FormulaOperator::Remainder:
    case FormulaOperator::Or:
    case FormulaOperator::And: return calculateWhole(op, a, b);
    }
    return impossible;
}

double to15Digits(double number)
{
    if (std::abs(number) < 1e15 && number == std::trunc(number))
        return number + 0.0; // no negative zero
    if (!std::isfinite(number))
        return number;
    // Most numbers are short enough already, and the shortest text is found much faster.
    constexpr auto scientific = std::chars_format::scientific; // -d.ddde+xx
    char digits[32];
    char *end = std::to_chars(digits, std::end(digits), number, scientific).ptr;
    if (std::find(digits, end, 'e') - digits <= 16 + (number < 0))
        return number;
    end = std::to_chars(digits, std::end(digits), number, scientific, 14).ptr;
    std::from_chars(digits, end, number);
    return number;
}

QString StripWhitespace(QStringView text)
{
    QString stripped;
    stripped.reserve(text.size());
    for (QChar c : text) {
        if (c != u' ' && c != u'\t' && c != u'\r' && c != u'\n')
            stripped += c;
    }
    return stripped;
}

static bool isDigit(QChar c) { return c >= u'0' && c <= u'9'; }

static bool isNumberCharacter(QChar c) { return isDigit(c) || c == u'.' || c == u'D' || c == u'E'; }

/// Whether the text ends with a number and its "E", so that the exponent may follow.
static bool awaitsExponent(QStringView text)
{
    if (text.size() < 2 || text.back() != u'E')
        return false;
    qsizetype start = text.size() - 1;
    while (start > 0 && (isDigit(text[start - 1]) || text[start - 1] == u'.'))
        --start;
    if (start == text.size() - 1)
        return false;
    while (start > 0 && text[start - 1] == u' ')
        --start;
    return start == 0 || isFormulaSign(text[start - 1]) || text[start - 1] == boundMinus;
}

bool isExponentSign(QStringView text, qsizetype sign)
{
    return (text[sign] == u'+' || text[sign] == u'-') && sign + 1 < text.size() && isDigit(text[sign + 1])
        && awaitsExponent(text.first(sign));
}

void appendValue(QString &formula, double value)
{
    if (value >= 0) {
        formula += formulaText(value);
        return;
    }
    // "2" directly before "-3" reads as a subtraction.
    const bool afterNumber = !formula.isEmpty() && isNumberCharacter(formula.back());
    formula += afterNumber ? QChar(u'-') : boundMinus;
    formula += formulaText(-value);
}

double valueOf(QStringView text)
{
    bool negative = false;
    while (text.startsWith(boundMinus) || text.startsWith(u'-')) {
        negative = !negative;
        text = text.sliced(1);
    }
    const double value = readLeadingNumber(text).value;
    return negative ? -value : value;
}

namespace {

/// Evaluates the way Evaluate() describes: on the text, one operator after the other.
class TextEvaluator
{
public:
    explicit TextEvaluator(QStringView text, int depth = 0) : m_text(StripWhitespace(text)), m_depth(depth) { }
    std::optional<double> run();

private:
    struct Symbol
    {
        QStringView text;
        FormulaOperator op;
    };
    struct Level
    {
        Symbol symbols[4];
        bool isSum = false;
    };
    static const Level levels[];

    bool solveGroups();
    void foldSigns();
    void bindSigns();
    const Symbol *symbolAt(const Level &level, qsizetype at, QStringView before) const;
    bool solveLevel(const Level &level);
    static qsizetype leftOperandStart(QStringView text);
    qsizetype rightOperandEnd(qsizetype start, bool mayHaveMinus) const;

    QString m_text;
    int m_depth;
};

const TextEvaluator::Level TextEvaluator::levels[] = {
    {{{u"^", FormulaOperator::Power}}},
    {{{u"*", FormulaOperator::Times},
      {u"/", FormulaOperator::Divide},
      {u"\\", FormulaOperator::WholeQuotient},
      {u"MOD", FormulaOperator::Remainder}}},
    {{{u"+", FormulaOperator::Plus}, {u"-", FormulaOperator::Minus}}, true},
    {{{u">=", FormulaOperator::AtLeast}, {u"<=", FormulaOperator::AtMost}, {u"<>", FormulaOperator::Differs}}},
    {{{u">", FormulaOperator::Above}, {u"<", FormulaOperator::Below}, {u"=", FormulaOperator::Equal}}},
    {{{u"|", FormulaOperator::Or}, {u"&", FormulaOperator::And}}},
};

/// Pairs of signs become one. The four rules run once each, in this order.
void TextEvaluator::foldSigns()
{
    const auto sweep = [this](auto takes) {
        QString folded;
        folded.reserve(m_text.size());
        for (QChar c : std::as_const(m_text)) {
            if (!takes(folded, c))
                folded += c;
        }
        m_text = folded;
    };
    if (!m_text.contains(u"++") && !m_text.contains(u"--") && !m_text.contains(u"-+") && !m_text.contains(u"+-"))
        return;
    sweep([](const QString &before, QChar c) { return c == u'+' && before.endsWith(u'+'); });
    sweep([](QString &before, QChar c) {
        const bool pair = c == u'-' && before.endsWith(u'-');
        if (pair)
            before.back() = u'+';
        return pair;
    });
    sweep([](const QString &before, QChar c) { return c == u'+' && before.endsWith(u'-'); });
    sweep([](QString &before, QChar c) {
        while (c == u'-' && before.endsWith(u'+'))
            before.chop(1);
        return false;
    });
}

/// Once "^" is done, a sign that opens an operand belongs to its number.
void TextEvaluator::bindSigns()
{
    QString bound;
    bound.reserve(m_text.size());
    for (qsizetype i = 0; i < m_text.size(); ++i) {
        const QChar c = m_text[i];
        const bool opensOperand = bound.isEmpty() || QStringView(u"*/\\^<>=|&").contains(bound.back()) || bound.endsWith(u"MOD");
        const bool last = i + 1 == m_text.size();
        if (!opensOperand || last || (c != u'-' && c != u'+')) {
            bound += c;
        } else if (c == u'-' && m_text[i + 1] == boundMinus) {
            ++i;
        } else if (c == u'-') {
            bound += boundMinus;
        }
    }
    m_text = bound;
}

bool TextEvaluator::solveGroups()
{
    if (m_depth > maxNesting || m_text.count(u'(') != m_text.count(u')'))
        return false;
    QString solved;
    QStringView rest = m_text;
    for (qsizetype open = rest.indexOf(u'('); open >= 0; open = rest.indexOf(u'(')) {
        solved += rest.first(open);
        int depth = 0;
        qsizetype close = open;
        for (; close < rest.size(); ++close) {
            depth += rest[close] == u'(' ? 1 : rest[close] == u')' ? -1 : 0;
            if (depth == 0)
                break;
        }
        if (close == rest.size())
            return false;
        const std::optional<double> value = TextEvaluator(rest.sliced(open + 1, close - open - 1), m_depth + 1).run();
        if (!value)
            return false;
        appendValue(solved, *value);
        rest = rest.sliced(close + 1);
    }
    solved += rest;
    m_text = solved;
    return true;
}

/// The symbol of the level that stands there, if any. What is solved already stands \a before it.
const TextEvaluator::Symbol *TextEvaluator::symbolAt(const Level &level, qsizetype at, QStringView before) const
{
    const QStringView rest = QStringView(m_text).sliced(at);
    for (const Symbol &symbol : level.symbols) {
        if (symbol.text.isEmpty())
            break;
        if (!rest.startsWith(symbol.text))
            continue;
        const bool opensText = before.isEmpty() && symbol.op == FormulaOperator::Minus;
        const bool isExponent = rest.size() > 1 && isDigit(rest[1]) && awaitsExponent(before);
        if (!level.isSum || (!opensText && !isExponent))
            return &symbol;
    }
    return nullptr;
}

/// Of the operand that the text ends with.
qsizetype TextEvaluator::leftOperandStart(QStringView text)
{
    qsizetype start = text.size();
    while (start > 0) {
        const QChar c = text[start - 1];
        if (c == boundMinus || (c == u'-' && start == 1))
            return start - 1;
        if ((c == u'+' || c == u'-') && isExponentSign(text, start - 1))
            start -= 2;
        else if (isNumberCharacter(c))
            --start;
        else
            break;
    }
    return start;
}

qsizetype TextEvaluator::rightOperandEnd(qsizetype start, bool mayHaveMinus) const
{
    qsizetype end = start;
    if (mayHaveMinus && end < m_text.size() && m_text[end] == u'-')
        ++end;
    if (end < m_text.size() && m_text[end] == boundMinus)
        ++end;
    while (end < m_text.size() && (isNumberCharacter(m_text[end]) || isExponentSign(m_text, end)))
        ++end;
    return end;
}

bool TextEvaluator::solveLevel(const Level &level)
{
    if (m_text.isEmpty())
        return false;
    const QStringView text = m_text;
    QString solved;
    for (qsizetype at = 0; at < text.size();) {
        // Until the first result, nothing needs copying.
        const QStringView before = solved.isEmpty() ? text.first(at) : QStringView(solved);
        const Symbol *symbol = symbolAt(level, at, before);
        if (!symbol) {
            if (!solved.isEmpty())
                solved += text[at];
            ++at;
            continue;
        }
        if (at + 1 == text.size() || (before.isEmpty() && !level.isSum))
            return false;
        const qsizetype start = leftOperandStart(before);
        const qsizetype right = at + symbol->text.size();
        const qsizetype end = rightOperandEnd(right, !level.isSum);
        const double result = calculate(symbol->op, valueOf(before.sliced(start)), valueOf(text.sliced(right, end - right)));
        if (std::isnan(result))
            return false;
        if (solved.isEmpty())
            solved = before.first(start).toString();
        else
            solved.truncate(start);
        appendValue(solved, result);
        at = end;
    }
    if (!solved.isEmpty())
        m_text = solved;
    return true;
}

std::optional<double> TextEvaluator::run()
{
    foldSigns();
    if (m_text.startsWith(u'+'))
        m_text.remove(0, 1);
    if (!solveGroups())
        return {};
    foldSigns();
    if (m_text.startsWith(u'-') && m_text.size() > 1 && m_text[1] == boundMinus)
        m_text.remove(0, 2);
    for (const Level &level : levels) {
        if (&level != levels) {
            foldSigns();
            bindSigns();
        }
        if (!solveLevel(level))
            return {};
    }
    const double value = valueOf(m_text);
    return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

} // namespace

std::optional<double> Evaluate(QStringView text)
{
    constexpr qsizetype longestNumber = 15; // of plain digits, as most texts are; longer ones may be out of range
    if (!text.isEmpty() && text.size() <= longestNumber && std::ranges::all_of(text, isDigit))
        return valueOf(text);
    return TextEvaluator(text).run();
}
