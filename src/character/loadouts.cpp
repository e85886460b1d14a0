#include "loadouts.h"

#include "character.h"
#include "numbers.h"
#include "tagtext.h"
#include "textsplitter.h"

#include <algorithm>

QList<clsItem *> loadableGear(const KIVCharacter &character)
{
    QList<clsItem *> gear;
    for (clsItem &item : character.ItemsByType[ItemTypes::Equipment]) {
        if (item.ParentKey.isEmpty())
            gear += &item;
    }
    return gear;
}

QStringList loadNames(const KIVCharacter &character)
{
    QStringList names;
    for (const clsItem *item : loadableGear(character)) {
        for (const QString &name : ParseToArray(item->TagItem(u"load"), u",", Nesting::None)) {
            if (!name.isEmpty() && !names.contains(name, Qt::CaseInsensitive))
                names += name;
        }
    }
    names.sort(Qt::CaseInsensitive);
    return names;
}

bool isInLoad(const clsItem &item, const QString &load)
{
    const QString loads = item.TagItem(u"load");
    return load.isEmpty() && loads.trimmed().isEmpty() ? true : IsInList(load, loads);
}

void putIntoLoad(KIVCharacter &character, clsItem &item, const QString &load, bool isIn)
{
    if (load.isEmpty() || isInLoad(item, load) == isIn)
        return;
    QString loads = item.TagItem(u"load");
    isIn ? InsertItemIntoList(load, loads) : RemoveItemFromList(load, loads);
    item.setTagItem(u"load", loads);
    character.markChanged(item.ItemType());
}

void carryUnpacked(const KIVCharacter &character, clsItem &item)
{
    if (item.ItemType() != ItemTypes::Equipment)
        return;
    if (character.CurrentLoadout.isEmpty()) // all that belong to none
        return item.DeleteTag(u"load");
    const QStringList known = loadNames(character);
    QStringList loads = ParseToArray(item.TagItem(u"load"), u",", Nesting::None);
    loads.removeIf([&](const QString &load) { return !known.contains(load, Qt::CaseInsensitive); });
    QString text = loads.join(u", "_qs);
    InsertItemIntoList(character.CurrentLoadout, text);
    item.setTagItem(u"load", text);
}

void forgetEmptyLoad(KIVCharacter &character)
{
    if (character.CurrentLoadout.isEmpty())
        return;
    const QList<clsItem *> gear = loadableGear(character);
    if (std::ranges::none_of(gear, [&](const clsItem *item) { return isInLoad(*item, character.CurrentLoadout); }))
        character.CurrentLoadout.clear();
}

bool weighsWithOwner(const clsItem &item) { return item.TagItem(u"owned") == u"yes"; }

Money weightOfLoad(const KIVCharacter &character, const QString &load)
{
    Money weight;
    for (const clsItem *item : loadableGear(character)) {
        if (!weighsWithOwner(*item) && isInLoad(*item, load))
            weight += Money::fromDouble(leadingNumber(item->TagItem(u"weight")));
    }
    return weight;
}

bool isLoadName(QStringView name)
{
    return !name.trimmed().isEmpty() && std::ranges::none_of(name, [](QChar c) { return QStringView(u",()\"").contains(c); });
}
