#include "instance.h"

#include "interpreter.h"
#include "storage.h"

#include <cstdlib>

Container::Container(Interpreter &interpreter, const void *shape, Instance *instance)
    : Object(shape, instance), m_interpreter(interpreter)
{
    interpreter.adopt(*this);
}

Container::~Container() { m_interpreter.disown(*this); }

void Container::end() noexcept { m_interpreter.bury(*this); }

Instance::Instance(Interpreter &interpreter, const ScriptClass &scriptClass)
    : Container(interpreter, &scriptClass, this), m_class(scriptClass)
{
    const size_t count = scriptClass.fields.size();
    MemoryBudget::take(qint64(sizeof(Instance) + count * sizeof(Value)));
    m_fields = static_cast<Value *>(std::calloc(count + 1, sizeof(Value)));
    for (size_t i = 0; i < count; ++i) {
        const Field &field = scriptClass.fields[i];
        if (!field.isArray)
            continue;
        ArrayData *array = ArrayData::create(field.extents);
        array->isFixed = !field.extents.empty();
        m_fields[i] = Value::adoptArray(array);
    }
}

Instance::~Instance()
{
    empty();
    std::free(m_fields);
    MemoryBudget::giveBack(qint64(sizeof(Instance) + m_class.fields.size() * sizeof(Value)));
}

void Instance::empty()
{
    for (size_t i = 0; i < m_class.fields.size(); ++i)
        m_fields[i].clear();
}

void Instance::end() noexcept
{
    if (m_class.terminate && !m_hasTerminated) {
        m_hasTerminated = true;
        m_references = 1; // Class_Terminate may pass Me around, or even keep it
        m_interpreter.terminate(*this);
        if (--m_references > 0)
            return;
    }
    Container::end();
}

int Instance::memberPosition(QStringView name) const
{
    const int position = m_class.positions.value(m_interpreter.program.names.find(name), -1);
    return position >= 0 && m_class.members[position].isPrivate ? -1 : position;
}

bool Instance::isPlain(const ClassMember &member) const
{
    return member.field >= 0 && !m_fields[member.field].isArray() && !m_fields[member.field].isObject();
}

Value Instance::read(int position, Arguments &arguments)
{
    const ClassMember &member = m_class.members[position];
    if (member.field >= 0) {
        if (arguments.count() && isPlain(member))
            throw ScriptError(ScriptError::NoSuchMember);
        return arguments.count() ? readElement(m_fields[member.field], arguments) : m_fields[member.field];
    }
    if (!member.read)
        throw ScriptError(ScriptError::WrongArguments);
    const Shared<Instance> alive(this);
    if (member.read->syntax->kind == Procedure::Get && member.read->syntax->parameters.empty() && arguments.count()) {
        Arguments none(nullptr, 0);
        return readElement(m_interpreter.call(*member.read, none, this), arguments);
    }
    return m_interpreter.call(*member.read, arguments, this);
}

void Instance::write(int position, Arguments &arguments, const Value &value, bool set)
{
    const ClassMember &member = m_class.members[position];
    if (member.field >= 0) {
        Value &field = m_fields[member.field];
        if (arguments.count() && isPlain(member))
            throw ScriptError(ScriptError::NoSuchMember);
        if (arguments.count())
            return writeElement(field, arguments, value);
        if (set)
            value.toObject();
        field = set ? value.variable() : defaultValue(value);
        return;
    }
    const Shared<Instance> alive(this);
    ScriptProcedure *procedure = set ? member.set : member.let;
    if (!procedure && member.read && member.read->syntax->parameters.empty() && arguments.count() && !member.isMethod()) {
        Arguments none(nullptr, 0);
        return writeElement(m_interpreter.call(*member.read, none, this), arguments, value);
    }
    if (!procedure)
        throw ScriptError(ScriptError::NoSuchMember);
    std::vector<Value> all;
    for (int i = 0; i < arguments.count(); ++i)
        all.push_back(Value::referenceTo(&arguments.begin()[i].variable()));
    all.push_back(value.variable());
    Arguments withValue(all.data(), int(all.size()));
    m_interpreter.call(*procedure, withValue, this);
}
