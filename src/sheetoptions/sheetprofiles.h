#pragma once

#include <QStringList>

#include <optional>

class Prompts;
class SheetOptionSets;

// The values that a user chose for a sheet can be kept under several names. "plain.qcs" stands for the sheet
// with its usual values, "plain.qcs:Travel" for its profile "Travel".

struct SheetProfile
{
    QString folder; ///< with its separator, or empty
    QString file;
    QString profile;

    QString key() const { return profile.isEmpty() ? file : file + u':' + profile; }
    bool operator==(const SheetProfile &) const = default;
};
SheetProfile ParseSheetProfile(const QString &sheetKey);

/// The keys of all profiles that the user has of these sheets, in the order of the sheets.
QStringList ListSheetProfiles(const QStringList &sheetFiles);
/// The sheets in a folder that match, each followed by its profiles.
QStringList sheetsAndProfiles(const QString &folder, const QString &pattern);
bool SheetProfileExists(const QString &sheetFile, const QString &profile);
/// The names of all sections of a settings file, without folders before them.
QStringList ListIniSections(const QString &path);

// What the user can do with the values of an open option set. Questions go to the prompts; nothing is changed
// when the user cancels one. A file that can't be written is reported, and the open set then stays as it is.

/// Keeps the values under a new name and returns the new key.
std::optional<QString> saveProfileAs(SheetOptionSets &sets, const QString &sheetKey, Prompts &prompts);
/// At once, without a question. Returns whether it did.
bool deleteProfile(SheetOptionSets &sets, const QString &sheetKey, Prompts &prompts);
void exportProfile(SheetOptionSets &sets, const QString &sheetKey, Prompts &prompts);
/// Takes the values of a section of any settings file into the open set. Returns whether it did.
bool importProfile(SheetOptionSets &sets, const QString &sheetKey, const QString &sheetFolder, Prompts &prompts);
