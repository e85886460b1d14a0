#pragma once

#include "arithmetic.h"
#include "solverfunctions.h"

#include <QVarLengthArray>

#include <span>

/// A formula that reads as ordinary arithmetic, ready to be solved in one go. It views the text it was read
/// from.
///
/// Formulas have their meaning by replacing text (see Evaluate()), and this gives the same answers wherever
/// a formula has a regular form. Others it leaves to the slow way.
class Formula
{
public:
    struct Step
    {
        enum class Kind : quint8 { Number, Reference, Call, Negate, Calculate };
        Kind kind;
        FormulaOperator op = {};                  ///< Calculate
        const SolverFunction *function = nullptr; ///< Call
        QStringView text = {};                    ///< Reference; the arguments of a Call
        double number = 0;                        ///< Number
    };

    /// Returns false when the text is not regular.
    bool parse(QStringView text);

    std::span<Step> steps() { return m_steps; }

    /// Not a number when the formula fails.
    double solve(const SolverItem &calcItem) const;

private:
    QVarLengthArray<Step, 16> m_steps; // operands first: 1 2 + for 1+2
};

/// The parts of a formula between its operators and parentheses, and these signs. Quotes and braces keep
/// their content whole, and so does the exponent of a number.
struct FormulaParts
{
    QVarLengthArray<QStringView, 16> parts; // one more than signs, untrimmed
    QVarLengthArray<QChar, 16> signs;
};
FormulaParts splitFormula(QStringView text);
