#pragma once

#include "textsplitter.h"

/// What separates the operands of a formula.
inline constexpr QStringView formulaSigns = u"()+-/*=><&|^\\";

/// The formula with what \a changed makes of each operand, which it gets untrimmed.
template<class Changed>
QString withOperands(QStringView formula, Nesting nesting, Changed changed)
{
    QString signs;
    const TextViews operands = ParseByChars(formula, formulaSigns, nesting, signs);
    QString result;
    for (qsizetype i = 0; i < operands.size(); ++i) {
        result += changed(operands[i]);
        if (i < signs.size())
            result += signs[i];
    }
    return result;
}
