#pragma once

#include <QBoxLayout>
#include <QWidget>

#include <initializer_list>

/// What stands in a row or column, and its share of the room that is left over.
struct Placed
{
    Placed(QWidget *widget, int share = 0, Qt::Alignment alignment = {}) : widget(widget), share(share), alignment(alignment) { }
    Placed(QLayout *layout, int share = 0) : layout(layout), share(share) { }

    QWidget *widget = nullptr;
    QLayout *layout = nullptr;
    int share;
    Qt::Alignment alignment{};
};

/// Takes the room that is left over, so that the others stay together.
inline const Placed spring(static_cast<QWidget *>(nullptr));

/// From left to right: `inRow({{name, 1}, button})` lets the name grow.
QHBoxLayout *inRow(std::initializer_list<Placed> places);
/// From top to bottom.
QVBoxLayout *inColumn(std::initializer_list<Placed> places);

/// For places that take a widget.
QWidget *asWidget(QLayout *layout);

/// Fills its widget to the edge.
template<class Layout>
Layout *marginless(Layout *layout)
{
    layout->setContentsMargins({});
    return layout;
}
template<class Layout>
Layout *marginless(QWidget *widget)
{
    return marginless(new Layout(widget));
}
