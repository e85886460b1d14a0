#include "character.h"

#include "combsort.h"
#include "config.h"
#include "textsplitter.h"

// A parent keeps its children as a text: "k12,k5".

namespace {

struct ListedTrait
{
    QString key;
    const clsItem *item; // null when the key names no trait
    QString text;        // what it is sorted by, in lower case

    Money points() const { return item ? item->Points : Money(); }
};

std::vector<ListedTrait> listedTraits(const KIVCharacter &character, const QString &keys, QStringView tag)
{
    std::vector<ListedTrait> listed;
    for (const QString &key : ParseToArray(keys, u",", Nesting::None)) {
        const clsItem *item = character.Items.item(key);
        listed.push_back({key, item, item && !tag.isEmpty() ? item->TagItem(tag).toLower() : QString()});
    }
    return listed;
}

QString joined(const std::vector<ListedTrait> &listed)
{
    QStringList keys;
    for (const ListedTrait &trait : listed)
        keys += trait.key;
    return keys.join(u',');
}

} // namespace

QString KIVCharacter::KeyListSortByTag(const QString &keys, QStringView tag, bool descending) const
{
    std::vector<ListedTrait> listed = listedTraits(*this, keys, tag);
    combSort(listed, [&](const ListedTrait &a, const ListedTrait &b) { return descending ? a.text < b.text : a.text > b.text; });
    return joined(listed);
}

QString KIVCharacter::KeyListSortByPoints(const QString &keys, bool descending, QStringView tag) const
{
    std::vector<ListedTrait> listed = listedTraits(*this, keys, tag);
    combSort(listed, [&](const ListedTrait &a, const ListedTrait &b) {
        if (a.points() == b.points())
            return a.text > b.text; // by name upwards, whatever the direction
        return descending ? a.points() < b.points() : a.points() > b.points();
    });
    return joined(listed);
}

QString KIVCharacter::KeyListGroupByType(const QString &keys) const
{
    using enum ItemTypes::Type;
    static constexpr int order[] = {Advantage, Perk, Disadvantage, Quirk, Skill, Spell, Equipment, Template};
    const auto place = [](const ListedTrait &trait) {
        return std::ranges::find(order, trait.item ? trait.item->ItemType() : None) - order;
    };
    std::vector<ListedTrait> listed = listedTraits(*this, keys, {});
    std::ranges::stable_sort(listed, {}, place);
    return joined(listed);
}
