#pragma once

#include "syntax.h"

#include <QHash>

#include <memory>

enum Area { Frame, Constants, Globals, Fields };

/// Where a value is. Instructions keep it as one number.
class Place
{
public:
    Place() = default;
    constexpr explicit Place(int code) : m_code(code) { }
    constexpr Place(Area area, int position) : m_code(position << 2 | area) { }
    constexpr operator int() const { return m_code; }

    constexpr Area area() const { return Area(m_code & 3); }
    constexpr int position() const { return m_code >> 2; }
    /// The place \a count positions further on.
    constexpr Place next(int count = 1) const { return Place(area(), position() + count); }

private:
    int m_code;
};
constexpr Place noPlace(-1);

// clang-format off
/// a, b and c are places unless the line says otherwise; "from c" means c and those after it. Calls
/// have m arguments; a result may go to noPlace.
enum class Operation : quint8 {
    Copy,           ///< a = b, objects as they are
    Let,            ///< a = b; n: b may be emptied
    Set,            ///< Set a = b; n: likewise
    Refer,          ///< a stands for the variable b
    Add, Subtract, Multiply, ///< a = b op c
    Calculate,      ///< a = b op c; n: the Operator
    Negate, Not,    ///< a = op b
    Concat,         ///< a = b operands from list position c; n: the first is a spare copy
    Compare,        ///< a = b op c; n: Operator, m: Literals
    Test,           ///< a = whether b holds
    Is,             ///< a = b Is c
    Jump,           ///< to a
    JumpBack,       ///< to a, with a look at the clock
    JumpIf, JumpUnless,      ///< to a, by b
    JumpEqual, JumpNotEqual, JumpLess, JumpLessEqual, JumpGreater, JumpGreaterEqual, ///< to a if b op c; m: Literals
    JumpUnlessEqual, JumpUnlessNotEqual, JumpUnlessLess, JumpUnlessLessEqual, JumpUnlessGreater, JumpUnlessGreaterEqual,
    ForStart,       ///< variable a, limit and step from b; leaves the loop to c
    ForNext,        ///< likewise; enters the body at c while it goes on
    EachStart,      ///< iterator a over b
    EachNext,       ///< variable a, iterator b; leaves the loop to c
    WithStart,      ///< a = the object b
    Element,        ///< a = b(c)
    Elements,       ///< a = b(arguments from c)
    ReferElement,   ///< a stands for b(arguments from c); frame position n keeps the array from changing
    PutElement,     ///< a(b) = c; m: Set
    PutElements,    ///< a(arguments from b) = c; n: Set
    CallProcedure,  ///< a = procedure b (arguments from c)
    CallBuiltin,    ///< a = builtin b (n arguments from c)
    CallVariable,   ///< a = what the variable b holds, called as a statement (arguments from c)
    CallMember,     ///< a = b.member n (arguments from c)
    CallOwn,        ///< likewise of Me, private ones too
    PutMember,      ///< b.member n (arguments from c) = the value after them; a: 1 for Set
    PutOwn,         ///< likewise of Me
    New,            ///< a = New name b
    LoadMe,         ///< a = Me
    Allocate,       ///< a = array; extents are list b, n of them
    ReDim,          ///< a(n extents from b); m: Preserve
    Erase,          ///< a
    Clear,          ///< b values from a
    CheckBorn,      ///< error 500 unless the variable a exists; name b
    Fail,           ///< error a about name b
    ResumeNext, ResumeOff,
    Return,
};
// clang-format on

struct Instruction
{
    Operation operation;
    quint8 m = 0;
    quint16 n = 0;
    int a = 0;
    int b = 0;
    int c = 0;
};
static_assert(sizeof(Instruction) == 16);

/// Where the instructions from \a start on stand in the script, and where On Error Resume Next goes on.
struct Region
{
    int start;
    int resume;
    int temporaries; ///< frame positions from here on are free again
    Position position;
};

/// A member named in the code, and where it stood in the last object asked.
struct MemberReference
{
    int name;
    const void *shape = nullptr;
    int position = -1;
    bool hasEmptyGroup = false; ///< `o.x()`
};

/// A name in a procedure that means a global variable if one exists at the time of the call.
struct Import
{
    int position; ///< in the frame
    int global;
};

struct ScriptClass;

/// The script text that code comes from.
struct Source
{
    QString text;
    bool isExplicit = false;
};

struct Code
{
    std::vector<Instruction> instructions;
    std::vector<Value> constants;
    std::vector<int> lists; ///< places to join, extents of arrays
    std::vector<Region> regions;
    std::vector<Import> imports;
    mutable std::vector<MemberReference> members;
    std::vector<std::pair<int, int>> locals; ///< name, frame position; Execute looks here
    std::vector<quint8> isByVal;             ///< of each parameter
    int parameterCount = 0;
    bool hasByVal = false;
    int localCount = 0;
    int heldCount = 0;      ///< variables, and what blocks hold; only these own something between statements
    int frameSize = 0;
    int name = -1;   ///< of the procedure
    int result = -1; ///< frame position
    bool isModule = false; ///< statements outside procedures
    bool isInside = false; ///< given to Execute or Eval by a procedure, whose variables it shares
    std::shared_ptr<const Source> source;

    const Region &regionAt(int position) const;
};

/// Compiled when first called, so that it sees all that exists by then.
struct ScriptProcedure
{
    std::unique_ptr<Procedure> syntax;
    std::shared_ptr<const Source> source;
    ScriptClass *owner = nullptr;
    std::unique_ptr<Code> code;
};

struct ClassMember
{
    int name = -1;
    int field = -1;
    bool isPrivate = false; ///< the field, or all procedures
    ScriptProcedure *read = nullptr; ///< Sub, Function, Property Get
    ScriptProcedure *let = nullptr;
    ScriptProcedure *set = nullptr;

    bool isMethod() const { return read && read->syntax->kind != Procedure::Get; }
};

struct ScriptClass
{
    int name;
    QString spelling;
    std::vector<Field> fields;
    std::vector<ClassMember> members; ///< of fields and procedures
    QHash<int, int> positions;        ///< by name
    std::vector<std::unique_ptr<ScriptProcedure>> procedures;
    int standard = -1;
    ScriptProcedure *initialize = nullptr;
    ScriptProcedure *terminate = nullptr;
};
