#include "solverinterfaces.h"

#include "numbers.h"

double SolverItem::tagNumber(QStringView tag) const { return leadingNumber(TagItem(tag)); }
