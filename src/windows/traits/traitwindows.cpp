#include "traitwindows.h"

#include "desk.h"

void installTraitWindows(Desk &)
{
}
