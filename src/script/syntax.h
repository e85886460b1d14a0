#pragma once

#include "operators.h"

#include <memory>
#include <vector>

/// What the parser makes of a script. Names are numbers from Names.

struct Position
{
    int line = 0;
    int column = 0;
};

struct Expression;
using ExpressionPointer = std::unique_ptr<Expression>;

struct Expression
{
    enum Kind : quint8 {
        Literal,   ///< with an operator if a sign stood before it
        Name,
        Member,    ///< child 0, then .name; without a child: of the innermost With
        Call,      ///< child 0 with the other children as arguments; a null child was left out
        Chain,     ///< children joined from left to right by operators
        Unary,
        Grouped,   ///< in parentheses of its own
        New,
        Me,
    };

    Kind kind;
    bool isUnary(Operator operation) const { return kind == Unary && operators[0] == operation; }
    int name = -1;
    int depth = 0; ///< levels below this one
    Position position;
    Value literal;
    std::vector<ExpressionPointer> children;
    std::vector<Operator> operators;
};

struct Statement;
using Block = std::vector<Statement>;

struct Branch
{
    std::vector<ExpressionPointer> conditions; ///< none: Else
    Position position;
    Block block;
};

struct Statement
{
    enum Kind : quint8 {
        Call,       ///< expressions: the call
        Let,
        Set,   ///< target, value
        If,         ///< branches
        Select,     ///< expressions: the subject; branches
        For,        ///< variable, from, to, step (may be null); branches[0]: the body
        ForEach,    ///< variable, group
        Do,         ///< condition (may be null)
        With,       ///< the object
        Dim,        ///< name; expressions: extents, if it is an array
        ReDim,      ///< name, extents
        Erase,      ///< name
        ExitDo,
        ExitFor,
        ExitProcedure,
        ResumeNext,
        ResumeOff,
        Nothing,    ///< Stop, and what only had a meaning for the parser
    };

    Kind kind;
    Position position;
    int name = -1;
    bool isArray = false;  ///< Dim a(…)
    bool preserves = false;
    bool isUntil = false;
    bool isAtFoot = false; ///< Do … Loop While
    bool isWend = false;   ///< While … Wend, which no Exit Do leaves
    Position footPosition; ///< Next, Loop, End With
    std::vector<ExpressionPointer> expressions;
    std::vector<Branch> branches;
};

struct Parameter
{
    int name;
    bool isByRef;
};

struct Procedure
{
    enum Kind : quint8 { Module, Sub, Function, Get, Let, Set };

    Kind kind = Module;
    int name = -1;
    bool isPrivate = false;
    bool isDefault = false;
    Position position;
    Position endPosition;
    std::vector<Parameter> parameters;
    std::vector<int> variables;                ///< declared with Dim
    std::vector<int> arrays;                   ///< those of them with parentheses
    std::vector<int> reDimmed;                 ///< ReDim declares what nothing else does
    std::vector<std::pair<int, Value>> constants;
    std::vector<int> names;                    ///< each name used, once
    Block block;

    bool hasResult() const { return kind == Function || kind == Get; }
};

struct Field
{
    int name;
    bool isPrivate;
    bool isArray;
    std::vector<int> extents;
    Position position;
};

struct ClassSyntax
{
    int name;
    Position position;
    std::vector<Field> fields;
    std::vector<std::unique_ptr<Procedure>> procedures;
};

struct ModuleSyntax
{
    bool isExplicit = false;
    std::unique_ptr<Procedure> statements; ///< those outside procedures
    std::vector<std::unique_ptr<Procedure>> procedures;
    std::vector<std::unique_ptr<ClassSyntax>> classes;
};

class Names;

/// Throws ScriptError, with its position and line, at the first thing that is no script.
ModuleSyntax parseModule(const QString &source, Names &names);
/// One expression, as a module that has a single Call statement.
ModuleSyntax parseExpression(const QString &source, Names &names);

/// The line with this number, from 1.
QString sourceLine(const QString &source, int line);
