#pragma once

#include "pagedocument.h"
#include "pagefield.h"

#include <QList>

/// The pages that the Quick View has by itself, for characters without a sheet of their own.
struct BuiltInPage
{
    PageDocument document; ///< of one page
    QList<PageField> fields; ///< in drawing order
};

constexpr int builtInPages = 3;

/// Page 1 has attributes, advantages and skills, 2 spells and equipment, 3 the weapon tables; others are blank.
/// Throws PageError when the character has values that can't be drawn.
BuiltInPage drawBuiltInPage(KIVCharacter &character, int page);
