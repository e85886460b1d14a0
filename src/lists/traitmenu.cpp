#include "traitmenu.h"

#include "character.h"
#include "config.h"
#include "program.h"
#include "traitediting.h"

namespace {

using Selection = TraitSelection;

template<PerType<bool> Config::*option>
void turnOption(const Selection &selection)
{
    bool &value = (selection.program.config.*option)[selection.list];
    value = !value;
    selection.program.refresh.everything();
}

template<PerType<bool> Config::*option>
bool isOptionOn(const Selection &selection)
{
    return (selection.program.config.*option)[selection.list];
}

template<void (KIVCharacter::*change)(clsItem &)>
void changeEach(const Selection &selection)
{
    for (const QString &key : selection.keys) { // a change may take other traits away
        if (clsItem *item = selection.character.Items.item(key))
            (selection.character.*change)(*item);
    }
}

/// Writes the mark, or takes it off when \a value is empty.
void mark(const Selection &selection, QStringView tag, QStringView value)
{
    for (clsItem *item : traitsOf(selection.character, selection.keys)) {
        if (item->TagItem(tag) == value)
            continue;
        item->setOrDeleteTag(tag, value.toString());
        selection.character.markChanged(item->ItemType());
    }
}

/// A bag that takes in nothing more still holds what is packed, which the lists may not even show.
void unmakeParents(const Selection &selection)
{
    mark(selection, u"isparent", u"");
    QStringList full;
    for (const clsItem *item : traitsOf(selection.character, selection.keys)) {
        if (!item->ChildKeyList.isEmpty())
            full += u'\'' + item->FullName() + u'\'';
    }
    const QString text = u"What belongs to %1 stays there. To take it out, turn on Show, Show Components, select it, and choose "
                         "Child, Unmake Child."_qs;
    if (!full.isEmpty())
        selection.character.prompts().report(Prompts::Severity::Information, text.arg(full.join(u", "_qs)));
}

void countAgainstLimit(const Selection &selection, bool counts)
{
    Selection concerned = selection;
    concerned.keys.removeIf([&](const QString &key) {
        const clsItem *item = selection.character.Items.item(key);
        return !item || (!counts && (item->Points >= Money() || !item->TagItem(u"ndl").isEmpty()));
    });
    mark(concerned, u"ndl", counts ? u"" : u"1");
}

bool isNoAttribute(const Selection &selection) { return selection.list != ItemTypes::Attribute; }
bool isSkill(const Selection &selection) { return selection.list == ItemTypes::Skill; }
bool hasLimit(const Selection &selection)
{
    return selection.list == ItemTypes::Disadvantage || selection.list == ItemTypes::Quirk;
}

constexpr TraitMenuEntry entries[] = {
    {u"mnuRightClickShow", u"&Show"},
    {u"mnuRightClickShowHidden", u"Show &Hidden Items", 1, turnOption<&Config::ShowHidden>, nullptr,
     isOptionOn<&Config::ShowHidden>},
    {u"mnuRightClickShowComponents", u"&Show Components", 1, turnOption<&Config::ShowComponents>, nullptr,
     isOptionOn<&Config::ShowComponents>},
    {u"mnuRightClickSpacer2", u"-"},
    {u"mnuRightClickComponent", u"&Component"},
    {u"mnuRightClickDisableComponent", u"Disa&ble Component", 1, changeEach<&KIVCharacter::DisableItem>},
    {u"mnuRightClickReEnableComponent", u"&Re-enable Component", 1, changeEach<&KIVCharacter::EnableItem>},
    {u"mnuRightClickSpacer1", u"-"},
    {u"mnuRightClickNeeds", u"&Needs"},
    {u"mnuRightClickNeedsCheckAll", u"Needs &Check All %1", 1,
     [](const Selection &selection) { selection.character.NeedsCheckAll(selection.list); }},
    {u"mnuRightClickNeedsCheckSelected", u"Needs Check &Marked %1", 1,
     [](const Selection &selection) {
         QList<int> keys;
         for (const clsItem *item : traitsOf(selection.character, selection.keys))
             keys += item->IDKey();
         selection.character.NeedsCheckSelected(keys, selection.list);
     }},
    {u"mnuRightClickSpacer3", u"-"},
    {u"mnuRightClickDuplicate", u"&Duplicate Selected", 0,
     [](const Selection &selection) { duplicateTraits(selection.character, selection.keys, selection.character); },
     isNoAttribute},
    {duplicateAcross, u"Duplicate to Other Character", 0, nullptr,
     [](const Selection &selection) { return isNoAttribute(selection) && selection.program.characters.count() > 1; }},
    {u"mnuRightClickOptSpec", u"Create Optional Specialty...", 0,
     [](const Selection &selection) { createOptionalSpecialties(selection.character, selection.keys); }, isSkill},
    {u"mnuRightClickModsToBuffer", u"Copy Modifiers TO Buffer", 0,
     [](const Selection &selection) { copyModifiers(selection.program, selection.character, selection.keys); }},
    {u"mnuRightClickModsFromBuffer", u"Paste Modifiers FROM Buffer", 0,
     [](const Selection &selection) { pasteModifiers(selection.program, selection.character, selection.keys); }},
    {u"mnuRightClickSpacer4", u"-"},
    {u"mnuRightClickParent", u"Parent"},
    {u"mnuRightClickMakeParent", u"Make Parent", 1, [](const Selection &selection) { mark(selection, u"isparent", u"yes"); }},
    {u"mnuRightClickUnmakeParent", u"Unmake Parent", 1, unmakeParents},
    {u"mnuRightClickChild", u"Child"},
    {u"mnuRightClickMakeChild", u"Make Child of...", 1,
     [](const Selection &selection) { selection.character.MakeChild(traitsOf(selection.character, selection.keys)); },
     isNoAttribute},
    {u"mnuRightClickUnmakeChild", u"Unmake Child", 1,
     [](const Selection &selection) { selection.character.UnmakeChild(traitsOf(selection.character, selection.keys)); }},
    {u"mnuRightClickSpacer6", u"-"},
    {u"mnuRightClickEnable", u"Enable"},
    {u"mnuRightClickHighlightOn", u"Highlight", 1, [](const Selection &selection) { mark(selection, u"highlight", u"yes"); }},
    {u"mnuRightClickGMSOn", u"Include on GM Sheet", 1, [](const Selection &selection) { mark(selection, u"gms", u"yes"); }},
    {u"mnuRightClickDisadLimitOn", u"Don't Count Against Disadvantages Limit", 1,
     [](const Selection &selection) { countAgainstLimit(selection, false); }, hasLimit},
    {u"mnuRightClickSpacer7", u"-", 1},
    {u"mnuRightClickMakeActive", u"Bonuses Granted", 1, changeEach<&KIVCharacter::ReActivateItem>},
    {u"mnuRightClickDisable", u"Disable"},
    {u"mnuRightClickHighlightOff", u"Highlight", 1, [](const Selection &selection) { mark(selection, u"highlight", u""); }},
    {u"mnuRightClickGMSOff", u"Include on GM Sheet", 1, [](const Selection &selection) { mark(selection, u"gms", u""); }},
    {u"mnuRightClickDisadLimitOff", u"Don't Count Against Disadvantages Limit", 1,
     [](const Selection &selection) { countAgainstLimit(selection, true); }, hasLimit},
    {u"mnuRightClickSpacer8", u"-", 1},
    {u"mnuRightClickMakeInactive", u"Bonuses Granted", 1, changeEach<&KIVCharacter::DeActivateItem>},
};

} // namespace

std::span<const TraitMenuEntry> traitMenuEntries() { return entries; }

QString traitMenuWord(int list)
{
    switch (list) {
    case ItemTypes::Advantage: return u"Advantages"_qs;
    case ItemTypes::Disadvantage: return u"Disadvantages"_qs;
    case ItemTypes::Template: return u"Templates"_qs;
    default: return ListNameFromType(list);
    }
}
