#include "traitobjects.h"

namespace {

using O = ModifierObject;
using M = HostMember<O>;

/// The modifier stays where it is, so it keeps what it is filed under.
Value clear(O &m, Arguments &)
{
    KIVCharacter &character = m.character();
    character.RemoveBonusesFromOwner(*m, true);
    character.RemoveTaboosFromOwner(*m);
    character.RemoveModsFromOwner(*m);
    m->Flag = 0;
    m->setTagList({});
    return {};
}

constexpr M modifierMembers[] = {
    M::property("Mods", [](O &m, Arguments &) -> Value { return modifierList(m.scope, *m); }),
    actionMember<O, &clsMod::Increment>("Increment"),
    actionMember<O, &clsMod::Decrement>("Decrement"),
    actionMember<O, &clsMod::Calculate>("Calculate"),
    M::method("Clear", 0, 0, clear),
    actionMember<O, &clsMod::UpdateMyBonuses>("UpdateMyBonuses"),
    actionMember<O, &clsMod::UpdateMyConditionals>("UpdateMyConditionals"),
    fieldMember<O, &clsMod::Flag>("Flag"),
    M::property("IDKey", [](O &m, Arguments &) -> Value { return Value::fromLong(m->IDKey()); }),
    M::property("Owner", [](O &m, Arguments &) -> Value { return holderValue(m.scope, m->Owner()); }),
    M::property(
        "Name", [](O &m, Arguments &) -> Value { return m->Name(); },
        [](O &m, Arguments &, const Value &v) { m->setTagItem(u"name", v.toText()); }),
    M::property(
        "NameExt", [](O &m, Arguments &) -> Value { return m->NameExt(); },
        [](O &m, Arguments &, const Value &v) { m->setTagItem(u"nameext", v.toText()); }),
    M::property(
        "Group", [](O &m, Arguments &) -> Value { return m->Group(); },
        [](O &m, Arguments &, const Value &v) { m->setTagItem(u"group", v.toText()); }),
    readMemberOf<O, &clsMod::FullName>("FullName"),
    readMemberOf<O, &clsMod::LevelName>("LevelName"),
    readMemberOf<O, &clsMod::LevelCaption>("LevelCaption"),
    readMemberOf<O, &clsMod::ValueType>("ValueType"),
    readMemberOf<O, &clsMod::SysCollectionKey>("SysCollectionKey"),
    M::property("FullNameExpanded", 0, 1, [](O &m, Arguments &a) -> Value { return m->FullNameExpanded(a.boolean(0, false)); }),
    M::property("Caption", 0, 1, [](O &m, Arguments &a) -> Value { return m->Caption(a.boolean(0, false)); }),
    M::property("CaptionExpanded", 0, 1, [](O &m, Arguments &a) -> Value { return m->CaptionExpanded(a.boolean(0, false)); }),
    M::method("NewTagList", 1, 1, takeTagsArgument<O, &clsMod::NewTagList>),
    M::method("DeleteTag", 1, 1, [](O &m, Arguments &a) { m->DeleteTag(a.text(0)); }),
    M::property(
        "TagList", [](O &m, Arguments &) -> Value { return m->TagList(); }, takeTags<O, &clsMod::NewTagList>),
    M::property(
        "TagItem", 1, 1, [](O &m, Arguments &a) -> Value { return m->TagItem(a.text(0)); },
        [](O &m, Arguments &a, const Value &v) { m->setTagItem(a.text(0), v.toText()); }),
    M::method("TerminateMods", 1, 1, [](O &m, Arguments &a) { m.character().RemoveModsFromOwner(holderArgument(a, 0)); }),
};

} // namespace

std::span<const M> ModifierObject::members() { return modifierMembers; }
