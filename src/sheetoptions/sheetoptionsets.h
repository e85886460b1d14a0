#pragma once

#include "sheetoptions.h"

#include <QDateTime>
#include <QHash>

#include <vector>

class ScriptHost;

/// The option sets that are open, one for each sheet and profile. Windows, printing and the Quick View share them.
///
/// A set is found by the key under which it was added, whatever its SheetName says meanwhile.
class SheetOptionSets
{
public:
    explicit SheetOptionSets(Prompts &prompts) : m_prompts(prompts) { }

    /// The open set, or a new and empty one.
    clsCharacterSheetOptions &SheetOptionsAdd(const QString &sheetKey, bool forWindow = false);
    /// Opens a new set unless one is open. Returns whether it did.
    bool SheetOptionsAdded(const QString &sheetKey);
    void SheetOptionsRemove(const QString &sheetKey);
    /// Removes the set if the sheet's file has changed since the last call, as its options may have, too.
    void removeOutdated(const QString &sheetKey, const QString &path);
    void clear() { m_sets.clear(); }

    /// Null when none is open.
    Shared<clsCharacterSheetOptions> find(const QString &sheetKey) const;
    QStringList keys() const;

    /// Lets the sheet bring stored values up to date, and declare its options. False after an error in it.
    static bool declareOptions(ScriptHost &host);
    /// The same for the open set, which keeps the error.
    void SheetOptionsLoad(const QString &sheetKey, const QString &sheetFolder);
    /// Lets the sheet bring stored values up to date.
    void SheetOptionsUpgrade(const QString &sheetKey, const QString &sheetFolder);

    /// Reads the values of an open set. Without a section its own key, without a file the user's options file.
    void SheetOptionsGetPrefs(const QString &sheetKey, const QString &section = {}, const QString &path = {});
    /// Returns false, and keeps the file as it is, when it can't be written. The set should then stay open.
    [[nodiscard]] bool SheetOptionsSetPrefs(const QString &sheetKey, const QString &section = {}, const QString &path = {}) const;
    /// Writes all open sets into the user's options file, or none.
    bool save() const;

private:
    struct Entry
    {
        QString key;
        Shared<clsCharacterSheetOptions> set;
    };

    void keepProblem(const QString &sheetKey, const ScriptHost &host);
    bool addScript(ScriptHost &host, const QString &sheetKey, const QString &sheetFolder, const QString &ifMissing);

    std::vector<Entry> m_sets;
    QHash<QString, std::pair<QString, QDateTime>> m_files; ///< of each sheet key: path and time of change
    Prompts &m_prompts;
};

/// "sheetoptions.ini" beside the program's settings.
QString sheetOptionsFile();

/// Older versions named the sections by the full paths of the sheets. Changes such a file once and keeps a copy.
void UpgradeSheetOptions();
