#include "calculationstate.h"

#include "bonus.h"
#include "bonustext.h"
#include "calcnumbers.h"
#include "character.h"
#include "log.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <iterator>
#include <utility>

Bought Bought::of(const clsItem &item)
{
    if (item.isSkillOrSpell())
        return {item.BasePoints, 0};
    return {{}, item.ItemType() == ItemTypes::Attribute ? item.Level : item.BaseLevel};
}

void Bought::giveTo(clsItem &item) const
{
    if (item.isSkillOrSpell())
        item.BasePoints = points;
    else
        (item.ItemType() == ItemTypes::Attribute ? item.Level : item.BaseLevel) = level;
}

void CalculationState::begin(KIVCharacter &character, clsItem &item, const clsItem::Snapshot &before)
{
    if (m_running.empty())
        Q_EMIT character.busyChanged(true);
    m_running.push_back({&item, &before});
    item.isRunning = true;
}

void CalculationState::end(KIVCharacter &character)
{
    m_running.back().item->isRunning = false;
    m_running.pop_back();
    if (!isCalculating())
        depths.clear();
    if (m_running.empty())
        Q_EMIT character.busyChanged(false);
}

void CalculationState::endPass(KIVCharacter &character)
{
    if (!isIdle())
        return;
    m_limited.clear();
    m_changes.clear();
    if (std::exchange(m_hasEndless, false)) {
        for (clsBonus &bonus : character.Bonuses)
            bonus.isEndless = false;
        for (clsItem &item : character.Items)
            item.isEndless = false;
    }
    std::unordered_map<const clsItem *, ArmorValues> formerArmor;
    for (auto &[item, known] : worn) {
        const ArmorValues now(*item);
        if (known && *known != now)
            formerArmor.emplace(item, *known);
        known = now;
    }
    if (!formerArmor.empty())
        armorHasChanged(character, formerArmor);
}

Bought CalculationState::boughtBeforeLimits(const clsItem &item) const
{
    const Bought bought = Bought::of(item);
    const auto found = m_limited.find(&item);
    return found != m_limited.end() && found->second.after == bought ? found->second.before : bought;
}

void CalculationState::noteLimits(const clsItem &item, const Bought &before)
{
    if (const Bought after = Bought::of(item); after != before)
        m_limited[&item] = {before, after};
    else if (!m_limited.empty())
        m_limited.erase(&item);
}

void CalculationState::queue(clsItem &item)
{
    const bool isLast = !RecalcQueue.empty() && RecalcQueue.back() == &item; // many bonuses may reach the same trait
    if (!item.leaving && !isLast)
        RecalcQueue.push_back(&item);
}

void CalculationState::queueHolder(clsItem &holder)
{
    if (!holder.leaving && std::ranges::find(holdersToSum, &holder) == holdersToSum.end())
        holdersToSum.push_back(&holder);
}

clsItem *CalculationState::takeNext(const KIVCharacter &character)
{
    std::deque<clsItem *> &waiting = RecalcQueue.empty() ? holdersToSum : RecalcQueue;
    if (waiting.empty())
        return nullptr;
    auto next = waiting.begin();
    // The skill that another one defaults from comes before that. Else it may take that for its own default, and both keep
    // the exchanged parts, in which the same points buy less.
    for (size_t i = 0; i < waiting.size() && (*next)->isSkillOrSpell(); ++i) {
        const clsItem *source = character.itemByKey(leadingWhole((*next)->TagItem(u"deffromid")));
        const auto found = source ? std::ranges::find(waiting, source) : waiting.end();
        if (found == waiting.end())
            break;
        next = found;
    }
    clsItem *item = *next;
    waiting.erase(next);
    return item;
}

void CalculationState::forget(const clsItem &item)
{
    std::erase(RecalcQueue, &item);
    std::erase(holdersToSum, &item);
    m_limited.erase(&item);
    worn.erase(&item);
    unfinished.erase(&item);
}

/// Whether the value of a bonus depends on a trait. Its text also names those that it only acts on.
static bool follows(const clsBonus &bonus, const clsItem &item)
{
    if (rootOwnerItem(bonus) == &item)
        return true;
    const auto isIn = [&](const QString &formula) { return formula.contains(item.Name(), Qt::CaseInsensitive); };
    return bonus.ItemsAffectingMe.contains(&item)
        && (!bonus.ItemsIAffect.contains(&item) || isIn(bonus.Bonus) || isIn(bonus.Upto));
}

/// Whether a trait names another one only to give it something.
static bool onlyGivesTo(const clsItem &giver, const clsItem &item)
{
    const auto mentions = [&](const QString &text) { return text.count(item.lowerName(), Qt::CaseInsensitive); };
    const auto all = mentions(giver.lowerFreeTags());
    return all > 0 && !giver.isSkillOrSpell()
        && all == mentions(giver.TagItem(u"gives")) + mentions(giver.TagItem(u"conditional"));
}

/// Whether changes of a trait or bonus, which reach these traits first, come back to it by way of others that change.
bool CalculationState::leadsBack(const KIVCharacter &character, const LinkList<clsItem> &first, const void *start) const
{
    std::vector<const clsItem *> reached(first.begin(), first.end());
    std::unordered_set<const clsItem *> seen;
    while (!reached.empty()) {
        const clsItem *item = reached.back();
        reached.pop_back();
        if (!keepsChanging(item) || !seen.insert(item).second)
            continue;
        if (item == start)
            return true;
        std::ranges::copy_if(item->Affects, std::back_inserter(reached),
                             [=](const clsItem *dependant) { return !onlyGivesTo(*dependant, *item); });
        for (const clsBonus &bonus : character.Bonuses) {
            if (!keepsChanging(&bonus) || !follows(bonus, *item))
                continue;
            if (&bonus == start)
                return true;
            std::ranges::copy(bonus.ItemsIAffect, std::back_inserter(reached));
        }
    }
    return false;
}

/// Blames bonuses, or formulas where there are none. Returns false when nobody is to blame.
bool CalculationState::breakCircles(KIVCharacter &character)
{
    std::unordered_set<const clsItem *> waiting;
    std::erase_if(RecalcQueue, [&](const clsItem *item) { return !waiting.insert(item).second; });

    std::vector<clsBonus *> bonuses;
    for (clsBonus &bonus : character.Bonuses) {
        if (!bonus.isEndless && keepsChanging(&bonus) && leadsBack(character, bonus.ItemsIAffect, &bonus))
            bonuses.push_back(&bonus);
    }
    for (clsBonus *bonus : bonuses) {
        bonus->isEndless = true;
        bonus->Value = 0;
        character.PushRecalcBonus(*bonus);
        warnOnce(u"The bonus '%1' of '%2' counts for nothing, as it changes itself without end."_qs.arg(
            bonus->FullBonusText, rootOwnerItem(*bonus)->FullName()));
    }
    std::vector<clsItem *> items;
    for (clsItem &item : character.Items) {
        if (bonuses.empty() && !item.isEndless && keepsChanging(&item) && leadsBack(character, item.Affects, &item))
            items.push_back(&item);
    }
    for (clsItem *item : items) {
        item->isEndless = true;
        queue(*item);
        warnOnce(u"The formulas of '%1' count for nothing, as it changes itself without end."_qs.arg(item->FullName()));
    }
    m_changes.clear();
    m_hasEndless |= !bonuses.empty() || !items.empty();
    return !bonuses.empty() || !items.empty();
}

/// Values that feed each other may never settle.
void CalculationState::giveUp(const KIVCharacter &character)
{
    QStringList names;
    while (const clsItem *item = takeNext(character)) {
        if (const QString name = item->FullName(); !names.contains(name))
            names += name;
    }
    LogWrite(u"The recalculation was stopped, as these traits keep changing each other: "_qs + names.join(u", "_qs),
             LogKind::Warning);
}

void CalculationState::workOff(KIVCharacter &character)
{
    if (isCalculating() || m_holds > 0)
        return;
    if (!RecalcQueue.empty() || !holdersToSum.empty() || m_hasFailed) {
        const QScopedValueRollback draining(m_isDraining, true);
        Q_EMIT character.busyChanged(true);
        const int most = mostCalculations(character);
        do {
            int left = most;
            while (clsItem *item = takeNext(character)) {
                if (left-- == 0) {
                    RecalcQueue.push_front(item);
                    if (!breakCircles(character)) {
                        giveUp(character);
                        break;
                    }
                    left = most;
                } else if (!awaits(*item)) {
                    character.calculate(*item);
                }
            }
        } while (std::exchange(m_hasFailed, false) && breakCircles(character));
        depths.clear();
        Q_EMIT character.busyChanged(false);
    }
    endPass(character);
}

int CalculationState::mostCalculations(const KIVCharacter &character) { return std::max(10'000, 50 * character.Items.count()); }

void CalculationState::warnOnce(const QString &warning)
{
    if (m_warnings.contains(warning))
        return;
    m_warnings.insert(warning);
    LogWrite(warning, LogKind::Warning);
}

std::vector<clsBonus *> CalculationState::givenBy(const ModifierHolder &owner, bool conditionals) const
{
    const ByOwner &byOwner = conditionals ? m_conditionals : m_bonuses;
    const auto found = byOwner.find(owner.IDKey());
    return found == byOwner.end() ? std::vector<clsBonus *>() : found->second;
}

std::vector<clsBonus *> CalculationState::givenBy(const clsItem &item, bool conditionals) const
{
    std::vector<clsBonus *> bonuses = givenBy(static_cast<const ModifierHolder &>(item), conditionals);
    forEachModifier(item, [&](const ModifierHolder &modifier) {
        std::ranges::copy(givenBy(modifier, conditionals), std::back_inserter(bonuses));
    });
    std::ranges::sort(bonuses, {}, &clsBonus::IDKey);
    return bonuses;
}

void CalculationState::registerBonus(clsBonus &bonus, bool conditional)
{
    std::vector<clsBonus *> &given = (conditional ? m_conditionals : m_bonuses)[bonus.Owner->IDKey()];
    if (std::ranges::find(given, &bonus) == given.end())
        given.push_back(&bonus);
}

void CalculationState::forgetBonus(const clsBonus &bonus, bool conditional)
{
    ByOwner &byOwner = conditional ? m_conditionals : m_bonuses;
    const auto found = byOwner.find(bonus.Owner->IDKey());
    if (found == byOwner.end())
        return;
    std::erase(found->second, &bonus);
    if (found->second.empty())
        byOwner.erase(found);
}

void CalculationState::registerAll(const KeyedList<clsBonus> &bonuses, const KeyedList<clsBonus> &conditionals)
{
    m_bonuses.clear();
    m_conditionals.clear();
    for (clsBonus &bonus : bonuses)
        registerBonus(bonus, false);
    for (clsBonus &bonus : conditionals)
        registerBonus(bonus, true);
}

RecalculationHold::RecalculationHold(KIVCharacter &character) : m_character(character) { ++m_character.calculation->m_holds; }

RecalculationHold::~RecalculationHold()
{
    if (--m_character.calculation->m_holds == 0)
        m_character.TrickleRecalcItems();
}
