#pragma once

#include "traitmenu.h"

#include <memory>

class QMenu;

/// The menu over a list of the character's traits, ready to be opened.
std::unique_ptr<QMenu> traitContextMenu(const TraitSelection &selection);
