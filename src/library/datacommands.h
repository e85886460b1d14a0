#pragma once

#include <QStringView>

class KIVSystem;
class LineLog;

/// Runs a "#" line of a data file, which changes what is loaded so far:
///
///   #clone SK:Swimming as SK:Swimming (Cold)
///   #delete AD:Luck
///   #replacetags in SK:Acrobatics with page(B12), in all SK:Jumping with points(0)
///   #mergetags in AD:Talent with cat(Mental)
///   #deletebytag skills, number, points > 50 unless text name contains Magic
///   #deletecat skills, Combat
///   #deleteallcats all
///   #deletefromgroup {GR:Close Weapons} SK:Broadsword, all SK:Bow
///
/// An unknown command is passed over.
void DoCommand(KIVSystem &library, QStringView line, LineLog &log);
