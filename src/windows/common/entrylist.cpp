#include "entrylist.h"

#include "listkeys.h"
#include "selectedrows.h"

EntryList::EntryList(const QString &name, const QString &accessibleName)
{
    setObjectName(name);
    setAccessibleName(accessibleName);
    setUniformItemSizes(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff); // long names are shortened, the tooltip has them whole
    setTextElideMode(Qt::ElideMiddle); // many begin alike
    setSelectionMode(ExtendedSelection);
    connect(this, &QListWidget::itemDoubleClicked, this, &EntryList::opened);
    addListKeys(*this, {.remove = [this] { Q_EMIT deletePressed(); }, .choose = [this] { Q_EMIT opened(); }});
}

QList<int> EntryList::selectedPositions() const { return selectedRows(*this); }

void EntryList::select(const QList<int> &positions)
{
    clearSelection();
    for (const int position : positions)
        item(position)->setSelected(true);
    if (!positions.isEmpty())
        setCurrentRow(positions.first(), QItemSelectionModel::NoUpdate);
}
