#include "selectedrows.h"

#include <QAbstractItemView>

QList<int> selectedRows(const QAbstractItemView &list)
{
    QList<int> rows;
    for (int row = 0; row < list.model()->rowCount(); ++row) {
        if (list.selectionModel()->isSelected(list.model()->index(row, 0)))
            rows += row;
    }
    return rows;
}
