#include "skilltypes.h"

#include "numbers.h"
#include "tagtext.h"
#include "textsplitter.h"

static bool isYes(const QString &value)
{
    const QString word = value.toLower();
    return word == u"yes" || word == u"true" || leadingNumber(value) != 0;
}

static bool readWhole(const QString &value, int &number)
{
    const LeadingNumber read = readLeadingNumber(value);
    if (read.length == 0 || read.length != value.size())
        return false;
    number = toInt(read.value);
    return true;
}

bool clsSkillCosts::NewTagList(QStringView tags)
{
    bool understood = true;
    for (const Tag &tag : ReturnTagItems(tags)) {
        if (tag.name == u"name")
            Name = tag.value;
        else if (tag.name == u"cost" || tag.name == u"costs")
            setCosts(tag.value);
        else if (tag.name == u"base" || tag.name == u"baseadj")
            understood &= readWhole(tag.value, Base);
        else if (tag.name == u"adds" || tag.name == u"stepadds")
            setAdds(tag.value);
        else if (tag.name == u"defaultstat" || tag.name == u"defstat")
            DefaultStat = tag.value;
        else if (tag.name == u"zeropointsokay")
            ZeroPointsOkay = isYes(tag.value);
        else if (tag.name == u"subzero")
            SubZero = isYes(tag.value);
        else if (tag.name == u"relname")
            RelName = tag.value;
    }
    return understood;
}

void clsSkillCosts::setCosts(const QString &costs)
{
    m_costs = costs;
    m_costTable.assign(1, Money());
    for (const QStringView entry : ParseByChars(costs, u"/", Nesting::None))
        m_costTable.push_back(Money::fromLeadingNumber(entry));
    MinCost = m_costTable[1];
    CostDiff = m_costTable.back() - m_costTable[m_costTable.size() - 2];
}

void clsSkillCosts::setAdds(const QString &adds)
{
    m_adds = adds;
    m_addsTable.assign(1, 0);
    double last = 0;
    double before = 0;
    for (const QStringView entry : ParseByChars(adds, u"/", Nesting::None)) {
        before = last;
        last = leadingNumber(entry);
        m_addsTable.push_back(toInt(last));
    }
    AddDiff = toInt(last - before); // of the numbers as written, not as rounded for the table
}

Money clsSkillCosts::LevelCost(int step) const
{
    if (step <= stepCount())
        return m_costTable[std::max(step, 0)];
    return m_costTable.back() + CostDiff * (step - stepCount());
}

int clsSkillCosts::LevelAdds(int step) const
{
    const int last = int(m_addsTable.size()) - 1;
    return step <= last ? m_addsTable[std::max(step, 0)] : m_addsTable[last] + (step - last) * AddDiff;
}

int clsSkillCosts::ReturnStepForCost(Money cost) const
{
    if (cost == Money())
        return 0;
    const auto first = m_costTable.begin() + 1;
    if (const auto equal = std::find(first, m_costTable.end(), cost); equal != m_costTable.end())
        return int(equal - m_costTable.begin());
    if (cost < m_costTable.back()) {
        const auto above = std::find_if(first, m_costTable.end(), [cost](Money step) { return step > cost; });
        return int(above - first);
    }
    if (CostDiff == Money())
        return stepCount();
    return toInt(double((cost - m_costTable.back()).units()) / CostDiff.units() + stepCount());
}
