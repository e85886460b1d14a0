#pragma once

#include "money.h"

#include <QString>

#include <vector>

/// How skills of one kind are bought: what each step costs, and where their levels start.
///
/// "name(DX/A),costs(1/2/4/8),baseadj(-2)" costs 1, 2, 4, 8, and 4 more for each further step.
class clsSkillCosts
{
public:
    clsSkillCosts() = default;

    /// Fields that the text doesn't name keep their values. Returns false when a value was no number; its
    /// field then keeps the old one too.
    bool NewTagList(QStringView tags);

    QString Name = QStringLiteral("Blank");
    int Base = 0; ///< level of the step before the first, from the value of DefaultStat
    QString DefaultStat = QStringLiteral("DX"); ///< a trait, or "%default" or "%combo"
    bool ZeroPointsOkay = false; ///< known at the level of step 0 without points
    bool SubZero = false; ///< also takes defaults of level 0 and below
    QString RelName; ///< shown before a relative level; empty: the name of DefaultStat

    // Derived from the progressions whenever those change.
    Money MinCost;  ///< of the first step
    Money CostDiff; ///< of each step beyond the progression
    int AddDiff = 1;

    /// Totals for the first step, the second and so on, separated by "/".
    const QString &Costs() const { return m_costs; }
    void setCosts(const QString &costs);
    /// A second progression, of whole numbers.
    const QString &Adds() const { return m_adds; }
    void setAdds(const QString &adds);

    /// The total for a step.
    Money LevelCost(int step) const;
    int LevelAdds(int step) const;
    /// The step that points buy: between two costs the lower one, beyond the progression the nearer one.
    int ReturnStepForCost(Money cost) const;
    /// The last step that the progression names.
    int stepCount() const { return int(m_costTable.size()) - 1; }

    bool operator==(const clsSkillCosts &) const = default;

private:
    QString m_costs = QStringLiteral("0");
    QString m_adds = QStringLiteral("1");
    std::vector<Money> m_costTable = std::vector<Money>(2); // by step; 0 for step 0
    std::vector<int> m_addsTable = std::vector<int>(2);
};
