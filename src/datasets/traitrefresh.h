#pragma once

class KIVCharacter;
class clsItem;
class clsSystemItem;

/// Gives a trait its tags from the library, but for those that belong to the character: what the user set, who owns
/// it, and what other traits have changed in it. Returns false, with a line in the log, when it is left as it is.
bool refreshTrait(KIVCharacter &character, clsItem &item, const clsSystemItem &definition);
