#pragma once

struct Desk;

/// Trait windows and dialog, Attributes, Select Items, Find Traits, filters, trait information.
void installTraitWindows(Desk &desk);
