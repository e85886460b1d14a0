#pragma once

#include "facadeobject.h"
#include "listobject.h"
#include "log.h"
#include "tagtext.h"

class TraitObject : public FacadeObject<TraitObject, clsItem>
{
public:
    static constexpr const char *scriptName = "clsItem";
    static std::span<const HostMember<TraitObject>> members();
    using FacadeObject::FacadeObject;
    /// A removed trait is gone for scripts too.
    bool isAlive() const override { return FacadeObject::isAlive() && !(*this)->leaving; }
};

class ModifierObject : public FacadeObject<ModifierObject, clsMod>
{
public:
    static constexpr const char *scriptName = "clsMod";
    static std::span<const HostMember<ModifierObject>> members();
    using FacadeObject::FacadeObject;
};

class BonusObject : public FacadeObject<BonusObject, clsBonus>
{
public:
    static constexpr const char *scriptName = "clsBonus";
    static std::span<const HostMember<BonusObject>> members();
    using FacadeObject::FacadeObject;
};

/// A tag text from a sheet. One whose parentheses don't match would swallow tags when it is read again.
template<class Self, auto Take>
void takeTags(Self &object, Arguments &, const Value &tags)
{
    if (const QString text = tags.toText(); hasPairedParens(text))
        ((*object).*Take)(text);
    else
        LogWrite(u"'%1' keeps its tags, as the parentheses of the new ones do not match: %2"_qs.arg(object->FullName(), text),
                 LogKind::Warning);
}

template<class Self, auto Take>
Value takeTagsArgument(Self &object, Arguments &arguments)
{
    takeTags<Self, Take>(object, arguments, arguments.text(0));
    return {};
}

/// The trait as an object; Nothing for null.
Value traitValue(const Scope &scope, clsItem *item);
/// Whichever it is, a trait or a modifier.
Value holderValue(const Scope &scope, ModifierHolder *holder);
Value bonusValue(const Scope &scope, clsBonus *bonus);
/// The trait or modifier behind an argument; throws 13 for anything else.
ModifierHolder &holderArgument(const Arguments &arguments, int position);
clsItem &traitArgument(const Arguments &arguments, int position);
clsBonus &bonusArgument(const Arguments &arguments, int position);

/// (TargetTag, TotalAddBonuses, TotalMultBonuses, TotalStringBonuses): all but the first are results.
void assignBonuses(Arguments &arguments, const KIVCharacter::TagBonuses &bonuses);

Value modifierList(const Scope &scope, ModifierHolder &holder);
Value linkedTraits(const Scope &scope, LinkList<clsItem> &list);
Value linkedBonuses(const Scope &scope, LinkList<clsBonus> &list);
