#include "characterobject.h"
#include "calc/traitcalculation.h"
#include "traitobjects.h"

namespace {

using O = TraitObject;
using M = HostMember<O>;

TraitCalculation calculation(O &trait) { return {trait.character(), *trait}; }

template<auto Field>
constexpr M field(const char *name)
{
    return fieldMember<O, Field>(name);
}

/// A sum of bonuses. Each of them writes its lines into the lists of explanations.
template<auto Sum>
constexpr M sumMember(const char *name)
{
    return M::method(name, 0, 0, [](O &t, Arguments &) -> Value { return scriptValue((calculation(t).*Sum)()); });
}

template<auto Sum>
constexpr M targetSumMember(const char *name)
{
    return M::method(name, 1, 1, [](O &t, Arguments &a) -> Value { return scriptValue((calculation(t).*Sum)(a.text(0))); });
}

template<auto Test>
constexpr M bonusTest(const char *name)
{
    return M::method(name, 1, 1, [](O &t, Arguments &a) -> Value { return (calculation(t).*Test)(bonusArgument(a, 0)); });
}

template<auto Step>
constexpr M stepMember(const char *name)
{
    return M::method(name, 0, 0, [](O &t, Arguments &) { (calculation(t).*Step)(); });
}

template<auto List>
constexpr M lineMember(const char *name)
{
    return M::property(name, 1, 1, [](O &t, Arguments &a) -> Value { return ((*t).*List).value(positionArgument(a, 0)); });
}

template<auto List>
constexpr M lineCountMember(const char *name)
{
    return M::property(name, [](O &t, Arguments &) -> Value { return Value::fromLong(int(((*t).*List).size())); });
}

template<auto List>
constexpr M traitLinks(const char *name)
{
    return M::property(name, [](O &t, Arguments &) -> Value { return linkedTraits(t.scope, (*t).*List); });
}

template<auto List>
constexpr M bonusLinks(const char *name)
{
    return M::property(name, [](O &t, Arguments &) -> Value { return linkedBonuses(t.scope, (*t).*List); });
}

/// DamageModeName(Index) and its kin.
template<auto Part>
constexpr M modeMember(const char *name)
{
    return M::property(name, 1, 1, [](O &t, Arguments &a) -> Value { return ((*t).*Part)(a.integer(0)); });
}

Money moneyArgument(const Arguments &a, int position) { return Money::fromUnits(a[position].variable().toCurrency()); }

/// (…, TagMult, TagBonus, TagBonusString)
TraitCalculation::TagBonuses bonusesArgument(const Arguments &a, int first)
{
    return {.add = moneyArgument(a, first + 1), .multiply = moneyArgument(a, first), .text = a.text(first + 2)};
}

template<auto Name>
constexpr M expandedName(const char *name)
{
    return M::property(name, 0, 1, [](O &t, Arguments &a) -> Value { return ((*t).*Name)(a.boolean(0, false)); });
}

Value segment(O &trait, Arguments &a, bool (clsItem::*change)(QStringView, QString &))
{
    QString old;
    const bool isWhole = ((*trait).*change)(a.text(0), old);
    if (a.count() > 1)
        a.assign(1, old);
    return isWhole;
}

/// The trait stays in the lists of its character, so it keeps what it is filed under.
Value clear(O &t, Arguments &)
{
    KIVCharacter &character = t.character();
    character.RemoveBonusesFromOwner(*t, true);
    character.RemoveTaboosFromOwner(*t);
    character.RemoveModsFromOwner(*t);
    character.ClearAffectsLinks(*t);
    t->setNames({}, {});
    const int key = t->IDKey();
    const int type = t->ItemType();
    t->Clear();
    t->setIDKey(key);
    t->setItemType(type);
    t->setOwner(&character);
    character.CreateAffectsLinks(*t);
    return {};
}

// clang-format off
constexpr M traitMembers[] = {
    M::property("Mods", [](O &t, Arguments &) -> Value { return modifierList(t.scope, *t); }),
    traitLinks<&clsItem::Affects>("Affects"),
    bonusLinks<&clsItem::AffectsBonuses>("AffectsBonuses"),
    bonusLinks<&clsItem::AffectsConditionals>("AffectsConditionals"),
    bonusLinks<&clsItem::AffectedByBonuses>("AffectedByBonuses"),
    bonusLinks<&clsItem::AffectedByConditionals>("AffectedByConditionals"),
    M::property("AffectedByChar", [](O &t, Arguments &) -> Value { return t->AffectedByChar ? -1 : 0; }),
    M::property("Owner", [](O &t, Arguments &) -> Value { return CharacterObject::of(t.scope); }),
    M::property("IDKey", [](O &t, Arguments &) -> Value { return Value::fromLong(t->IDKey()); }),
    M::property("ItemType", [](O &t, Arguments &) -> Value { return t->ItemType(); }),
    M::property("Name", [](O &t, Arguments &) -> Value { return t->Name(); },
                [](O &t, Arguments &, const Value &v) { t->setTagItem(u"name", v.toText()); }),
    M::property("NameExt", [](O &t, Arguments &) -> Value { return t->NameExt(); },
                [](O &t, Arguments &, const Value &v) { t->setTagItem(u"nameext", v.toText()); }),
    readMemberOf<O, &clsItem::LCaseName>("LCaseName"),
    readMemberOf<O, &clsItem::LCaseNameExt>("LCaseNameExt"),
    readMemberOf<O, &clsItem::FullName>("FullName"),
    readMemberOf<O, &clsItem::FullNameTL>("FullNameTL"),
    expandedName<&clsItem::FullNameExpanded>("FullNameExpanded"),
    expandedName<&clsItem::FullNameTLExpanded>("FullNameTLExpanded"),
    expandedName<&clsItem::ExpandedModCaptions>("ExpandedModCaptions"),
    field<&clsItem::Flag>("Flag"),
    M::property("ParentKey", [](O &t, Arguments &) -> Value { return t->ParentKey; },
                [](O &t, Arguments &, const Value &v) { t->setTagItem(u"parentkey", v.toText()); }),
    M::property("ChildKeyList", [](O &t, Arguments &) -> Value { return t->ChildKeyList; },
                [](O &t, Arguments &, const Value &v) { t->setTagItem(u"childkeylist", v.toText()); }),
    field<&clsItem::BasePoints>("BasePoints"),
    field<&clsItem::Points>("Points"),
    field<&clsItem::BaseLevel>("BaseLevel"),
    field<&clsItem::Level>("Level"),
    M::property("RType", [](O &t, Arguments &) -> Value { return t->SkillType; },
                [](O &t, Arguments &, const Value &v) { t->setTagItem(u"type", v.toText()); }),
    M::property("SkillType", [](O &t, Arguments &) -> Value { return t->SkillType; },
                [](O &t, Arguments &, const Value &v) { t->setTagItem(u"type", v.toText()); }),
    field<&clsItem::Score>("Score"),
    field<&clsItem::MultPoints>("MultPoints"),
    field<&clsItem::DefaultPoints>("DefPoints"),
    field<&clsItem::DefaultPoints>("DefaultPoints"),
    field<&clsItem::BonusPoints>("BonusPoints"),
    field<&clsItem::SystemBonusPoints>("SysPoints"),
    field<&clsItem::SystemBonusPoints>("SystemBonusPoints"),
    field<&clsItem::ExtraPoints>("ExtraPoints"),
    field<&clsItem::ApplicablePoints>("AppPoints"),
    field<&clsItem::ApplicablePoints>("ApplicablePoints"),
    field<&clsItem::PreModsPoints>("PreModsPoints"),
    field<&clsItem::needsMet>("NeedsCheck"),
    field<&clsItem::tabooFailed>("TabooFailed"),
    M::property("Maneuver", [](O &t, Arguments &) -> Value { return t->Maneuver; }),

    M::property("TagItem", 1, 1, [](O &t, Arguments &a) -> Value { return t->TagItem(a.text(0)); },
                [](O &t, Arguments &a, const Value &v) { t->setTagItem(a.text(0), v.toText()); }),
    M::property("TagList", [](O &t, Arguments &) -> Value { return t->TagList(); },
                takeTags<O, &clsItem::NewTagList>),
    M::property("TagListNoFill", [](O &t, Arguments &) -> Value { return t->TagListNoFill(); }),
    M::property("TagListForSaving", [](O &t, Arguments &) -> Value { return t->TagListForSaving(); }),
    M::method("NewTagList", 1, 1, takeTagsArgument<O, &clsItem::NewTagList>),
    M::method("AppendToTagList", 1, 1, takeTagsArgument<O, &clsItem::AppendToTagList>),
    M::method("DeleteTag", 1, 1, [](O &t, Arguments &a) { t->DeleteTag(a.text(0)); }),
    M::method("TagListSegmentReplace", 1, 2,
              [](O &t, Arguments &a) -> Value { return segment(t, a, &clsItem::TagListSegmentReplace); }),
    M::method("TagListSegmentInsert", 1, 2,
              [](O &t, Arguments &a) -> Value { return segment(t, a, &clsItem::TagListSegmentInsert); }),
    M::method("AddChild", 1, 1,
              [](O &t, Arguments &a) {
                  t.character().addChild(*t, a.text(0));
              }),
    M::method("RemoveChild", 1, 1, [](O &t, Arguments &a) { t->RemoveChild(a.text(0)); }),
    M::method("Clear", 0, 0, clear),
    M::method("TerminateMods", 1, 1, [](O &t, Arguments &a) { t.character().RemoveModsFromOwner(holderArgument(a, 0)); }),

    M::method("Calculate", 0, 0, [](O &t, Arguments &) { t.character().calculate(*t); }),
    stepMember<&TraitCalculation::Increment>("Increment"),
    stepMember<&TraitCalculation::Decrement>("Decrement"),
    M::method("SetScoreTo", 1, 1,
              [](O &t, Arguments &a) -> Value { return calculation(t).SetScoreTo(a.number(0)); }),
    M::method("SetOptionalSpecialtyStatus", 1, 1,
              [](O &t, Arguments &a) { calculation(t).SetOptionalSpecialtyStatus(a.boolean(0)); }),
    M::method("ReturnSkillTypeIndexFromName", 1, 1,
              [](O &t, Arguments &a) -> Value { return t.character().skillTypeIndex(a.text(0)) + 1; }),
    M::method("CalcStatPoints", 1, 2,
              [](O &t, Arguments &a) -> Value {
                  return scriptValue(calculation(t).CalcStatPoints(a.integer(0), a.boolean(1, false)));
              }),
    M::method("ReturnLevelForPoints", 1, 2,
              [](O &t, Arguments &a) -> Value {
                  return scriptValue(calculation(t).ReturnLevelForPoints(moneyArgument(a, 0), a.boolean(1, true)));
              }),
    M::property("LevelName", [](O &t, Arguments &) -> Value { return calculation(t).LevelName(); }),
    M::property("LevelCaption", [](O &t, Arguments &) -> Value { return calculation(t).LevelCaption(); }),

    sumMember<&TraitCalculation::CalcApplicableSysBonus>("CalcApplicableSysBonus"),
    sumMember<&TraitCalculation::ConditionalApplicableSysBonus>("ConditionalApplicableSysBonus"),
    sumMember<&TraitCalculation::CalcApplicablePointMult>("CalcApplicablePointMult"),
    sumMember<&TraitCalculation::ConditionalApplicablePointMult>("ConditionalApplicablePointMult"),
    sumMember<&TraitCalculation::CalcApplicableLevelMult>("CalcApplicableLevelMult"),
    sumMember<&TraitCalculation::ConditionalApplicableLevelMult>("ConditionalApplicableLevelMult"),
    sumMember<&TraitCalculation::CalcApplicableSysPoints>("CalcApplicableSysPoints"),
    sumMember<&TraitCalculation::ConditionalApplicableSysPoints>("ConditionalApplicableSysPoints"),
    sumMember<&TraitCalculation::UpdateMyBonuses>("UpdateMyBonuses"),
    sumMember<&TraitCalculation::UpdateMyConditionals>("UpdateMyConditionals"),
    targetSumMember<&TraitCalculation::CalcApplicableTargetTagMult>("CalcApplicableTargetTagMult"),
    targetSumMember<&TraitCalculation::CalcApplicableTargetTagBonus>("CalcApplicableTargetTagBonus"),
    targetSumMember<&TraitCalculation::CalcApplicableTargetTagMultString>("CalcApplicableTargetTagMultString"),
    targetSumMember<&TraitCalculation::CalcApplicableTargetTagBonusString>("CalcApplicableTargetTagBonusString"),
    M::method("GetApplicableTargetTagBonuses", 1, 4,
              [](O &t, Arguments &a) {
                  assignBonuses(a, calculation(t).GetApplicableTargetTagBonuses(a.text(0)));
              }),
    M::method("CalcTagValueWithBonuses", 5, 6,
              [](O &t, Arguments &a) -> Value {
                  QString value = a.text(1);
                  const QString result = calculation(t).CalcTagValueWithBonuses(a.integer(0), value, bonusesArgument(a, 2),
                                                                                a.boolean(5, false));
                  a.assign(1, value);
                  return result;
              }),
    M::method("CalcTagValueWithBonusesKeepingSuffixText", 4, 6,
              [](O &t, Arguments &a) -> Value {
                  QString value = a.text(0);
                  const QString result = calculation(t).CalcTagValueWithBonusesKeepingSuffixText(
                      value, bonusesArgument(a, 1), a.integer(4, 0), a.boolean(5, false));
                  a.assign(0, value);
                  return result;
              }),
    M::method("CalcTagItemScore", 5, 5,
              [](O &t, Arguments &a) -> Value {
                  QString value = a.text(1);
                  const Money result = calculation(t).CalcTagItemScore(a.integer(0), value, bonusesArgument(a, 2));
                  a.assign(1, value);
                  return scriptValue(result);
              }),

    bonusTest<&TraitCalculation::BonusAppliesByRef>("BonusAppliesByRef"),
    bonusTest<&TraitCalculation::UnmarkedBonusAppliesByRef>("UnmarkedBonusAppliesByRef"),
    bonusTest<&TraitCalculation::ConditionalAppliesByRef>("ConditionalAppliesByRef"),
    bonusTest<&TraitCalculation::UnmarkedConditionalAppliesByRef>("UnmarkedConditionalAppliesByRef"),
    M::method("GetBonusAffectsFlag", 1, 1,
              [](O &t, Arguments &a) -> Value { return calculation(t).GetBonusAffectsFlag(a.text(0)); }),
    M::method("SetBonusAffectsFlag", 1, 1, [](O &t, Arguments &a) { calculation(t).SetBonusAffectsFlag(a.text(0)); }),
    M::method("ClearBonusAffectsFlag", 1, 1, [](O &t, Arguments &a) { calculation(t).ClearBonusAffectsFlag(a.text(0)); }),
    lineCountMember<&clsItem::BonusListItems>("BonusListItemsCount"),
    lineCountMember<&clsItem::ConditionalListItems>("ConditionalListItemsCount"),
    lineMember<&clsItem::BonusListItems>("BonusListItems"),
    lineMember<&clsItem::ConditionalListItems>("ConditionalListItems"),

    M::property("DamageModesCount", [](O &t, Arguments &) -> Value { return t->DamageModesCount(); }),
    modeMember<&clsItem::DamageModeName>("DamageModeName"),
    modeMember<&clsItem::DamageModeDamage>("DamageModeDamage"),
    modeMember<&clsItem::DamageModeType>("DamageModeType"),
    M::property("DamageModeTagItem", 2, 2,
                [](O &t, Arguments &a) -> Value { return t->DamageModeTagItem(a.integer(0), a.text(1)); }),
    M::method("DamageModeTagItemCount", 1, 1,
              [](O &t, Arguments &a) -> Value { return t->DamageModeTagItemCount(a.text(0)); }),
    M::method("DamageModeTagItemAt", 1, 2,
              [](O &t, Arguments &a) -> Value { return t->DamageModeTagItemAt(a.text(0), a.integer(1, 0)); }),
    M::method("DamageModeTagItemSet", 3, 3,
              [](O &t, Arguments &a) {
                  if (a.integer(0) > 32767) // every mode up to this one gets a value
                      throw ScriptError(ScriptError::Overflow);
                  t->DamageModeTagItemSet(a.integer(0), a.text(1), a.text(2));
              }),
    M::method("AddNewMode", 1, 1, [](O &t, Arguments &a) -> Value { return calculation(t).AddNewMode(a.text(0)); }),
};
// clang-format on

} // namespace

std::span<const M> TraitObject::members() { return traitMembers; }
