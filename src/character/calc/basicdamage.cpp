// Thrust and swing for any strength.

#include "calcnumbers.h"
#include "character.h"
#include "dicetext.h"
#include "operands.h"
#include "solver.h"

#include <algorithm>

QString withStrengthLookedUp(const QString &formula, double strength)
{
    return withOperands(formula, Nesting::Quotes | Nesting::Braces, [strength](QStringView operand) {
        return operand.startsWith(u"st:", Qt::CaseInsensitive) ? numberText(strength) : operand.toString();
    });
}

static QString damageOf(const KIVCharacter &character, double strength, QString clsBasicDamage::*dice,
                        QString clsBasicDamage::*adds)
{
    const std::vector<clsBasicDamage> &rows = character.BasicDamageList;
    if (rows.empty())
        return diceText({});
    strength = std::min(strength, 2e9);
    const auto last = rows.end() - 1;
    const auto row = std::find_if(rows.begin(), last, [=](const clsBasicDamage &r) { return strength <= r.ST; });
    const auto value = [&](const QString &formula) {
        return toInt(Solver(row == last ? withStrengthLookedUp(formula, strength) : formula, character));
    };
    return diceText({value((*row).*dice), value((*row).*adds)});
}

QString KIVCharacter::ReturnThrFromScore(double strength) const
{
    return damageOf(*this, strength, &clsBasicDamage::THBase, &clsBasicDamage::THAdd);
}

QString KIVCharacter::ReturnSwFromScore(double strength) const
{
    return damageOf(*this, strength, &clsBasicDamage::SWBase, &clsBasicDamage::SWAdd);
}
