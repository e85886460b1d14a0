#pragma once

struct Desk;

/// Data sets, compliance and resynchronizing.
void installDataSetWindows(Desk &desk);
