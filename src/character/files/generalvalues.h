#pragma once

#include "character.h"

#include <span>

/// One line of the section [General]: a value of the character itself.
struct GeneralValue
{
    QLatin1StringView key;
    QString (*text)(const KIVCharacter &character);
    void (*take)(KIVCharacter &character, const QString &text);
    /// For a key that may stand several times: how often it does.
    int (*count)(const KIVCharacter &character) = nullptr;
    QString (*textAt)(const KIVCharacter &character, int position) = nullptr;
};

/// In the order of the file.
std::span<const GeneralValue> generalValues();
