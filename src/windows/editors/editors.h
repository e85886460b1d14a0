#pragma once

struct Desk;

/// Editors of traits, modifiers and combinations.
void installEditors(Desk &desk);
