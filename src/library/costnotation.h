#pragma once

#include <QString>

// Old files wrote each step of a cost as what it adds: "5/5/10". Now it is the total: "5/10/20".

/// For attributes, advantages and the like.
QString costInTotals(const QString &cost);
/// For modifiers: "+10%/+5%" becomes "+10%/+15%". Only the first two steps survive.
QString modifierCostInTotals(const QString &cost);
