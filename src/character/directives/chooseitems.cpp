#include "chooseitems.h"

#include "caseless.h"

void ChooseItems::setEntries(const QList<Entry> &entries, bool haveCosts)
{
    m_entries = entries;
    m_rows.clear();
    for (int i = 0; i < entries.size(); ++i) {
        const Entry &entry = entries[i];
        m_rows += Row{haveCosts ? entry.text + u", "_qs + shownAmount(entry.cost) : entry.text, i + 1};
    }
    std::ranges::stable_sort(m_rows, [](const Row &a, const Row &b) { return Caseless::compare(a.text, b.text) < 0; });
}

void ChooseItems::tickEntries(const QList<int> &numbers)
{
    for (Row &row : m_rows)
        row.isTicked = numbers.contains(row.entry);
}

QList<ChooseItems::Entry> ChooseItems::entries(bool ticked) const
{
    QList<Entry> result;
    for (const Row &row : m_rows) {
        if (row.isTicked == ticked)
            result += m_entries[row.entry - 1];
    }
    return result;
}

Money ChooseItems::totalCost() const
{
    Money sum;
    for (const Entry &entry : entries(true))
        sum += entry.cost;
    return sum;
}

PickStatus ChooseItems::numberStatus() const
{
    return {u"Have: "_qs + shownAmount(count()), testsNumber ? number.wanted() : QString(),
            !testsNumber || number.accepts(count()), testsNumber};
}

PickStatus ChooseItems::costStatus() const
{
    return {u"Cost: "_qs + shownAmount(totalCost()), testsCost ? cost.wanted(u"exactly "_qs) : QString(),
            !testsCost || cost.accepts(totalCost()), testsCost};
}
