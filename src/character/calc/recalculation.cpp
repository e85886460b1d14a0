// Full recalculation, and the queue that brings a change to the traits that depend on it.

#include "bonus.h"
#include "bonustext.h"
#include "calcnumbers.h"
#include "calculationstate.h"
#include "character.h"
#include "config.h"
#include "log.h"
#include "settledneeds.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <QElapsedTimer>
#include <QScopedValueRollback>

void KIVCharacter::calculate(clsItem &item) { TraitCalculation(*this, item).Calculate(); }

void KIVCharacter::calculate(clsMod &mod) { mod.Calculate(); }

void KIVCharacter::calculate(ModifierHolder &owner)
{
    if (auto *item = dynamic_cast<clsItem *>(&owner))
        calculate(*item);
    else if (auto *mod = dynamic_cast<clsMod *>(&owner))
        calculate(*mod);
}

/// All traits, each after those that it depends on and those that it holds, except in circles. Long chains would
/// otherwise be calculated anew for each of their links.
static std::vector<clsItem *> sourcesFirst(const KIVCharacter &character)
{
    std::unordered_map<const clsItem *, std::vector<clsItem *>> held;
    for (clsItem &item : character.Items) {
        for (const clsItem *holder : TraitCalculation::holdersOf(character, item)) {
            if (holder)
                held[holder].push_back(&item);
        }
    }
    struct Visit
    {
        clsItem *item;
        bool hasSources = false; // they stand above it, or have been there
    };
    std::vector<clsItem *> order;
    std::unordered_set<const clsItem *> seen;
    std::vector<Visit> visits;
    for (clsItem &first : character.Items) {
        visits.push_back({&first});
        while (!visits.empty()) {
            clsItem *item = visits.back().item;
            if (visits.back().hasSources)
                order.push_back(item);
            if (visits.back().hasSources || !seen.insert(item).second) {
                visits.pop_back();
                continue;
            }
            visits.back().hasSources = true;
            for (int i = item->DependsOn.count() - 1; i >= 0; --i)
                visits.push_back({item->DependsOn.at(i)});
            for (clsItem *part : held[item])
                visits.push_back({part});
        }
    }
    return order;
}

void KIVCharacter::RecalculateAll(bool forceTrickle)
{
    Q_EMIT busyChanged(true);
    CachedTokens.Clear();
    {
        const QScopedValueRollback allValues(config().NoCalcSecondaryFeatures, false);
        QElapsedTimer timer;
        timer.start();
        CalcPointCosts();
        const std::vector<clsItem *> items = sourcesFirst(*this);
        calculation->await(items);
        for (clsItem *item : items) {
            calculation->hasCome(*item);
            calculate(*item);
            if (forceTrickle)
                PushTrickle(*item);
        }
        CalcPointCosts();
        settleNeeds(*this);
        if (forceTrickle)
            LogWrite(u"Recalc took "_qs + numberText(timer.elapsed() / 1000.0) + u" seconds"_qs);
    }
    Q_EMIT busyChanged(false);
}

void KIVCharacter::PushRecalcItems(clsItem &item)
{
    CalculationState &state = *calculation;
    for (clsItem *dependant : item.Affects)
        state.queue(*dependant);
    if (const QString components = item.TagItem(u"pkids"); !components.isEmpty()) {
        for (const QStringView key : ParseByChars(components, u",", Nesting::None)) {
            if (clsItem *component = Items.item(u'k' + trimBlanks(key).toString()))
                state.queue(*component);
        }
    }
    for (const LinkList<clsBonus> *bonuses : {&item.AffectsBonuses, &item.AffectsConditionals}) {
        for (const clsBonus *bonus : *bonuses) {
            if (clsItem *giver = rootOwnerItem(*bonus))
                state.queue(*giver);
        }
    }
}

void KIVCharacter::TrickleRecalcItems() { calculation->workOff(*this); }

void KIVCharacter::PushTrickle(clsItem &item)
{
    PushRecalcItems(item);
    TrickleRecalcItems();
}

void KIVCharacter::settle(clsItem &item)
{
    {
        // Without its bonuses, others would be cut down to limits that hold again in a moment.
        const RecalculationHold hold(*this);
        renewGiven(*this, item);
        CreateAffectsLinks(item);
        calculate(item);
        PushRecalcItems(item);
    }
    markChanged(item.ItemType());
}

ModifierRules KIVCharacter::modifierRules() const { return {Rules.ModMultPercents, config().ModMaxNegPercentLimit}; }

void KIVCharacter::updateBonusesOf(clsMod &modifier)
{
    for (clsBonus *bonus : calculation->givenBy(static_cast<ModifierHolder &>(modifier), false)) {
        if (updateBonus(*bonus))
            PushRecalcBonus(*bonus);
    }
}

void KIVCharacter::updateConditionalsOf(clsMod &modifier)
{
    for (clsBonus *bonus : calculation->givenBy(static_cast<ModifierHolder &>(modifier), true))
        updateBonus(*bonus);
}
