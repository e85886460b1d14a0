#include "templatewindows.h"

#include "desk.h"

void installTemplateWindows(Desk &)
{
}
