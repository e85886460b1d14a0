#include "systemitems.h"

#include "sortedcollections.h"

static bool comesBefore(const clsSystemItem *a, const clsSystemItem *b)
{
    return firstDifference(Caseless::compare(a->nameView(), b->nameView()),
                           Caseless::compare(a->nameExtView(), b->nameExtView()), a->ItemType() - b->ItemType())
        < 0;
}

clsSortedSystemItemCollection::Key clsSortedSystemItemCollection::keyOf(const clsSystemItem *item)
{
    return {item->ItemType(), item->fullNameView()};
}

std::size_t clsSortedSystemItemCollection::Hash::hash(Key key)
{
    return Caseless::hash(key.fullName) + std::size_t(key.type);
}

bool clsSortedSystemItemCollection::Equal::equal(Key a, Key b)
{
    return a.type == b.type && Caseless::equal(a.fullName, b.fullName);
}

clsSystemItem *clsSortedSystemItemCollection::find(Key key) const
{
    const auto found = m_byKey.find(key);
    return found == m_byKey.end() ? nullptr : *found;
}

clsSystemItem *clsSortedSystemItemCollection::at(int position) const
{
    return position >= 0 && position < count() ? inOrder()[position] : nullptr;
}

clsSystemItem *clsSortedSystemItemCollection::item(QStringView key) const
{
    return key.isEmpty() ? nullptr : find({key.front().digitValue(), key.sliced(1)});
}

clsSystemItem *clsSortedSystemItemCollection::itemLike(const clsSystemItem &item) const
{
    return find(keyOf(&item));
}

void clsSortedSystemItemCollection::add(clsSystemItem *item)
{
    m_byKey.insert(item);
    m_added.push_back(item);
}

void clsSortedSystemItemCollection::remove(clsSystemItem *item)
{
    m_byKey.erase(item);
    if (m_added.empty() && !m_hasRemoved) { // a run of deletions keeps the order whole
        const auto place = std::lower_bound(m_sorted.begin(), m_sorted.end(), item, comesBefore);
        m_sorted.erase(std::find(place, m_sorted.end(), item));
    } else {
        m_hasRemoved = true;
    }
}

const std::vector<clsSystemItem *> &clsSortedSystemItemCollection::inOrder() const
{
    if (m_hasRemoved) {
        const auto isGone = [this](clsSystemItem *item) {
            const auto found = m_byKey.find(item);
            return found == m_byKey.end() || *found != item;
        };
        std::erase_if(m_sorted, isGone);
        std::erase_if(m_added, isGone);
        m_hasRemoved = false;
    }
    if (!m_added.empty()) {
        std::sort(m_added.begin(), m_added.end(), comesBefore);
        const auto middle = m_sorted.insert(m_sorted.end(), m_added.begin(), m_added.end());
        std::inplace_merge(m_sorted.begin(), middle, m_sorted.end(), comesBefore);
        m_added.clear();
        m_added.shrink_to_fit();
    }
    return m_sorted;
}
