// The character's totals, and the recalculation of the traits that use them.

#include "calculationstate.h"
#include "character.h"
#include "log.h"

#include <QScopedValueRollback>

/// Those whose change reaches other traits.
struct WatchedTotals
{
    explicit WatchedTotals(const CharacterTotals &totals)
        : costs(totals.Cost), total(totals.TotalCost), weight(totals.TotalWeight), load(totals.CurrentLoad),
          encumbrance(totals.EncumbranceLevel), swing(totals.BaseSW), thrust(totals.BaseTH)
    {
    }
    bool operator==(const WatchedTotals &) const = default;

    std::array<Money, ItemTypes::Count> costs;
    Money total;
    Money weight;
    Money load;
    int encumbrance;
    QString swing;
    QString thrust;
};

void KIVCharacter::CalcPointCosts()
{
    // Traits that use the totals may change them in turn, and some never settle.
    CalculationState &state = *calculation;
    int left = state.mostCalculations(*this);
    while (sumTraits()) {
        left -= std::max(1, int(state.RecalcQueue.size()));
        TrickleRecalcItems();
        if (left > 0)
            continue;
        state.unsettledSums = state.totals.sum(*this);
        QStringList names;
        for (const clsItem *item : state.readersOfTotals)
            names += item->FullName();
        LogWrite(u"The totals were left as they are, as these traits keep changing them: "_qs + names.join(u", "_qs),
                 LogKind::Warning);
        return;
    }
}

/// Lets the traits that use totals wait for their recalculation if one has changed, and says so.
bool KIVCharacter::sumTraits()
{
    CalculationState &state = *calculation;
    if (state.summing)
        return false; // a formula asks for a total while it is being worked out: it gets what there is
    const WatchedTotals before(*this);
    {
        const QScopedValueRollback summing(state.summing, true);
        const TraitTotals::Sums &sums = state.sums;
        if (TraitTotals::Sums now = state.totals.sum(*this); now != state.unsettledSums) {
            state.sums = now;
            state.unsettledSums.reset();
        }
        Count = sums.Count;
        Cost = sums.Cost;
        TotalWeight = sums.TotalWeight;
        CurrentLoad = sums.CurrentLoad;
        AgainstDisadLimit = sums.AgainstDisadLimit;
        TotalCost = {};
        for (int type = ItemTypes::Attribute; type <= ItemTypes::Template; ++type) {
            if (type != ItemTypes::Equipment)
                TotalCost += Cost[type];
        }
        EncumbranceLevel = GetEncLevel(CurrentLoad);
        UnspentPoints = Campaign.BasePoints + Campaign.TotalPoints - TotalCost;
        CalcBaseDamage();
        CalcParryBlock();
    }
    const WatchedTotals now(*this);
    if (now == before)
        return false;
    const bool strikesOtherwise = now.swing != before.swing || now.thrust != before.thrust;
    for (clsItem *item : strikesOtherwise ? state.CharDependentItems : state.readersOfTotals)
        state.queue(*item);
    return true;
}
