#pragma once

#include "facadeobject.h"

class CharacterObject : public FacadeObject<CharacterObject, KIVCharacter>
{
public:
    static constexpr const char *scriptName = "KIVCharacter";
    static std::span<const HostMember<CharacterObject>> members();
    using FacadeObject::FacadeObject;

    static Value of(const Scope &scope) { return FacadeObject::of(scope, borrowed(*scope->character)); }
};
