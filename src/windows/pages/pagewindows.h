#pragma once

struct Desk;

/// Print preview, printing and export.
void installPageWindows(Desk &desk);
