#include "functions.h"

#include "instance.h"
#include "interpreter.h"
#include "storage.h"

#include <bit>

namespace {

/// Scripting.Dictionary: any plain value or object is a key, in the order of adding.
class Dictionary final : public Container
{
public:
    explicit Dictionary(Interpreter &interpreter) : Container(interpreter, &identity), m_buckets(8, -1) { }
    ~Dictionary() override { empty(); }

    using M = HostMember<Dictionary>;
    static std::span<const M> members();
    static const MemberNames &names()
    {
        static const MemberNames names(members());
        return names;
    }

    QString typeName() const override { return QStringLiteral("Dictionary"); }
    int memberPosition(QStringView name) const override { return names().position(name); }
    int defaultMember() const override { return names().standard(); }
    Value read(int member, Arguments &arguments) override { return readMember(*this, members()[member], arguments); }
    void write(int member, Arguments &arguments, const Value &value, bool) override
    {
        writeMember(*this, members()[member], arguments, value);
    }

    Enumerator enumerator() override
    {
        return [keys = Shared<ArrayData>(list(&Entry::key).rawArray()), position = 0](Value &item) mutable {
            if (position == keys->size)
                return false;
            item = keys->elements[position++];
            return true;
        };
    }

    void empty() override
    {
        std::vector<Entry> old = std::exchange(m_entries, {});
        m_buckets.assign(8, -1);
        m_count = 0;
        MemoryBudget::giveBack(qint64(old.size()) * entryCost);
    }

private:
    static inline const char identity = 0;

    struct Entry
    {
        Value key;
        Value item;
        size_t hash;
        int next; ///< in the same bucket
        bool isRemoved = false;
    };
    static constexpr int entryCost = sizeof(Entry) * 3 / 2 + sizeof(int);

    size_t hashOf(const Value &key) const
    {
        switch (key.type()) {
        case Value::Text:
            if (m_ignoresCase)
                return qHash(key.toText().toLower());
            return key.rawText() ? key.rawText()->knownHash() : 0;
        case Value::Object: return qHash(key.rawObject());
        case Value::Null:
        case Value::Missing: return 1;
        case Value::Array: throw ScriptError(ScriptError::InvalidCall);
        case Value::Integer:
        case Value::Long: return size_t(key.rawLong()) * 0x9E3779B97F4A7C15u >> 20;
        default: {
            const double number = key.toDouble();
            if (number == qint32(number))
                return size_t(qint32(number)) * 0x9E3779B97F4A7C15u >> 20;
            return std::bit_cast<quint64>(number) * 0x9E3779B97F4A7C15u >> 20;
        }
        }
    }

    bool areSame(const Value &left, const Value &right) const
    {
        if (left.isText() && right.isText()) {
            return left.view() == right.view() || (m_ignoresCase && left.view().compare(right.view(), Qt::CaseInsensitive) == 0);
        }
        if (left.isObject() || right.isObject())
            return left.isObject() && right.isObject() && left.rawObject() == right.rawObject();
        const auto isNumeric = [](const Value &value) { return value.isNumber() || value.isEmpty(); };
        if (isNumeric(left) && isNumeric(right))
            return left.isEmpty() == right.isEmpty() && left.toDouble() == right.toDouble();
        return left.type() == right.type();
    }

    int find(const Value &key, size_t hash) const
    {
        for (int i = m_buckets[hash & (m_buckets.size() - 1)]; i >= 0; i = m_entries[i].next) {
            if (m_entries[i].hash == hash && areSame(m_entries[i].key, key))
                return i;
        }
        return -1;
    }
    int find(const Value &key) const { return find(key, hashOf(key)); }

    int add(const Value &key, size_t hash)
    {
        MemoryBudget::take(entryCost);
        if (m_entries.size() >= m_buckets.size())
            rebuild();
        m_entries.push_back({key, Value(), hash, -1});
        link(int(m_entries.size()) - 1);
        ++m_count;
        return int(m_entries.size()) - 1;
    }

    /// Drops what was removed and makes room.
    void rebuild()
    {
        const size_t before = m_entries.size();
        std::erase_if(m_entries, [](const Entry &entry) { return entry.isRemoved; });
        MemoryBudget::giveBack(qint64(before - m_entries.size()) * entryCost);
        m_buckets.assign(std::bit_ceil(std::max<size_t>(8, m_entries.size() * 2 + 1)), -1);
        for (size_t i = 0; i < m_entries.size(); ++i)
            link(int(i));
    }
    void link(int position)
    {
        Entry &entry = m_entries[position];
        int &bucket = m_buckets[entry.hash & (m_buckets.size() - 1)];
        entry.next = bucket;
        bucket = position;
    }
    void unlink(int position)
    {
        int *link = &m_buckets[m_entries[position].hash & (m_buckets.size() - 1)];
        while (*link != position)
            link = &m_entries[*link].next;
        *link = m_entries[position].next;
    }

    int known(const Value &key) const
    {
        const int position = find(key);
        if (position < 0)
            throw ScriptError(ScriptError::ElementNotFound);
        return position;
    }

    Value list(Value Entry::*part) const
    {
        Value result = Value::adoptArray(ArrayData::create(m_count));
        Value *next = result.rawArray()->elements;
        for (const Entry &entry : m_entries) {
            if (!entry.isRemoved)
                *next++ = entry.*part;
        }
        return result;
    }

    void addNew(const Value &key, const Value &item)
    {
        const size_t hash = hashOf(key);
        if (find(key, hash) >= 0)
            throw ScriptError(ScriptError::KeyExists);
        m_entries[add(key, hash)].item = item;
    }

    /// Reading a missing key adds it.
    Value &itemOf(const Value &key)
    {
        const size_t hash = hashOf(key);
        const int position = find(key, hash);
        return m_entries[position >= 0 ? position : add(key, hash)].item;
    }

    void changeKey(const Value &key, const Value &fresh)
    {
        const int position = known(key);
        const int other = find(fresh);
        if (other >= 0 && other != position)
            throw ScriptError(ScriptError::KeyExists);
        unlink(position);
        const Value old = std::exchange(m_entries[position].key, fresh); // its end may run script code
        m_entries[position].hash = hashOf(fresh);
        link(position);
    }

    void remove(const Value &key)
    {
        const int position = known(key);
        unlink(position);
        m_entries[position].isRemoved = true;
        --m_count;
        const Value oldKey = std::move(m_entries[position].key), oldItem = std::move(m_entries[position].item);
    }

    void setCompareMode(int mode)
    {
        if (m_count || mode < 0 || mode > 2)
            throw ScriptError(ScriptError::InvalidCall);
        m_ignoresCase = mode == 1;
        empty();
    }

    std::vector<Entry> m_entries;
    std::vector<int> m_buckets; ///< a power of two of them; -1: none
    int m_count = 0;
    bool m_ignoresCase = false;
};

std::span<const HostMember<Dictionary>> Dictionary::members()
{
    // clang-format off
    static constexpr M members[] = {
        M::property("Item", 1, 1, [](Dictionary &d, Arguments &a) { return d.itemOf(a[0]); },
                    [](Dictionary &d, Arguments &a, const Value &v) { d.itemOf(a[0]) = v; }).standard(),
        M::method("Add", 2, 2, [](Dictionary &d, Arguments &a) { d.addNew(a[0], a[1]); return Value(); }),
        M::method("Exists", 1, 1, [](Dictionary &d, Arguments &a) { return Value(d.find(a[0]) >= 0); }),
        M::method("Remove", 1, 1, [](Dictionary &d, Arguments &a) { d.remove(a[0]); return Value(); }),
        M::method("RemoveAll", 0, 0, [](Dictionary &d, Arguments &) { d.empty(); return Value(); }),
        M::method("Keys", 0, 0, [](Dictionary &d, Arguments &) { return d.list(&Entry::key); }).indexable(),
        M::method("Items", 0, 0, [](Dictionary &d, Arguments &) { return d.list(&Entry::item); }).indexable(),
        M::property("Count", [](Dictionary &d, Arguments &) { return Value::fromLong(d.m_count); }),
        M::property("Key", 1, 1, [](Dictionary &d, Arguments &a) { return d.m_entries[d.known(a[0])].key; },
                    [](Dictionary &d, Arguments &a, const Value &v) { d.changeKey(a[0], v); }),
        M::property("CompareMode", [](Dictionary &d, Arguments &) { return Value::fromLong(d.m_ignoresCase); },
                    [](Dictionary &d, Arguments &, const Value &v) { d.setCompareMode(v.toInt()); }),
    };
    // clang-format on
    return members;
}

} // namespace

Shared<Object> newDictionary(Interpreter &interpreter) { return makeShared<Dictionary>(interpreter); }
