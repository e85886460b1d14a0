#include "traitdirectives.h"

// Nothing is carried out yet: every trait joins its character as its text says.

bool TraitDirectives::HandleSpecialDirectives(QString &, const QStringList &) { return true; }
bool TraitDirectives::HandleDirectives(QString &, const QStringList &) { return true; }
void TraitDirectives::HandleSets(clsItem &) { }
void TraitDirectives::HandleCreates(clsItem &) { }
void TraitDirectives::HandleAdds(clsItem &) { }
void TraitDirectives::HandleAddMods(clsItem &) { }
void TraitDirectives::HandleRemoveMods(clsItem &) { }
void TraitDirectives::HandleParentOf(clsItem &) { }
void TraitDirectives::HandleChildOf(clsItem &) { }
void TraitDirectives::HandleMergeTags(clsItem &) { }
void TraitDirectives::HandleReplaceTags(clsItem &) { }
void TraitDirectives::HandleRace(clsItem &) { }
void TraitDirectives::HandleBodyType(clsItem &) { }
void TraitDirectives::HandleCharWeight(clsItem &) { }
void TraitDirectives::HandleCharHeight(clsItem &) { }
TraitDirectives::Selection TraitDirectives::HandleSelect(clsItem &, int, int) { return {.none = true}; }
void TraitDirectives::undoPicks() { }
void TraitDirectives::HandleAddedItemsList(QString &, clsItem &) { }
bool TraitDirectives::HandleBuildCombo(clsItem &, bool) { return true; }
void TraitDirectives::HandleBuildIt(clsItem &, bool) { }
void TraitDirectives::HandleEdit(clsItem &) { }
void TraitDirectives::HandleReversion(int) { }
void TraitDirectives::ModAddsNewMode(clsMod &) { }
void TraitDirectives::SetExistingItemToValue(clsItem &, const QString &, CompareType, const QString &) { }
