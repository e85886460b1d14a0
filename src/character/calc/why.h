#pragma once

#include <QString>

class clsItem;

/// Why a trait has its values: what goes into it, the bonuses that count, and the same for the traits that it
/// depends on, down to \a depth. For developers and authors of data.
QString whyTrait(const clsItem &item, int depth = 2);
