#include "solver.h"

#include "formula.h"
#include "reference.h"
#include "solveguard.h"
#include "solverinterfaces.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

#include <algorithm>
#include <cmath>

bool isTechnique(const SolverItem &item) { return item.tagNumber(u"sd") == 1; }

namespace {

std::optional<double> highestValue(const Reference &reference, const SolverItem &calcItem)
{
    std::optional<double> highest;
    const SolverCharacter &character = *calcItem.ownerCharacter();
    // A technique defaults from any of them.
    QVarLengthArray<int, 8> limiting = traitsMeant(reference, character,
                                                   isTechnique(calcItem) ? Extensions::Any : Extensions::AsNamed);
    if (limiting.isEmpty())
        limiting = traitsMeant(reference, character, Extensions::Any);
    for (const int position : limiting) {
        const SolverItem &item = *character.item(position);
        if (&item != &calcItem) // "Sword (Thrown)" doesn't limit itself
            highest = std::max(highest.value_or(-HUGE_VAL), item.tagNumber(reference.tagToRead()));
    }
    return highest;
}

/// In "SK:Sword (Thrown)-2" the parentheses belong to the name, as in defaults. Braces say so to formulas.
std::optional<double> irregularLimit(QStringView text, const SolverItem &calcItem)
{
    const QStringView first = ParseByChars(text, u"+-/*=><&|^\\", allNesting).front();
    const Reference reference(first);
    if (reference.type != ItemTypes::None && reference.namesExtension() && !IsBraced(first))
        return solveLimit(u'{' + trimBlanks(first).toString() + u'}' + text.sliced(first.size()).toString(), calcItem);
    return namesMissingTrait(text, calcItem) ? std::nullopt : std::optional(Solver(text, calcItem));
}

std::optional<double> limitFromCall(const SolverFunction &function, QStringView arguments, const SolverItem &calcItem)
{
    if (function.choose)
        return solveLimit(function.choose(arguments, calcItem), calcItem);
    if (function.readsNames)
        return function.solve(arguments, calcItem);
    const bool takesBest = function.calculate == SolverReturnMax || function.calculate == SolverReturnMin;
    QString values;
    for (const QStringView argument : ParseByChars(arguments, u",", allNesting)) {
        if (const std::optional<double> value = solveLimit(argument, calcItem)) {
            values += values.isEmpty() ? u""_qs : u","_qs;
            appendValue(values, *value);
        } else if (!takesBest) { // there the others go on limiting
            return {};
        }
    }
    return values.isEmpty() ? std::nullopt : std::optional(function.solve(values, calcItem));
}

}

std::optional<double> solveLimit(QStringView text, const SolverItem &calcItem)
{
    const SolveGuard guard(text, calcItem);
    if (!guard.mayGoOn() || !calcItem.ownerCharacter())
        return 0;
    const QString filledIn = TextFunctionSolver(text, calcItem);
    Formula formula;
    if (!formula.parse(filledIn))
        return irregularLimit(filledIn, calcItem);
    for (Formula::Step &step : formula.steps()) {
        std::optional<double> value;
        if (step.kind == Formula::Step::Kind::Call)
            value = limitFromCall(*step.function, step.text, calcItem);
        else if (const Reference reference = Reference::inFormula(step.text); reference.type != ItemTypes::None)
            value = highestValue(reference, calcItem);
        else
            continue;
        if (!value)
            return {};
        step = {.kind = Formula::Step::Kind::Number, .number = to15Digits(*value)};
    }
    const double value = formula.solve(calcItem);
    return std::isfinite(value) ? value : Solver(text, calcItem);
}
