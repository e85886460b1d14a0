#pragma once

#include "hostobject.h"

#include <QList>

#include <functional>

class clsItem;
class KIVCharacter;

// A character as sheets know it, under the member names that they use. Everything reached from one of these
// objects ends with the character: a script that still holds it then gets error 424.

/// "Char"
Shared<Object> characterObject(KIVCharacter &character);
/// "Chars": all open characters, counted from 1. \a aboutToGive hears of each one before the script gets it.
Shared<Object> charactersObject(const QList<KIVCharacter *> &characters,
                                std::function<void(KIVCharacter &character)> aboutToGive = {});
/// The trait behind an object; null when it is anything else.
clsItem *traitOf(Object *object);
/// The character behind "Char" or one of its traits; null when it is anything else.
KIVCharacter *characterOf(Object *object);
