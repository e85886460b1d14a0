#pragma once

#include "systemitem.h"

#include <array>
#include <vector>

/// The library's items by key ("6Broadsword", in any letter case), and in the order of lower-cased name,
/// extension and type. No two items share all three, so the order needs no history: it is made when somebody asks
/// for it, and reading a data file never sorts.
///
/// Positions start at 0, and -1 means none. The items belong to the library.
class clsSortedSystemItemCollection
{
public:
    int count() const { return m_count; }
    clsSystemItem *at(int position) const;
    clsSystemItem *item(QStringView key) const;

    /// Returns the item that it replaced, if there was one with the same type and full name.
    clsSystemItem *add(clsSystemItem *item);
    void remove(clsSystemItem *item);
    /// Asks about each item, the last one first.
    template<typename Condition>
    void removeIf(Condition condition)
    {
        const std::vector<clsSystemItem *> items = inOrder();
        for (auto item = items.rbegin(); item != items.rend(); ++item) {
            if (condition(**item))
                remove(*item);
        }
    }

    const std::vector<clsSystemItem *> &inOrder() const;
    auto begin() const { return inOrder().begin(); }
    auto end() const { return inOrder().end(); }

private:
    /// One place of the hash table. Most look-ups are decided here, without a look at the item.
    struct Slot
    {
        std::size_t hash = 0;
        clsSystemItem *item = nullptr;
    };
    /// An item with the beginning of its name, so that sorting rarely has to look at the item.
    struct Added
    {
        std::array<uchar, 16> prefix;
        clsSystemItem *item;
        bool operator<(const Added &other) const;
    };
    static std::size_t hashOf(int type, QStringView fullName);
    std::size_t slotOf(std::size_t hash, int type, QStringView fullName) const;
    void grow();
    void dropRemoved() const;
    void sortAdded() const;

    std::vector<Slot> m_slots; ///< a power of two; at most half of them are taken
    int m_count = 0;
    mutable std::vector<clsSystemItem *> m_sorted;
    mutable std::vector<Added> m_added; ///< not yet in m_sorted
    mutable std::vector<clsSystemItem *> m_removed; ///< still in one of the two
};
