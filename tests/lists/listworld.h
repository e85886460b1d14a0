#pragma once

#include "character/testworld.h"
#include "program.h"

/// A program with prepared answers, a library of a few lines and one character.
struct ListWorld
{
    ListWorld() { program.characters.CharacterAddNew(); }

    void define(int type, QStringView line) { AddItemFromDataFile(*program.library, type, line, {}, 3); }
    clsItem &add(int type, const QString &tags) { return *character().itemByKey(character().CreateNewItem(type, tags, {}, {})); }
    KIVCharacter &character() { return *program.characters.current(); }

    PreparedPrompts prompts;
    Program program{StartArguments::read({}), prompts};
};
