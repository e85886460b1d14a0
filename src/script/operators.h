#pragma once

#include "value.h"

#include <optional>

// clang-format off
/// All operators of the language; the parser knows which binds tighter.
enum class Operator : quint8 {
    Power, Multiply, Divide, WholeDivide, Modulo, Add, Subtract, Concat,
    Equal, NotEqual, Less, LessEqual, Greater, GreaterEqual, Is,
    And, Or, Xor, Eqv, Imp,
    Negate, Plus, Not,
};
// clang-format on

/// Any two-sided operator but comparisons, with all rules of Null and of sub-types.
Value calculate(Operator operation, const Value &left, const Value &right);
Value negated(const Value &value);
Value complement(const Value &value); ///< Not

/// Which side stood in the script as a literal: a text only turns into a number for a literal.
enum Literals : quint8 { NoLiteral = 0, LeftLiteral = 1, RightLiteral = 2 };

/// Below, equal or above zero; nothing when a side is Null.
std::optional<int> compare(const Value &left, const Value &right, int literals = NoLiteral);
bool holds(Operator comparison, int order);

/// The content of an object's default member, and of that again if it is an object; other values as
/// they are. Nothing is error 91, an object without such a member 438.
Value defaultValue(const Value &value);
