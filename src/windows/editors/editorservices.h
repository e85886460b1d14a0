#pragma once

#include <QList>

class KIVCharacter;
class ModifierHolder;
class clsItem;
struct Desk;

// How the editors open each other. Each returns false when the user cancelled; the caller takes the edit back.

bool runFullEditor(Desk &desk, const QList<clsItem *> &items);
bool runModifierEditor(Desk &desk, ModifierHolder &owner);

/// The character that a trait belongs to. Only traits of a character are edited.
KIVCharacter &characterOf(const clsItem &item);
