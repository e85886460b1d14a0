#include "scriptcollection.h"

#include <algorithm>

using M = HostMember<ScriptCollection>;

std::span<const M> ScriptCollection::members()
{
    static constexpr M table[] = {
        M::method("Item", 1, 1, [](ScriptCollection &c, Arguments &a) -> Value { return c.at(c.find(a[0])); }).standard(),
        M::method("Add", 1, 4,
                  [](ScriptCollection &c, Arguments &a) -> Value {
                      if (!a.isMissing(2) && !a.isMissing(3))
                          throw ScriptError(ScriptError::InvalidCall);
                      const int position = !a.isMissing(2) ? c.find(a[2]) : !a.isMissing(3) ? c.find(a[3]) + 1 : -1;
                      c.add(a[0], a.text(1, {}), position);
                      return {};
                  }),
        M::property("Count", [](ScriptCollection &c, Arguments &) -> Value { return Value::fromLong(c.count()); }),
        M::method("Remove", 1, 1,
                  [](ScriptCollection &c, Arguments &a) -> Value {
                      const auto entry = c.m_entries.begin() + c.find(a[0]);
                      const Value removed = std::move(entry->value); // its end may run script code
                      c.m_entries.erase(entry);
                      return {};
                  }),
    };
    return table;
}

int ScriptCollection::find(const Value &which) const
{
    if (which.isText()) {
        const auto entry = std::ranges::find(m_entries, which.toText().toLower(), &Entry::key);
        if (entry == m_entries.end() || entry->key.isEmpty())
            throw ScriptError(ScriptError::InvalidCall);
        return int(entry - m_entries.begin());
    }
    const int position = which.toInt();
    if (position < 1 || position > count())
        throw ScriptError(ScriptError::SubscriptOutOfRange);
    return position - 1;
}

void ScriptCollection::add(const Value &value, const QString &key, int position)
{
    const QString lower = key.toLower();
    if (!lower.isEmpty() && std::ranges::find(m_entries, lower, &Entry::key) != m_entries.end())
        throw ScriptError(ScriptError::KeyExists);
    m_entries.insert(position < 0 ? m_entries.end() : m_entries.begin() + position, {value, lower});
}

Enumerator ScriptCollection::enumerator()
{
    return [self = Shared<ScriptCollection>(this), next = 0](Value &item) mutable {
        if (next >= self->count())
            return false;
        item = self->at(next++);
        return true;
    };
}
