#include "kivsystem.h"

#include "config.h"
#include "itemtypes.h"
#include "log.h"
#include "needs.h"
#include "solver.h"
#include "texts.h"

const QStringList &KIVSystem::FullTagList()
{
    static const QStringList tags = {
        u"name"_qs,      u"nameext"_qs,     u"symbol"_qs,       u"basevalue"_qs,   u"upto"_qs,          u"step"_qs,
        u"up"_qs,        u"down"_qs,        u"mainwin"_qs,      u"tl"_qs,          u"cat"_qs,           u"type"_qs,
        u"stat"_qs,      u"cost"_qs,        u"bonuspoints"_qs,  u"bonuslevels"_qs, u"default"_qs,       u"needs"_qs,
        u"gives"_qs,     u"description"_qs, u"notes"_qs,        u"page"_qs,        u"mode"_qs,          u"damtype"_qs,
        u"damage"_qs,    u"reach"_qs,       u"basecost"_qs,     u"baseweight"_qs,  u"minst"_qs,         u"ss"_qs,
        u"acc"_qs,       u"bulk"_qs,        u"rangehalfdam"_qs, u"rangemax"_qs,    u"damagebasedon"_qs, u"minstbasedon"_qs,
        u"usernotes"_qs,
    };
    return tags;
}

clsSystemItem &KIVSystem::newItem(int itemType)
{
    clsSystemItem &item = m_items.emplace_back(itemType);
    item.setIDKey(NewKey());
    item.setLibrary(this);
    return item;
}

void KIVSystem::setComplete()
{
    for (auto &items : m_itemsByType)
        items.clear();
    for (clsSystemItem *item : Items)
        m_itemsByType[item->ItemType()].push_back(item);
    m_isComplete = true;
}

const std::vector<clsSystemItem *> &KIVSystem::ItemsByType(int itemType) const
{
    static const std::vector<clsSystemItem *> none;
    return itemType >= ItemTypes::Attribute && itemType < ItemTypes::Count ? m_itemsByType[itemType] : none;
}

int KIVSystem::ItemPositionByNameAndExt(QStringView nameAndExt, int itemType) const
{
    const auto [name, nameExt] = ParseNameAndExt(nameAndExt);
    const auto &items = Items.inOrder();
    const auto compare = [&, name = name, nameExt = nameExt](int position) {
        const clsSystemItem &item = *items[position];
        const int byName = Caseless::compare(name, item.nameView());
        return byName || itemType == 0
            ? byName
            : firstDifference(Caseless::compare(nameExt, item.nameExtView()), itemType - item.ItemType());
    };
    return HalvingSearch::run(0, Items.count(), compare).position;
}

int KIVSystem::ItemPositionByNameOnly(QStringView nameAndExt, int itemType, int from) const
{
    const QStringView name = ParseNameAndExt(nameAndExt).name;
    const auto &items = Items.inOrder();
    const auto compare = [&](int position) { return Caseless::compare(name, items[position]->nameView()); };
    int position = HalvingSearch::run(std::max(from, 0), Items.count(), compare).position;
    if (position < 0)
        return -1;
    while (position > from && compare(position - 1) == 0)
        --position;
    for (; position < Items.count() && compare(position) == 0; ++position) {
        if (itemType == 0 || items[position]->ItemType() == itemType)
            return position;
    }
    return -1;
}

QList<clsSystemItem *> KIVSystem::GetAllItems(QStringView name, int itemType) const
{
    QList<clsSystemItem *> found;
    for (int i = ItemPositionByNameOnly(name, itemType); i >= 0; i = ItemPositionByNameOnly(name, itemType, i + 1))
        found += Items.at(i);
    return found;
}

bool KIVSystem::ItemNeedsCheck(const clsSystemItem &item, const Config &config) const
{
    QString needs = item.TagItem(u"needs");
    if (needs.contains(u'$'))
        needs = TextFunctionSolver(needs, item);
    if (trimBlanks(needs).isEmpty())
        return true;
    QStringList unmet;
    return NeedsCheckORItems(item, needs, unmet, config);
}
