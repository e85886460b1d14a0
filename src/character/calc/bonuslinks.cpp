// The bonuses, conditional bonuses and taboos that traits and modifiers give, and whom they reach.

#include "bonus.h"
#include "bonustext.h"
#include "calculationstate.h"
#include "character.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <algorithm>

namespace {

QStringList elementsOf(const ModifierHolder &owner, QStringView tag)
{
    const QString text = owner.TagItem(tag);
    return trimBlanks(text).isEmpty() ? QStringList() : ParseToArray(text, u",", allNesting);
}

/// A component that is switched off gives nothing, whatever happens to its modifiers.
bool isSwitchedOff(ModifierHolder &owner)
{
    const clsItem *item = rootOwnerItem(&owner);
    return item && !item->TagItem(u"disabled").isEmpty() && !item->TagItem(u"disabledwith").isEmpty();
}

void linkBothWays(LinkList<clsBonus> &bonuses, clsBonus &bonus, LinkList<clsItem> &items, clsItem &item)
{
    if (bonuses.add(&bonus))
        items.append(&item);
}

/// Links a bonus with a trait that it names, and with one that it applies to.
void linkWith(KIVCharacter &character, clsBonus &bonus, clsItem &item, bool conditional)
{
    if (character.ThisItemAffectsThatBonus(item, bonus) && rootOwnerItem(bonus) != &item)
        linkBothWays(conditional ? item.AffectsConditionals : item.AffectsBonuses, bonus, bonus.ItemsAffectingMe, item);
    if (TraitCalculation(character, item).BonusAppliesByRef(bonus))
        linkBothWays(conditional ? item.AffectedByConditionals : item.AffectedByBonuses, bonus, bonus.ItemsIAffect, item);
}

/// All traits that a bonus may name or apply to, and perhaps some more.
std::vector<clsItem *> possiblePartners(const KIVCharacter &character, const clsBonus &bonus)
{
    const DependencyIndex &index = character.calculation->dependencies;
    DependencyIndex::Positions found;
    if (bonus.TargetType == clsBonus::TargetOther) {
        index.addAll(found);
    } else {
        index.addNamedIn(bonus.FullBonusText.toLower(), found);
        if (bonus.TargetType > 0)
            index.addNamed(bonus.TargetName, found);
    }
    std::vector<clsItem *> items = index.items(std::move(found));
    clsItem *giver = rootOwnerItem(bonus); // for "me" and "owner"
    if (giver && std::ranges::find(items, giver) == items.end())
        items.push_back(giver);
    return items;
}

void linkToAll(KIVCharacter &character, clsBonus &bonus, bool conditional)
{
    character.calculation->dependencies.update(character);
    character.calculation->registerBonus(bonus, conditional);
    for (clsItem *item : possiblePartners(character, bonus))
        linkWith(character, bonus, *item, conditional);
}

void unlinkFromAll(clsBonus &bonus, bool conditional)
{
    for (clsItem *item : bonus.ItemsAffectingMe)
        (conditional ? item->AffectsConditionals : item->AffectsBonuses).remove(&bonus);
    for (clsItem *item : bonus.ItemsIAffect)
        (conditional ? item->AffectedByConditionals : item->AffectedByBonuses).remove(&bonus);
    bonus.ItemsAffectingMe.clear();
    bonus.ItemsIAffect.clear();
}

}

void KIVCharacter::CreateBonusAffectsLinks(clsBonus &bonus)
{
    const bool isForCharacter = bonus.FullBonusText.contains(u"char::base", Qt::CaseInsensitive);
    if (isForCharacter && bonus.TargetType == clsBonus::TargetOther)
        AffectedByBonuses.add(&bonus);
    linkToAll(*this, bonus, false);
}

void KIVCharacter::CreateConditionalAffectsLinks(clsBonus &bonus) { linkToAll(*this, bonus, true); }

void KIVCharacter::ClearBonusAffectsLinks(clsBonus &bonus)
{
    if (AffectedByBonuses.remove(&bonus))
        markChanged(ItemTypes::Attribute);
    unlinkFromAll(bonus, false);
}

void KIVCharacter::ClearConditionalAffectsLinks(clsBonus &bonus) { unlinkFromAll(bonus, true); }

void linkWithBonuses(KIVCharacter &character, clsItem &item)
{
    for (clsBonus &bonus : character.Bonuses)
        linkWith(character, bonus, item, false);
    for (clsBonus &bonus : character.Conditionals)
        linkWith(character, bonus, item, true);
}

void KIVCharacter::PushRecalcBonus(clsBonus &bonus)
{
    for (clsItem *item : bonus.ItemsIAffect)
        calculation->queue(*item);
}

/// Makes the records of one tag. \a defaultNotes is the condition of those that state none.
static void addBonuses(KIVCharacter &character, ModifierHolder &owner, QStringView tag, bool conditional,
                       const QString &defaultNotes = {})
{
    if (isSwitchedOff(owner))
        return;
    for (const QString &text : elementsOf(owner, tag)) {
        auto bonus = std::make_shared<clsBonus>();
        bonus->Owner = &owner;
        if (!CreateBonusFromText(character, *bonus, text))
            continue;
        if (bonus->Notes.isEmpty())
            bonus->Notes = defaultNotes;
        (conditional ? character.Conditionals : character.Bonuses).add(bonus);
        if (conditional)
            character.CreateConditionalAffectsLinks(*bonus);
        else
            character.CreateBonusAffectsLinks(*bonus);
        character.PushRecalcBonus(*bonus);
    }
}

void KIVCharacter::AddBonusesFromOwner(ModifierHolder &owner)
{
    if (trimBlanks(owner.TagItem(u"inactive")) == u"yes")
        return;
    const QString mitigated = owner.TagItem(u"mitigated");
    if (mitigated.isEmpty() || equalsNoCase(mitigated, u"taboo"))
        addBonuses(*this, owner, u"gives", false);
    else
        AddBonusesFromOwnerAsConditionals(owner);
    AddConditionalsFromOwner(owner);
}

void KIVCharacter::AddConditionalsFromOwner(ModifierHolder &owner) { addBonuses(*this, owner, u"conditional", true); }

void KIVCharacter::AddBonusesFromOwnerAsConditionals(ModifierHolder &owner)
{
    addBonuses(*this, owner, u"gives", true, u"mitigator does not apply"_qs);
}

static void removeBonuses(KIVCharacter &character, ModifierHolder &owner, bool conditional, bool allowRecalc)
{
    CalculationState &state = *character.calculation;
    const auto unlink = [&](clsBonus &bonus) {
        conditional ? character.ClearConditionalAffectsLinks(bonus) : character.ClearBonusAffectsLinks(bonus);
    };
    const std::vector<clsBonus *> given = state.givenBy(owner, conditional);
    if (given.empty())
        return;
    for (auto last = given.rbegin(); last != given.rend(); ++last) {
        (*last)->Value = 0;
        character.PushRecalcBonus(**last);
        unlink(**last);
    }
    // The records are still there, worth nothing, while those who lost them are recalculated.
    if (clsItem *item = allowRecalc ? rootOwnerItem(&owner) : nullptr)
        character.PushTrickle(*item);

    KeyedList<clsBonus> &list = conditional ? character.Conditionals : character.Bonuses;
    for (clsBonus *bonus : state.givenBy(owner, conditional)) {
        unlink(*bonus);
        state.forgetBonus(*bonus, conditional);
        bonus->leave();
        list.removeAt(list.positionOf(bonus));
    }
}

void KIVCharacter::RemoveBonusesFromOwner(ModifierHolder &owner, bool allowRecalc)
{
    removeBonuses(*this, owner, false, allowRecalc);
    RemoveConditionalsFromOwner(owner, allowRecalc);
}

void KIVCharacter::RemoveConditionalsFromOwner(ModifierHolder &owner, bool allowRecalc)
{
    removeBonuses(*this, owner, true, allowRecalc);
}

void KIVCharacter::AddTaboosFromOwner(ModifierHolder &owner)
{
    for (const QString &text : elementsOf(owner, u"taboo"))
        Taboos.add(clsTaboo{&owner, text});
}

void KIVCharacter::RemoveTaboosFromOwner(ModifierHolder &owner)
{
    for (int i = Taboos.count() - 1; i >= 0; --i) {
        if (clsTaboo &taboo = *Taboos.at(i); taboo.Owner == &owner) {
            taboo.Owner = nullptr;
            Taboos.removeAt(i);
        }
    }
}

/// What its bonuses say, as long as they are to have an effect.
static QStringList bonusesSaid(ModifierHolder &owner)
{
    if (trimBlanks(owner.TagItem(u"inactive")) == u"yes" || isSwitchedOff(owner))
        return {};
    QStringList texts = elementsOf(owner, u"gives") + elementsOf(owner, u"conditional");
    texts.removeIf([](const QString &text) { return !text.contains(u' '); }); // refused, as they have no target
    return texts;
}

void renewGiven(KIVCharacter &character, clsItem &item)
{
    if (item.leaving || character.calculation->unfinished.contains(&item))
        return;
    ModifierHolder &owner = item;
    QStringList bonuses;
    for (const bool conditionals : {false, true}) {
        for (const clsBonus *bonus : character.calculation->givenBy(owner, conditionals))
            bonuses += bonus->FullBonusText;
    }
    if (bonuses != bonusesSaid(owner)) {
        character.RemoveBonusesFromOwner(owner, false);
        character.AddBonusesFromOwner(owner);
    }
    QStringList taboos;
    for (const clsTaboo &taboo : character.Taboos) {
        if (taboo.Owner == &owner)
            taboos += taboo.TabooItem;
    }
    if (taboos != elementsOf(owner, u"taboo")) {
        character.RemoveTaboosFromOwner(owner);
        character.AddTaboosFromOwner(owner);
    }
}

void KIVCharacter::DisableItemBonuses(ModifierHolder &owner)
{
    RemoveBonusesFromOwner(owner, true);
    forEachModifier(owner, [this](clsMod &modifier) { RemoveBonusesFromOwner(modifier, true); });
}

void KIVCharacter::EnableItemBonuses(ModifierHolder &owner)
{
    AddBonusesFromOwner(owner);
    forEachModifier(owner, [this](clsMod &modifier) { AddBonusesFromOwner(modifier); });
}

void KIVCharacter::DisableItemTaboos(ModifierHolder &owner)
{
    RemoveTaboosFromOwner(owner);
    forEachModifier(owner, [this](clsMod &modifier) { RemoveTaboosFromOwner(modifier); });
}

void KIVCharacter::EnableItemTaboos(ModifierHolder &owner)
{
    AddTaboosFromOwner(owner);
    forEachModifier(owner, [this](clsMod &modifier) { AddTaboosFromOwner(modifier); });
}

void KIVCharacter::DeActivateItemModsBonuses(ModifierHolder &owner)
{
    for (clsMod &modifier : owner.Mods) {
        modifier.setTagItem(u"inactive", u"yes");
        RemoveBonusesFromOwner(modifier, true);
        DeActivateItemModsBonuses(modifier);
    }
}

void KIVCharacter::ReActivateItemModsBonuses(ModifierHolder &owner)
{
    for (clsMod &modifier : owner.Mods) {
        if (modifier.TagItem(u"inactive").isEmpty())
            continue;
        modifier.DeleteTag(u"inactive");
        AddBonusesFromOwner(modifier);
        ReActivateItemModsBonuses(modifier);
    }
}

KIVCharacter::TagBonuses KIVCharacter::GetApplicableCharTargetTagBonuses(QStringView targetTag) const
{
    const QString wanted = targetTag.toString().toLower();
    TagBonuses sums;
    for (const clsBonus *bonus : AffectedByBonuses) {
        if (bonus->TargetTag != wanted || bonus->Value == 0)
            continue;
        if (bonus->Affects == u"otherstring" && !bonus->isMultiplier())
            sums.text += bonus->StringValue;
        else if (bonus->Affects == u"other" && bonus->isMultiplier())
            sums.multiply = Money::fromDouble(sums.multiply.toDouble() * bonus->Value);
        else if (bonus->Affects == u"other")
            sums.add = Money::fromDouble(sums.add.toDouble() + bonus->Value);
    }
    return sums;
}
