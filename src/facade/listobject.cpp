#include "listobject.h"

#include "log.h"

int ListObject::find(const Value &index) const
{
    const Value &which = index.variable();
    if (which.isText())
        return m_source.find ? m_source.find(which.toText()) : -1;
    const int position = which.toInt();
    return position >= 1 && position <= count() ? position - 1 : -1;
}

Value ListObject::item(const Value &index)
{
    error() = 0;
    const int position = find(index);
    if (position >= 0)
        return m_source.at(position);
    const bool isKey = index.variable().isText();
    if (m_source.forgives == UnknownKeys && !isKey)
        return Value::nothing();
    if (m_source.forgives == Nothing)
        throw ScriptError(isKey ? ScriptError::InvalidCall : ScriptError::SubscriptOutOfRange);
    LogWrite(u"The script asks a list for '%1', which isn't in it: it gets the first one."_qs.arg(index.variable().toText()),
             LogKind::Warning);
    error() = ScriptError::InvalidCall;
    return count() ? m_source.at(0) : Value::nothing();
}

void ListObject::add(const Value &member, const QString &key)
{
    if (m_source.append)
        return m_source.append(member);
    // Everything that can stand in the other lists is there already or comes through the character itself.
    if (m_source.forgives == Nothing || !m_source.find || m_source.find(key) < 0)
        throw ScriptError(ScriptError::InvalidCall);
    error() = ScriptError::KeyExists;
}

void ListObject::remove(const Value &index)
{
    if (!m_source.remove)
        throw ScriptError(ScriptError::NoSuchMember);
    const int position = find(index);
    if (position >= 0)
        m_source.remove(position);
    else if (m_source.forgives != Anything)
        throw ScriptError(index.variable().isText() ? ScriptError::InvalidCall : ScriptError::SubscriptOutOfRange);
}

Enumerator ListObject::enumerator()
{
    return [self = Shared<ListObject>(this), next = 0](Value &item) mutable {
        if (!self->isAlive() || next >= self->count())
            return false;
        item = self->m_source.at(next++);
        return true;
    };
}

namespace {

using M = HostMember<ListObject>;

/// The function, or the error for a member that this list doesn't have.
template<class Function>
const Function &offered(const Function &function)
{
    if (!function)
        throw ScriptError(ScriptError::NoSuchMember);
    return function;
}

Value referencePosition(ListObject &list, const QStringList &names, int itemType)
{
    return Value::fromLong(offered(list.source().reference)(names, itemType) + 1);
}

// clang-format off
constexpr M listMembers[] = {
    M::method("Add", 1, 2, [](ListObject &l, Arguments &a) { l.add(a[0], a.text(1, {})); }),
    M::property("Count", [](ListObject &l, Arguments &) -> Value { return Value::fromLong(l.count()); }),
    M::property("Item", 1, 1, [](ListObject &l, Arguments &a) -> Value { return l.item(a[0]); }).standard(),
    M::method("Remove", 1, 1, [](ListObject &l, Arguments &a) { l.remove(a[0]); }),
    M::property("Error", [](ListObject &l, Arguments &) -> Value { return l.error(); }),
    M::method("OrderBy", 1, 1, [](ListObject &l, Arguments &a) { offered(l.source().orderBy)(a.text(0)); }),
    M::method("OrderItems", 0, 0, [](ListObject &l, Arguments &) { offered(l.source().orderItems)(); }),
    M::property("OrderedItem", 1, 1,
                [](ListObject &l, Arguments &a) -> Value {
                    const int position = offered(l.source().ordered)(std::max(a.integer(0), 0) - 1);
                    return l.item(Value::fromLong(position + 1));
                }),
    M::property("TypeCount", 1, 1,
                [](ListObject &l, Arguments &a) -> Value {
                    return Value::fromLong(offered(l.source().typeCount)(a.integer(0)));
                }),
    M::method("ItemPosition", 4, 4,
              [](ListObject &l, Arguments &a) -> Value {
                  return referencePosition(l, {a.text(0), a.text(1), a.text(2)}, a.integer(3));
              }),
    M::method("ItemPositionNoExt", 3, 3,
              [](ListObject &l, Arguments &a) -> Value {
                  return referencePosition(l, {a.text(0), a.text(1)}, a.integer(2));
              }),
};
// clang-format on

} // namespace

std::span<const HostMember<ListObject>> ListObject::members() { return listMembers; }
