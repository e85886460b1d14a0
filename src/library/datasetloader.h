#pragma once

#include <QString>

#include <memory>

class KIVSystem;
class Prompts;
struct Config;
struct DataFile;

/// Where an entry of a data set is now. Files may have moved; one that was withdrawn, as its contents ship with another
/// file, has neither folder nor name.
DataFile locateDataFile(const QString &entry);

/// Loads a data set into a new library: from the fast-load cache when nothing changed since that was written, else
/// from its data files. \a dataSet is a stored path; a bare name stands in the user's data sets folder.
///
/// Returns null when the user cancels or the set can't be read. Keep the old library until you have the new one.
///
/// Options change only when the load is complete: those that the data files set, and the data set itself when the user
/// had to choose another.
std::unique_ptr<KIVSystem> LoadDataSet(const QString &dataSet, Config &config, Prompts &prompts);
