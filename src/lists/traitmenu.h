#pragma once

#include <QStringList>

#include <span>

class KIVCharacter;
class Program;

/// What the menu was opened over.
struct TraitSelection
{
    Program &program;
    KIVCharacter &character;
    int list;         ///< the type whose options the menu switches
    QStringList keys; ///< of the selected traits, in the order of selecting
};

/// One entry of the menu over a list of the character's traits.
struct TraitMenuEntry
{
    QStringView name; ///< "mnuRightClickDuplicate"
    QStringView text; ///< "-" for a line; "%1" stands for the kind of traits
    int depth = 0;    ///< entries below one belong to its submenu
    void (*run)(const TraitSelection &) = nullptr;
    bool (*isPossible)(const TraitSelection &) = nullptr; ///< always, without one
    bool (*isOn)(const TraitSelection &) = nullptr;       ///< for an entry with a check mark
};
std::span<const TraitMenuEntry> traitMenuEntries();

/// "Advantages", "Stats": the kind of traits as the menu calls it.
QString traitMenuWord(int list);
/// For the submenu that has an entry for each open character.
inline constexpr QStringView duplicateAcross = u"mnuRightClickDuplicateAcrossChars";
