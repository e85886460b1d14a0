#pragma once

#include "builtins.h"
#include "operators.h"

#include <span>

// The functions of the language, by topic. builtins.cpp joins the tables.
std::span<const Builtin> textFunctions();
std::span<const Builtin> numberFunctions();
std::span<const Builtin> dateFunctions();
std::span<const Builtin> formatFunctions();
std::span<const Builtin> systemFunctions();

/// Chr and Asc: codes are those of Windows-1252.
QString textFromCode(int code);
int codeOfCharacter(QChar character);

Shared<Object> newDictionary(Interpreter &interpreter);
Shared<Object> newRegExp();
/// Err, which shows interpreter.error.
Shared<Object> newErrorObject(Interpreter &interpreter);
