#include "systemitems.h"

#include "sortedcollections.h"

#include <algorithm>
#include <cstring>

/// A letter that does not fit ends it.
static std::array<uchar, 16> sortPrefix(QStringView name)
{
    std::array<uchar, 16> prefix{};
    for (std::size_t i = 0; i < prefix.size() && qsizetype(i) < name.size(); ++i) {
        const char16_t letter = Caseless::lower(name[i]);
        prefix[i] = uchar(std::min(letter, char16_t(0xFF)));
        if (letter >= 0xFF)
            break;
    }
    return prefix;
}

static bool comesBefore(const clsSystemItem *a, const clsSystemItem *b)
{
    return firstDifference(Caseless::compare(a->nameView(), b->nameView()), Caseless::compare(a->nameExtView(), b->nameExtView()),
                           a->ItemType() - b->ItemType())
        < 0;
}

bool clsSortedSystemItemCollection::Added::operator<(const Added &other) const
{
    const int order = std::memcmp(prefix.data(), other.prefix.data(), prefix.size());
    return order ? order < 0 : comesBefore(item, other.item);
}

std::size_t clsSortedSystemItemCollection::hashOf(int type, QStringView fullName)
{
    return Caseless::hash(fullName) + std::size_t(type);
}

/// Where the item is, or the free place where it belongs. There must be slots.
std::size_t clsSortedSystemItemCollection::slotOf(std::size_t hash, int type, QStringView fullName) const
{
    const std::size_t mask = m_slots.size() - 1;
    std::size_t i = hash & mask;
    for (; m_slots[i].item; i = (i + 1) & mask) {
        const Slot &slot = m_slots[i];
        if (slot.hash == hash && slot.item->ItemType() == type && Caseless::equal(slot.item->fullNameView(), fullName))
            break;
    }
    return i;
}

void clsSortedSystemItemCollection::grow()
{
    std::vector<Slot> old(std::max<std::size_t>(m_slots.size() * 2, 64));
    old.swap(m_slots);
    const std::size_t mask = m_slots.size() - 1;
    for (const Slot &slot : old) {
        if (!slot.item)
            continue;
        std::size_t i = slot.hash & mask;
        while (m_slots[i].item)
            i = (i + 1) & mask;
        m_slots[i] = slot;
    }
}

clsSystemItem *clsSortedSystemItemCollection::at(int position) const
{
    return position >= 0 && position < count() ? inOrder()[position] : nullptr;
}

clsSystemItem *clsSortedSystemItemCollection::item(QStringView key) const
{
    if (key.isEmpty() || m_slots.empty())
        return nullptr;
    const int type = key.front().digitValue();
    return m_slots[slotOf(hashOf(type, key.sliced(1)), type, key.sliced(1))].item;
}

clsSystemItem *clsSortedSystemItemCollection::add(clsSystemItem *item)
{
    if (std::size_t(m_count) * 2 >= m_slots.size())
        grow();
    const std::size_t hash = hashOf(item->ItemType(), item->fullNameView());
    Slot &slot = m_slots[slotOf(hash, item->ItemType(), item->fullNameView())];
    clsSystemItem *replaced = std::exchange(slot.item, item);
    slot.hash = hash;
    m_added.push_back({sortPrefix(item->nameView()), item});
    if (replaced)
        m_removed.push_back(replaced);
    else
        ++m_count;
    return replaced;
}

void clsSortedSystemItemCollection::remove(clsSystemItem *item)
{
    const std::size_t mask = m_slots.size() - 1;
    std::size_t free = slotOf(hashOf(item->ItemType(), item->fullNameView()), item->ItemType(), item->fullNameView());
    if (m_slots[free].item != item)
        return;
    // Those behind it move up, so that no search ends at the gap.
    for (std::size_t i = (free + 1) & mask; m_slots[i].item; i = (i + 1) & mask) {
        const std::size_t distance = (i - m_slots[i].hash) & mask;
        if (distance >= ((i - free) & mask)) {
            m_slots[free] = m_slots[i];
            free = i;
        }
    }
    m_slots[free] = {};
    --m_count;
    m_removed.push_back(item);
}

void clsSortedSystemItemCollection::dropRemoved() const
{
    std::sort(m_removed.begin(), m_removed.end());
    const auto isGone = [this](clsSystemItem *item) { return std::binary_search(m_removed.begin(), m_removed.end(), item); };
    std::erase_if(m_sorted, isGone);
    std::erase_if(m_added, [&](const Added &added) { return isGone(added.item); });
    m_removed.clear();
}

void clsSortedSystemItemCollection::sortAdded() const
{
    constexpr std::size_t few = 20; // as many as commands add between two look-ups
    if (m_added.size() <= few) {
        for (const Added &added : m_added)
            m_sorted.insert(std::upper_bound(m_sorted.begin(), m_sorted.end(), added.item, comesBefore), added.item);
        m_added.clear();
        return;
    }
    std::sort(m_added.begin(), m_added.end());
    std::vector<clsSystemItem *> added(m_added.size());
    std::transform(m_added.begin(), m_added.end(), added.begin(), [](const Added &entry) { return entry.item; });
    m_added = {};
    std::vector<clsSystemItem *> all(m_sorted.size() + added.size());
    std::merge(m_sorted.begin(), m_sorted.end(), added.begin(), added.end(), all.begin(), comesBefore);
    m_sorted.swap(all);
}

const std::vector<clsSystemItem *> &clsSortedSystemItemCollection::inOrder() const
{
    if (!m_removed.empty())
        dropRemoved();
    if (!m_added.empty())
        sortAdded();
    return m_sorted;
}
