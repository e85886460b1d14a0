#pragma once

#include <functional>

class QAbstractItemView;
class QKeyEvent;

/// +1 for the plus key, -1 for the minus key, on any keyboard; else 0.
int stepOfKey(const QKeyEvent &event);

struct ListKeys
{
    std::function<void()> remove{}; ///< for Delete
    std::function<void(int by)> step{}; ///< for plus and minus
    std::function<void()> choose{}; ///< for Enter, which else activates the current row
};

/// Gives a plain list in a dialog the keys of trait lists. Enter ends here and doesn't press the default button as well.
void addListKeys(QAbstractItemView &list, ListKeys keys = {});
