#pragma once

#include <QList>

class QAbstractItemView;

/// From top to bottom. In a tree, those of the first level.
QList<int> selectedRows(const QAbstractItemView &list);
