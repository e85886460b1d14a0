#include "sheetoptionsets.h"

#include "folders.h"
#include "inifile.h"
#include "log.h"
#include "prompts.h"
#include "scripthost.h"
#include "sheetprofiles.h"
#include "textfile.h"
#include "texts.h"

#include <QFileInfo>

QString sheetOptionsFile() { return folders().appData + u"sheetoptions.ini"_qs; }

Shared<clsCharacterSheetOptions> SheetOptionSets::find(const QString &sheetKey) const
{
    const auto entry = std::ranges::find_if(m_sets, [&](const Entry &e) { return equalsNoCase(e.key, sheetKey); });
    return entry == m_sets.end() ? nullptr : entry->set;
}

clsCharacterSheetOptions &SheetOptionSets::SheetOptionsAdd(const QString &sheetKey, bool forWindow)
{
    if (const auto open = find(sheetKey))
        return *open;
    m_sets.push_back({sheetKey, makeShared<clsCharacterSheetOptions>(sheetKey, m_prompts)});
    m_sets.back().set->InSheetOptions = forWindow;
    return *m_sets.back().set;
}

bool SheetOptionSets::SheetOptionsAdded(const QString &sheetKey)
{
    if (find(sheetKey))
        return false;
    SheetOptionsAdd(sheetKey);
    return true;
}

void SheetOptionSets::SheetOptionsRemove(const QString &sheetKey)
{
    std::erase_if(m_sets, [&](const Entry &e) { return equalsNoCase(e.key, sheetKey); });
}

void SheetOptionSets::removeOutdated(const QString &sheetKey, const QString &path)
{
    const QFileInfo file(realPath(path));
    const std::pair now(file.canonicalFilePath(), file.lastModified());
    auto &known = m_files[sheetKey.toLower()];
    if (!known.first.isEmpty() && known != now)
        SheetOptionsRemove(sheetKey);
    known = now;
}

QStringList SheetOptionSets::keys() const
{
    QStringList keys;
    for (const Entry &entry : m_sets)
        keys += entry.key;
    return keys;
}

static const QString upgrade = u"charactersheetoptionsupgrade"_qs; // the procedure

bool SheetOptionSets::declareOptions(ScriptHost &host)
{
    return std::ranges::all_of(QStringList{upgrade, u"charactersheetoptions"_qs},
                               [&](const QString &procedure) { return !host.hasProcedure(procedure) || host.run(procedure); });
}

void SheetOptionSets::keepProblem(const QString &sheetKey, const ScriptHost &host)
{
    LogWrite(host.error().message());
    LogWrite(u"text is: "_qs + host.error().text);
    find(sheetKey)->problem = host.error().message();
}

bool SheetOptionSets::addScript(ScriptHost &host, const QString &sheetKey, const QString &sheetFolder, const QString &ifMissing)
{
    const SheetProfile sheet = ParseSheetProfile(sheetKey);
    const QString path = sheetFolder + sheet.folder + sheet.file;
    LogWrite(u"Options: Loading "_qs + sheetKey + u'.');
    if (!FileExists(path)) {
        LogWrite(u"Error: The character sheet file "_qs + path + u" does not exist."_qs);
        LogWrite(ifMissing);
        return false;
    }
    host.addObject(u"Options"_qs, find(sheetKey));
    host.addObject(u"Helper"_qs, makeShared<clsSheetHelper>(), true);
    if (host.addCode(ReadTextFile(path)))
        return true;
    keepProblem(sheetKey, host);
    return false;
}

void SheetOptionSets::SheetOptionsLoad(const QString &sheetKey, const QString &sheetFolder)
{
    ScriptHost host(m_prompts);
    if (!addScript(host, sheetKey, sheetFolder, u"Options: No options set."_qs))
        return;
    if (!declareOptions(host))
        keepProblem(sheetKey, host);
    else if (find(sheetKey)->OptionCount() == 0)
        LogWrite(u"Options: None found."_qs);
    else
        LogWrite(u"Options: For "_qs + sheetKey + u" created."_qs);
}

void SheetOptionSets::SheetOptionsUpgrade(const QString &sheetKey, const QString &sheetFolder)
{
    ScriptHost host(m_prompts);
    if (!addScript(host, sheetKey, sheetFolder, u"Options: No options upgraded."_qs))
        return;
    if (!host.hasProcedure(upgrade))
        LogWrite(u"Options: None found."_qs);
    else if (!host.run(upgrade))
        keepProblem(sheetKey, host);
    else
        LogWrite(u"Options: For "_qs + sheetKey + u" upgraded."_qs);
}

void SheetOptionSets::SheetOptionsGetPrefs(const QString &sheetKey, const QString &section, const QString &path)
{
    if (const auto set = find(sheetKey))
        set->readValues(IniFile(path.isEmpty() ? sheetOptionsFile() : path), section.isEmpty() ? sheetKey : section);
}

bool SheetOptionSets::SheetOptionsSetPrefs(const QString &sheetKey, const QString &section, const QString &path) const
{
    const auto set = find(sheetKey);
    return !set || changeIniFile(path.isEmpty() ? sheetOptionsFile() : path, [&](IniFile &file) {
        set->writeValues(file, section.isEmpty() ? sheetKey : section);
    });
}

bool SheetOptionSets::save() const
{
    return changeIniFile(sheetOptionsFile(), [this](IniFile &file) {
        for (const Entry &entry : m_sets)
            entry.set->writeValues(file, entry.key);
    });
}

namespace {

QString freeBackupName()
{
    for (int n = 0;; ++n) {
        const QString name = folders().appData + u"sheetoptions"_qs + (n == 0 ? u".bak"_qs : u"(%1).bak"_qs.arg(n));
        if (!QFileInfo::exists(name))
            return name;
    }
}

/// "C:\Sheets\plain.qcs:Big" becomes "plain.qcs:Big", or keeps the trace of a folder that isn't the user's own.
QString upgradedSection(const QString &name)
{
    SheetProfile sheet = ParseSheetProfile(name);
    if (sheet.folder.isEmpty())
        return name;
    const auto comparable = [](QString path) { return path.replace(u'/', u'\\'); };
    const QString own = comparable(folders().sheets);
    const QString ownAsFound = comparable(folderPath(sheet.folder));
    if (!equalsNoCase(comparable(sheet.folder), own) && !equalsNoCase(ownAsFound, own)) {
        const QString trace = comparable(sheet.folder).replace(u'\\', u'_');
        sheet.profile = sheet.profile.isEmpty() ? trace : sheet.profile + u'_' + trace;
    }
    return sheet.key();
}

} // namespace

void UpgradeSheetOptions()
{
    const QString path = sheetOptionsFile();
    if (!FileExists(path)) {
        LogWrite(u"No character sheet options file to upgrade."_qs);
        return;
    }
    if (IniFile(path).number(u"Settings", u"FileVersion", 1) != 1)
        return;
    LogWrite(u"Character sheet options file will be upgraded."_qs);
    const std::optional<QByteArray> old = readFile(path);
    const bool isUpgraded = old && writeFile(freeBackupName(), *old) && changeIniFile(path, [](IniFile &file) {
                                file.renameSections(upgradedSection);
                                file.setNumber(u"Settings", u"FileVersion", 2);
                            });
    if (isUpgraded)
        LogWrite(u"Character sheet options file has been upgraded."_qs);
    else
        LogWrite(u"Character sheet options file could not be upgraded."_qs, LogKind::Warning);
}
