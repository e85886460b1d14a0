#pragma once

#include "dependencyindex.h"
#include "item.h"
#include "keyedlist.h"
#include "linklist.h"
#include "money.h"
#include "protection.h"
#include "traittotals.h"

#include <QSet>
#include <QString>

#include <deque>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class KIVCharacter;
class ModifierHolder;
struct clsBonus;

/// What the user has bought of a trait. Limits may take some of it away, or force more upon him.
struct Bought
{
    Money points; ///< of skills and spells
    int level = 0; ///< of all others

    static Bought of(const clsItem &item);
    void giveTo(clsItem &item) const;
    bool operator==(const Bought &) const = default;
};

/// What calculations still have to do, and what they have found out. It comes back when an edit is cancelled.
struct CalculationRecords
{
    std::deque<clsItem *> RecalcQueue; ///< first in, first out; a trait may stand in it several times
    /// Traits whose children or components have changed. They come when the queue is empty, each once for all of them.
    std::deque<clsItem *> holdersToSum;
    LinkList<clsItem> CharDependentItems; ///< traits whose tags refer to values of the character
    LinkList<clsItem> readersOfTotals;    ///< those of them that may read any; the others only do damage
    TraitTotals::Sums sums; ///< as last worked out
    /// What traits add up to that never settle with the totals. As long as they do, the totals stay as they are.
    std::optional<TraitTotals::Sums> unsettledSums;
    /// What worn pieces gave when the body last followed them; nothing yet for those that have just been read.
    std::unordered_map<const clsItem *, std::optional<ArmorValues>> worn;
};

/// What the calculations of one character remember between passes.
struct CalculationState : CalculationRecords
{
    /// A trait whose calculation has begun. Until its own cost is known, totals count it with the one before.
    struct Running
    {
        clsItem *item = nullptr;
        const clsItem::Snapshot *before = nullptr;
        bool typeIsDone = false;
    };
    /// Calculations within each other, the outermost first.
    const std::vector<Running> &running() const { return m_running; }
    void begin(KIVCharacter &character, clsItem &item, const clsItem::Snapshot &before);
    void typeIsDone() { m_running.back().typeIsDone = true; }
    void end(KIVCharacter &character);

    bool isDraining() const { return m_isDraining; }
    /// Nothing is being calculated, and nobody keeps a calculation waiting.
    bool isIdle() const { return !isCalculating() && m_holds == 0 && m_awaited.empty(); }
    /// To be called when calculations have ended: if no other is to come, their results are final.
    void endPass(KIVCharacter &character);

    // While all traits are calculated, nobody needs to calculate those whose turn is still to come.
    void await(const std::vector<clsItem *> &items) { m_awaited.insert(items.begin(), items.end()); }
    void hasCome(const clsItem &item) { m_awaited.erase(&item); }
    bool awaits(const clsItem &item) const { return m_awaited.contains(&item); }

    // A limit may have been calculated from values that were still to change. So a further calculation within the same
    // pass starts from what was bought before.
    Bought boughtBeforeLimits(const clsItem &item) const;
    void noteLimits(const clsItem &item, const Bought &before);

    /// How many traits stand above one, each holding the next; nothing in a circle. Known until the calculations end.
    std::unordered_map<const clsItem *, std::optional<int>> depths;
    std::unordered_set<const clsItem *> unfinished; ///< traits that are being made, and don't give their bonuses yet

    DependencyIndex dependencies;
    TraitTotals totals;
    bool summing = false; ///< totals are being worked out: reading them starts no new sum

    /// Lets a trait wait for its recalculation, unless it is leaving the character.
    void queue(clsItem &item);
    void queueHolder(clsItem &holder);
    /// Calculates all that wait, and those that wait because of them, unless somebody is about it or holds it up.
    void workOff(KIVCharacter &character);
    void forget(const clsItem &item);
    // Bonuses and formulas may change what they follow from, without end. They count for nothing until the pass is over;
    // otherwise the numbers would depend on how often they were calculated, and grow with each loading.
    void noteChange(const void *itemOrBonus) { ++m_changes[itemOrBonus]; }
    /// A calculation has failed. Numbers that feed each other may leave their range long before they are stopped.
    void noteFailure(const clsItem &item) { m_hasFailed |= keepsChanging(&item); }
    /// After so many without an end, traits keep changing each other.
    static int mostCalculations(const KIVCharacter &character);
    /// Logs a fault of the character's traits the first time it is met.
    void warnOnce(const QString &warning);

    /// The bonuses, or conditional ones, that a trait and all modifiers below it give, in the order of their making.
    std::vector<clsBonus *> givenBy(const clsItem &item, bool conditionals) const;
    std::vector<clsBonus *> givenBy(const ModifierHolder &owner, bool conditionals) const;
    void registerBonus(clsBonus &bonus, bool conditional);
    void forgetBonus(const clsBonus &bonus, bool conditional);
    /// Knows these from now on, and no others.
    void registerAll(const KeyedList<clsBonus> &bonuses, const KeyedList<clsBonus> &conditionals);

private:
    friend class RecalculationHold;
    struct Limited
    {
        Bought before;
        Bought after;
    };

    bool isCalculating() const { return m_isDraining || !m_running.empty(); }
    /// The trait whose turn it is; null when none waits.
    clsItem *takeNext(const KIVCharacter &character);
    bool keepsChanging(const void *itemOrBonus) const
    {
        const auto found = m_changes.find(itemOrBonus);
        return found != m_changes.end() && found->second > 2;
    }
    bool breakCircles(KIVCharacter &character);
    bool leadsBack(const KIVCharacter &character, const LinkList<clsItem> &first, const void *start) const;
    void giveUp(const KIVCharacter &character);

    std::vector<Running> m_running;
    bool m_isDraining = false;
    int m_holds = 0; ///< above 0 the queue only collects
    std::unordered_set<const clsItem *> m_awaited;
    std::unordered_map<const void *, int> m_changes; ///< of each trait and bonus in this pass
    bool m_hasFailed = false; ///< the calculation of a trait that kept changing
    bool m_hasEndless = false;
    std::unordered_map<const clsItem *, Limited> m_limited; ///< since all were settled

    using ByOwner = std::unordered_map<int, std::vector<clsBonus *>>; // by the key of trait or modifier
    ByOwner m_bonuses;
    ByOwner m_conditionals;
    QSet<QString> m_warnings;
};

/// While one exists, the recalculation queue of the character only collects. For changes that take something away
/// and put it back, such as the bonuses of a trait that is being edited. The last one to end works the queue off.
class RecalculationHold
{
public:
    explicit RecalculationHold(KIVCharacter &character);
    ~RecalculationHold();
    Q_DISABLE_COPY_MOVE(RecalculationHold)

private:
    KIVCharacter &m_character;
};
