#pragma once

#include <QListWidget>

/// A list in a dialog that keeps Enter and Delete to itself, or they would press a button of the dialog.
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

protected:
    void keyPressEvent(QKeyEvent *event) override;
};
