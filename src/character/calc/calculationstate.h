#pragma once

#include "linklist.h"

#include <deque>

class clsItem;

/// What the calculations of one character remember between passes.
struct CalculationState
{
    std::deque<clsItem *> RecalcQueue; ///< first in, first out; a trait may stand in it several times
    bool draining = false;
    LinkList<clsItem> CharDependentItems; ///< traits whose tags refer to values of the character
};
