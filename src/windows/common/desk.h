#pragma once

#include "program.h"

#include <QString>
#include <QWidget>

#include <functional>
#include <map>
#include <memory>

class ChildWindows;
class DialogPrompts;

/// A maker for each window and dialog, filled with the current character, for tests and for pictures of them. The
/// caller owns what it gets, shown nowhere yet.
using Samples = std::map<QString, std::function<std::unique_ptr<QWidget>()>>;

/// What each room of windows finds when it moves in. A room has one door, a function that is called once at the start:
/// it says what its command words do, brings its child windows and answers the questions that it knows.
struct Desk
{
    Program &program;
    DialogPrompts &prompts;
    ChildWindows &windows;
    QWidget &frame; ///< the main window, parent of all dialogs
    Samples &samples;
};
