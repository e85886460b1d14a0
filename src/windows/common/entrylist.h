#pragma once

#include <QListWidget>

/// A list of files or the like in a dialog.
class EntryList : public QListWidget
{
    Q_OBJECT

public:
    EntryList(const QString &name, const QString &accessibleName);

    /// From top to bottom.
    QList<int> selectedPositions() const;
    void select(const QList<int> &positions);

Q_SIGNALS:
    /// Double-click or Enter.
    void opened();
    void deletePressed();
};
