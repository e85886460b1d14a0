#pragma once

#include "traitrows.h"

#include <functional>
#include <memory>

class KIVSystem;
class clsSystemItem;

/// "Dread (%foe%)" waits for an answer, which comes when it is added.
QString withoutVariables(QString name);

/// Whether the character could learn a spell.
using IsReachable = std::function<bool(const clsSystemItem &)>;

/// What can be added of a type, in the library's order. Texts are made when a row is painted, so long lists cost little;
/// the rows keep their library alive. With \a isReachable, spells that it refuses are shown in grey.
std::shared_ptr<const TraitRows> libraryRows(std::shared_ptr<const KIVSystem> library, int list, const QString &filter = {},
                                             const IsReachable &isReachable = {});

/// Everything that can be added, under headings that start folded, in two narrow columns, which may have headings too.
std::shared_ptr<const TraitRows> allLibraryRows(std::shared_ptr<const KIVSystem> library, const QStringList &columnHeadings = {});
