#include "personwindows.h"

#include "desk.h"

void installPersonWindows(Desk &)
{
}
