#pragma once

#include <QList>

enum class Shift { Up, Down };

/// Moves the selected entries one place, neighbours together, and what stands at the end stays. Returns where they are
/// then, from top to bottom.
template<class Entry>
QList<int> shiftEntries(QList<Entry> &entries, const QList<int> &selected, Shift shift)
{
    const int count = int(entries.size());
    const int step = shift == Shift::Up ? -1 : 1;
    QList<bool> isSelected(count, false);
    for (const int position : selected)
        isSelected[position] = true;
    // From the end that they move to.
    for (int i = 1; i < count; ++i) {
        const int from = shift == Shift::Up ? i : count - 1 - i;
        const int to = from + step;
        if (isSelected[from] && !isSelected[to]) {
            entries.swapItemsAt(from, to);
            isSelected.swapItemsAt(from, to);
        }
    }
    QList<int> moved;
    for (int i = 0; i < count; ++i) {
        if (isSelected[i])
            moved += i;
    }
    return moved;
}
