#pragma once

#include <QStringView>

class SolverItem;

/// Of "2, a, b, c" the entry at the position that the first argument solves to, from 1. Beyond the end it is
/// the last entry, below 1 nothing.
QStringView findIndexedValue(QStringView arguments, const SolverItem &calcItem);

/// Of "red, (red, 1), (blue, 2), ELSE 5" the value whose key equals the first argument. Nothing is solved.
QStringView findTextIndexedValue(QStringView arguments);
