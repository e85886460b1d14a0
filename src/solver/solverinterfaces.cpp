#include "solverinterfaces.h"

double SolverItem::tagNumber(QStringView tag) const
{
    return TagItem(tag).toDouble();
}
