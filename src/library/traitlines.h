#pragma once

#include <QString>

class KIVSystem;

// A trait line names the trait and lists its tags: "Allies (Group), 5/10, cat(Social)". These turn it into the tag
// text "name(Allies),nameext(Group),cost(5/10),cat(Social)". They differ in what a second field without parentheses
// means, and in whether "newmode(...)" tags are put side by side.

/// A bare second field is the cost. For advantages, disadvantages, quirks, perks and templates.
QString ReturnAdItem(QStringView line);
/// The same without attack modes.
QString ReturnModItem(QStringView line);
/// A bare second field is the skill type.
QString ReturnSkillItem(QStringView line);
/// For attributes and equipment.
QString ReturnStatItem(QStringView line);
/// Every field but the first stays as it is.
QString ReturnGenericItem(QStringView line);

/// Adds a trait to the library. One that it has already is replaced and hands on its categories.
void AddItemFromDataFile(KIVSystem &library, int itemType, QStringView line, const QString &category, int fileVersion);
/// Adds a modifier to a group. One that it has already is replaced.
void AddModItemFromDataFile(KIVSystem &library, QStringView line, const QString &group, int fileVersion);

/// Adds a category, or gives a known one its new code.
void addCategory(KIVSystem &library, QStringView name, QStringView code, int itemType);
