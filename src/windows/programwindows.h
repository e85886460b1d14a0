#pragma once

#include "desk.h"
#include "lateclicks.h"
#include "mainwindow.h"
#include "program.h"
#include "sidewayswheel.h"
#include "typedvalues.h"

/// The program with its main window, and every room of windows moved in. No library is loaded and nothing shown yet.
struct ProgramWindows
{
    ProgramWindows(const StartArguments &start, DialogPrompts &prompts);
    Q_DISABLE_COPY_MOVE(ProgramWindows)

    Program program;
    MainWindow window;
    Samples samples;
    Desk desk;
    LateClicks lateClicks;
    SidewaysWheel sidewaysWheel;
    TypedValues typedValues;
};
