#pragma once

#include "systemitem.h"

#include <unordered_set>
#include <vector>

/// The library's items by key ("6Broadsword", in any letter case), and in the order of lower-cased name,
/// extension and type. No two items share all three, so the order needs no history: it is made when somebody asks
/// for it, and reading a data file never sorts.
///
/// Positions start at 0, and -1 means none. The items belong to the library.
class clsSortedSystemItemCollection
{
public:
    int count() const { return int(m_byKey.size()); }
    clsSystemItem *at(int position) const;
    clsSystemItem *item(QStringView key) const;
    /// The item with the same type and full name.
    clsSystemItem *itemLike(const clsSystemItem &item) const;

    /// There must be none like it.
    void add(clsSystemItem *item);
    void remove(clsSystemItem *item);
    template<typename Condition>
    void removeIf(Condition condition)
    {
        for (clsSystemItem *item : std::vector(inOrder().rbegin(), inOrder().rend())) {
            if (condition(*item))
                m_byKey.erase(item);
        }
        m_hasRemoved = true;
    }

    const std::vector<clsSystemItem *> &inOrder() const;
    auto begin() const { return inOrder().begin(); }
    auto end() const { return inOrder().end(); }

private:
    struct Key
    {
        int type;
        QStringView fullName;
    };
    static Key keyOf(const Key &key) { return key; }
    static Key keyOf(const clsSystemItem *item);
    struct Hash
    {
        using is_transparent = void;
        std::size_t operator()(const auto &item) const { return hash(keyOf(item)); }
        static std::size_t hash(Key key);
    };
    struct Equal
    {
        using is_transparent = void;
        bool operator()(const auto &a, const auto &b) const { return equal(keyOf(a), keyOf(b)); }
        static bool equal(Key a, Key b);
    };

    clsSystemItem *find(Key key) const;

    std::unordered_set<clsSystemItem *, Hash, Equal> m_byKey;
    mutable std::vector<clsSystemItem *> m_sorted;
    mutable std::vector<clsSystemItem *> m_added; ///< not yet in m_sorted
    mutable bool m_hasRemoved = false; ///< some in the two lists are no longer in m_byKey
};
