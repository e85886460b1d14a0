#include "characterobject.h"

#include "characterfacade.h"
#include "directives/traitdirectives.h"
#include "files/characterfile.h"
#include "recordobjects.h"
#include "scriptfiles.h"
#include "traitobjects.h"
#include "traitordering.h"

#include <ranges>

namespace {

using O = CharacterObject;
using M = HostMember<O>;

// Lists

/// A list whose members are shared records.
template<class RecordFacade, class List>
ListObject::Source recordSource(const Scope &scope, const List &list)
{
    return {
        .count = [&list] { return int(list.count()); },
        .at = [&list, scope](int i) { return RecordFacade::of(scope, list.share(i)); },
        .find = [&list](const QString &key) { return list.positionOf(QStringView(key)); },
        .isAlive = [scope] { return bool(scope->character); },
    };
}

Value traitList(const Scope &scope, clsSortedItemCollection &list)
{
    std::shared_ptr<TraitOrdering> &order = scope->orders[&list];
    if (!order)
        order = std::make_shared<TraitOrdering>();
    ListObject::Source source = recordSource<TraitObject>(scope, list);
    source.typeName = "clsSortedItemCollection";
    source.forgives = ListObject::Anything;
    source.error = &scope->errors[&list];
    source.remove = [&list, scope](int i) { scope->character->RemoveItem(*list.at(i)); };
    source.orderBy = [order](const QString &format) { order->OrderBy(format); };
    source.orderItems = [order, &list] { order->OrderItems(list); };
    source.ordered = [order](int place) {
        return place >= 0 && place < int(order->positions().size()) ? order->positions()[size_t(place)] : -1;
    };
    return makeShared<ListObject>(std::move(source));
}

Value listsByType(const Scope &scope)
{
    auto &lists = scope->character->ItemsByType;
    return makeShared<ListObject>(ListObject::Source{
        .count = [] { return ItemTypes::Count - 1; },
        .at = [scope, &lists](int i) { return traitList(scope, lists[size_t(i) + 1]); },
        .find =
            [](const QString &key) {
                const int type = key.startsWith(u'k', Qt::CaseInsensitive) ? QStringView(key).sliced(1).toInt() : 0;
                return type >= 1 && type < ItemTypes::Count ? type - 1 : -1;
            },
        .isAlive = [scope] { return bool(scope->character); },
    });
}

template<auto List, class RecordFacade>
constexpr M recordList(const char *name)
{
    return M::property(name, [](O &c, Arguments &) -> Value {
        return makeShared<ListObject>(recordSource<RecordFacade>(c.scope, (*c).*List));
    });
}

// Fields

template<auto Field>
constexpr M field(const char *name)
{
    return fieldMember<O, Field>(name);
}

template<auto Rule>
constexpr M ruleMember(const char *name)
{
    return M::property(
        name, [](O &c, Arguments &) -> Value { return scriptValue(c->Rules.*Rule); },
        [](O &c, Arguments &, const Value &v) { takeValue(c->Rules.*Rule, v); });
}

/// PD(Index): a text for each part of the body, from 0. Others read "0" and can't be set.
template<auto Texts>
constexpr M protectionMember(const char *name)
{
    return M::property(
        name, 1, 1,
        [](O &c, Arguments &a) -> Value {
            const auto &texts = (*c).*Texts;
            const int part = a.integer(0);
            return part >= 0 && part < int(texts.size()) ? texts[size_t(part)] : u"0"_qs;
        },
        [](O &c, Arguments &a, const Value &v) {
            auto &texts = (*c).*Texts;
            if (const int part = a.integer(0); part >= 0 && part < int(texts.size()))
                texts[size_t(part)] = v.toText();
        });
}

int typeArgument(const Arguments &a, int position)
{
    const int type = a.integer(position);
    if (type < 0 || type >= ItemTypes::Count)
        throw ScriptError(ScriptError::SubscriptOutOfRange);
    return type;
}

/// A script counts the alternative sheets from 1.
QString *alternativeSheet(O &c, const Arguments &a)
{
    const int index = positionArgument(a, 0);
    return index >= 0 && index < c->AltFlexFiles.size() ? &c->AltFlexFiles[index] : nullptr;
}

// Methods on a trait that is given by its collection key. An unknown key does nothing.

template<auto Method>
constexpr M onKey(const char *name)
{
    return M::method(name, 1, 1, [](O &c, Arguments &a) {
        if (clsItem *item = c->Items.item(a.text(0)))
            ((*c).*Method)(*item);
    });
}

/// The same on what \a argument takes: a trait, a modifier or a bonus.
template<auto argument, auto Method>
constexpr M on(const char *name)
{
    return M::method(name, 1, 1, [](O &c, Arguments &a) { ((*c).*Method)(argument(a, 0)); });
}

template<auto Method>
constexpr M removalMember(const char *name)
{
    return M::method(name, 1, 2, [](O &c, Arguments &a) { ((*c).*Method)(holderArgument(a, 0), a.boolean(1, false)); });
}

template<auto Method>
constexpr M action(const char *name)
{
    return actionMember<O, Method>(name);
}

/// Positions of traits, from 1; 0 is none.
template<auto Search>
constexpr M positionMember(const char *name)
{
    return M::method(name, 1, 3, [](O &c, Arguments &a) -> Value {
        return Value::fromLong(((*c).*Search)(a.text(0), a.integer(1, 0), std::max(1, a.integer(2, 1)) - 1) + 1);
    });
}

/// The same with the type first.
template<auto Search>
constexpr M typedPositionMember(const char *name)
{
    return M::property(name, 3, 3, [](O &c, Arguments &a) -> Value {
        return Value::fromLong(((*c).*Search)(a.text(1), a.integer(0), std::max(1, a.integer(2)) - 1) + 1);
    });
}

/// One entry for each trait of a type, from position 1.
template<class ValueOf>
Value traitArray(O &c, Arguments &a, ValueOf valueOf)
{
    QList<Value> values{Value()};
    const int type = typeArgument(a, 0);
    for (int i = 0; i < c->Items.count(); ++i) {
        if (const clsItem &item = *c->Items.at(i); item.ItemType() == type)
            values.append(valueOf(item, i));
    }
    return Value::fromList(values);
}

Value needsCheck(O &c, Arguments &a)
{
    clsItem *item = c->Items.item(a.text(0));
    if (!item)
        return true;
    QString stillNeeds;
    const bool areMet = c->ItemNeedsCheck(*item, &stillNeeds, a.boolean(2, false), a.boolean(3, false));
    if (!areMet && a.count() > 1)
        a.assign(1, stillNeeds);
    return areMet;
}

KIVCharacter::Adding addingArguments(const Arguments &a, int first)
{
    return {a.text(first, {}), a.boolean(first + 1, false), a.boolean(first + 2, false), a.boolean(first + 3, false)};
}

template<class Sort>
Value sortKeys(Arguments &a, Sort sort)
{
    a.assign(0, sort(a.text(0)));
    return {};
}

// What traits do to others when they join. A sheet may do it again for any of them.

template<void (TraitDirectives::*Handler)(clsItem &)>
constexpr M directive(const char *name)
{
    return M::method(name, 1, 1, [](O &c, Arguments &a) { (TraitDirectives(*c).*Handler)(traitArgument(a, 0)); });
}

/// An array of keys whose place 0 is not used.
QList<int> keysArgument(const Arguments &a, int position)
{
    QList<int> keys;
    for (const Value &key : a[position].elements())
        keys += key.toInt();
    return keys.sliced(std::min<qsizetype>(1, keys.size()));
}

// clang-format off
constexpr M characterMembers[] = {
    M::property("Items", [](O &c, Arguments &) -> Value { return traitList(c.scope, c->Items); }),
    M::property("ItemsByType", [](O &c, Arguments &) -> Value { return listsByType(c.scope); }),
    recordList<&KIVCharacter::Bonuses, BonusObject>("Bonuses"),
    recordList<&KIVCharacter::Conditionals, BonusObject>("Conditionals"),
    recordList<&KIVCharacter::Taboos, TabooObject>("Taboos"),
    recordList<&KIVCharacter::SkillTypes, SkillTypeObject>("SkillTypes"),
    M::property("AffectedByBonuses",
                [](O &c, Arguments &) -> Value { return linkedBonuses(c.scope, c->AffectedByBonuses); }),
    M::property("AffectedByConditionals",
                [](O &c, Arguments &) -> Value { return linkedBonuses(c.scope, c->AffectedByConditionals); }),
    M::property("Cats",
                [](O &c, Arguments &) -> Value {
                    ListObject::Source source = recordSource<CategoryObject>(c.scope, c->Cats);
                    source.typeName = "clsSortedCatCollection";
                    source.typeCount = [&cats = c->Cats](int type) { return cats.TypeCount(type); };
                    return makeShared<ListObject>(std::move(source));
                }),
    M::property("Groups",
                [](O &c, Arguments &) -> Value {
                    ListObject::Source source = recordSource<ReferenceObject>(c.scope, c->Groups);
                    source.typeName = "clsSortedRefCollection";
                    source.reference = [&groups = c->Groups](const QStringList &names, int type) {
                        return names.size() < 3 ? groups.itemPositionNoExt(names[0], names[1], type)
                                                : groups.itemPosition(names[0], names[1], names[2], type);
                    };
                    return makeShared<ListObject>(std::move(source));
                }),
    M::property("BasicDamageList",
                [](O &c, Arguments &) -> Value { return tableOf<DamageRowObject>(c.scope); }),
    M::property("DamageBreaks",
                [](O &c, Arguments &) -> Value { return tableOf<DamageBreakObject>(c.scope); }),
    M::property("Campaign", [](O &c, Arguments &) -> Value { return CampaignObject::of(c.scope, borrowed(c->Campaign)); }),
    M::property("Body", [](O &c, Arguments &) -> Value { return BodyObject::of(c.scope, c->Body); }),
    M::property("CachedTokens",
                [](O &c, Arguments &) -> Value {
                    return TokensObject::of(c.scope, borrowed<const clsTokenCollection>(c->CachedTokens));
                }),
    field<&KIVCharacter::Flags>("Flags"),

    M::property("TagItem", 1, 1, [](O &c, Arguments &a) -> Value { return c->TagItem(a.text(0)); },
                [](O &c, Arguments &a, const Value &v) {
                    if (!c->setTagItem(a.text(0), v.toText()) && !KIVCharacter::isFreeTag(a.text(0)))
                        throw ScriptError(ScriptError::TypeMismatch);
                }),
    field<&KIVCharacter::CharTagList>("CharTagList"),
    field<&KIVCharacter::Name>("Name"),
    M::property("FullName", [](O &c, Arguments &) -> Value { return c->Name; }),
    field<&KIVCharacter::Player>("Player"),
    field<&KIVCharacter::DateCreated>("DateCreated"),
    // A sheet must not choose what the program overwrites.
    M::property("FileName", [](O &c, Arguments &) -> Value { return c->FileName; }),
    M::property("TempBackupFileName", [](O &c, Arguments &) -> Value { return c->TempBackupFileName; }),
    field<&KIVCharacter::Portrait>("Portrait"),
    field<&KIVCharacter::Description>("Description"),
    field<&KIVCharacter::Notes>("Notes"),
    field<&KIVCharacter::Race>("Race"),
    field<&KIVCharacter::BodyType>("BodyType"),
    field<&KIVCharacter::Height>("Height"),
    field<&KIVCharacter::Weight>("Weight"),
    field<&KIVCharacter::Age>("Age"),
    field<&KIVCharacter::Appearance>("Appearance"),
    field<&KIVCharacter::FlexFile>("FlexFile"),
    field<&KIVCharacter::QuickView>("QuickView"),
    field<&KIVCharacter::QuickViewPath>("QuickViewPath"),
    field<&KIVCharacter::CurrentLoadout>("CurrentLoadout"),
    field<&KIVCharacter::ShieldFacingHexMask>("ShieldFacingHexMask"),
    field<&KIVCharacter::ParryUsing>("ParryUsing"),
    field<&KIVCharacter::BlockUsing>("BlockUsing"),
    field<&KIVCharacter::BaseSW>("BaseSW"),
    field<&KIVCharacter::BaseTH>("BaseTH"),
    field<&KIVCharacter::OtherPD>("OtherPD"),
    field<&KIVCharacter::OtherPD>("OtherDB"),
    field<&KIVCharacter::OtherDR>("OtherDR"),
    protectionMember<&KIVCharacter::PD>("PD"),
    protectionMember<&KIVCharacter::PD>("DB"),
    protectionMember<&KIVCharacter::DR>("DR"),
    M::property("InPlay", [](O &c, Arguments &) -> Value { return c->InPlay(); },
                [](O &c, Arguments &, const Value &v) { c->setInPlay(v.toBool()); }),
    M::property("TL", [](O &c, Arguments &) -> Value { return c->TL(); },
                [](O &c, Arguments &, const Value &v) { c->setTL(v.toInt()); }),
    M::property("LastKey", [](O &c, Arguments &) -> Value { return Value::fromLong(c->LastKey); },
                [](O &c, Arguments &, const Value &v) { c->setLastKey(v.toInt()); }),
    field<&KIVCharacter::ParryIDKey>("ParryIDKey"),
    field<&KIVCharacter::BlockIDKey>("BlockIDKey"),
    field<&KIVCharacter::BaseSwDice>("BaseSwDice"),
    field<&KIVCharacter::BaseSwAdds>("BaseSwAdds"),
    field<&KIVCharacter::BaseTHDice>("BaseTHDice"),
    field<&KIVCharacter::BaseTHAdds>("BaseTHAdds"),
    field<&KIVCharacter::ParryScore>("ParryScore"),
    field<&KIVCharacter::BlockScore>("BlockScore"),
    field<&KIVCharacter::CurPreviewPage>("CurPreviewPage"),
    field<&KIVCharacter::EncumbranceLevel>("EncumbranceLevel"),
    ruleMember<&RuleSwitches::RuleOf>("RuleOf"),
    ruleMember<&RuleSwitches::AllowHalfPointSpells>("AllowHalfPointSpells"),
    ruleMember<&RuleSwitches::ModMultPercents>("ModMultPercents"),
    ruleMember<&RuleSwitches::GlobalRuleOf>("GlobalRuleOf"),
    ruleMember<&RuleSwitches::UseDiceAddsConversion>("UseDiceAddsConversion"),
    ruleMember<&RuleSwitches::AllowNonIQOptSpecs>("AllowNonIQOptSpecs"),
    M::property("Dirty", [](O &c, Arguments &) -> Value { return c->Dirty(); },
                [](O &c, Arguments &, const Value &v) { c->setDirty(v.toBool()); }),
    field<&KIVCharacter::TotalCost>("TotalCost"),
    field<&KIVCharacter::TotalCost>("TotalPoints"),
    field<&KIVCharacter::UnspentPoints>("UnspentPoints"),
    field<&KIVCharacter::TotalWeight>("TotalWeight"),
    field<&KIVCharacter::CurrentLoad>("CurrentLoad"),
    field<&KIVCharacter::AgainstDisadLimit>("AgainstDisadLimit"),
    M::property("Cost", 1, 1, [](O &c, Arguments &a) -> Value { return scriptValue(c->Cost[typeArgument(a, 0)]); },
                [](O &c, Arguments &a, const Value &v) { takeValue(c->Cost[typeArgument(a, 0)], v); }),
    M::property("DollarCost", [](O &c, Arguments &) -> Value { return scriptValue(c->Cost[ItemTypes::Equipment]); },
                [](O &c, Arguments &, const Value &v) { takeValue(c->Cost[ItemTypes::Equipment], v); }),
    M::property("Count", 1, 1, [](O &c, Arguments &a) -> Value { return Value::fromLong(c->Count[typeArgument(a, 0)]); },
                [](O &, Arguments &, const Value &) { }), // it counts what is there
    M::property("RefreshList", 1, 1, [](O &c, Arguments &a) -> Value { return c->RefreshList(typeArgument(a, 0)); },
                [](O &c, Arguments &a, const Value &v) { c->setRefreshList(typeArgument(a, 0), v.toBool()); }),
    M::property("ShieldFacingDB", 1, 1,
                [](O &c, Arguments &a) -> Value {
                    const int side = a.integer(0);
                    return side >= 1 && side <= 6 ? c->ShieldFacingDB[size_t(side - 1)] : 0;
                },
                [](O &c, Arguments &a, const Value &v) {
                    if (const int side = a.integer(0); side >= 1 && side <= 6)
                        c->ShieldFacingDB[size_t(side - 1)] = v.toInt();
                }),
    M::property("DataSet", [](O &c, Arguments &) -> Value { return c->DataSet; }),
    M::property("DataFiles", 1, 1, [](O &c, Arguments &a) -> Value { return c->DataFiles.value(positionArgument(a, 0)); }),
    M::property("DataFilesCount", [](O &c, Arguments &) -> Value { return int(c->DataFiles.size()); }),
    M::property("AltFlexFiles", 1, 1,
                [](O &c, Arguments &a) -> Value {
                    const QString *sheet = alternativeSheet(c, a);
                    return sheet ? *sheet : QString();
                },
                [](O &c, Arguments &a, const Value &v) {
                    if (QString *sheet = alternativeSheet(c, a))
                        *sheet = v.toText();
                }),
    M::property("AltFlexFilesCount", [](O &c, Arguments &) -> Value { return int(c->AltFlexFiles.size()); }),
    M::method("AltFlexFilesClear", 0, 0, [](O &c, Arguments &) { c->AltFlexFiles.clear(); }),
    M::method("AltFlexFilesAdd", 1, 1, [](O &c, Arguments &a) { c->AltFlexFiles += a.text(0); }),

    action<&KIVCharacter::Clear>("Clear"),
    M::method("NewKey", 0, 0, [](O &c, Arguments &) -> Value { return Value::fromLong(c->NewKey()); }),
    M::method("NewKeyTemp", 0, 0, [](O &c, Arguments &) -> Value { return Value::fromLong(c->NewKeyTemp()); }),

    positionMember<&KIVCharacter::itemByNameAndExt>("ItemPositionByNameAndExt"),
    positionMember<&KIVCharacter::itemByNameOnly>("ItemPositionByNameOnly"),
    positionMember<&KIVCharacter::itemBySymbol>("ItemPositionBySymbol"),
    typedPositionMember<&KIVCharacter::itemByNameAndExt>("ListItemPosByNameAndExt"),
    typedPositionMember<&KIVCharacter::itemByNameOnly>("ListItemPosByNameOnly"),
    M::property("ListItemPosByKey", 2, 2,
                [](O &c, Arguments &a) -> Value {
                    const int position = c->Items.positionOf(QStringView(collectionKey(a.integer(0)))) + 1;
                    return Value::fromLong(position >= std::max(1, a.integer(1)) ? position : 0);
                }),
    M::method("GetObjectFromIDKey", 2, 2,
              [](O &c, Arguments &a) -> Value {
                  ModifierHolder *object = c->objectByKey(a.integer(0));
                  if (object)
                      a.assign(1, holderValue(c.scope, object));
                  return object != nullptr;
              }),
    M::method("ReturnItemIndexes", 1, 1,
              [](O &c, Arguments &a) -> Value {
                  return traitArray(c, a, [](const clsItem &, int i) { return Value::fromLong(i + 1); });
              }),
    M::method("ReturnItemCollectionKeys", 1, 1,
              [](O &c, Arguments &a) -> Value {
                  return traitArray(c, a, [](const clsItem &item, int) { return Value(collectionKey(item.IDKey())); });
              }),

    M::method("AddItemFromSystem", 1, 5,
              [](O &c, Arguments &a) -> Value {
                  return Value::fromLong(c->AddItemFromSystem(a.text(0), addingArguments(a, 1)));
              }),
    M::method("CreateNewItem", 2, 7,
              [](O &c, Arguments &a) -> Value {
                  return Value::fromLong(c->CreateNewItem(a.integer(0), a.text(1), a.text(2, {}), addingArguments(a, 3)));
              }),
    M::method("CreateNewMod", 3, 3,
              [](O &c, Arguments &a) -> Value {
                  return Value::fromLong(c->CreateNewMod(a.text(0), a.text(1), holderArgument(a, 2)));
              }),
    M::method("AddModFromSystem", 2, 2, [](O &c, Arguments &a) { c->AddModFromSystem(a.text(0), holderArgument(a, 1)); }),
    M::method("AddModsFromAndList", 2, 2, [](O &c, Arguments &a) { c->AddModsFromAndList(a.text(0), holderArgument(a, 1)); }),
    M::method("CheckDupe", 1, 1,
              [](O &c, Arguments &a) {
                  if (clsItem *item = c->itemByKey(a.integer(0)))
                      c->CheckDupe(*item);
              }),
    onKey<&KIVCharacter::RemoveItem>("RemoveItem"),
    on<holderArgument, &KIVCharacter::RemoveModsFromOwner>("RemoveModsFromOwner"),
    M::method("RemoveMod", 2, 2,
              [](O &c, Arguments &a) {
                  ModifierHolder &owner = holderArgument(a, 0);
                  if (clsMod *mod = owner.Mods.item(a.text(1)))
                      c->RemoveMod(owner, *mod);
              }),
    onKey<&KIVCharacter::DisableItem>("DisableItem"),
    onKey<&KIVCharacter::EnableItem>("EnableItem"),
    onKey<&KIVCharacter::DeActivateItem>("DeActivateItem"),
    onKey<&KIVCharacter::ReActivateItem>("ReActivateItem"),
    M::method("RenameItem", 2, 4,
              [](O &c, Arguments &a) {
                  if (clsItem *item = c->Items.item(a.text(0)))
                      c->RenameItem(*item, a.text(1), a.text(2, {}), a.boolean(3, false));
              }),
    M::method("KeyListSortByTag", 2, 3,
              [](O &c, Arguments &a) -> Value {
                  return sortKeys(a, [&](const QString &keys) {
                      return c->KeyListSortByTag(keys, a.text(1), a.boolean(2, false));
                  });
              }),
    M::method("KeyListSortByPoints", 1, 3,
              [](O &c, Arguments &a) -> Value {
                  return sortKeys(a, [&](const QString &keys) {
                      return c->KeyListSortByPoints(keys, a.boolean(1, false), a.text(2, u"FullName"_qs));
                  });
              }),
    M::method("KeyListGroupByType", 1, 1,
              [](O &c, Arguments &a) -> Value {
                  return sortKeys(a, [&](const QString &keys) { return c->KeyListGroupByType(keys); });
              }),

    M::method("ItemNeedsCheck", 1, 4, needsCheck),
    M::method("ItemTabooCheck", 1, 4,
              [](O &c, Arguments &a) -> Value {
                  clsItem *item = c->Items.item(a.text(0));
                  return item && c->ItemTabooCheck(*item);
              }),
    M::method("NeedsCheckAll", 0, 1, [](O &c, Arguments &a) { c->NeedsCheckAll(a.integer(0, 0)); }),
    M::method("NeedsCheckSelected", 2, 2, [](O &c, Arguments &a) { c->NeedsCheckSelected(keysArgument(a, 0), a.integer(1)); }),
    M::method("NeedsListUserFriendly", 1, 1,
              [](O &, Arguments &a) -> Value { return KIVCharacter::NeedsListUserFriendly(a.text(0)); }),
    M::method("AddSpecifiedItems", 2, 3,
              [](O &c, Arguments &a) {
                  c->AddSpecifiedItems(a.text(0), a.text(1), a.boolean(2, false));
              }),
    action<&KIVCharacter::InitStartupValues>("InitStartupValues"),
    action<&KIVCharacter::InitSkillTypes>("InitSkillTypes"),
    action<&KIVCharacter::InitBasicDamageList>("InitBasicDamageList"),
    action<&KIVCharacter::InitDamageBreaks>("InitDamageBreaks"),
    action<&KIVCharacter::InitCats>("InitCats"),
    action<&KIVCharacter::InitGroups>("InitGroups"),
    action<&KIVCharacter::InitStats>("InitStats"),
    M::method("CheckForNewCats", 2, 2, [](O &c, Arguments &a) { c->CheckForNewCats(a.text(0), typeArgument(a, 1)); }),
    action<&KIVCharacter::InitBodyParts>("InitBodyParts"),

    action<&KIVCharacter::CalcPointCosts>("Calculate"),
    action<&KIVCharacter::CalcPointCosts>("CalcPointCosts"),
    M::method("RecalculateAll", 0, 1, [](O &c, Arguments &a) { c->RecalculateAll(a.boolean(0, false)); }),
    on<traitArgument, &KIVCharacter::PushRecalcItems>("PushRecalcItems"),
    action<&KIVCharacter::TrickleRecalcItems>("TrickleRecalcItems"),
    on<traitArgument, &KIVCharacter::PushTrickle>("PushTrickle"),
    on<bonusArgument, &KIVCharacter::PushRecalcBonus>("PushRecalcBonus"),
    on<traitArgument, &KIVCharacter::CreateAffectsLinks>("CreateAffectsLinks"),
    on<traitArgument, &KIVCharacter::ClearAffectsLinks>("ClearAffectsLinks"),
    M::method("ThisItemAffectsThatItem", 2, 2,
              [](O &c, Arguments &a) -> Value {
                  return c->ThisItemAffectsThatItem(traitArgument(a, 0), traitArgument(a, 1));
              }),
    M::method("ThisItemAffectsThatBonus", 2, 2,
              [](O &c, Arguments &a) -> Value {
                  return c->ThisItemAffectsThatBonus(traitArgument(a, 0), bonusArgument(a, 1));
              }),
    M::method("TrickleThruModsAffected", 2, 2,
              [](O &c, Arguments &a) -> Value { return c->TrickleThruModsAffected(holderArgument(a, 0), a.text(1)); }),
    on<holderArgument, &KIVCharacter::AddBonusesFromOwner>("AddBonusesFromOwner"),
    removalMember<&KIVCharacter::RemoveBonusesFromOwner>("RemoveBonusesFromOwner"),
    on<holderArgument, &KIVCharacter::AddConditionalsFromOwner>("AddConditionalsFromOwner"),
    removalMember<&KIVCharacter::RemoveConditionalsFromOwner>("RemoveConditionalsFromOwner"),
    on<holderArgument, &KIVCharacter::AddBonusesFromOwnerAsConditionals>("AddBonusesFromOwnerAsConditionals"),
    on<holderArgument, &KIVCharacter::AddTaboosFromOwner>("AddTaboosFromOwner"),
    on<holderArgument, &KIVCharacter::RemoveTaboosFromOwner>("RemoveTaboosFromOwner"),
    on<holderArgument, &KIVCharacter::DisableItemBonuses>("DisableItemBonuses"),
    on<holderArgument, &KIVCharacter::EnableItemBonuses>("EnableItemBonuses"),
    on<holderArgument, &KIVCharacter::DisableItemTaboos>("DisableItemTaboos"),
    on<holderArgument, &KIVCharacter::EnableItemTaboos>("EnableItemTaboos"),
    on<holderArgument, &KIVCharacter::DeActivateItemModsBonuses>("DeActivateItemModsBonuses"),
    on<holderArgument, &KIVCharacter::ReActivateItemModsBonuses>("ReActivateItemModsBonuses"),
    on<bonusArgument, &KIVCharacter::CreateBonusAffectsLinks>("CreateBonusAffectsLinks"),
    on<bonusArgument, &KIVCharacter::ClearBonusAffectsLinks>("ClearBonusAffectsLinks"),
    on<bonusArgument, &KIVCharacter::CreateConditionalAffectsLinks>("CreateConditionalAffectsLinks"),
    on<bonusArgument, &KIVCharacter::ClearConditionalAffectsLinks>("ClearConditionalAffectsLinks"),
    M::method("GetApplicableCharTargetTagBonuses", 1, 4,
              [](O &c, Arguments &a) {
                  assignBonuses(a, c->GetApplicableCharTargetTagBonuses(a.text(0)));
              }),
    M::method("CalcAStat", 2, 2,
              [](O &c, Arguments &a) -> Value {
                  const clsItem *item = c->Items.at(positionArgument(a, 0));
                  if (!item)
                      throw ScriptError(ScriptError::SubscriptOutOfRange);
                  return scriptValue(c->CalcAStat(*item, a.integer(1)));
              }),
    M::method("SetStatToValue", 2, 2, [](O &c, Arguments &a) { c->SetStatToValue(a.text(0), a.text(1)); }),
    action<&KIVCharacter::FreezeStats>("FreezeStats"),
    action<&KIVCharacter::CalcBaseDamage>("CalcBaseDamage"),
    M::method("GetEncLevel", 1, 1,
              [](O &c, Arguments &a) -> Value {
                  return c->GetEncLevel(Money::fromUnits(a[0].variable().toCurrency()));
              }),
    action<&KIVCharacter::CalcParryBlock>("CalcParryBlock"),
    M::method("ReturnThrFromScore", 1, 1,
              [](O &c, Arguments &a) -> Value { return c->ReturnThrFromScore(a.number(0)); }),
    M::method("ReturnSwFromScore", 1, 1,
              [](O &c, Arguments &a) -> Value { return c->ReturnSwFromScore(a.number(0)); }),

    directive<&TraitDirectives::HandleSets>("HandleSets"),
    directive<&TraitDirectives::HandleCreates>("HandleCreates"),
    directive<&TraitDirectives::HandleAdds>("HandleAdds"),
    directive<&TraitDirectives::HandleAddMods>("HandleAddMods"),
    directive<&TraitDirectives::HandleRemoveMods>("HandleRemoveMods"),
    directive<&TraitDirectives::HandleParentOf>("HandleParentOf"),
    directive<&TraitDirectives::HandleChildOf>("HandleChildOf"),
    directive<&TraitDirectives::HandleMergeTags>("HandleMergeTags"),
    directive<&TraitDirectives::HandleReplaceTags>("HandleReplaceTags"),
    directive<&TraitDirectives::HandleRace>("HandleRace"),
    directive<&TraitDirectives::HandleBodyType>("HandleBodyType"),
    directive<&TraitDirectives::HandleCharWeight>("HandleCharWeight"),
    directive<&TraitDirectives::HandleCharHeight>("HandleCharHeight"),
    directive<&TraitDirectives::HandleAge>("HandleAge"),
    directive<&TraitDirectives::HandleAppearance>("HandleAppearance"),
    M::method("HandleReversion", 1, 1, [](O &c, Arguments &a) { TraitDirectives(*c).HandleReversion(a.integer(0)); }),

    M::method("FileWrite", 1, 2,
              [](O &c, Arguments &a) -> Value {
                  return FileWrite(*c, newFileForScript(a.text(0)), !a.boolean(1, true));
              }),
    M::method("FileWriteXML", 1, 1,
              [](O &c, Arguments &a) -> Value { return FileWriteXML(*c, newFileForScript(a.text(0))); }),
    M::method("FileWriteTempBackup", 0, 0, [](O &c, Arguments &) -> Value { return FileWriteTempBackup(*c); }),

    M::method("PushDeleteItem", 1, 1, [](O &c, Arguments &a) { c->PushDeleteItem(a.text(0)); }),
    M::method("PopDeleteItem", 1, 1, [](O &c, Arguments &a) { a.assign(0, c->PopDeleteItem()); }),
    action<&KIVCharacter::TerminateItems>("TerminateItems"),

    M::method("PushResponse", 1, 1, [](O &c, Arguments &a) { c->ResponseQueue += a.text(0); }),
    M::method("PopResponse", 0, 0,
              [](O &c, Arguments &) -> Value {
                  return c->ResponseQueue.isEmpty() ? QString() : c->ResponseQueue.takeFirst();
              }),
    M::property("ResponseCount", [](O &c, Arguments &) -> Value { return int(c->ResponseQueue.size()); }),
    M::method("ClearResponses", 0, 0, [](O &c, Arguments &) { c->ResponseQueue.clear(); }),
};
// clang-format on

} // namespace

std::span<const M> CharacterObject::members() { return characterMembers; }

Scope scopeOf(KIVCharacter &character)
{
    static std::map<KIVCharacter *, std::weak_ptr<FacadeScope>> scopes;
    std::erase_if(scopes, [](const auto &entry) { return entry.second.expired(); });
    Scope scope = scopes[&character].lock();
    if (!scope || !scope->character) // another character may have stood at this place in memory
        scopes[&character] = scope = std::make_shared<FacadeScope>(character);
    return scope;
}

Shared<Object> characterObject(KIVCharacter &character)
{
    return Shared<Object>(CharacterObject::of(scopeOf(character)).toObject());
}

Shared<Object> charactersObject(const QList<KIVCharacter *> &characters, std::function<void(KIVCharacter &)> aboutToGive)
{
    QList<Value> objects;
    for (KIVCharacter *character : characters)
        objects.append(characterObject(*character));
    return makeShared<ListObject>(ListObject::Source{
        .count = [objects] { return int(objects.size()); },
        .at =
            [objects, aboutToGive = std::move(aboutToGive)](int i) {
                if (KIVCharacter *character = characterOf(objects[i].toObject()); character && aboutToGive)
                    aboutToGive(*character);
                return objects[i];
            },
    });
}
