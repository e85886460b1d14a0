#include "solver.h"

#include "formula.h"
#include "reference.h"
#include "solveguard.h"
#include "solverinterfaces.h"
#include "textsplitter.h"

#include <algorithm>
#include <cmath>

namespace {

std::optional<double> highestValue(const Reference &reference, const SolverItem &calcItem)
{
    std::optional<double> highest;
    const SolverCharacter *character = calcItem.ownerCharacter();
    if (!character)
        return highest;
    for (const int position : traitsMeant(reference, *character, Extensions::Any)) {
        const SolverItem &item = *character->item(position);
        if (&item != &calcItem) // "Sword (Thrown)" doesn't limit itself
            highest = std::max(highest.value_or(-HUGE_VAL), item.tagNumber(reference.tagToRead()));
    }
    return highest;
}

/// In "SK:Sword (Thrown)-2" the parentheses belong to the name, as in defaults.
std::optional<double> irregularLimit(QStringView text, const SolverItem &calcItem)
{
    const QStringView first = ParseByChars(text, u"+-/*=><&|^\\", allNesting).front();
    const Reference reference = Reference::inFormula(first);
    if (reference.type == ItemTypes::None || !reference.namesExtension())
        return namesMissingTrait(text, calcItem) ? std::nullopt : std::optional(Solver(text, calcItem));
    const std::optional<double> value = highestValue(reference, calcItem);
    if (!value)
        return {};
    QString formula;
    appendValue(formula, *value);
    formula += text.sliced(first.size());
    return Solver(formula, calcItem);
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
        const std::optional<double> value = solveLimit(argument, calcItem);
        if (!value && takesBest)
            continue; // the others go on limiting
        if (!value)
            return {};
        if (!values.isEmpty())
            values += u',';
        appendValue(values, *value);
    }
    return values.isEmpty() ? std::nullopt : std::optional(function.solve(values, calcItem));
}

}

std::optional<double> solveLimit(QStringView text, const SolverItem &calcItem)
{
    const SolveGuard guard(text, calcItem);
    if (!guard.mayGoOn())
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
