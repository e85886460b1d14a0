#include "traitobjects.h"

#include "characterfacade.h"
#include "characterobject.h"

Value traitValue(const Scope &scope, clsItem *item)
{
    return item ? TraitObject::of(scope, scope->character->Items.share(collectionKey(item->IDKey()))) : Value::nothing();
}

Value holderValue(const Scope &scope, ModifierHolder *holder)
{
    if (const auto mod = dynamic_cast<clsMod *>(holder)) {
        ModifierHolder *owner = mod->Owner();
        return owner ? ModifierObject::of(scope, owner->Mods.share(collectionKey(mod->IDKey()))) : Value::nothing();
    }
    return traitValue(scope, dynamic_cast<clsItem *>(holder));
}

Value bonusValue(const Scope &scope, clsBonus *bonus)
{
    for (const KeyedList<clsBonus> *list : {&scope->character->Bonuses, &scope->character->Conditionals}) {
        if (const int position = list->positionOf(bonus); position >= 0)
            return BonusObject::of(scope, list->share(position));
    }
    return Value::nothing();
}

clsItem *traitOf(Object *object)
{
    const auto trait = dynamic_cast<TraitObject *>(object);
    return trait && trait->isAlive() ? &**trait : nullptr;
}

KIVCharacter *characterOf(Object *object)
{
    if (const auto character = dynamic_cast<CharacterObject *>(object); character && character->isAlive())
        return &character->character();
    const auto trait = dynamic_cast<TraitObject *>(object);
    return trait && trait->isAlive() ? &trait->character() : nullptr;
}

ModifierHolder &holderArgument(const Arguments &arguments, int position)
{
    Object *object = arguments.object(position);
    if (clsItem *item = traitOf(object))
        return *item;
    if (const auto modifier = dynamic_cast<ModifierObject *>(object); modifier && modifier->isAlive())
        return **modifier;
    throw ScriptError(ScriptError::TypeMismatch);
}

clsItem &traitArgument(const Arguments &arguments, int position)
{
    if (clsItem *item = traitOf(arguments.object(position)))
        return *item;
    throw ScriptError(ScriptError::TypeMismatch);
}

clsBonus &bonusArgument(const Arguments &arguments, int position)
{
    const auto bonus = dynamic_cast<BonusObject *>(arguments.object(position));
    if (!bonus || !bonus->isAlive() || !(*bonus)->Owner)
        throw ScriptError(ScriptError::TypeMismatch);
    return **bonus;
}

void assignBonuses(Arguments &arguments, const KIVCharacter::TagBonuses &bonuses)
{
    const Value results[] = {scriptValue(bonuses.add), scriptValue(bonuses.multiply), bonuses.text};
    for (int i = 0; i < 3; ++i)
        arguments.assign(i + 1, results[i]);
}

Value modifierList(const Scope &scope, ModifierHolder &holder)
{
    // The list keeps its holder in memory, whatever becomes of it.
    const Value owner = holderValue(scope, &holder);
    ListObject::Source source{
        .count = [&holder, owner] { return holder.Mods.count(); },
        .at = [&holder, scope](int i) { return ModifierObject::of(scope, holder.Mods.share(i)); },
        .find = [&holder](const QString &key) { return holder.Mods.positionOf(key); },
        .remove = [&holder, scope](int i) { scope->character->RemoveMod(holder, *holder.Mods.at(i)); },
        .forgives = ListObject::UnknownKeys,
        .error = &scope->errors[&holder],
        .isAlive = [scope] { return bool(scope->character); },
        .typeName = "clsMultiSortedModCollection",
    };
    return makeShared<ListObject>(std::move(source));
}

namespace {

/// Members that other lists own: a copy, so that a script may walk it while the links change.
template<class Subject>
Value linkedList(const Scope &scope, LinkList<Subject> &list, Value (*valueOf)(const Scope &, Subject *))
{
    QList<Value> values;
    QHash<QString, int> positions;
    for (Subject *member : list) {
        if constexpr (std::is_same_v<Subject, clsItem>)
            positions.insert(collectionKey(member->IDKey()), int(values.size()));
        else
            positions.insert(collectionKey(member->IDKey), int(values.size()));
        values.append(valueOf(scope, member));
    }
    return makeShared<ListObject>(ListObject::Source{
        .count = [values] { return int(values.size()); },
        .at = [values](int i) { return values[i]; },
        .find = [positions](const QString &key) { return positions.value(key.toLower(), -1); },
        .isAlive = [scope] { return bool(scope->character); },
    });
}

using M = HostMember<BonusObject>;

template<auto Field>
constexpr M bonusField(const char *name)
{
    return fieldMember<BonusObject, Field>(name);
}

constexpr M bonusMembers[] = {
    M::property("ItemsIAffect", [](BonusObject &b, Arguments &) -> Value { return linkedTraits(b.scope, b->ItemsIAffect); }),
    M::property("ItemsAffectingMe",
                [](BonusObject &b, Arguments &) -> Value { return linkedTraits(b.scope, b->ItemsAffectingMe); }),
    bonusField<&clsBonus::IDKey>("IDKey"),
    M::property("Owner", [](BonusObject &b, Arguments &) -> Value { return holderValue(b.scope, b->Owner); }),
    bonusField<&clsBonus::FullBonusText>("FullBonusText"),
    bonusField<&clsBonus::Bonus>("Bonus"),
    bonusField<&clsBonus::BonusType>("BonusType"),
    bonusField<&clsBonus::Value>("Value"),
    bonusField<&clsBonus::StringValueText>("StringValueText"),
    bonusField<&clsBonus::StringValue>("StringValue"),
    bonusField<&clsBonus::TargetPrefix>("TargetPrefix"),
    bonusField<&clsBonus::TargetType>("TargetType"),
    bonusField<&clsBonus::TargetName>("TargetName"),
    bonusField<&clsBonus::TargetExt>("TargetExt"),
    bonusField<&clsBonus::TargetTag>("TargetTag"),
    bonusField<&clsBonus::Affects>("Affects"),
    bonusField<&clsBonus::Upto>("Upto"),
    bonusField<&clsBonus::Notes>("Notes"),
    bonusField<&clsBonus::ListAs>("ListAs"),
};

} // namespace

Value linkedTraits(const Scope &scope, LinkList<clsItem> &list) { return linkedList(scope, list, traitValue); }

Value linkedBonuses(const Scope &scope, LinkList<clsBonus> &list) { return linkedList(scope, list, bonusValue); }

std::span<const HostMember<BonusObject>> BonusObject::members() { return bonusMembers; }
