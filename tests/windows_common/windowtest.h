#pragma once

#include "childwindows.h"
#include "desk.h"
#include "ownfolders.h"
#include "windowsteps.h"

#include <QMdiArea>

#include <gtest/gtest.h>

/// A new user's program whose questions \a Answers answers, for windows that are tested by themselves.
template<class Answers>
class WindowTest : public testing::Test, protected WindowSteps
{
protected:
    WindowTest()
    {
        area.resize(800, 600);
        frame.show();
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
