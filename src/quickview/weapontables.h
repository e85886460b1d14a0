#pragma once

#include <QString>

class PageDrawing;
class clsItem;

/// An attack mode's damage with its armour divisor, type and radius: "2d (2) cut". Without a type it ends in a blank.
QString attackDamage(const clsItem &item, int mode);
/// "100 / 150", or one of them.
QString attackRange(const clsItem &item, int mode);

// The tables of page 3: a row for each attack mode. They end where the room does, and say so. Both return where they
// end.
double drawHandWeapons(PageDrawing &page, double top);
double drawRangedWeapons(PageDrawing &page, double top);
