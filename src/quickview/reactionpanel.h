#pragma once

class PageDrawing;

/// Where the character's reaction modifiers come from, in a frame that grows with them. Returns where it ends.
double drawReactions(PageDrawing &page, double top);
