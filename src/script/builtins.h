#pragma once

#include "hostobject.h"

class Interpreter;

/// A function or statement that every script has.
struct Builtin
{
    const char *name;
    int least;
    int most; ///< -1: any number
    Value (*call)(Interpreter &, Arguments &);
    bool runsCode = false; ///< may change variables behind the caller's back
    bool isStatement = false; ///< gives nothing, and is no function
};

/// The position in the table of all, or -1. \a name is in lower case.
int builtinPosition(QStringView name);
const Builtin &builtinAt(int position);
/// vbCr and its like; null if there is none.
const Value *builtinConstant(QStringView name);
/// What `New RegExp` makes. Null for any other class.
Shared<Object> newBuiltinObject(QStringView className);
