#include "recordobjects.h"

#include "traitobjects.h"

namespace {

template<class O>
using Member = HostMember<O>;

constexpr Member<TabooObject> tabooMembers[] = {
    Member<TabooObject>::property("Owner", [](TabooObject &t, Arguments &) -> Value { return holderValue(t.scope, t->Owner); }),
    fieldMember<TabooObject, &clsTaboo::TabooItem>("TabooItem"),
};

constexpr Member<CategoryObject> categoryMembers[] = {
    fieldMember<CategoryObject, &clsCategory::Name>("Name"),
    fieldMember<CategoryObject, &clsCategory::Code>("Code"),
    fieldMember<CategoryObject, &clsCategory::ItemType>("ItemType"),
};

constexpr Member<ReferenceObject> referenceMembers[] = {
    fieldMember<ReferenceObject, &clsRefItem::Name>("Name"),
    fieldMember<ReferenceObject, &clsRefItem::NameExt>("NameExt"),
    fieldMember<ReferenceObject, &clsRefItem::ItemType>("ItemType"),
    fieldMember<ReferenceObject, &clsRefItem::Group>("Group"),
};

using S = SkillTypeObject;
constexpr Member<S> skillTypeMembers[] = {
    fieldMember<S, &clsSkillCosts::Name>("Name"),
    Member<S>::property(
        "Costs", [](S &s, Arguments &) -> Value { return s->Costs(); },
        [](S &s, Arguments &, const Value &v) { s->setCosts(v.toText()); }),
    Member<S>::property(
        "Adds", [](S &s, Arguments &) -> Value { return s->Adds(); },
        [](S &s, Arguments &, const Value &v) { s->setAdds(v.toText()); }),
    fieldMember<S, &clsSkillCosts::Base>("BaseAdj"),
    fieldMember<S, &clsSkillCosts::Base>("Base"),
    fieldMember<S, &clsSkillCosts::DefaultStat>("DefaultStat"),
    fieldMember<S, &clsSkillCosts::MinCost>("MinCost"),
    fieldMember<S, &clsSkillCosts::CostDiff>("CostDiff"),
    fieldMember<S, &clsSkillCosts::AddDiff>("AddDiff"),
    fieldMember<S, &clsSkillCosts::ZeroPointsOkay>("ZeroPointsOkay"),
    fieldMember<S, &clsSkillCosts::SubZero>("SubZero"),
    fieldMember<S, &clsSkillCosts::RelName>("RelName"),
    Member<S>::method("LevelCost", 1, 1, [](S &s, Arguments &a) -> Value { return scriptValue(s->LevelCost(a.integer(0))); }),
    Member<S>::method("LevelAdds", 1, 1, [](S &s, Arguments &a) -> Value { return s->LevelAdds(a.integer(0)); }),
    Member<S>::method("ReturnStepForCost", 1, 1,
                      [](S &s, Arguments &a) -> Value {
                          return s->ReturnStepForCost(Money::fromUnits(a[0].variable().toCurrency()));
                      }),
};

constexpr Member<DamageRowObject> damageRowMembers[] = {
    fieldMember<DamageRowObject, &clsBasicDamage::ST>("ST"),
    fieldMember<DamageRowObject, &clsBasicDamage::THBase>("THBase"),
    fieldMember<DamageRowObject, &clsBasicDamage::THAdd>("THAdd"),
    fieldMember<DamageRowObject, &clsBasicDamage::SWBase>("SWBase"),
    fieldMember<DamageRowObject, &clsBasicDamage::SWAdd>("SWAdd"),
};

constexpr Member<DamageBreakObject> damageBreakMembers[] = {
    fieldMember<DamageBreakObject, &clsDamageBreak::Break>("Break"),
    fieldMember<DamageBreakObject, &clsDamageBreak::AddDice>("AddDice"),
    fieldMember<DamageBreakObject, &clsDamageBreak::Subtract>("Subtract"),
};

using L = LocationObject;
constexpr Member<L> locationMembers[] = {
    Member<L>::property("Owner",
                        [](L &l, Arguments &) -> Value {
                            return l->Owner ? BodyObject::of(l.scope, l->Owner->weak_from_this().lock()) : Value::nothing();
                        }),
    fieldMember<L, &clsBodyItem::Name>("Name"),
    Member<L>::property(
        "DB", [](L &l, Arguments &) -> Value { return l->DB(); },
        [](L &l, Arguments &, const Value &v) { l->setDB(v.toText()); }),
    Member<L>::property(
        "DR", [](L &l, Arguments &) -> Value { return l->DR(); },
        [](L &l, Arguments &, const Value &v) { l->setDR(v.toText()); }),
    fieldMember<L, &clsBodyItem::HP>("HP"),
    fieldMember<L, &clsBodyItem::Group>("Group"),
    fieldMember<L, &clsBodyItem::BaseDB>("BaseDB"),
    fieldMember<L, &clsBodyItem::BaseDR>("BaseDR"),
    fieldMember<L, &clsBodyItem::BaseHP>("BaseHP"),
    fieldMember<L, &clsBodyItem::Display>("Display"),
    fieldMember<L, &clsBodyItem::PosX>("PosX"),
    fieldMember<L, &clsBodyItem::PosY>("PosY"),
    fieldMember<L, &clsBodyItem::Freeze>("Freeze"),
    fieldMember<L, &clsBodyItem::Expanded>("Expanded"),
    fieldMember<L, &clsBodyItem::Cat>("Cat"),
    actionMember<L, &clsBodyItem::InitializeData>("InitializeData"),
    Member<L>::method("CopyTo", 1, 1,
                      [](L &l, Arguments &a) {
                          const auto target = dynamic_cast<L *>(a.object(0));
                          if (!target)
                              throw ScriptError(ScriptError::TypeMismatch);
                          l->CopyTo(**target);
                      }),
};

/// The locations, with the forgiving look-up that bodies have.
Shared<ListObject> locations(const BodyObject &body)
{
    const std::shared_ptr<clsBody> list = (*body).shared_from_this();
    const Scope scope = body.scope;
    return makeShared<ListObject>(ListObject::Source{
        .count = [list] { return list->count(); },
        .at = [list, scope](int i) { return LocationObject::of(scope, list->share(i)); },
        .find = [list](const QString &key) { return list->positionOf(key); },
        .remove = [list](int i) { list->removeAt(i); },
        .forgives = ListObject::UnknownKeys,
        .error = &scope->errors[list.get()],
    });
}

using B = BodyObject;
// clang-format off
constexpr Member<B> bodyMembers[] = {
    Member<B>::property("Count", [](B &b, Arguments &) -> Value { return Value::fromLong(b->count()); }),
    Member<B>::property("Item", 1, 1, [](B &b, Arguments &a) -> Value { return locations(b)->item(a[0]); }).standard(),
    Member<B>::method("Add", 2, 2, [](B &b, Arguments &a) { locations(b)->add(a[0], a.text(1)); }),
    Member<B>::method("Remove", 1, 1, [](B &b, Arguments &a) { locations(b)->remove(a[0]); }),
    Member<B>::property("Error", [](B &b, Arguments &) -> Value { return locations(b)->error(); }),
    actionMember<B, &clsBody::Clear>("Clear"),
};
// clang-format on

/// A copy: scripts have no entries but those of a log.
clsLogEntry logEntryOf(const Value &value)
{
    const auto entry = dynamic_cast<LogEntryObject *>(value.variable().toObject());
    if (!entry)
        throw ScriptError(ScriptError::TypeMismatch);
    return **entry;
}

using C = CampaignObject;
// clang-format off
constexpr Member<C> campaignMembers[] = {
    Member<C>::property("Log",
                        [](C &c, Arguments &) -> Value {
                            QList<clsLogEntry> &log = c->Log;
                            return tableOf<LogEntryObject>(
                                c.scope, [&log](int i) { log.removeAt(i); },
                                [&log](const Value &entry) { log.append(logEntryOf(entry)); });
                        }),
    Member<C>::method("Clear", 0, 0, [](C &c, Arguments &) { c->Clear(c.character().config()); }),
    Member<C>::property("BasePoints", [](C &c, Arguments &) -> Value { return scriptValue(c->BasePoints); },
                        [](C &c, Arguments &, const Value &v) { takeValue(c->BasePoints, v); c->Calculate(); }),
    fieldMember<C, &clsCampaignInfo::DisadLimit>("DisadLimit"),
    fieldMember<C, &clsCampaignInfo::QuirkLimit>("QuirkLimit"),
    Member<C>::property("LoggedPoints", [](C &c, Arguments &) -> Value { return scriptValue(c->LoggedPoints()); },
                        [](C &c, Arguments &, const Value &) { c->Calculate(); }), // only the log says them
    Member<C>::property("OtherPoints", [](C &c, Arguments &) -> Value { return scriptValue(c->OtherPoints()); },
                        [](C &c, Arguments &, const Value &v) { c->setOtherPoints(Money::fromUnits(v.toCurrency())); }),
    fieldMember<C, &clsCampaignInfo::TotalPoints>("TotalPoints"),
    actionMember<C, &clsCampaignInfo::Calculate>("Calculate"),
    fieldMember<C, &clsCampaignInfo::Name>("Name"),
    fieldMember<C, &clsCampaignInfo::BaseTL>("BaseTL"),
};
// clang-format on

using E = LogEntryObject;
constexpr Member<E> logEntryMembers[] = {
    fieldMember<E, &clsLogEntry::EntryDate>("EntryDate"),
    fieldMember<E, &clsLogEntry::CharPoints>("CharPoints"),
    fieldMember<E, &clsLogEntry::Caption>("Caption"),
    fieldMember<E, &clsLogEntry::Notes>("Notes"),
    fieldMember<E, &clsLogEntry::Flag>("Flag"),
    Member<E>::property(
        "SortDate", [](E &e, Arguments &) -> Value { return (*e).SortDate(); }, [](E &, Arguments &, const Value &) {}),
    Member<E>::property(
        "DateMedium", [](E &e, Arguments &) -> Value { return (*e).DateMedium(); }, [](E &, Arguments &, const Value &) {}),
    fieldMember<E, &clsLogEntry::CampaignDate>("CampaignDate"),
};

constexpr Member<TokensObject> tokensMembers[] = {
    Member<TokensObject>::property("Count", [](TokensObject &t, Arguments &) -> Value { return Value::fromLong(t->Count()); }),
    Member<TokensObject>::method("Clear", 0, 0, [](TokensObject &t, Arguments &) { t.character().CachedTokens.Clear(); }),
};

} // namespace

Enumerator BodyObject::enumerator() { return locations(*this)->enumerator(); }

template<> std::span<const HostMember<TabooObject>> TabooObject::members() { return tabooMembers; }
template<> std::span<const HostMember<CategoryObject>> CategoryObject::members() { return categoryMembers; }
template<> std::span<const HostMember<ReferenceObject>> ReferenceObject::members() { return referenceMembers; }
template<> std::span<const HostMember<SkillTypeObject>> SkillTypeObject::members() { return skillTypeMembers; }
template<> std::span<const HostMember<DamageRowObject>> DamageRowObject::members() { return damageRowMembers; }
template<> std::span<const HostMember<DamageBreakObject>> DamageBreakObject::members() { return damageBreakMembers; }
template<> std::span<const HostMember<LocationObject>> LocationObject::members() { return locationMembers; }
std::span<const HostMember<BodyObject>> BodyObject::members() { return bodyMembers; }
template<> std::span<const HostMember<CampaignObject>> CampaignObject::members() { return campaignMembers; }
template<> std::span<const HostMember<LogEntryObject>> LogEntryObject::members() { return logEntryMembers; }
template<> std::span<const HostMember<TokensObject>> TokensObject::members() { return tokensMembers; }
