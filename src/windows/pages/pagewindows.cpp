#include "pagewindows.h"

#include "desk.h"

void installPageWindows(Desk &)
{
}
