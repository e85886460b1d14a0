#pragma once

class KIVCharacter;

/// Checks the needs of all traits until the answers stand. A trait counts for the needs of others only while its own
/// are met, and a need such as "5 spells" has no link to what it counts.
void settleNeeds(KIVCharacter &character);
