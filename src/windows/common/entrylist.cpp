#include "entrylist.h"

#include "selectedrows.h"

#include <QKeyEvent>

EntryList::EntryList(const QString &name, const QString &accessibleName)
{
    setObjectName(name);
    setAccessibleName(accessibleName);
    setUniformItemSizes(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff); // long names are shortened, the tooltip has them whole
    setTextElideMode(Qt::ElideMiddle); // many begin alike
    setSelectionMode(ExtendedSelection);
    connect(this, &QListWidget::itemDoubleClicked, this, &EntryList::opened);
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

void EntryList::keyPressEvent(QKeyEvent *event)
{
    const bool isEdited = state() == EditingState;
    if (!isEdited && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        Q_EMIT opened();
    else if (!isEdited && event->key() == Qt::Key_Delete)
        Q_EMIT deletePressed();
    else
        QListWidget::keyPressEvent(event);
}
