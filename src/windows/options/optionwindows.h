#pragma once

struct Desk;

/// Options of the program and of character sheets.
void installOptionWindows(Desk &desk);
