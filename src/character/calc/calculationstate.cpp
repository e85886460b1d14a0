#include "calculationstate.h"

#include "bonus.h"
#include "character.h"
#include "log.h"

#include <QScopedValueRollback>

#include <algorithm>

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
    const FormerArmor worn = std::exchange(m_worn, {});
    const auto protectsOtherwise = [](const auto &armor) {
        const auto &[item, former] = armor;
        return item->TagItem(u"chardr") != former.first || item->TagItem(u"chardb") != former.second;
    };
    if (std::ranges::any_of(worn, protectsOtherwise))
        armorHasChanged(character, worn);
}

void CalculationState::noteWorn(const clsItem &item, const clsItem::Snapshot &before)
{
    static const FreeTags::Name dr(u"chardr");
    static const FreeTags::Name db(u"chardb");
    if (before.free.contains(dr) || before.free.contains(db)) // else it has just been read
        m_worn.try_emplace(&item, before.free.value(dr), before.free.value(db));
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

clsItem *CalculationState::takeNext()
{
    std::deque<clsItem *> &waiting = RecalcQueue.empty() ? holdersToSum : RecalcQueue;
    if (waiting.empty())
        return nullptr;
    clsItem *next = waiting.front();
    waiting.pop_front();
    return next;
}

void CalculationState::forget(const clsItem &item)
{
    std::erase(RecalcQueue, &item);
    std::erase(holdersToSum, &item);
    m_limited.erase(&item);
    m_worn.erase(&item);
    unfinished.erase(&item);
}

/// Values that feed each other may never settle.
void CalculationState::giveUp()
{
    QStringList names;
    while (const clsItem *item = takeNext()) {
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
    if (!RecalcQueue.empty() || !holdersToSum.empty()) {
        const QScopedValueRollback draining(m_isDraining, true);
        Q_EMIT character.busyChanged(true);
        int left = mostCalculations(character);
        while (clsItem *item = takeNext()) {
            if (left-- == 0) {
                RecalcQueue.push_front(item);
                giveUp();
                break;
            }
            if (!awaits(*item))
                character.calculate(*item);
        }
        depths.clear();
        Q_EMIT character.busyChanged(false);
    }
    endPass(character);
}

int CalculationState::mostCalculations(const KIVCharacter &character) { return std::max(10'000, 50 * character.Items.count()); }

void CalculationState::warnOnce(const clsItem &item, const QString &fault)
{
    const QString warning = u"'%1' was not calculated again: %2."_qs.arg(item.FullName(), fault);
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
