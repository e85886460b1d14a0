#include "sortedcollections.h"

#include "modifier.h"

int ModifierOrder::operator()(const clsMod &a, const clsMod &b) const
{
    if (byValueType) {
        return firstDifference(a.ValueType().compare(b.ValueType()), Caseless::compare(a.Name(), b.Name()),
                               Caseless::compare(a.NameExt(), b.NameExt()));
    }
    return firstDifference(Caseless::compare(a.Name(), b.Name()), Caseless::compare(a.NameExt(), b.NameExt()),
                           Caseless::compare(a.Group(), b.Group()));
}

bool clsSortedCatCollection::add(clsCategory category, const QString &key)
{
    if (QStringView(category.Name).trimmed().isEmpty())
        return true;
    const int itemType = category.ItemType;
    if (!SortedCollection::add(std::move(category), key))
        return false;
    if (itemType >= 0 && itemType < int(m_typeCounts.size()))
        ++m_typeCounts[itemType];
    return true;
}

int clsSortedCatCollection::TypeCount(int itemType) const
{
    return itemType > ItemTypes::None && itemType < ItemTypes::Count ? m_typeCounts[itemType] : 0;
}

int clsSortedRefCollection::itemPosition(QStringView group, QStringView name, QStringView nameExt, int itemType) const
{
    return HalvingSearch::run(0, count(),
                              [&](int position) {
                                  const clsRefItem &member = *at(position);
                                  return firstDifference(Caseless::compare(group, member.Group),
                                                         Caseless::compare(name, member.Name),
                                                         Caseless::compare(nameExt, member.NameExt), itemType - member.ItemType);
                              })
        .position;
}

int clsSortedRefCollection::itemPositionNoExt(QStringView group, QStringView name, int itemType) const
{
    const auto compare = [&](int position) {
        const clsRefItem &member = *at(position);
        return firstDifference(Caseless::compare(group, member.Group), Caseless::compare(name, member.Name));
    };
    int position = HalvingSearch::run(0, count(), compare).position;
    if (position < 0)
        return -1;
    while (position > 0 && compare(position - 1) == 0)
        --position;
    // References without an extension come first among those of one name.
    for (; position < count() && compare(position) == 0 && at(position)->NameExt.isEmpty(); ++position) {
        if (itemType == 0 || at(position)->ItemType == itemType)
            return position;
    }
    return -1;
}
