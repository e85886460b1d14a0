#pragma once

#include "caseless.h"

#include <QString>

#include <algorithm>
#include <iterator>
#include <memory>
#include <type_traits>
#include <unordered_set>
#include <vector>

/// Members in the order in which they were added, each also under a key if it was given one. Keys that
/// differ only in letter case are the same key. Positions start at 0. What isn't there is null.
template<class T>
class KeyedList
{
    struct Node
    {
        std::shared_ptr<T> member;
        QString key; // null: none
    };

public:
    using Pointer = std::shared_ptr<T>;

    KeyedList() = default;
    /// A copy has the same members, not copies of them.
    KeyedList(const KeyedList &other)
    {
        m_nodes.reserve(other.m_nodes.size());
        for (const Node *node : other.m_nodes) {
            m_nodes.push_back(new Node(*node));
            if (!node->key.isNull())
                m_byKey.insert(m_nodes.back());
        }
    }
    KeyedList &operator=(const KeyedList &other)
    {
        KeyedList copy(other);
        swap(copy);
        return *this;
    }
    KeyedList(KeyedList &&other) noexcept { swap(other); }
    KeyedList &operator=(KeyedList &&other) noexcept
    {
        KeyedList taken(std::move(other));
        swap(taken);
        return *this;
    }
    ~KeyedList()
    {
        for (const Node *node : m_nodes)
            delete node;
    }

    int count() const { return int(m_nodes.size()); }
    bool isEmpty() const { return m_nodes.empty(); }

    T *at(int position) const { return isValid(position) ? m_nodes[position]->member.get() : nullptr; }
    T *item(QStringView key) const
    {
        const Node *node = nodeOf(key);
        return node ? node->member.get() : nullptr;
    }
    bool contains(QStringView key) const { return nodeOf(key); }
    /// For a caller that keeps the member beyond its removal.
    Pointer share(int position) const { return isValid(position) ? m_nodes[position]->member : Pointer(); }
    Pointer share(QStringView key) const
    {
        const Node *node = nodeOf(key);
        return node ? node->member : Pointer();
    }

    /// The key as it was given; null for a member without one.
    QString keyAt(int position) const { return isValid(position) ? m_nodes[position]->key : QString(); }
    /// -1 if there is none.
    int positionOf(QStringView key) const
    {
        const auto found = std::find(m_nodes.begin(), m_nodes.end(), nodeOf(key));
        return found == m_nodes.end() ? -1 : int(found - m_nodes.begin());
    }
    int positionOf(const T *member) const
    {
        const auto found = std::find_if(m_nodes.begin(), m_nodes.end(),
                                        [member](const Node *node) { return node->member.get() == member; });
        return found == m_nodes.end() ? -1 : int(found - m_nodes.begin());
    }

    /// Returns false, and adds nothing, when the key is already used.
    bool add(Pointer member, const QString &key) { return insert(count(), std::move(member), key); }
    bool add(T value, const QString &key)
        requires std::is_move_constructible_v<T>
    {
        return add(std::make_shared<T>(std::move(value)), key);
    }
    /// \a position is where the member will stand, from 0 to count().
    bool insert(int position, Pointer member, const QString &key)
    {
        if (!member || contains(key))
            return false;
        m_byKey.insert(insertNode(position, std::move(member), key.isNull() ? QStringLiteral("") : key));
        return true;
    }
    /// Without a key.
    void add(Pointer member)
    {
        if (member)
            insertNode(count(), std::move(member), {});
    }
    void add(T value)
        requires std::is_move_constructible_v<T>
    {
        add(std::make_shared<T>(std::move(value)));
    }

    bool removeAt(int position)
    {
        if (!isValid(position))
            return false;
        const std::unique_ptr<Node> removed(m_nodes[position]); // the member ends when the list is whole again
        if (!removed->key.isNull())
            m_byKey.erase(removed.get());
        m_nodes.erase(m_nodes.begin() + position);
        return true;
    }
    bool remove(QStringView key) { return removeAt(positionOf(key)); }
    void clear() { KeyedList().swap(*this); }

    void swap(KeyedList &other) noexcept
    {
        m_nodes.swap(other.m_nodes);
        m_byKey.swap(other.m_byKey);
    }

    /// Walks the members by reference. Adding or removing one ends the walk.
    class const_iterator
    {
    public:
        using value_type = T;
        using reference = T &;
        using pointer = T *;
        using difference_type = std::ptrdiff_t;
        using iterator_category = std::forward_iterator_tag;

        const_iterator() = default;
        T &operator*() const { return *(*m_node)->member; }
        T *operator->() const { return (*m_node)->member.get(); }
        const_iterator &operator++()
        {
            ++m_node;
            return *this;
        }
        const_iterator operator++(int) { return const_iterator(m_node++); }
        bool operator==(const const_iterator &) const = default;

    private:
        friend KeyedList;
        explicit const_iterator(Node *const *node) : m_node(node) { }

        Node *const *m_node = nullptr;
    };

    const_iterator begin() const { return const_iterator(m_nodes.data()); }
    const_iterator end() const { return const_iterator(m_nodes.data() + m_nodes.size()); }

private:
    static QStringView keyOf(QStringView key) { return key; }
    static QStringView keyOf(const Node *node) { return node->key; }

    // A look-up needs no copy of its key.
    struct Hash
    {
        using is_transparent = void;
        std::size_t operator()(const auto &key) const { return Caseless::hash(keyOf(key)); }
    };
    struct Equal
    {
        using is_transparent = void;
        bool operator()(const auto &a, const auto &b) const { return Caseless::equal(keyOf(a), keyOf(b)); }
    };

    Node *insertNode(int position, Pointer member, const QString &key)
    {
        return *m_nodes.insert(m_nodes.begin() + position, new Node{std::move(member), key});
    }
    bool isValid(int position) const { return position >= 0 && position < count(); }
    Node *nodeOf(QStringView key) const
    {
        const auto found = m_byKey.find(key);
        return found == m_byKey.end() ? nullptr : *found;
    }

    std::vector<Node *> m_nodes;
    std::unordered_set<Node *, Hash, Equal> m_byKey;
};
