#pragma once

#include "hostobject.h"
#include "sheetoption.h"

#include <QHash>

#include <vector>

class IniFile;
class Prompts;

/// The options that one sheet declares, with the values that the user chose. Scripts know it as "Options".
///
/// The name of the sheet ("charactersheet.qcs:Travel" with a profile) is also the section that keeps the
/// values in the file. Each option is found by the name it was declared with, whatever its case, or by its
/// position from 1.
class clsCharacterSheetOptions : public HostObject<clsCharacterSheetOptions>
{
public:
    static constexpr const char *scriptName = "clsCharacterSheetOptions";
    static std::span<const HostMember<clsCharacterSheetOptions>> members();

    clsCharacterSheetOptions(const QString &sheetName, Prompts &prompts);

    QString SheetName;
    QString IniFileName = u"sheetoptions.ini"_qs; ///< where FileGetText and its kin look
    QString INIFilePath;
    bool InSheetOptions = false; ///< made for the window in which the user edits them
    QString problem;             ///< why the sheet couldn't declare all of its options

    /// As scripts call it; whatever is left out gets its default. The first declaration of a name wins.
    void AddOption(const QString &name, const Value &type, const Value &list, const Value &defaultValue, const Value &prompt,
                   const Value &displayFormat);
    void SetVar(const QString &name, const Value &value);

    int OptionCount() const { return int(m_options.size()); }
    /// From 0.
    clsCharacterSheetOption &option(int position) { return m_options[position]; }
    /// By name or position as scripts give them; null when there is none.
    clsCharacterSheetOption *find(const Value &index);

    /// Takes the values of a section; options that it lacks get their defaults. One that can't be read is
    /// left out, with a line in the log.
    void readValues(const IniFile &file, const QString &section);
    void writeValues(IniFile &file, const QString &section) const;
    /// Every option gets its default, in memory.
    void resetValues();

    /// One value straight from the file or into it, whatever this set declares.
    Value fileValue(SheetOptionType type, const QString &name, const Value &defaultValue) const;
    void setFileValue(SheetOptionType type, const QString &name, const Value &value) const;
    void FileDeleteSettings() const;

    /// For scripts: refused, with a line in the log, unless it stays with the user's own sheets and settings.
    void setFileNameFromScript(const QString &name);
    void setFilePathFromScript(const QString &folder);

private:
    void declare(clsCharacterSheetOption option);
    QString filePath() const { return INIFilePath + IniFileName; }

    std::vector<clsCharacterSheetOption> m_options;
    QHash<QString, int> m_positions;
    Prompts &m_prompts;
};

/// "Helper" in scripts that declare options.
class clsSheetHelper : public HostObject<clsSheetHelper>
{
public:
    static constexpr const char *scriptName = "clsSheetHelper";
    static std::span<const HostMember<clsSheetHelper>> members();
};
