#pragma once

#include <QApplication>
#include <QWidget>

#include <stdexcept>

/// What every test of a window does, for fixtures to inherit.
struct WindowSteps
{
    template<class T>
    static T &find(QWidget &window, const QString &name)
    {
        T *found = window.findChild<T *>(name);
        if (!found)
            throw std::runtime_error(qPrintable(u"no "_qs + name));
        return *found;
    }
    static void show(QWidget &window)
    {
        window.show();
        window.activateWindow();
        QApplication::processEvents();
    }
};
