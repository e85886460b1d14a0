#pragma once

#include "item.h"
#include "sortedcollections.h"

#include <unordered_map>
#include <vector>

/// Keeps one record for each trait of a character, in the order of its Items. A record knows its trait as "item".
template<class Record>
class TraitRecords
{
public:
    /// Catches up with traits that came, went or changed places. New ones get an empty record.
    void follow(const clsSortedItemCollection &items)
    {
        const int count = items.count();
        int at = 0;
        while (at < count) {
            clsItem *item = items.at(at);
            if (itemAt(at) == item) {
                ++at;
            } else if (at + 1 < count && itemAt(at) == items.at(at + 1)) {
                m_records.insert(m_records.begin() + at, recordFor(item));
            } else if (itemAt(at + 1) == item) {
                m_records.erase(m_records.begin() + at);
            } else {
                rearrange(items, at);
                return;
            }
        }
        m_records.resize(count);
    }

    int count() const { return int(m_records.size()); }
    Record &operator[](int position) { return m_records[position]; }
    const Record &operator[](int position) const { return m_records[position]; }

private:
    const clsItem *itemAt(int position) const { return position < count() ? m_records[position].item : nullptr; }
    static Record recordFor(clsItem *item)
    {
        Record record;
        record.item = item;
        return record;
    }

    void rearrange(const clsSortedItemCollection &items, int from)
    {
        std::unordered_map<const clsItem *, Record> known;
        for (int i = from; i < count(); ++i)
            known.emplace(m_records[i].item, std::move(m_records[i]));
        m_records.resize(from);
        for (int i = from; i < items.count(); ++i) {
            const auto found = known.find(items.at(i));
            m_records.push_back(found != known.end() ? std::move(found->second) : recordFor(items.at(i)));
        }
    }

    std::vector<Record> m_records;
};
