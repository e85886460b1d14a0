#include "interpreter.h"

#include "builtins.h"
#include "prompts.h"
#include "storage.h"

#include <cstdlib>

Interpreter::Interpreter(Prompts &prompts)
    : prompts(prompts), m_values(static_cast<Value *>(std::calloc(mostValues, sizeof(Value)))),
      m_frames(new Activation[mostFrames])
{
    if (!m_values)
        throw std::bad_alloc();
}

Interpreter::~Interpreter()
{
    errorObject = nullptr;
    program.clearVariables();
    m_isStopped = true; // nothing more runs
    program.clearVariables(); // what Class_Terminate has put there
    while (m_containers) {
        // Only circles are left. Emptying one may delete others, and it.
        Container *container = m_containers;
        container->addReference();
        container->empty();
        disown(*container);
        container->release();
    }
    std::free(m_values);
}

// The life of objects

void Interpreter::adopt(Container &container)
{
    container.m_next = m_containers;
    if (m_containers)
        m_containers->m_previous = &container;
    m_containers = &container;
}

void Interpreter::disown(Container &container)
{
    if (container.m_previous)
        container.m_previous->m_next = container.m_next;
    else if (m_containers == &container)
        m_containers = container.m_next;
    if (container.m_next)
        container.m_next->m_previous = container.m_previous;
    container.m_previous = container.m_next = nullptr;
}

void Interpreter::terminate(Instance &instance) noexcept
{
    if (m_isStopped)
        return;
    const ErrorRecord kept = error;
    try {
        Arguments none(nullptr, 0);
        call(*instance.scriptClass().terminate, none, &instance);
    } catch (...) {
    }
    error = kept;
}

void Interpreter::bury(Container &container) noexcept
{
    // The end of a long chain of objects must not use up the stack.
    if (m_burials > 50) {
        m_toBury.push_back(&container);
        return;
    }
    ++m_burials;
    delete &container;
    if (--m_burials > 0)
        return;
    while (!m_toBury.empty()) {
        Container *next = m_toBury.back();
        m_toBury.pop_back();
        ++m_burials;
        delete next;
        --m_burials;
    }
}

void Interpreter::makeInstance(Value &result, int className)
{
    // A script may declare a class RegExp, but gets the usual one all the same.
    if (const Shared<Object> object = newBuiltinObject(program.names.lowerCase(className))) {
        result = Value(object);
        return;
    }
    const GlobalName found = program.find(className);
    if (found.kind != GlobalName::Class) {
        const bool isExplicit = m_frames[m_depth - 1].code->source->isExplicit;
        failWith(isExplicit ? ScriptError::VariableUndefined : ScriptError::ClassNotDefined, program.names.spelling(className));
    }
    const ScriptClass &scriptClass = *program.scriptClass(found.index);
    const auto instance = makeShared<Instance>(*this, scriptClass);
    result = Value(instance);
    if (scriptClass.initialize) {
        Arguments none(nullptr, 0);
        call(*scriptClass.initialize, none, instance.get());
    }
}

// Modules

void Interpreter::addModule(const QString &text) { runGlobally(text, false); }

Value Interpreter::evaluateGlobally(const QString &text) { return runGlobally(text, true); }

Value Interpreter::runGlobally(const QString &text, bool isExpression)
{
    ModuleSyntax module = isExpression ? parseExpression(text, program.names) : parseModule(text, program.names);
    const auto source = std::make_shared<const Source>(Source{text, module.isExplicit});
    declare(module, source);
    ScriptProcedure statements;
    statements.syntax = std::move(module.statements);
    statements.source = source;
    const std::unique_ptr<Code> code = compile(program, statements, isExpression);
    return runStatements(*code, {}, nullptr);
}

void Interpreter::declare(ModuleSyntax &module, const std::shared_ptr<const Source> &source)
{
    for (auto &declared : module.classes)
        addClass(*declared, source);
    for (auto &syntax : module.procedures) {
        auto procedure = std::make_unique<ScriptProcedure>();
        procedure->syntax = std::move(syntax);
        procedure->source = source;
        program.addProcedure(std::move(procedure));
    }
    for (const auto &[name, value] : module.statements->constants)
        program.declare(name, GlobalName::Constant, value);
    for (const int name : module.statements->arrays) {
        const GlobalName known = program.find(name);
        if (known.kind == GlobalName::Variable && program.variables()[known.index].isArray()) // its content would be lost
            throw ScriptError(ScriptError::TypeMismatch);
    }
    for (const int name : module.statements->variables)
        program.declare(name, GlobalName::Variable, Value());
}

void Interpreter::addClass(ClassSyntax &syntax, const std::shared_ptr<const Source> &source)
{
    auto declared = std::make_unique<ScriptClass>();
    declared->name = syntax.name;
    declared->spelling = program.names.spelling(syntax.name);
    declared->fields = std::move(syntax.fields);
    const auto memberNamed = [&](int name) -> ClassMember & {
        const int position = declared->positions.value(name, int(declared->members.size()));
        if (position == int(declared->members.size())) {
            declared->positions.insert(name, position);
            declared->members.push_back({name});
        }
        return declared->members[position];
    };
    for (size_t i = 0; i < declared->fields.size(); ++i) {
        ClassMember &member = memberNamed(declared->fields[i].name);
        member.field = int(i);
        member.isPrivate = declared->fields[i].isPrivate;
    }
    for (auto &procedureSyntax : syntax.procedures) {
        auto procedure = std::make_unique<ScriptProcedure>();
        procedure->syntax = std::move(procedureSyntax);
        procedure->source = source;
        procedure->owner = declared.get();
        const Procedure &facts = *procedure->syntax;
        ClassMember &member = memberNamed(facts.name);
        member.isPrivate |= facts.isPrivate;
        (facts.kind == Procedure::Let ? member.let : facts.kind == Procedure::Set ? member.set : member.read) = procedure.get();
        if (facts.isDefault)
            declared->standard = declared->positions.value(facts.name);
        const QString &name = program.names.lowerCase(facts.name);
        if (name == u"class_initialize")
            declared->initialize = procedure.get();
        else if (name == u"class_terminate")
            declared->terminate = procedure.get();
        declared->procedures.push_back(std::move(procedure));
    }
    program.addClass(std::move(declared));
}

Value Interpreter::runStatements(const Code &code, const Captures &captures, Instance *me)
{
    Value *base = top();
    enter(code, base, 0, me, noPlace);
    Activation &frame = m_frames[m_depth - 1];
    frame.isEntry = true;
    if (code.isInside)
        frame.extras = m_frames[m_depth - 2].extras;
    for (const auto &[position, variable] : captures)
        base[position] = Value::referenceTo(variable);
    return run();
}

void Interpreter::execute(const QString &text) { runInside(text, false); }

Value Interpreter::evaluate(const QString &text) { return runInside(text, true); }

Value Interpreter::runInside(const QString &text, bool isExpression)
{
    if (m_depth == 0 || (m_frames[m_depth - 1].code->isModule && !m_frames[m_depth - 1].code->isInside))
        return runGlobally(text, isExpression);
    ModuleSyntax module = isExpression ? parseExpression(text, program.names) : parseModule(text, program.names);
    const auto source = std::make_shared<const Source>(Source{text, module.isExplicit});
    ScriptProcedure statements;
    statements.syntax = std::move(module.statements);
    module.statements = std::make_unique<Procedure>(); // its variables belong to the caller
    declare(module, source);
    statements.source = source;
    Instance *me = m_frames[m_depth - 1].me;
    if (me)
        statements.owner = const_cast<ScriptClass *>(&me->scriptClass());
    Captures captures;
    const OuterVariables outer = [this](int name, bool makes) { return outerVariable(name, makes); };
    const std::unique_ptr<Code> code = compile(program, statements, isExpression, &outer, &captures);
    return runStatements(*code, captures, me);
}

/// A variable that the innermost procedure has under \a name.
Value *Interpreter::outerVariable(int name, bool makes)
{
    int depth = m_depth - 1;
    for (;; --depth) {
        const Activation &frame = m_frames[depth];
        for (const auto &[local, position] : frame.code->locals) {
            if (local == name)
                return &frame.base[position].variable();
        }
        if (!frame.code->isInside)
            break;
    }
    Extras *extras = m_frames[depth].extras;
    if (extras) {
        const auto found = extras->find(name);
        if (found != extras->end())
            return found->second.get();
    }
    if (!makes)
        return nullptr;
    if (!extras) {
        extras = new Extras;
        for (int i = depth; i < m_depth; ++i)
            m_frames[i].extras = extras;
    }
    return extras->emplace(name, std::make_unique<Value>()).first->second.get();
}

// Calls

Value *Interpreter::top() const
{
    if (m_depth == 0)
        return m_values;
    const Activation &frame = m_frames[m_depth - 1];
    return frame.base + frame.code->frameSize;
}

Value Interpreter::call(ScriptProcedure &procedure, Arguments &arguments, Instance *me)
{
    const Code &code = codeOf(procedure);
    Value *base = top();
    if (base + arguments.count() + 1 >= m_values + mostValues)
        throw ScriptError(ScriptError::OutOfStack);
    for (int i = 0; i < arguments.count(); ++i)
        base[i] = Value::referenceTo(&arguments.begin()[i].variable());
    enter(code, base, arguments.count(), me, noPlace);
    m_frames[m_depth - 1].isEntry = true;
    return run();
}

void Interpreter::enter(const Code &code, Value *base, int count, Instance *me, Place result)
{
    const bool hasRoom = m_depth < mostFrames && base + code.frameSize < m_values + mostValues;
    if (count != code.parameterCount || !hasRoom) {
        for (int i = 0; i < count; ++i)
            base[i].clear();
        if (!hasRoom)
            throw ScriptError(ScriptError::OutOfStack);
        failWith(ScriptError::WrongArguments, program.names.spelling(code.name));
    }
    if (code.hasByVal) {
        for (int i = 0; i < count; ++i) {
            if (code.isByVal[i] && base[i].type() == Value::Reference)
                base[i] = Value(base[i].variable());
        }
    }
    for (int i = count; i < code.localCount; ++i)
        base[i].clear();
    for (const Import &import : code.imports) {
        Value &global = program.variables()[import.global];
        if (!global.isUnborn())
            base[import.position] = Value::referenceTo(&global);
    }
    if (me)
        me->addReference();
    m_frames[m_depth++] = {&code, code.instructions.data(), base, me, result, false, false, nullptr};
}

/// Ends the newest call. What it owned, in its first values, goes while its window is still taken.
void Interpreter::leave(int owned) noexcept
{
    Activation &frame = m_frames[m_depth - 1];
    for (Value *value = frame.base, *end = value + owned; value != end; ++value)
        value->clear();
    if (frame.extras && !frame.code->isInside)
        delete frame.extras;
    Instance *me = frame.me;
    --m_depth;
    if (me)
        me->release();
}

void Interpreter::setTimeLimit(std::chrono::milliseconds limit, std::function<bool()> mayGoOn)
{
    m_limit = limit;
    m_mayGoOn = std::move(mayGoOn);
}

void Interpreter::checkClock()
{
    m_patience = 20'000;
    if (std::chrono::steady_clock::now() - m_started >= m_limit || m_isStopped)
        askToGoOn();
}

/// Throws unless the script may go on.
void Interpreter::askToGoOn()
{
    if (!m_isStopped && m_mayGoOn && m_mayGoOn()) {
        m_started = std::chrono::steady_clock::now();
        m_answers = 0;
        return;
    }
    m_isStopped = true;
    ScriptError stop(ScriptError::Stopped);
    stop.endsScript = true;
    throw stop;
}

// Errors

void Interpreter::record(const ScriptError &failure)
{
    error.number = failure.number;
    error.description = failure.shownDescription();
    error.source = failure.shownSource();
    error.helpFile = failure.helpFile;
    error.helpContext = failure.helpContext;
}

/// Finds the call that goes on after an error, ending those above it. False when none of this run does.
bool Interpreter::recover(ScriptError &failure)
{
    while (true) {
        Activation &frame = m_frames[m_depth - 1];
        const Region &region = frame.code->regionAt(int(frame.next - frame.code->instructions.data()) - 1);
        if (!failure.line) {
            const Instruction &culprit = frame.next[-1];
            const bool hasUsualText = failure.description.isEmpty() && failure.number < 1000;
            const bool isNamed = failure.number == ScriptError::CannotCreateObject;
            if (culprit.operation == Operation::CallBuiltin && hasUsualText && !isNamed)
                failure.subject = QString::fromLatin1(builtinAt(culprit.b).name);
            failure.line = region.position.line;
            failure.column = region.position.column;
            failure.lineText = sourceLine(frame.code->source->text, failure.line);
        }
        if (frame.resumesNext && !failure.endsScript) {
            record(failure);
            frame.next = frame.code->instructions.data() + region.resume;
            for (int i = region.temporaries; i < frame.code->frameSize; ++i)
                frame.base[i].clear();
            return true;
        }
        const bool isEntry = frame.isEntry;
        leave(frame.code->frameSize);
        if (isEntry)
            return false;
    }
}
