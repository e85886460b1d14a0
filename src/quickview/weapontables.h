#pragma once

class PageDrawing;

// The tables of page 3: a row for each attack mode. They end where the room does, and say so. Both return where they
// end.
double drawHandWeapons(PageDrawing &page, double top);
double drawRangedWeapons(PageDrawing &page, double top);
