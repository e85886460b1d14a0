#pragma once

#include "childwindows.h"
#include "desk.h"
#include "ownfolders.h"

#include <QApplication>
#include <QMdiArea>

#include <gtest/gtest.h>

#include <stdexcept>

/// A new user's program whose questions \a Answers answers, for windows that are tested by themselves.
template<class Answers>
class WindowTest : public testing::Test
{
protected:
    WindowTest()
    {
        area.resize(800, 600);
        frame.show();
    }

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

    const OwnFolders dir;
    Answers prompts;
    Program program{StartArguments(), prompts};
    QMdiArea area;
    ChildWindows windows{area};
    QWidget frame;
    Samples samples;
    Desk desk{program, prompts, windows, frame, samples};
};
