#include "formula.h"

#include "solver.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

#include <cmath>

namespace {

using Kind = Formula::Step::Kind;

/// What waits for its right side, and how tightly it binds: lower is tighter.
struct Pending
{
    enum Level : quint8 { OpeningSign, Power, InnerSign, Product, Sum, Order, Equality, Logic, Group };
    Level level;
    FormulaOperator op = {};
};

struct BinarySign
{
    QStringView text;
    FormulaOperator op;
    Pending::Level level;
};

constexpr BinarySign binarySigns[] = {
    {u">=", FormulaOperator::AtLeast, Pending::Order},
    {u"<=", FormulaOperator::AtMost, Pending::Order},
    {u"<>", FormulaOperator::Differs, Pending::Order},
    {u"+", FormulaOperator::Plus, Pending::Sum},
    {u"-", FormulaOperator::Minus, Pending::Sum},
    {u"*", FormulaOperator::Times, Pending::Product},
    {u"/", FormulaOperator::Divide, Pending::Product},
    {u"^", FormulaOperator::Power, Pending::Power},
    {u"\\", FormulaOperator::WholeQuotient, Pending::Product},
    {u">", FormulaOperator::Above, Pending::Equality},
    {u"<", FormulaOperator::Below, Pending::Equality},
    {u"=", FormulaOperator::Equal, Pending::Equality},
    {u"|", FormulaOperator::Or, Pending::Logic},
    {u"&", FormulaOperator::And, Pending::Logic},
};

class FormulaParser
{
public:
    FormulaParser(QStringView text, QVarLengthArray<Formula::Step, 16> &steps) : m_text(text), m_steps(steps) { }

    bool parse()
    {
        do {
            if (!takeOperand() || !takeClosingParens())
                return false;
        } while (takeOperator());
        finish(Pending::Logic);
        return m_at == m_text.size() && m_pending.isEmpty();
    }

private:
    void skipBlanks()
    {
        while (m_at < m_text.size() && m_text[m_at] == u' ')
            ++m_at;
    }
    QChar peek() const { return m_at < m_text.size() ? m_text[m_at] : QChar(); }

    /// Everything up to and including an operand: signs and opening parentheses too.
    bool takeOperand()
    {
        for (;;) {
            skipBlanks();
            if (peek() == u'-') {
                // "-2^2" is 4, but "3*-2^2" is -12.
                const bool opening = m_pending.isEmpty() || m_pending.back().level == Pending::Group
                    || m_pending.back().level == Pending::Power;
                m_pending.append({opening ? Pending::OpeningSign : Pending::InnerSign});
                ++m_at;
                skipBlanks();
                if (peek() == u'-')
                    return false;
            }
            if (peek() != u'(')
                break;
            if (++m_depth > maxNesting)
                return false;
            m_pending.append({Pending::Group});
            ++m_at;
        }
        return peek() == u'@' ? takeCall() : takeReference();
    }

    bool takeCall()
    {
        const qsizetype open = m_text.indexOf(u'(', m_at);
        if (open < 0)
            return false;
        const SolverFunction *function = findSolverFunction(m_text.sliced(m_at + 1, open - m_at - 1));
        const QStringView arguments = m_text.sliced(open + 1);
        const qsizetype close = function ? MatchingParen(arguments) : -1;
        if (close < 0)
            return false;
        m_steps.append({.kind = Kind::Call, .function = function, .text = trimBlanks(arguments.first(close))});
        m_at = open + 1 + close + 1;
        return true;
    }

    bool takeReference()
    {
        const qsizetype start = m_at;
        bool isNumber = true;
        for (; m_at < m_text.size(); ++m_at) {
            const QChar c = m_text[m_at];
            if (c == u'@')
                return false;
            if (m_nesting.next(c) && isFormulaSign(c) && !isExponentSign(m_text, m_at))
                break;
            isNumber = isNumber && ((c >= u'0' && c <= u'9') || c == u' ');
        }
        const QStringView text = trimBlanks(unwrapped(m_text.sliced(start, m_at - start)));
        if (text.isEmpty())
            return false;
        if (isNumber && text.size() < 16)
            m_steps.append({.kind = Kind::Number, .number = wholeNumber(text)});
        else
            m_steps.append({.kind = Kind::Reference, .text = text});
        return true;
    }

    static double wholeNumber(QStringView digits)
    {
        qint64 number = 0;
        for (QChar c : digits) {
            if (c != u' ')
                number = number * 10 + (c.unicode() - u'0');
        }
        return double(number);
    }

    bool takeClosingParens()
    {
        for (skipBlanks(); peek() == u')'; skipBlanks()) {
            finish(Pending::Logic);
            if (m_pending.isEmpty())
                return false;
            m_pending.removeLast();
            --m_depth;
            ++m_at;
        }
        return true;
    }

    bool takeOperator()
    {
        const QStringView rest = m_text.sliced(m_at);
        for (const BinarySign &sign : binarySigns) {
            if (rest.isEmpty() || rest.front() != sign.text.front() || !rest.startsWith(sign.text))
                continue;
            finish(sign.level);
            m_pending.append({sign.level, sign.op});
            m_at += sign.text.size();
            return true;
        }
        return false;
    }

    /// Ends everything that binds at least as tightly, so that all levels run from left to right.
    void finish(Pending::Level level)
    {
        while (!m_pending.isEmpty() && m_pending.back().level <= level) {
            const Pending last = m_pending.back();
            m_pending.removeLast();
            const bool isSign = last.level == Pending::OpeningSign || last.level == Pending::InnerSign;
            m_steps.append({.kind = isSign ? Kind::Negate : Kind::Calculate, .op = last.op});
        }
    }

    QStringView m_text;
    QVarLengthArray<Formula::Step, 16> &m_steps;
    QVarLengthArray<Pending, 16> m_pending;
    NestingState m_nesting{Nesting::Quotes | Nesting::Braces};
    qsizetype m_at = 0;
    int m_depth = 0;
};

} // namespace

bool Formula::parse(QStringView text)
{
    m_steps.clear();
    return FormulaParser(text, m_steps).parse();
}

double Formula::solve(const SolverItem &calcItem) const
{
    QVarLengthArray<double, 16> values;
    for (const Step &step : m_steps) {
        switch (step.kind) {
        case Kind::Number: values.append(step.number); break;
        case Kind::Reference: values.append(to15Digits(GetItemVal(step.text, calcItem))); break;
        case Kind::Call: values.append(to15Digits(step.function->solve(step.text, calcItem))); break;
        case Kind::Negate: values.back() = 0 - values.back(); break;
        case Kind::Calculate:
            const double right = values.back();
            values.removeLast();
            values.back() = to15Digits(calculate(step.op, values.back(), right));
            break;
        }
        if (!std::isfinite(values.back()))
            return std::numeric_limits<double>::quiet_NaN();
    }
    return values.back();
}

FormulaParts splitFormula(QStringView text)
{
    FormulaParts split;
    NestingState nesting(Nesting::Quotes | Nesting::Braces);
    qsizetype start = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (!nesting.next(text[i]) || !isFormulaSign(text[i]) || isExponentSign(text, i))
            continue;
        split.parts.append(text.sliced(start, i - start));
        split.signs.append(text[i]);
        start = i + 1;
    }
    split.parts.append(text.sliced(start));
    return split;
}
