#include "datasetwindows.h"

#include "desk.h"

void installDataSetWindows(Desk &)
{
}
