#pragma once

#include "folders.h"

#include <QStringList>
#include <QTextStream>

#include <filesystem>
#include <vector>

// What the two clean-up programs do. Both are for the command line: they list what they will delete, ask, and say what
// couldn't be deleted.

/// Without links in the folders above an entry. Names that are no proper text are kept as they are.
using Paths = std::vector<std::filesystem::path>;

/// Where Windows keeps a user's changed copies of the program's data files, which hide the real ones.
QString virtualStoreFolder(const QString &localAppData, const QString &programFolder);

/// Everything in a folder and the folder itself, in the order in which it can be deleted. Folders end with "/". A link
/// is an entry like others; what it leads to isn't touched.
Paths wholeFolder(const QString &folder);

/// Settings, caches and temporary files that the program makes again by itself. Nothing that the user made.
Paths applicationData(const Folders &folders);

struct Console
{
    QTextStream &in;
    QTextStream &out;
    QTextStream &errors;
    bool isSilent = false; ///< nothing is listed or asked, only failures are told

    /// True for "/s" and "-s" alone, in any letter case.
    static bool isSilentSwitch(const QStringList &arguments);
};

/// Deletes these files and folders, if the user agrees and the program isn't running. Returns the exit status: 1 when
/// something is left that should have gone, or nobody could be asked.
int deleteAll(const Paths &paths, const Folders &folders, const Console &console);
