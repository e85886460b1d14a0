#pragma once

#include "hostobject.h"

#include <vector>

/// The collection that scripts know: members in their order, addressed by position from 1 or by a key that
/// ignores case. Add, Count, Item, Remove and For Each.
class ScriptCollection : public HostObject<ScriptCollection>
{
public:
    static constexpr const char *scriptName = "Collection";
    static std::span<const HostMember<ScriptCollection>> members();
    Enumerator enumerator() override;

    int count() const { return int(m_entries.size()); }
    const Value &at(int position) const { return m_entries[size_t(position)].value; } ///< from 0
    /// Throws error 457 when the key is taken. \a position is from 0; -1 adds at the end.
    void add(const Value &value, const QString &key = {}, int position = -1);
    void clear() { m_entries.clear(); }

private:
    struct Entry
    {
        Value value;
        QString key; // lower case
    };

    /// The position for a number or a key; throws 9 or 5 when there is none.
    int find(const Value &which) const;

    std::vector<Entry> m_entries;
};
