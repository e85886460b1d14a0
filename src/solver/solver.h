#pragma once

#include <QString>
#include <QStringList>
#include <QStringView>

#include <optional>

class SolverCharacter;
class SolverItem;

/// The value of a formula such as "ST:Strength+2" or "@if(me::level > 3 then 5 else 2)", solved for
/// \a calcItem: "me" is that item, and names are looked up in its character. A formula that can't be
/// solved gives 0; circles and nesting without end do so with a line in the log.
double Solver(QStringView expression, const SolverItem &calcItem);

/// A text with its "%" words and "$" functions replaced: "Level $solver(2*3)" gives "Level 6".
QString TextFunctionSolver(QStringView expression, const SolverItem &calcItem);

/// Replaces "%level", "%count" and "$textvalue(...)" in \a expression.
void SpecialCaseSubstitutions(QString &expression, const SolverItem &calcItem);

/// The value of one reference: "SK:Broadsword", "DX", "me::level", "12".
double GetItemVal(QStringView reference, const SolverItem &calcItem);
QString GetItemTextVal(QStringView reference, const SolverItem &calcItem);
/// Whether a skill counts from another one that it defaults to, and follows that.
bool isTechnique(const SolverItem &item);
/// The value of what limits a trait, such as "SK:Sword+1" or "@max(SK:Sword, SK:Axe)". For techniques, and without a skill
/// called just so, those with an extension count too, and of several the highest. Nothing when the limit depends on a trait
/// that isn't there.
std::optional<double> solveLimit(QStringView formula, const SolverItem &calcItem);
/// Whether one of the traits that a formula names with a prefix, such as "SK:Broadsword", isn't there. What stands in
/// the arguments of functions doesn't count, as they may choose among traits.
bool namesMissingTrait(QStringView formula, const SolverItem &calcItem);

/// The references in the item's "needs" tag, without their comparisons.
QStringList GetPrereqArray(const SolverItem &calcItem);
/// The values of a comma list of references, joined by ",".
QString GetValueList(QStringView list, const SolverItem &calcItem);

struct DefaultValue
{
    double value = 0;
    QString defaultedFrom; ///< full name of the trait, or the first operand when no key was given
    int defaultKey = 0;    ///< the trait's key, 0 for none
};

/// Solves a default like "12??level-4": what the trait with key 12 gives, capped by the character's
/// rule-of limit, then the rest of the formula.
DefaultValue SolverForDefaults(QStringView expression, const SolverItem &calcItem);

/// The traits of \a character that belong to a group, in the character's order. \a reference may carry
/// its "GR:". Empty when the character knows no member of the group.
QList<const SolverItem *> groupItems(QStringView reference, const SolverCharacter &character);
