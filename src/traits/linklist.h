#pragma once

#include <algorithm>
#include <vector>

/// Records that belong to someone else, in the order in which they were linked, each at most once.
template<class T>
class LinkList
{
public:
    int count() const { return int(m_links.size()); }
    bool isEmpty() const { return m_links.empty(); }
    /// Null outside the list. Positions start at 0.
    T *at(int position) const { return position >= 0 && position < count() ? m_links[position] : nullptr; }
    bool contains(const T *member) const { return std::ranges::find(m_links, member) != m_links.end(); }

    /// Returns false when \a member was linked already.
    bool add(T *member)
    {
        if (contains(member))
            return false;
        m_links.push_back(member);
        return true;
    }
    /// For a caller who knows that \a member isn't linked yet.
    void append(T *member) { m_links.push_back(member); }
    bool remove(const T *member)
    {
        const auto found = std::ranges::find(m_links, member);
        if (found == m_links.end())
            return false;
        m_links.erase(found);
        return true;
    }
    void clear() { m_links.clear(); }

    auto begin() const { return m_links.begin(); }
    auto end() const { return m_links.end(); }
    bool operator==(const LinkList &) const = default;

private:
    std::vector<T *> m_links;
};
