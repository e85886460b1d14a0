#pragma once

#include "damagerows.h"

#include <QString>
#include <QStringView>

#include <functional>

// Damage as dice and adds: "2d+1", "1d-2", "3d".

QString diceText(DiceAndAdds damage);

using SolveFormula = std::function<double(QStringView)>;

/// Reads "2d+1", where both numbers may be formulas; they are rounded. Without a "d" all of it is adds.
DiceAndAdds readDice(QStringView text, const SolveFormula &solve);

/// When "6dx3" counts as 18 dice. Otherwise it counts as adds, which tells the caller to show it as it stands.
enum class MultipliedDice { Always, AmongDice };

/// Adds up terms such as "2d+1+(1+1)d-2" without rounding: "4d-1".
QString sumOfDamage(QStringView text, MultipliedDice multiplied, const SolveFormula &solve);

/// A formula of the last row of the damage table, which serves all greater strengths: there "st:..." stands for the
/// strength that is looked up.
QString withStrengthLookedUp(const QString &formula, double strength);
