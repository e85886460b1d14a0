#pragma once

#include "money.h"

#include <QStringView>

#include <vector>

/// Total costs of level 1, 2, 3 ..., as "5/10/20" states them. Level 0 costs nothing, and beyond the list the
/// last step goes on: level 5 costs 40 here.
class CostProgression
{
public:
    explicit CostProgression(QStringView text);

    int count() const { return int(m_costs.size()) - 1; }
    Money costOf(int level) const;
    /// The level that points buy. Between two levels they buy the higher one if \a upwards.
    Money levelFor(Money points, bool upwards) const;

private:
    Money step() const { return m_costs.back() - m_costs[m_costs.size() - 2]; }

    std::vector<Money> m_costs; // by level
};
