#pragma once

#include <utility>

/// Sorts with a shrinking gap. Where equal members end up follows from its steps, and people know their lists
/// in that order, so no other algorithm can take its place.
template<class List, class OutOfOrder>
void combSort(List &list, OutOfOrder outOfOrder)
{
    const int count = int(list.size());
    int gap = count;
    bool swapped = true;
    while (gap > 1 || swapped) {
        gap = gap > 1 ? int(gap / 1.3) : 1;
        swapped = false;
        for (int i = 0; i + gap < count; ++i) {
            if (outOfOrder(list[i], list[i + gap])) {
                std::swap(list[i], list[i + gap]);
                swapped = true;
            }
        }
    }
}
