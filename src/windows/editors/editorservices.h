#pragma once

#include <QList>

#include <functional>
#include <optional>

class KIVCharacter;
class ModifierHolder;
class clsItem;
struct Desk;

// How the editors open each other. Each returns false when the user cancelled; the caller takes the edit back.

bool runFullEditor(Desk &desk, const QList<clsItem *> &items);
bool runModifierEditor(Desk &desk, ModifierHolder &owner);

/// Runs the editor behind a button of another. Nothing if the user cancelled it, else whether the character has changed.
std::optional<bool> editWithin(Desk &desk, const QList<clsItem *> &items, const std::function<bool()> &editor);

/// The character that a trait belongs to. Only traits of a character are edited.
KIVCharacter &characterOf(const clsItem &item);
