#pragma once

#include "dependencyindex.h"
#include "item.h"
#include "keyedlist.h"
#include "linklist.h"
#include "money.h"
#include "traittotals.h"

#include <QSet>
#include <QString>

#include <deque>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class clsMod;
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

/// What the calculations of one character remember between passes.
struct CalculationState
{
    /// A trait whose calculation has begun. Until its own cost is known, totals count it with the one before.
    struct Running
    {
        const clsItem *item = nullptr;
        const clsItem::Snapshot *before = nullptr;
        bool typeIsDone = false;
    };

    std::deque<clsItem *> RecalcQueue; ///< first in, first out; a trait may stand in it several times
    /// Traits whose children or components have changed. They come when the queue is empty, each once for all of them.
    std::deque<clsItem *> holdersToSum;
    bool draining = false;
    int holds = 0; ///< above 0 the queue only collects
    /// Those whose turn is still to come while all are calculated. Until then nobody needs to calculate them.
    std::unordered_set<const clsItem *> awaited;
    /// Traits that a limit has changed since all were settled. The limit may have been calculated from values that were
    /// still to change, so a further calculation starts from what was bought before.
    struct Limited
    {
        Bought before;
        Bought after;
    };
    std::unordered_map<const clsItem *, Limited> limited;
    std::vector<Running> running; ///< calculations within each other, the outermost first
    /// How many traits stand above one, each holding the next; nothing in a circle. Known until the calculations end.
    std::unordered_map<const clsItem *, std::optional<int>> depths;
    LinkList<clsItem> CharDependentItems; ///< traits whose tags refer to values of the character
    LinkList<clsItem> readersOfTotals;    ///< those of them that may read any; the others only do damage

    DependencyIndex dependencies;
    TraitTotals totals;
    TraitTotals::Sums sums; ///< as last worked out
    /// What traits add up to that never settle with the totals. As long as they do, the totals stay as they are.
    std::optional<TraitTotals::Sums> unsettledSums;
    bool summing = false; ///< totals are being worked out: reading them starts no new sum

    /// Lets a trait wait for its recalculation, unless it is leaving the character.
    void queue(clsItem &item);
    void queueHolder(clsItem &holder);
    /// The trait whose turn it is; null when none waits.
    clsItem *takeNext();
    void forget(const clsItem &item);
    /// To be called when calculations have ended: if no other is to come, their results are final.
    void settle();
    /// After so many without an end, traits keep changing each other.
    static int mostCalculations(const KIVCharacter &character);
    /// Logs a fault in the links of a trait the first time it is met.
    void warnOnce(const clsItem &item, const QString &fault);

    /// The bonuses, or conditional ones, that a trait and all modifiers below it give, in the order of their making.
    std::vector<clsBonus *> givenBy(const clsItem &item, bool conditionals) const;
    std::vector<clsBonus *> givenBy(const ModifierHolder &owner, bool conditionals) const;
    void registerBonus(clsBonus &bonus, bool conditional);
    void forgetBonus(const clsBonus &bonus, bool conditional);
    /// Knows these from now on, and no others.
    void registerAll(const KeyedList<clsBonus> &bonuses, const KeyedList<clsBonus> &conditionals);

private:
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
