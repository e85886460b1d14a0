#include "character.h"

#include "kivsystem.h"
#include "log.h"
#include "texts.h"

#include <algorithm>

namespace {

/// A name to look for. Both parts are views into the text that was given.
struct WantedName
{
    explicit WantedName(QStringView text) : parts(ParseNameAndExt(text)) { }

    int compareName(const clsItem &item) const { return Caseless::compare(parts.name, item.lowerName()); }
    int compare(const clsItem &item) const
    {
        return firstDifference(compareName(item), Caseless::compare(parts.ext, item.lowerNameExt()));
    }

    NameAndExt parts;
};

/// The first position from \a first on where \a compare finds nothing smaller than what is wanted.
template<class Compare>
int firstNotSmaller(const clsSortedItemCollection &items, int first, Compare compare)
{
    int last = items.count();
    while (first < last) {
        const int middle = first + (last - first) / 2;
        if (compare(*items.at(middle)) > 0)
            first = middle + 1;
        else
            last = middle;
    }
    return first;
}

} // namespace

int KIVCharacter::itemByNameAndExt(QStringView nameAndExt, int itemType, int from) const
{
    const WantedName wanted(nameAndExt);
    itemType = std::clamp(itemType, -1, int(ItemTypes::Count)); // the difference must not overflow
    const auto compare = [&](const clsItem &item) {
        return firstDifference(wanted.compare(item), itemType == 0 ? 0 : itemType - item.ItemType());
    };
    const int position = firstNotSmaller(Items, std::max(from, 0), compare);
    const clsItem *found = Items.at(position);
    return found && compare(*found) == 0 ? position : -1;
}

int KIVCharacter::itemByNameOnly(QStringView nameAndExt, int itemType, int from) const
{
    const WantedName wanted(nameAndExt);
    int position = firstNotSmaller(Items, std::max(from, 0), [&](const clsItem &item) { return wanted.compareName(item); });
    for (; const clsItem *candidate = Items.at(position); ++position) {
        if (wanted.compareName(*candidate) != 0)
            break;
        if (itemType == 0 || candidate->ItemType() == itemType)
            return position;
    }
    return -1;
}

int KIVCharacter::itemBySymbol(QStringView symbol, int itemType, int from) const
{
    if (itemType < 1 || itemType >= ItemTypes::Count)
        return -1;
    // The list of the type is short and in the same order.
    for (const clsItem &candidate : ItemsByType[itemType]) {
        if (!equalsNoCase(candidate.TagItem(u"symbol"), symbol))
            continue;
        if (const int position = positionOf(candidate); position >= from)
            return position;
    }
    return -1;
}

int KIVCharacter::positionOf(const clsItem &item) const
{
    int position = firstNotSmaller(Items, 0, [&](const clsItem &other) { return TraitOrder()(item, other); });
    while (Items.at(position) && Items.at(position) != &item)
        ++position;
    return Items.at(position) ? position : -1;
}

clsItem *KIVCharacter::findItem(QStringView nameAndExt, int type) const { return Items.at(itemByNameAndExt(nameAndExt, type)); }

clsItem *KIVCharacter::itemMeant(QStringView reference) const
{
    const ItemReference parts = ParseItemReference(reference);
    return findItem(trimBlanks(parts.rest), TypeIndexFromPrefix(parts.prefix));
}

QList<clsItem *> KIVCharacter::itemsNamed(QStringView nameAndExt, int type) const
{
    QList<clsItem *> found;
    for (int i = itemByNameAndExt(nameAndExt, type); i >= 0; i = itemByNameAndExt(nameAndExt, type, i + 1))
        found += Items.at(i);
    return found;
}

const clsSystemItem *KIVCharacter::definitionOf(const clsItem &item) const
{
    const auto exact = [&](const QString &name) {
        return library().Items.at(library().ItemPositionByNameAndExt(name, item.ItemType()));
    };
    const auto byNameOnly = [&](const QString &name) {
        return library().Items.at(library().ItemPositionByNameOnly(name, item.ItemType()));
    };
    const QString name = item.FullName();
    if (const clsSystemItem *found = exact(name))
        return found;

    if (const QString former = item.TagItem(u"basedon"); !former.isEmpty()) {
        const clsSystemItem *found = exact(former);
        if (!found)
            found = byNameOnly(former);
        if (found) {
            LogWrite(u"%1 matched with %2 (using BasedOn)"_qs.arg(name, found->FullName()));
            return found;
        }
    }

    const clsSystemItem *found = item.NameExt().isEmpty() ? nullptr : byNameOnly(name);
    if (!found || !found->nameExtView().isEmpty())
        return nullptr;
    LogWrite(u"%1 matched with %2"_qs.arg(name, found->FullName()));
    return found;
}

ModifierHolder *KIVCharacter::objectByKey(int idKey) const
{
    ModifierHolder *found = itemByKey(idKey);
    for (const clsItem &item : Items) {
        if (found)
            break;
        forEachModifier(item, [&](clsMod &modifier) { found = !found && modifier.IDKey() == idKey ? &modifier : found; });
    }
    return found;
}

SolverCharacter::GroupMember KIVCharacter::groupMember(int index) const
{
    const clsRefItem &member = *Groups.at(index);
    return {member.Group, member.Name, member.NameExt, member.ItemType};
}

SolverCharacter::Category KIVCharacter::category(int index) const
{
    const clsCategory &category = *Cats.at(index);
    return {category.Name, category.Code};
}

SolverCharacter::DamageRow KIVCharacter::damageRow(int index) const
{
    const clsBasicDamage &row = BasicDamageList[index];
    return {row.ST, row.THBase, row.SWBase};
}
