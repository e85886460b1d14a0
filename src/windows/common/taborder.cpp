#include "taborder.h"

#include <QLayout>
#include <QScrollArea>
#include <QSplitter>
#include <QTabBar>
#include <QTabWidget>

static void collect(QWidget &widget, QList<QWidget *> &controls);

static void collect(const QLayout &layout, QList<QWidget *> &controls)
{
    for (int i = 0; i < layout.count(); ++i) {
        if (QWidget *widget = layout.itemAt(i)->widget())
            collect(*widget, controls);
        else if (const QLayout *inner = layout.itemAt(i)->layout())
            collect(*inner, controls);
    }
}

static void collect(QWidget &widget, QList<QWidget *> &controls)
{
    if (const auto *tabs = qobject_cast<QTabWidget *>(&widget)) {
        controls += tabs->tabBar();
        for (int i = 0; i < tabs->count(); ++i)
            collect(*tabs->widget(i), controls);
        return;
    }
    if (widget.focusPolicy() != Qt::NoFocus && widget.isAncestorOf(widget.focusProxy())) {
        controls += &widget; // Tab goes to its field, wherever the widget itself stands in the order
        return;
    }
    if (widget.focusPolicy() & Qt::TabFocus)
        controls += &widget;
    if (const auto *splitter = qobject_cast<QSplitter *>(&widget)) {
        for (int i = 0; i < splitter->count(); ++i)
            collect(*splitter->widget(i), controls);
    } else if (const auto *area = qobject_cast<QScrollArea *>(&widget); area && area->widget()) {
        collect(*area->widget(), controls);
    } else if (const QLayout *layout = widget.layout()) {
        collect(*layout, controls);
    }
}

void setTabOrderAsLaidOut(QWidget &window)
{
    QList<QWidget *> controls;
    if (const QLayout *layout = window.layout())
        collect(*layout, controls);
    for (qsizetype i = 1; i < controls.size(); ++i)
        QWidget::setTabOrder(controls[i - 1], controls[i]);
}
