#include "hostobject.h"

#include "operators.h"
#include "storage.h"

void Object::end() noexcept { delete this; }

const Value &Arguments::leftOut()
{
    static const Value missing = Value::missing();
    return missing;
}

const Value &Arguments::present(int position) const
{
    const Value &value = (*this)[position];
    if (value.isMissing())
        throw ScriptError(ScriptError::WrongArguments);
    return value;
}

void Arguments::assign(int position, const Value &result)
{
    if (position < m_count)
        m_first[position].variable() = result;
}

/// Kept alive, as the call may drop whatever else holds the object.
static Shared<Object> withDefaultMember(const Value &value)
{
    if (!value.isObject())
        throw ScriptError(ScriptError::TypeMismatch);
    Object *object = value.rawObject();
    if (!object)
        throw ScriptError(ScriptError::TypeMismatch);
    if (object->defaultMember() < 0)
        throw ScriptError(ScriptError::NoSuchMember);
    return Shared<Object>(object);
}

Value readElement(const Value &containerVariable, Arguments &arguments)
{
    const Value &container = containerVariable.variable();
    if (container.isArray()) {
        settleIndices(arguments.begin(), arguments.count());
        if (container.isArray())
            return *container.rawArray()->element(arguments.begin(), arguments.count());
    }
    const Shared<Object> object = withDefaultMember(container);
    return object->read(object->defaultMember(), arguments);
}

void writeElement(const Value &containerVariable, Arguments &arguments, const Value &value)
{
    const Value &container = containerVariable.variable();
    if (container.isArray()) {
        Value content = defaultValue(value);
        settleIndices(arguments.begin(), arguments.count());
        if (container.isArray()) {
            *container.rawArray()->element(arguments.begin(), arguments.count()) = std::move(content);
            return;
        }
    }
    const Shared<Object> object = withDefaultMember(container);
    object->write(object->defaultMember(), arguments, value.variable(), false);
}
