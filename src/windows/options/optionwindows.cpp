#include "optionwindows.h"

#include "desk.h"

void installOptionWindows(Desk &)
{
}
