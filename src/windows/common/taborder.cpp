#include "taborder.h"

#include <QFormLayout>
#include <QScrollArea>
#include <QSplitter>
#include <QTabBar>
#include <QTabWidget>

#include <algorithm>

static void collect(QWidget &widget, QList<QWidget *> &controls);

static void collect(QLayoutItem *item, QList<QWidget *> &controls)
{
    if (QWidget *widget = item ? item->widget() : nullptr)
        return collect(*widget, controls);
    const QLayout *layout = item ? item->layout() : nullptr;
    if (const auto *form = qobject_cast<const QFormLayout *>(layout)) { // counts its items by when they came
        for (int row = 0; row < form->rowCount(); ++row) {
            collect(form->itemAt(row, QFormLayout::LabelRole), controls);
            collect(form->itemAt(row, QFormLayout::FieldRole), controls);
        }
        return;
    }
    for (int i = 0; layout && i < layout->count(); ++i)
        collect(layout->itemAt(i), controls);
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
    } else {
        collect(widget.layout(), controls);
    }
}

void setTabOrderAsLaidOut(QWidget &window)
{
    QList<QWidget *> controls;
    collect(window.layout(), controls);
    // A pane that hands the focus on to a control stands before the first one, and Tab would skip what comes before that control.
    std::ranges::rotate(controls, std::ranges::find(controls, window.focusProxy()));
    for (qsizetype i = 1; i < controls.size(); ++i)
        QWidget::setTabOrder(controls[i - 1], controls[i]);
}
