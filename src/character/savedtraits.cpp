#include "savedtraits.h"

#include <algorithm>

static QStringList modifiersOf(const clsItem &item)
{
    QStringList texts;
    forEachModifier(item, [&](const clsMod &modifier) { texts << QString::number(modifier.IDKey()) << modifier.TagList(); });
    return texts;
}

void SavedTraits::remember(const clsSortedItemCollection &items)
{
    m_traits.clear();
    m_traits.reserve(items.count());
    for (const clsItem &item : items)
        m_traits.push_back(
            {item.IDKey(), item.textsRevision(), item.Name(), item.NameExt(), item.TagListNoFill(), item, modifiersOf(item)});
}

bool SavedTraits::isStill(const Saved &saved, const clsItem &item)
{
    const bool hasSameTexts = saved.textsRevision == item.textsRevision() // the usual case, without reading them
        || (saved.name == item.Name() && saved.nameExt == item.NameExt() && saved.tags == item.TagListNoFill());
    return saved.key == item.IDKey() && hasSameTexts && saved.values == item && modifiersOf(item) == saved.modifiers;
}

bool SavedTraits::areStill(const clsSortedItemCollection &items) const { return std::ranges::equal(m_traits, items, isStill); }
