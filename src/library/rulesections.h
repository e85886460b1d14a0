#pragma once

#include <QString>

class KIVSystem;
class LineLog;

// One line each of the sections that hold rules instead of traits.

/// "DX/A, costs(1/2/4/8), baseadj(-2)"
void AddSkillTypeItemFromDataFile(KIVSystem &library, QStringView line, LineLog &log);
/// "st(12), thr(1d-1), sw(1d+2)"
void AddBasicDamageFromDataFile(KIVSystem &library, QStringView line);
/// "break(4), adddice(1), subtract(4)"
void AddDamageBreakFromDataFile(KIVSystem &library, QStringView line);
/// "name(Skull), group(Head, All), basedr(2)"
void AddBodyPartFromDataFile(KIVSystem &library, QStringView line, const QString &bodyType);
