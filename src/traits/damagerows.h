#pragma once

#include <QString>

/// One row of the table that gives thrust and swing damage for a strength. The texts are numbers or
/// formulas; those of the last row may name the strength itself ("st:...").
struct clsBasicDamage
{
    int ST = 10; ///< the highest score that the row covers; the last row covers all above
    QString THBase = QStringLiteral("1");
    QString THAdd = QStringLiteral("-2");
    QString SWBase = QStringLiteral("1");
    QString SWAdd = QStringLiteral("0");

    bool operator==(const clsBasicDamage &) const = default;
};

/// One step that turns surplus adds into dice: 2d+5 becomes 3d+1 with break 4, one die, subtract 4.
struct clsDamageBreak
{
    int Break = 0;
    int AddDice = 0;
    int Subtract = 0;

    bool operator==(const clsDamageBreak &) const = default;
};

struct DiceAndAdds
{
    int dice = 0;
    int adds = 0;
    bool operator==(const DiceAndAdds &) const = default;
};

/// Each row sees the adds as the rows before it left them. A row with break 0 says nothing.
template<class Rows>
DiceAndAdds convertAddsToDice(DiceAndAdds damage, const Rows &rows)
{
    for (const clsDamageBreak &row : rows) {
        if (row.Break == 0 || damage.adds < row.Break)
            continue;
        const int times = damage.adds / row.Break;
        damage.dice += times * row.AddDice;
        damage.adds -= times * row.Subtract;
    }
    return damage;
}
