#include "selectitems.h"

#include "calc/traitcalculation.h"
#include "character.h"
#include "log.h"
#include "texts.h"

SelectItems::Former::Former(const clsItem &item)
    : points(item.Points), basePoints(item.BasePoints), baseLevel(item.BaseLevel), level(item.Level),
      count(item.TagItem(u"count")), formerCount(item.TagItem(u"ocount")), upto(item.TagItem(u"control_upto")),
      downto(item.TagItem(u"control_downto"))
{
}

void SelectItems::Former::restore(KIVCharacter &character, clsItem &item) const
{
    item.setOrDeleteTag(u"control_upto", upto);
    item.setOrDeleteTag(u"control_downto", downto);
    item.BasePoints = basePoints;
    item.BaseLevel = baseLevel;
    item.Level = level;
    item.setOrDeleteTag(u"count", count);
    item.setOrDeleteTag(u"ocount", formerCount);
    character.calculate(item);
    character.PushTrickle(item);
}

const QList<SelectItems::Pick> &SelectItems::picks() const
{
    m_picks.removeIf([this](const Pick &pick) { return !m_character.itemByKey(pick.key); });
    return m_picks;
}

bool SelectItems::isPicked(int idKey) const
{
    return std::ranges::any_of(picks(), [idKey](const Pick &pick) { return pick.key == idKey; });
}

QStringList SelectItems::add(const QStringList &candidateKeys)
{
    QStringList refused;
    for (const QString &candidateKey : candidateKeys) {
        const clsItem *candidate = candidates.item(candidateKey);
        if (!candidate)
            continue;
        if (!candidate->TagItem(u"existing").isEmpty()) {
            pickExisting(*candidate);
            continue;
        }
        const int lastKey = m_character.LastKey;
        const int key = m_character.CreateNewItem(candidate->ItemType(), candidate->TagListForSaving(), {},
                                                  {.noAutoAddNeeds = true});
        if (key > lastKey)
            m_picks += Pick{key, {}};
        else if (key > 0 && !isPicked(key)) // else cancelled
            refused += candidate->FullName();
    }
    return refused;
}

/// The candidate stands for a trait of the character, to be raised.
void SelectItems::pickExisting(const clsItem &candidate)
{
    clsItem *item = m_character.itemMeant(candidate.TagItem(u"existing"));
    if (!item || isPicked(item->IDKey()))
        return;
    m_picks += Pick{item->IDKey(), Former(*item)};
    item->Flag |= MarkNew; // selects it, for + to raise it
    for (const QStringView tag : {u"control_upto", u"control_downto"}) {
        QString limit = candidate.TagItem(tag);
        ReplaceNoCase(limit, u"%points", item->Points.toText());
        ReplaceNoCase(limit, u"%level", QString::number(item->Level));
        if (!limit.isEmpty())
            item->setTagItem(tag, limit);
    }
    m_character.calculate(*item);
}

void SelectItems::remove(const QList<int> &idKeys)
{
    for (const int key : idKeys) {
        clsItem *item = m_character.itemByKey(key);
        if (item && !item->TagItem(u"locked").isEmpty())
            LogWrite(u"Item '%1' is locked and can't be removed."_qs.arg(item->FullName()));
        else if (item)
            removeOne(*item);
    }
}

/// Also for what a pick brought along.
void SelectItems::removeOne(clsItem &item)
{
    const auto pick = std::ranges::find(m_picks, item.IDKey(), &Pick::key);
    const std::optional<Former> former = pick == m_picks.end() ? std::nullopt : pick->former;
    if (pick != m_picks.end())
        m_picks.erase(pick);
    if (former)
        former->restore(m_character, item);
    else
        m_character.RemoveItem(item);
}

void SelectItems::step(const QList<int> &idKeys, int by)
{
    for (const int key : idKeys) {
        clsItem *item = m_character.itemByKey(key);
        if (!item)
            continue;
        TraitCalculation calculation(m_character, *item);
        for (int i = 0; i < std::abs(by); ++i)
            by > 0 ? calculation.Increment() : calculation.Decrement();
    }
}

Money SelectItems::totalCost() const
{
    Money sum;
    for (const Pick &pick : picks()) {
        const clsItem &item = *m_character.itemByKey(pick.key);
        sum += pick.former ? item.Points - pick.former->points : item.Points;
    }
    return sum;
}

PickStatus SelectItems::numberStatus() const
{
    return {u"Have: "_qs + shownAmount(count()), number.wanted(), number.accepts(count())};
}

PickStatus SelectItems::costStatus() const
{
    return {u"Cost: "_qs + shownAmount(totalCost()), cost.wanted(u"exactly "_qs), cost.accepts(totalCost())};
}
