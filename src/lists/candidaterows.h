#pragma once

#include "traitrows.h"

#include <memory>

class SelectItems;

/// What the user can pick from.
std::shared_ptr<const TraitRows> candidateRows(const SelectItems &selection);
/// What was picked, with components if the list shows them.
std::shared_ptr<const TraitRows> pickedRows(const SelectItems &selection);
