#pragma once

#include "solver.h"

#include <QStringView>

class SolverItem;

/// A function of formulas, "@max(1, DX)". It gets the text between its parentheses and solves as much of it
/// as it needs. Its result is not a number when it has none; the formula then fails.
struct SolverFunction
{
    QStringView name;
    double (*calculate)(QStringView arguments, const SolverItem &calcItem);
    /// Instead of calculating: the part of the arguments that gives the value.
    QStringView (*choose)(QStringView arguments, const SolverItem &calcItem) = nullptr;
    bool readsNames = false; ///< the arguments are no formulas

    double solve(QStringView arguments, const SolverItem &calcItem) const
    {
        return choose ? Solver(choose(arguments, calcItem), calcItem) : calculate(arguments, calcItem);
    }
};

/// Null when there is none of this name, which comes in any letter case and without "@".
const SolverFunction *findSolverFunction(QStringView name);

double SolverReturnMax(QStringView arguments, const SolverItem &calcItem);
double SolverReturnMin(QStringView arguments, const SolverItem &calcItem);
