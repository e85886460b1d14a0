#include "layouts.h"

template<class Layout>
static Layout *filled(std::initializer_list<Placed> places)
{
    auto *layout = new Layout;
    for (const Placed &place : places) {
        if (place.widget)
            layout->addWidget(place.widget, place.share, place.alignment);
        else if (place.layout)
            layout->addLayout(place.layout, place.share);
        else
            layout->addStretch();
    }
    return layout;
}

QHBoxLayout *inRow(std::initializer_list<Placed> places) { return filled<QHBoxLayout>(places); }

QVBoxLayout *inColumn(std::initializer_list<Placed> places) { return filled<QVBoxLayout>(places); }

QWidget *asWidget(QLayout *layout)
{
    auto *widget = new QWidget;
    widget->setLayout(layout);
    return widget;
}
