#include "compiler.h"

#include "builtins.h"

#include <algorithm>

namespace {

/// What a name means in the procedure at hand.
struct Binding
{
    enum Kind : quint8 { Variable, Constant, Procedure, Class, OwnMember, Open, Builtin };

    Kind kind = Variable;
    Place place = noPlace; ///< of a variable or constant; of the object an Open member belongs to
    int index = -1;        ///< of a procedure or builtin
    bool mayBeUnborn = false;
    bool isResult = false;
};

constexpr int mostArguments = 0xFF;

class Compiler
{
public:
    Compiler(ScriptProgram &program, const ScriptProcedure &procedure, const OuterVariables *outer, Captures *captures)
        : m_program(program), m_procedure(procedure), m_syntax(*procedure.syntax), m_outer(outer), m_captures(captures),
          m_code(std::make_unique<Code>())
    {
    }

    std::unique_ptr<Code> compile()
    {
        bindNames();
        m_top = m_highest = m_code->localCount;
        const int end = label();
        m_exits.procedure = end;
        block(m_syntax.block);
        region(m_syntax.endPosition, end);
        place(end);
        return finish();
    }

    /// Of a module made by parseExpression().
    std::unique_ptr<Code> compileValue()
    {
        bindNames();
        m_code->result = m_code->localCount++;
        m_top = m_highest = m_code->localCount;
        const Statement &statement = m_syntax.block.front();
        region(statement.position, label());
        place(m_code->regions.back().resume);
        value(*statement.expressions[0], Place(Frame, m_code->result));
        m_highestHeld = m_highest; // no end of a statement clears the temporaries
        return finish();
    }

private:
    // Names

    Binding &binding(int name) { return m_bindings[name]; }

    int newLocal(int name)
    {
        m_code->locals.emplace_back(name, m_code->localCount);
        return m_code->localCount++;
    }

    void bindVariable(int name)
    {
        Binding variable;
        variable.place = Place(Frame, newLocal(name));
        m_bindings.insert(name, variable);
    }

    void bindNames()
    {
        const bool isModule = m_syntax.kind == Procedure::Module;
        m_code->source = m_procedure.source;
        m_code->name = m_syntax.name;
        m_code->isModule = isModule;
        m_code->isInside = m_outer;
        for (const Parameter &parameter : m_syntax.parameters) {
            bindVariable(parameter.name);
            m_code->isByVal.push_back(!parameter.isByRef);
            m_code->hasByVal |= !parameter.isByRef;
        }
        if (m_syntax.hasResult()) {
            bindVariable(m_syntax.name);
            m_bindings[m_syntax.name].isResult = true;
            m_code->result = m_code->localCount - 1;
        }
        for (const auto &[name, constant] : m_syntax.constants) {
            if (!isModule || m_outer)
                m_bindings.insert(name, {Binding::Constant, constantPlace(constant)});
        }
        for (const int name : m_syntax.arrays) {
            const Value *known = m_outer ? (*m_outer)(name, false) : nullptr;
            if (known && known->isArray()) // its content would be lost
                throw ScriptError(ScriptError::TypeMismatch);
        }
        for (const int name : m_syntax.variables) {
            if (m_outer)
                capture(name, true);
            else if (!isModule)
                bindVariable(name);
        }
        for (const int name : m_syntax.names) {
            if (!m_bindings.contains(name))
                bindFree(name);
        }
    }

    bool capture(int name, bool makes)
    {
        Value *variable = (*m_outer)(name, makes);
        if (variable) {
            bindVariable(name);
            m_captures->emplace_back(m_code->localCount - 1, variable);
        }
        return variable;
    }

    /// A name that the procedure itself does not declare.
    void bindFree(int name)
    {
        if (m_outer && capture(name, false))
            return;
        if (m_procedure.owner) {
            const int position = m_procedure.owner->positions.value(name, -1);
            if (position >= 0) {
                const int field = m_procedure.owner->members[position].field;
                m_bindings.insert(name,
                                  field >= 0 ? Binding{Binding::Variable, Place(Fields, field)}
                                             : Binding{Binding::OwnMember, noPlace});
                return;
            }
        }
        const GlobalName global = m_program.find(name);
        switch (global.kind) {
        case GlobalName::Variable:
            if (m_outer && m_program.variables()[global.index].isUnborn())
                break;
            return bindGlobal(name, global.index);
        case GlobalName::Constant:
        case GlobalName::Object: m_bindings.insert(name, {Binding::Constant, Place(Globals, global.index)}); return;
        case GlobalName::Procedure: m_bindings.insert(name, {Binding::Procedure, noPlace, global.index}); return;
        case GlobalName::Class: m_bindings.insert(name, {Binding::Class}); return;
        case GlobalName::None: break;
        }
        const QString &text = m_program.names.lowerCase(name);
        if (const int position = builtinPosition(text); position >= 0) {
            m_bindings.insert(name, {Binding::Builtin, noPlace, position});
            return;
        }
        if (const Value *constant = builtinConstant(text)) {
            m_bindings.insert(name, {Binding::Constant, constantPlace(*constant)});
            return;
        }
        for (const Place place : m_program.openObjects()) {
            if (m_program.variables()[place.position()].rawObject()->memberPosition(text) >= 0) {
                m_bindings.insert(name, {Binding::Open, place});
                return;
            }
        }
        if (m_outer)
            capture(name, true);
        else if (m_syntax.kind == Procedure::Module || mustBeDeclared(name))
            bindGlobal(name, m_program.variable(name));
        else
            bindVariable(name);
    }

    void bindGlobal(int name, int index)
    {
        const bool isBorn = !m_program.variables()[index].isUnborn();
        const bool isInProcedure = m_syntax.kind != Procedure::Module;
        if (isBorn || !isInProcedure || mustBeDeclared(name)) {
            Binding global{Binding::Variable, Place(Globals, index)};
            global.mayBeUnborn = !isBorn && isExplicit();
            m_bindings.insert(name, global);
            return;
        }
        bindVariable(name);
        m_code->imports.push_back({m_code->localCount - 1, index});
    }

    bool isExplicit() const { return m_procedure.source->isExplicit; }
    bool mustBeDeclared(int name) const
    {
        return isExplicit() && std::ranges::find(m_syntax.reDimmed, name) == m_syntax.reDimmed.end();
    }

    const QString &spelling(int name) const { return m_program.names.spelling(name); }

    // Output

    Instruction &emit(Operation operation, int a = 0, int b = 0, int c = 0, int n = 0, int m = 0)
    {
        Instruction instruction;
        instruction.operation = operation;
        instruction.m = quint8(m);
        instruction.n = quint16(n);
        instruction.a = a;
        instruction.b = b;
        instruction.c = c;
        m_code->instructions.push_back(instruction);
        return m_code->instructions.back();
    }

    int label()
    {
        m_labels.push_back(-1);
        return int(m_labels.size()) - 1;
    }
    void place(int label) { m_labels[label] = int(m_code->instructions.size()); }

    void jump(Operation operation, int label, int b = 0, int c = 0, int m = 0)
    {
        m_jumps.emplace_back(int(m_code->instructions.size()), false);
        emit(operation, label, b, c, 0, m);
    }
    /// For instructions with their target in c.
    void branch(Operation operation, int a, int b, int label)
    {
        m_jumps.emplace_back(int(m_code->instructions.size()), true);
        emit(operation, a, b, label);
    }

    void region(Position position, int resume)
    {
        m_code->regions.push_back({int(m_code->instructions.size()), resume, m_top, position});
    }

    std::unique_ptr<Code> finish()
    {
        emit(Operation::Return);
        for (const auto &[index, isInC] : m_jumps) {
            Instruction &instruction = m_code->instructions[index];
            int &target = isInC ? instruction.c : instruction.a;
            target = m_labels[target];
        }
        for (Region &region : m_code->regions)
            region.resume = m_labels[region.resume];
        m_code->parameterCount = int(m_code->isByVal.size());
        m_code->heldCount = std::max(m_code->localCount, m_highestHeld);
        m_code->frameSize = m_highest + 1;
        if (m_code->frameSize > 0xFFFF) // ReferElement has no room for more
            throw ScriptError(ScriptError::OutOfMemory);
        return std::move(m_code);
    }

    Place constantPlace(const Value &value)
    {
        m_code->constants.push_back(value);
        return Place(Constants, int(m_code->constants.size()) - 1);
    }

    // Temporaries are frame positions above the variables, used like a stack.

    Place temporary()
    {
        m_highest = std::max(m_highest, m_top + 1);
        return Place(Frame, m_top++);
    }
    bool isTemporary(Place place) const
    {
        return place != noPlace && place.area() == Frame && place.position() >= m_code->localCount;
    }
    /// Remembers that a temporary may own something, which must go when the statement ends.
    void soil(Place place)
    {
        if (isTemporary(place) && std::ranges::find(m_soiled, place) == m_soiled.end())
            m_soiled.push_back(place);
    }
    void unsoil(Place place) { std::erase(m_soiled, place); }

    void cleanUp()
    {
        if (m_soiled.empty())
            return;
        const auto [least, most] = std::ranges::minmax(m_soiled);
        emit(Operation::Clear, least, most.position() - least.position() + 1);
        m_soiled.clear();
    }

    void fail(int number, int name) { emit(Operation::Fail, number, name); }

    /// \a call may have arguments for the member.
    int member(int name, const Expression &call)
    {
        if (m_code->members.size() > 0xFFFF)
            throw ScriptError(ScriptError::OutOfMemory);
        m_code->members.push_back({name});
        m_code->members.back().hasEmptyGroup = call.kind == Expression::Call && call.children.size() == 1;
        return int(m_code->members.size()) - 1;
    }

    // Expressions

    /// Whether evaluating this may run script or host code, which could change any variable.
    bool runsCode(const Expression &expression)
    {
        switch (expression.kind) {
        case Expression::Member:
        case Expression::New: return true;
        case Expression::Name: return binding(expression.name).kind >= Binding::Procedure && !isQuietBuiltin(expression.name);
        default:
            return std::ranges::any_of(expression.children,
                                       [&](const ExpressionPointer &child) { return child && runsCode(*child); });
        }
    }
    bool isQuietBuiltin(int name)
    {
        const Binding &found = binding(name);
        return found.kind == Binding::Builtin && !builtinAt(found.index).runsCode;
    }

    /// Certain to give no text and no object.
    bool isNumeric(const Expression &expression)
    {
        if (expression.kind == Expression::Literal)
            return expression.literal.isNumber();
        if (expression.kind == Expression::Grouped)
            return isNumeric(*expression.children[0]);
        if (expression.kind == Expression::Unary)
            return expression.operators[0] != Operator::Plus;
        if (expression.kind != Expression::Chain)
            return false;
        const Operator last = expression.operators.back();
        if (last == Operator::Add)
            return std::ranges::any_of(expression.children, [&](const auto &child) { return isNumeric(*child); });
        return last != Operator::Concat;
    }

    /// Certain to give no object, so that no default member is in play.
    static bool isPlain(const Expression &expression)
    {
        switch (expression.kind) {
        case Expression::Literal: return !expression.literal.isObject();
        case Expression::Chain: return true;
        case Expression::Unary: return expression.operators[0] != Operator::Plus;
        case Expression::Grouped: return isPlain(*expression.children[0]);
        default: return false;
        }
    }

    /// As comparisons see it: neither the name of a constant nor a number with a sign is one.
    static bool isLiteral(const Expression &expression)
    {
        if (expression.kind == Expression::Grouped)
            return isLiteral(*expression.children[0]);
        return expression.kind == Expression::Literal && expression.operators.empty();
    }

    /// Emits the code for a value and tells where it then is: in \a wanted, if that is given.
    Place value(const Expression &expression, Place wanted = noPlace)
    {
        switch (expression.kind) {
        case Expression::Literal: return fetched(constantPlace(expression.literal), wanted);
        case Expression::Name: return nameValue(expression, wanted);
        case Expression::Grouped: return value(*expression.children[0], wanted);
        case Expression::Member:
        case Expression::Call: return call(expression, resultPlace(wanted));
        case Expression::Chain: return chain(expression, wanted);
        case Expression::Unary: {
            if (expression.operators[0] == Operator::Plus)
                return value(*expression.children[0], wanted);
            const Place result = wanted == noPlace ? temporary() : wanted;
            const int top = m_top;
            const Place operand = value(*expression.children[0]);
            emit(expression.operators[0] == Operator::Not ? Operation::Not : Operation::Negate, result, operand);
            m_top = top;
            return result;
        }
        case Expression::New: {
            const Place result = resultPlace(wanted);
            emit(Operation::New, result, expression.name);
            return result;
        }
        case Expression::Me: {
            const Place result = resultPlace(wanted);
            emit(Operation::LoadMe, result);
            return result;
        }
        }
        return noPlace;
    }

    /// For results that may own something.
    Place resultPlace(Place wanted)
    {
        const Place result = wanted == noPlace ? temporary() : wanted;
        soil(result);
        return result;
    }

    Place fetched(Place source, Place wanted)
    {
        if (wanted == noPlace)
            return source;
        emit(Operation::Copy, wanted, source);
        soil(wanted);
        return wanted;
    }

    void checkBorn(int name)
    {
        if (binding(name).mayBeUnborn)
            emit(Operation::CheckBorn, binding(name).place, name);
    }

    Place nameValue(const Expression &expression, Place wanted)
    {
        const Binding &found = binding(expression.name);
        if (found.kind <= Binding::Constant) {
            checkBorn(expression.name);
            return fetched(found.place, wanted);
        }
        return call(expression, resultPlace(wanted));
    }

    /// A variable as it is now, even if \a later runs code that changes it.
    template<class Later>
    Place settled(Place operand, Later later)
    {
        const bool isVariable = !isTemporary(operand) && operand.area() != Constants;
        if (!isVariable || !later())
            return operand;
        const Place copy = temporary();
        emit(Operation::Copy, copy, operand);
        soil(copy);
        return copy;
    }

    bool laterRunsCode(const Expression &chain, size_t after)
    {
        return std::any_of(chain.children.begin() + after + 1, chain.children.end(),
                           [&](const ExpressionPointer &child) { return runsCode(*child); });
    }

    Place chain(const Expression &expression, Place wanted)
    {
        if (expression.operators[0] == Operator::Concat)
            return concat(expression, wanted);
        const Place result = wanted == noPlace ? temporary() : wanted;
        const int top = m_top;
        const Place between = expression.operators.size() == 1 || isTemporary(result) ? result : temporary();
        Place left = value(*expression.children[0]);
        bool isLeftLiteral = isLiteral(*expression.children[0]);
        for (size_t i = 0; i < expression.operators.size(); ++i) {
            const Expression &next = *expression.children[i + 1];
            const int operandTop = m_top;
            left = settled(left, [&] { return runsCode(next); });
            const Place right = value(next);
            const bool isLast = i + 1 == expression.operators.size();
            const Place target = isLast ? result : between;
            const int literals = (isLeftLiteral ? LeftLiteral : 0) | (isLiteral(next) ? RightLiteral : 0);
            binary(expression.operators[i], target, left, right, literals);
            if (expression.operators[i] == Operator::Add && !isNumeric(expression))
                soil(target);
            left = target;
            isLeftLiteral = false;
            m_top = operandTop;
        }
        m_top = top;
        return result;
    }

    void binary(Operator operation, Place target, Place left, Place right, int literals)
    {
        switch (operation) {
        case Operator::Add: emit(Operation::Add, target, left, right); return;
        case Operator::Subtract: emit(Operation::Subtract, target, left, right); return;
        case Operator::Multiply: emit(Operation::Multiply, target, left, right); return;
        case Operator::Is: emit(Operation::Is, target, left, right); return;
        default: break;
        }
        if (operation >= Operator::Equal && operation <= Operator::GreaterEqual)
            emit(Operation::Compare, target, left, right, int(operation), literals);
        else
            emit(Operation::Calculate, target, left, right, int(operation));
    }

    Place concat(const Expression &expression, Place wanted)
    {
        const Place result = resultPlace(wanted);
        const int top = m_top;
        std::vector<Place> operands;
        bool hasSpareCopy = false;
        for (size_t i = 0; i < expression.children.size(); ++i) {
            const Expression &child = *expression.children[i];
            if (child.kind == Expression::Literal && child.literal.isNumber()) {
                operands.push_back(constantPlace(Value(child.literal.toText())));
                continue;
            }
            const Place operand = value(child);
            operands.push_back(settled(operand, [&] { return laterRunsCode(expression, i); }));
            hasSpareCopy |= i == 0 && operand == result && operands[0] != operand;
        }
        const int list = int(m_code->lists.size());
        m_code->lists.insert(m_code->lists.end(), operands.begin(), operands.end());
        emit(Operation::Concat, result, int(operands.size()), list, hasSpareCopy);
        m_top = top;
        return result;
    }

    // Calls

    bool isVariable(const Expression &expression)
    {
        return expression.kind == Expression::Name && binding(expression.name).kind <= Binding::Constant;
    }
    bool isOwnResult(const Expression &expression)
    {
        return expression.kind == Expression::Name && binding(expression.name).isResult;
    }
    /// `a(i)`, `a(i)(j)`: can be passed by reference.
    bool isElement(const Expression &expression)
    {
        if (expression.kind != Expression::Call || expression.children.size() < 2)
            return false;
        const Expression &container = *expression.children[0];
        if (isVariable(container))
            return !isOwnResult(container);
        return isElement(container);
    }

    struct Run
    {
        Place first;
        int count;
    };

    /// Puts the arguments side by side into new temporaries.
    Run arguments(const Expression &call, int most = mostArguments)
    {
        const int count = call.kind == Expression::Call ? int(call.children.size()) - 1 : 0;
        if (count > most)
            throw ScriptError(ScriptError::OutOfMemory);
        std::vector<Place> locks; // below the arguments, where the called procedure's frame will be
        for (int i = 0; i < count; ++i) {
            const Expression *argument = call.children[i + 1].get();
            locks.push_back(argument && isElement(*argument) ? temporary() : noPlace);
        }
        const Place first = Place(Frame, m_top);
        for (int i = 0; i < count; ++i)
            argument(call.children[i + 1].get(), temporary(), locks[i]);
        for (int i = 0; i < count; ++i)
            unsoil(first.next(i)); // whoever is called empties them
        return {first, count};
    }

    void argument(const Expression *argument, Place target, Place lock)
    {
        const int top = m_top;
        if (!argument) {
            emit(Operation::Copy, target, constantPlace(Value::missing()));
        } else if (argument->kind == Expression::Name && binding(argument->name).kind == Binding::Variable) {
            checkBorn(argument->name);
            emit(Operation::Refer, target, binding(argument->name).place);
        } else if (lock != noPlace) {
            referElement(*argument, target, lock);
        } else {
            value(*argument, target);
        }
        m_top = top;
    }

    /// Where the thing in `thing(…)` is. A nested array is not copied for that: the place then stands
    /// for it, until dropContainer().
    Place container(const Expression &expression)
    {
        if (isVariable(expression)) {
            checkBorn(expression.name);
            return binding(expression.name).place;
        }
        if (!isElement(expression))
            return value(expression);
        const Place lock = temporary();
        const Place target = temporary();
        referElement(expression, target, lock);
        return target;
    }

    void dropContainer(const Expression &expression, Place place)
    {
        if (!isVariable(expression) && isElement(expression)) {
            const Place lock = place.next(-1);
            emit(Operation::Clear, lock, 2);
            unsoil(lock);
        }
    }

    void referElement(const Expression &element, Place target, Place lock)
    {
        const Place array = container(*element.children[0]);
        const Run indices = this->indices(element);
        emit(Operation::ReferElement, target, array, indices.first, lock.position(), indices.count);
        dropContainer(*element.children[0], array);
        soil(lock);
        soil(target);
    }

    Run indices(const Expression &call)
    {
        if (call.children.size() > mostArguments + 1)
            throw ScriptError(ScriptError::OutOfMemory);
        return valuesBehindFirst(call.children);
    }

    /// All but the first, side by side in new temporaries.
    Run valuesBehindFirst(const std::vector<ExpressionPointer> &expressions)
    {
        const Place first = Place(Frame, m_top);
        for (size_t i = 1; i < expressions.size(); ++i) {
            const Place target = temporary();
            const int top = m_top;
            if (expressions[i])
                value(*expressions[i], target);
            else
                fetched(constantPlace(Value::missing()), target);
            m_top = top;
        }
        return {first, int(expressions.size()) - 1};
    }

    /// `(f)(x)` calls f with x.
    static const Expression &withoutGroups(const Expression &expression)
    {
        return expression.kind == Expression::Grouped ? withoutGroups(*expression.children[0]) : expression;
    }

    /// Calls, reads an element or a property. The result goes to \a result, which may be noPlace.
    Place call(const Expression &expression, Place result)
    {
        const bool hasGroup = expression.kind == Expression::Call;
        const Expression &callee = hasGroup ? withoutGroups(*expression.children[0]) : expression;
        const int top = m_top;
        if (callee.kind == Expression::Member) {
            const Place object = memberObject(callee, expression);
            const Run run = arguments(expression);
            emit(Operation::CallMember, result, object, run.first, member(callee.name, expression), run.count);
        } else if (callee.kind == Expression::Name) {
            callName(expression, callee, result);
        } else {
            element(expression, result);
        }
        m_top = top;
        return result;
    }

    Place memberObject(const Expression &member, const Expression &call)
    {
        if (!member.children[0]) {
            if (m_withs.empty()) {
                fail(ScriptError::InvalidReference, -1);
                return constantPlace(Value());
            }
            return m_withs.back();
        }
        const Place object = value(*member.children[0]);
        return settled(object, [&] {
            return std::any_of(call.children.begin(), call.children.end(), [&](const ExpressionPointer &child) {
                return child && child.get() != &member && runsCode(*child);
            });
        });
    }

    void callName(const Expression &call, const Expression &callee, Place result)
    {
        Binding found = binding(callee.name);
        if (found.isResult) // the procedure calls itself
            found = {m_procedure.owner ? Binding::OwnMember : Binding::Procedure, noPlace, m_program.find(callee.name).index};
        const bool isStatement = result == noPlace, isBuiltin = found.kind == Binding::Builtin;
        if (found.kind == Binding::Class || (isBuiltin && !isStatement && builtinAt(found.index).isStatement))
            return fail(ScriptError::TypeMismatch, callee.name);
        if (found.kind <= Binding::Constant) {
            if (!isStatement)
                return element(call, result);
            checkBorn(callee.name);
        }
        const auto [first, count] = arguments(call, isBuiltin ? 0xFFFF : mostArguments); // Array() takes long lists
        switch (found.kind) {
        case Binding::Procedure: emit(Operation::CallProcedure, result, found.index, first, 0, count); return;
        case Binding::Builtin: emit(Operation::CallBuiltin, result, found.index, first, count); return;
        case Binding::OwnMember: emit(Operation::CallOwn, result, 0, first, member(callee.name, call), count); return;
        case Binding::Open: emit(Operation::CallMember, result, found.place, first, member(callee.name, call), count); return;
        default: emit(Operation::CallVariable, result, found.place, first, 0, count);
        }
    }

    void element(const Expression &call, Place result)
    {
        const Place target = result == noPlace ? resultPlace(noPlace) : result;
        const Expression &thing = *call.children[0];
        const Place array = container(thing);
        if (call.children.size() == 2 && call.children[1]) {
            const Place index = value(*call.children[1]);
            emit(Operation::Element, target, array, index);
        } else {
            const Run indices = this->indices(call);
            emit(Operation::Elements, target, array, indices.first, 0, indices.count);
        }
        dropContainer(thing, array);
    }

    // Assignments

    void assign(const Statement &statement)
    {
        const Expression &target = *statement.expressions[0];
        const Expression &source = *statement.expressions[1];
        const bool isSet = statement.kind == Statement::Set;
        if (target.kind == Expression::Name)
            return assignName(target, source, isSet);
        if (target.kind == Expression::Member)
            return assignMember(target, target, source, isSet);
        if (target.kind != Expression::Call)
            return fail(ScriptError::IllegalAssignment, -1);
        const Expression &thing = *target.children[0];
        if (thing.kind == Expression::Member)
            return assignMember(thing, target, source, isSet);
        if (thing.kind == Expression::Name) {
            const Binding &found = binding(thing.name);
            if (found.kind == Binding::OwnMember || found.kind == Binding::Open)
                return putMember(found, thing.name, target, source, isSet);
            if (found.kind > Binding::Constant)
                return fail(ScriptError::IllegalAssignment, thing.name);
        }
        assignElement(target, source, isSet);
    }

    void assignName(const Expression &target, const Expression &source, bool isSet)
    {
        const Binding found = binding(target.name);
        if (found.kind == Binding::OwnMember || found.kind == Binding::Open)
            return putMember(found, target.name, target, source, isSet);
        if (!isSet && isObjectWithDefault(target.name, found)) {
            const Place result = value(source);
            emit(Operation::PutElements, found.place, temporary(), result);
            return unsoil(result);
        }
        if (found.kind != Binding::Variable) {
            value(source);
            return fail(ScriptError::IllegalAssignment, target.name);
        }
        checkBorn(target.name);
        if (!isSet && isPlain(source)) {
            if (source.kind == Expression::Literal)
                emit(Operation::Let, found.place, constantPlace(source.literal));
            else
                value(source, found.place);
            return;
        }
        const Place result = value(source);
        emit(isSet ? Operation::Set : Operation::Let, found.place, result, 0, isTemporary(result));
        unsoil(result);
    }

    /// `Printer = "text"` means the default member of a host object.
    bool isObjectWithDefault(int name, const Binding &found) const
    {
        const GlobalName global = m_program.find(name);
        return found.kind == Binding::Constant && global.kind == GlobalName::Object && found.place == Place(Globals, global.index)
            && m_program.variables()[global.index].rawObject()->defaultMember() >= 0;
    }

    void putMember(const Binding &found, int name, const Expression &target, const Expression &source, bool isSet)
    {
        const Run run = arguments(target);
        valueBehind(source);
        const bool isOwn = found.kind == Binding::OwnMember;
        emit(isOwn ? Operation::PutOwn : Operation::PutMember, isSet, isOwn ? 0 : found.place, run.first, member(name, target),
             run.count);
    }

    void assignMember(const Expression &member, const Expression &target, const Expression &source, bool isSet)
    {
        const Place object = memberObject(member, target);
        const Place kept = settled(object, [&] { return runsCode(source); });
        const Run run = arguments(target);
        valueBehind(source);
        emit(Operation::PutMember, isSet, kept, run.first, this->member(member.name, target), run.count);
    }

    /// The assigned value stands behind the arguments, as Property Let wants it.
    void valueBehind(const Expression &source)
    {
        const Place last = temporary();
        value(source, last);
        unsoil(last);
    }

    void assignElement(const Expression &target, const Expression &source, bool isSet)
    {
        const Expression &thing = *target.children[0];
        const Place array = container(thing);
        if (target.children.size() == 2 && target.children[1]) {
            const Place index = value(*target.children[1]);
            const Place kept = settled(index, [&] { return runsCode(source); });
            emit(Operation::PutElement, array, kept, value(source), 0, isSet);
        } else {
            const Run indices = this->indices(target);
            emit(Operation::PutElements, array, indices.first, value(source), isSet, indices.count);
        }
        dropContainer(thing, array);
    }

    // Conditions

    /// Jumps to \a label when the condition is \a wanted. Null counts as false.
    void condition(const Expression &expression, bool wanted, int label)
    {
        const int top = m_top;
        const Place outcome = temporary(); // below all that cleanUp() empties
        const Operator operation = expression.kind == Expression::Chain ? expression.operators[0] : Operator::Is;
        const bool isComparison = operation >= Operator::Equal && operation <= Operator::GreaterEqual
            && expression.operators.size() == 1;
        if (isComparison) {
            const Expression &left = *expression.children[0], &right = *expression.children[1];
            const Place leftPlace = settled(value(left), [&] { return runsCode(right); });
            compareAndJump(operation, leftPlace, value(right), literalsOf(left, right), wanted, label, outcome);
        } else {
            const Place result = value(expression);
            if (m_soiled.empty()) {
                jump(wanted ? Operation::JumpIf : Operation::JumpUnless, label, result);
            } else {
                emit(Operation::Test, outcome, result);
                cleanUp();
                jump(wanted ? Operation::JumpIf : Operation::JumpUnless, label, outcome);
            }
        }
        m_top = top;
    }

    static int literalsOf(const Expression &left, const Expression &right)
    {
        return (isLiteral(left) ? LeftLiteral : 0) | (isLiteral(right) ? RightLiteral : 0);
    }

    void compareAndJump(Operator operation, Place left, Place right, int literals, bool wanted, int label, Place outcome)
    {
        if (m_soiled.empty()) {
            const Operation first = wanted ? Operation::JumpEqual : Operation::JumpUnlessEqual;
            return jump(Operation(int(first) + int(operation) - int(Operator::Equal)), label, left, right, literals);
        }
        emit(Operation::Compare, outcome, left, right, int(operation), literals);
        cleanUp();
        jump(wanted ? Operation::JumpIf : Operation::JumpUnless, label, outcome);
    }

    // Statements

    void block(const Block &statements)
    {
        for (const Statement &statement : statements)
            this->statement(statement);
    }

    void statement(const Statement &statement)
    {
        switch (statement.kind) {
        case Statement::If: return ifStatement(statement);
        case Statement::Select: return selectStatement(statement);
        case Statement::For: return forStatement(statement);
        case Statement::ForEach: return forEachStatement(statement);
        case Statement::Do: return doStatement(statement);
        case Statement::With: return withStatement(statement);
        default: break;
        }
        const int next = label();
        const int top = m_top;
        region(statement.position, next);
        simpleStatement(statement);
        cleanUp();
        m_top = top;
        place(next);
    }

    void simpleStatement(const Statement &statement)
    {
        switch (statement.kind) {
        case Statement::Call: callStatement(*statement.expressions[0]); return;
        case Statement::Let:
        case Statement::Set: return assign(statement);
        case Statement::Dim: return dim(statement);
        case Statement::ReDim: return reDim(statement);
        case Statement::Erase: return erase(*statement.expressions[0]);
        case Statement::ExitDo: return jump(Operation::Jump, m_exits.loop);
        case Statement::ExitFor: return jump(Operation::Jump, m_exits.count);
        case Statement::ExitProcedure: return jump(Operation::Jump, m_exits.procedure);
        case Statement::ResumeNext: emit(Operation::ResumeNext); return;
        case Statement::ResumeOff: emit(Operation::ResumeOff); return;
        default: return;
        }
    }

    void callStatement(const Expression &expression)
    {
        const Expression &callee = expression.kind == Expression::Call ? *expression.children[0] : expression;
        if (callee.kind == Expression::Name || callee.kind == Expression::Member || expression.kind == Expression::Call)
            call(expression, noPlace);
        else
            value(expression);
    }

    void dim(const Statement &statement)
    {
        const Binding found = binding(statement.name);
        if (!statement.isArray || found.kind != Binding::Variable)
            return;
        const int list = int(m_code->lists.size());
        for (const ExpressionPointer &bound : statement.expressions)
            m_code->lists.push_back(bound->literal.rawLong() + 1);
        emit(Operation::Allocate, found.place, list, 0, int(statement.expressions.size()));
    }

    void reDim(const Statement &statement)
    {
        const int name = statement.expressions[0]->name;
        const Binding found = binding(name);
        if (found.kind != Binding::Variable)
            return fail(ScriptError::TypeMismatch, name);
        const Run extents = valuesBehindFirst(statement.expressions);
        emit(Operation::ReDim, found.place, extents.first, 0, extents.count, statement.preserves);
    }

    void erase(const Expression &target)
    {
        const Place array = container(target);
        emit(Operation::Erase, array, target.name);
        dropContainer(target, array);
    }

    void ifStatement(const Statement &statement)
    {
        const int end = label();
        for (size_t i = 0; i < statement.branches.size(); ++i) {
            const Branch &branch = statement.branches[i];
            const int next = label();
            if (!branch.conditions.empty()) {
                const int body = label();
                region(i == 0 ? statement.position : branch.position, body);
                condition(*branch.conditions[0], false, next);
                place(body);
            }
            block(branch.block);
            if (i + 1 < statement.branches.size())
                jump(Operation::Jump, end);
            place(next);
        }
        place(end);
    }

    void selectStatement(const Statement &statement)
    {
        const int end = label();
        const int top = m_top;
        region(statement.position, end);
        const Place subject = hold(1);
        const Place result = value(*statement.expressions[0]);
        emit(Operation::Let, subject, result, 0, isTemporary(result));
        unsoil(result);
        cleanUp();

        std::vector<int> bodies;
        int otherwise = end;
        for (const Branch &branch : statement.branches) {
            const int body = label();
            bodies.push_back(body);
            if (branch.conditions.empty())
                otherwise = body;
            for (const ExpressionPointer &condition : branch.conditions) {
                region(branch.position, body);
                const int conditionTop = m_top;
                const Place outcome = temporary();
                compareAndJump(Operator::Equal, subject, value(*condition), isLiteral(*condition) ? RightLiteral : NoLiteral,
                               true, body, outcome);
                m_top = conditionTop;
            }
        }
        region(statement.position, end);
        jump(Operation::Jump, otherwise);
        for (size_t i = 0; i < bodies.size(); ++i) {
            place(bodies[i]);
            block(statement.branches[i].block);
            jump(Operation::Jump, end);
        }
        place(end);
        emit(Operation::Clear, subject, 1);
        m_top = top;
    }

    /// Temporaries that stay in use over several statements.
    Place hold(int count)
    {
        const Place first = temporary();
        for (int i = 1; i < count; ++i)
            temporary();
        m_highestHeld = std::max(m_highestHeld, m_top);
        return first;
    }

    /// The body of a loop. An Exit may leave inner blocks behind, whose held values must go.
    void loopBody(const Statement &statement, int &exit, int end)
    {
        const int outer = std::exchange(exit, end);
        block(statement.branches[0].block);
        exit = outer;
    }
    void endLoop(int top)
    {
        if (m_highestHeld > top)
            emit(Operation::Clear, Place(Frame, top), m_highestHeld - top);
        m_top = top;
    }

    Place loopVariable(const Expression &variable)
    {
        const Binding found = binding(variable.name);
        if (found.kind != Binding::Variable)
            fail(ScriptError::IllegalAssignment, variable.name);
        checkBorn(variable.name);
        return found.place;
    }

    void forStatement(const Statement &statement)
    {
        const int body = label(), end = label();
        const int top = m_top;
        region(statement.position, body);
        const Place counter = loopVariable(*statement.expressions[0]);
        const Place bounds = hold(3); // limit, step, start
        const auto bound = [&](const Expression *expression, int position) {
            const int boundTop = m_top;
            const Place target = bounds.next(position);
            expression ? value(*expression, target) : fetched(constantPlace(Value(1)), target);
            m_top = boundTop;
        };
        bound(statement.expressions[1].get(), 2);
        bound(statement.expressions[2].get(), 0);
        bound(statement.expressions[3].get(), 1);
        for (int i = 0; i < 3; ++i)
            unsoil(bounds.next(i)); // ForStart turns them into numbers
        cleanUp();
        branch(Operation::ForStart, counter, bounds, end);
        place(body);
        loopBody(statement, m_exits.count, end);
        region(statement.footPosition, end);
        branch(Operation::ForNext, counter, bounds, body);
        place(end);
        endLoop(top);
    }

    void forEachStatement(const Statement &statement)
    {
        const int next = label(), body = label(), end = label();
        const int top = m_top;
        region(statement.position, body);
        const Place item = loopVariable(*statement.expressions[0]);
        const Place iterator = hold(1);
        const int groupTop = m_top;
        const Place group = container(*statement.expressions[1]);
        emit(Operation::EachStart, iterator, group);
        dropContainer(*statement.expressions[1], group);
        cleanUp();
        m_top = groupTop;
        place(next);
        region(statement.position, end);
        branch(Operation::EachNext, item, iterator, end);
        place(body);
        loopBody(statement, m_exits.count, end);
        region(statement.footPosition, end);
        jump(Operation::JumpBack, next);
        place(end);
        endLoop(top);
    }

    void doStatement(const Statement &statement)
    {
        const int start = label(), body = label(), end = label();
        const int top = m_top;
        const Expression *test = statement.expressions[0].get();
        place(start);
        if (test && !statement.isAtFoot) {
            region(statement.position, body);
            condition(*test, statement.isUntil, end);
        }
        place(body);
        int none = -1;
        loopBody(statement, statement.isWend ? none : m_exits.loop, end);
        region(statement.footPosition, end);
        if (test && statement.isAtFoot)
            condition(*test, statement.isUntil, end);
        jump(Operation::JumpBack, start);
        place(end);
        endLoop(top);
    }

    void withStatement(const Statement &statement)
    {
        const int body = label();
        const int top = m_top;
        region(statement.position, body);
        const Place object = hold(1);
        const Place result = value(*statement.expressions[0]);
        emit(Operation::WithStart, object, result);
        cleanUp();
        m_top = object.position() + 1;
        place(body);
        m_withs.push_back(object);
        block(statement.branches[0].block);
        m_withs.pop_back();
        region(statement.footPosition, body);
        emit(Operation::Clear, object, 1);
        m_top = top;
    }

    struct Exits
    {
        int count = -1; ///< of For
        int loop = -1;  ///< of Do
        int procedure = -1;
    };

    ScriptProgram &m_program;
    const ScriptProcedure &m_procedure;
    const Procedure &m_syntax;
    const OuterVariables *m_outer;
    Captures *m_captures;
    std::unique_ptr<Code> m_code;
    QHash<int, Binding> m_bindings;
    std::vector<int> m_labels;                   ///< where each stands
    std::vector<std::pair<int, bool>> m_jumps;   ///< instruction; the label is in c, not a
    std::vector<Place> m_soiled;
    std::vector<Place> m_withs;
    Exits m_exits;
    int m_top = 0;
    int m_highest = 0;
    int m_highestHeld = 0;
};

} // namespace

const Region &Code::regionAt(int position) const
{
    const auto after = std::ranges::upper_bound(regions, position, {}, &Region::start);
    return *std::prev(after);
}

std::unique_ptr<Code> compile(ScriptProgram &program, const ScriptProcedure &procedure, bool isExpression,
                              const OuterVariables *outer, Captures *captures)
{
    Compiler compiler(program, procedure, outer, captures);
    return isExpression ? compiler.compileValue() : compiler.compile();
}
