#pragma once

struct Desk;

/// Protection, load-outs, campaign, appearance, portrait, description and notes.
void installPersonWindows(Desk &desk);
