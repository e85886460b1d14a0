#pragma once

#include "editbar.h"

#include <QFrame>

class QLineEdit;

/// The bar over a trait's row, in which its level or count is typed and raised. The cells keep their shares of the bar
/// whatever its size.
class EditBarWidget : public QFrame
{
    Q_OBJECT

public:
    EditBarWidget(FieldEditor kind, QWidget *parent);

    void layOut(const EditBarFormats &formats, const PageField &field);
    /// Leaves a box alone in which the user is typing.
    void fill(const PageField &field);
    /// For the level or count; null in a bar that has none.
    QLineEdit *box() const { return m_box; }
    /// Whether a price, weight, relative level or the points stand at \a place, none of which can be typed.
    bool hasFixedNumberAt(QPoint place) const;

Q_SIGNALS:
    /// An arrow was clicked: 1 up, -1 down.
    void stepped(int by);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    struct Cell
    {
        BarCell cell;
        QWidget *widget;
    };

    void add(BarCell cell, QWidget *widget, const QString &name);
    QWidget *makeArrows();
    void placeCells();

    QList<Cell> m_cells;
    QLineEdit *m_box = nullptr;
    EditBarLayout m_layout;
};
