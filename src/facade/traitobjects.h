#pragma once

#include "facadeobject.h"
#include "listobject.h"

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

/// The trait as an object; Nothing for null.
Value traitValue(const Scope &scope, clsItem *item);
/// Whichever it is, a trait or a modifier.
Value holderValue(const Scope &scope, ModifierHolder *holder);
Value bonusValue(const Scope &scope, clsBonus *bonus);
/// The trait or modifier behind an argument; throws 13 for anything else.
ModifierHolder &holderArgument(const Arguments &arguments, int position);
clsItem &traitArgument(const Arguments &arguments, int position);
clsBonus &bonusArgument(const Arguments &arguments, int position);

Value modifierList(const Scope &scope, ModifierHolder &holder);
Value linkedTraits(const Scope &scope, LinkList<clsItem> &list);
Value linkedBonuses(const Scope &scope, LinkList<clsBonus> &list);
