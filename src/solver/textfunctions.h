#pragma once

#include <QString>

class SolverItem;

/// The text with its "$" functions replaced. Unknown ones, and a "$" that is none, stay.
QString TextFunctions(QStringView expression, const SolverItem &calcItem);
