#pragma once

#include <QPointF>
#include <QString>

#include <random>

class QWidget;

/// Somebody who clicks, drags and types anywhere and knows nothing of the program. Events take the way of real ones:
/// through the window system, so that dialogs, menus and the focus decide who gets them.
class RandomUser
{
public:
    explicit RandomUser(unsigned seed) : m_random(seed) { }

    int below(int count) { return int(m_random() % unsigned(count)); }

    /// Does something in an open menu, else in the dialog on top, else in any window. Returns what.
    QString act();
    /// Leaves the menu or dialog on top, by Esc if it can.
    QString leave();

private:
    QWidget *window();
    QWidget *target(QWidget &window);
    QPoint placeIn(QWidget &widget);
    void click(QWidget &widget, QPoint place, Qt::MouseButton button, Qt::KeyboardModifiers modifiers, int times = 1);
    void drag(QWidget &widget, QPoint from, QPoint to);
    void press(QWidget &widget, int key, Qt::KeyboardModifiers modifiers = {}, const QString &text = {});
    void type(QWidget &widget, const QString &text);

    std::mt19937 m_random;
    int m_time = 0; ///< of the events, in ms: two clicks far apart are no double click
    int m_leaving = 0;
    QWidget *m_left = nullptr; ///< only compared
};
