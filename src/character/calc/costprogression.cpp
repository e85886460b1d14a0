#include "costprogression.h"

#include "calcnumbers.h"
#include "textsplitter.h"

#include <algorithm>

CostProgression::CostProgression(QStringView text) : m_costs(1)
{
    for (const QStringView entry : ParseByChars(text, u"/", Nesting::None))
        m_costs.push_back(leadingMoney(entry));
}

Money CostProgression::costOf(int level) const
{
    if (level <= count())
        return m_costs[std::max(level, 0)];
    return checked(m_costs.back() + step() * (qint64(level) - count()));
}

Money CostProgression::levelFor(Money points, bool upwards) const
{
    // What a disadvantage gives back grows downwards; with the signs changed it reads like any other list.
    if (m_costs.back() < Money()) {
        CostProgression mirrored = *this;
        for (Money &cost : mirrored.m_costs)
            cost = -cost;
        return mirrored.levelFor(-points, upwards);
    }

    if (const auto exact = std::ranges::find(m_costs, points); exact != m_costs.end())
        return Money::fromWhole(exact - m_costs.begin());
    const auto above = std::find_if(m_costs.begin() + 1, m_costs.end(), [=](Money cost) { return cost > points; });
    if (above != m_costs.end())
        return Money::fromWhole(above - m_costs.begin() - !upwards);
    if (step() == Money())
        return Money::fromWhole(count());

    const Money level = toMoney(count() + double((points - m_costs.back()).units()) / double(step().units()));
    const Money whole = floorOf(level);
    return level != whole && upwards ? whole + Money::fromWhole(1) : whole;
}
