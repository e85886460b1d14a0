#pragma once

#include "desk.h"
#include "enterkey.h"
#include "lateclicks.h"
#include "mainwindow.h"
#include "program.h"
#include "singlelines.h"
#include "typedvalues.h"
#include "wheelrules.h"
#include "wholenumbers.h"

/// The program with its main window, and every room of windows moved in. No library is loaded and nothing shown yet.
struct ProgramWindows
{
    ProgramWindows(const StartArguments &start, DialogPrompts &prompts);
    Q_DISABLE_COPY_MOVE(ProgramWindows)

    /// When the user's session ends, which may end the program without asking: copies for the next start hold all that was done,
    /// in open dialogs too. The program goes on if the user stays after all.
    void keepForNextStart();

    Program program;
    MainWindow window;
    Samples samples;
    Desk desk;
    EnterKey enterKey;
    LateClicks lateClicks;
    SingleLines singleLines;
    WholeNumbers wholeNumbers;
    WheelRules wheelRules;
    TypedValues typedValues;
};
