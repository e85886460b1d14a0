#include "traittotals.h"

#include "calculationstate.h"
#include "character.h"
#include "config.h"
#include "solver.h"
#include "tagtext.h"

#include <algorithm>

void TraitTotals::read(Record &record) const
{
    const clsItem &item = *record.item;
    record.textsRevision = item.textsRevision();
    record.isOwned = item.TagItem(u"owned") == u"yes";
    if (item.ItemType() == ItemTypes::Equipment) {
        record.cost = Money::fromLeadingNumber(item.TagItem(u"cost"));
        record.weight = Money::fromLeadingNumber(item.TagItem(u"weight"));
        record.isCarried = IsInList(m_loadout, item.TagItem(u"load"));
    }
    record.disadLimitTest = item.TagItem(u"ndl");
    record.defends = {!item.TagItem(u"parryat").isEmpty(), !item.TagItem(u"blockat").isEmpty()};
}

TraitTotals::Sums TraitTotals::sum(const KIVCharacter &character)
{
    m_records.follow(character.Items);
    const bool isSameLoadout = m_loadout == character.CurrentLoadout;
    m_loadout = character.CurrentLoadout;
    const std::vector<CalculationState::Running> &running = character.calculation->running();
    const bool templatesApart = character.config().SeparatePackageCosts;

    Sums sums;
    for (int i = 0; i < m_records.count(); ++i) {
        Record &record = m_records[i];
        const clsItem &item = *record.item;
        const int type = item.ItemType();
        if (record.textsRevision != item.textsRevision() || !isSameLoadout)
            read(record);
        if (type < ItemTypes::Attribute || type > ItemTypes::Template)
            continue;
        ++sums.Count[type];
        for (const Defence defence : {Parry, Block}) {
            if (record.defends[defence] && sums.defenders[defence] == 0)
                sums.defenders[defence] = item.IDKey();
        }
        if (!item.ParentKey.isEmpty() || record.isOwned)
            continue;

        Money points = item.Points;
        Money cost = record.cost;
        Money weight = record.weight;
        if (!running.empty()) { // a trait that isn't done yet counts as before
            const auto unfinished = std::ranges::find(running, &item, &CalculationState::Running::item);
            if (unfinished != running.end() && !unfinished->typeIsDone) {
                const clsItem::Snapshot &before = *unfinished->before;
                points = before.values.Points;
                cost = Money::fromLeadingNumber(before.free.value(FreeTags::Name(u"cost")));
                weight = Money::fromLeadingNumber(before.free.value(FreeTags::Name(u"weight")));
            }
        }

        if (type == ItemTypes::Equipment) {
            sums.Cost[type] += cost;
            sums.TotalWeight += weight;
            if (record.isCarried)
                sums.CurrentLoad += weight;
            continue;
        }
        if (type == ItemTypes::Template) {
            const int list = templatesApart ? type : points < Money() ? int(ItemTypes::Disadvantage) : int(ItemTypes::Advantage);
            sums.Cost[list] += points;
            continue;
        }
        if (points < Money() && (record.disadLimitTest.isEmpty() || Solver(record.disadLimitTest, item) == 0))
            sums.AgainstDisadLimit += points;
        const bool isTechLevel = type == ItemTypes::Attribute && item.lowerName() == u"tech level" && item.NameExt().isEmpty();
        sums.Cost[isTechLevel ? int(ItemTypes::Advantage) : type] += points;
        for (const Defence defence : {Parry, Block}) {
            if (type == ItemTypes::Skill && record.defends[defence] && sums.defendingSkills[defence] == 0)
                sums.defendingSkills[defence] = item.IDKey();
        }
    }
    return sums;
}
