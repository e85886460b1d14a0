#include "scriptmembers.h"

#include <vector>

Object &required(const Value &value)
{
    Object *object = value.toObject();
    if (!object)
        throw ScriptError(ScriptError::ObjectNotSet);
    return *object;
}

Value readMember(Object &object, QStringView name, std::initializer_list<Value> arguments)
{
    const int member = object.memberPosition(name);
    if (member < 0)
        throw ScriptError(ScriptError::NoSuchMember);
    std::vector<Value> values(arguments);
    Arguments call(values.data(), int(values.size()));
    return object.read(member, call);
}

Value readItem(const Value &collection, int position)
{
    Value index = Value::fromLong(position);
    Arguments call(&index, 1);
    return readElement(collection, call);
}
