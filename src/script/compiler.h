#pragma once

#include "scriptprogram.h"

#include <functional>

/// Where code given to Execute or Eval looks for names first: the variables of its caller. Makes a new
/// one when asked to, else returns null for an unknown name.
using OuterVariables = std::function<Value *(int name, bool makes)>;

/// Variables of the caller that the code has under a name of its own.
using Captures = std::vector<std::pair<int, Value *>>; ///< frame position, variable

/// Turns a procedure, or the statements of a module, into code. With \a isExpression the module is
/// one of parseExpression(), and the code returns its value. \a outer and \a captures are for code that runs
/// once inside a procedure, perhaps one of a class.
std::unique_ptr<Code> compile(ScriptProgram &program, const ScriptProcedure &procedure, bool isExpression = false,
                              const OuterVariables *outer = nullptr, Captures *captures = nullptr);
