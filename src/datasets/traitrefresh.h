#pragma once

class KIVCharacter;
class clsItem;
class clsSystemItem;

/// The library's definition of a character's trait, which may have got another name since; null if there is none.
/// Says in the log when the names differ.
const clsSystemItem *definitionOf(const KIVCharacter &character, const clsItem &item);

/// Gives a trait its tags from the library, but for those that belong to the character: what the user set, who owns
/// it, and what other traits have changed in it. Returns false, with a line in the log, when it is left as it is.
bool refreshTrait(KIVCharacter &character, clsItem &item, const clsSystemItem &definition);
