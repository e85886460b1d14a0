#pragma once

#include <QStringList>

#include <optional>

class IniFile;
class KIVSystem;
class Prompts;
struct Config;

// The user's data sets: files that list data files in load order. All paths are whole ones.

/// The data file that a new set begins with.
inline const QString coreDataFile = QStringLiteral("Quarn Core Rules--Characters.qdf");

/// The set that is loaded as long as the user has no "default.qds". It stays as it shipped.
QString shippedDataSet();

/// By its name, as its contents say little.
bool isDataSet(const QString &path);

/// The sets in the user's folder, by name. Without any, "default.qds" is made.
QStringList availableDataSets();

/// Makes a set with the core rules, called "New Data Set 1.qds" or the next free number. Returns its path; nothing
/// when it can't be written.
std::optional<QString> createDataSet();

/// Gives a set the name that the user typed, with or without ".qds". Options and library follow when they name it.
/// Returns its path, which is the old one when the name can't be used; then the user is told why.
QString renameDataSet(const QString &path, const QString &typedName, Config &config, KIVSystem &library, Prompts &prompts);

/// With its fast-load cache. Returns false when it can't be deleted.
bool deleteDataSet(const QString &path);

/// Whether other data files ship than at the last start. The settings remember them from start to start.
bool hasNewDataFiles(IniFile &settings);

enum class SavedDataSet {
    Written,
    Deleted, ///< as it had no files left
    Failed,
};
/// The user is told unless it is written.
SavedDataSet saveDataSet(const QString &path, const QStringList &files, Prompts &prompts);
