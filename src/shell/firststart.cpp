#include "firststart.h"

#include "folders.h"
#include "inifile.h"
#include "log.h"
#include "textfile.h"
#include "version.h"

#include <QDir>
#include <QFile>

namespace {

QStringList missingFiles(const QString &shipped, const QString &own)
{
    QStringList names = GetFileList(shipped, u"*.*"_qs);
    names.removeIf([&](const QString &name) { return FileExists(own + name); });
    return names;
}

/// Returns whether the folder has all of them now.
bool copyFiles(const QStringList &names, const QString &shipped, const QString &own)
{
    bool isWhole = QDir().mkpath(own);
    for (const QString &name : names) {
        // Written anew, since a copy of a protected file would be protected too.
        const std::optional<QByteArray> bytes = readFile(shipped + name);
        isWhole &= bytes && writeFile(own + name, *bytes);
    }
    return isWhole;
}

} // namespace

void fillNewUserFolders()
{
    const std::pair<QString, QString> filled[] = {
        {folders().app + u"data sets/"_qs, folders().dataSets},
        {folders().app + u"characters/"_qs, folders().characters},
    };
    for (const auto &[shipped, own] : filled) {
        // There until all files are, should the program be killed or the disk be full.
        const QString unfinished = own.chopped(1) + u".unfinished"_qs;
        if (QDir(own).exists() && !QFile::exists(unfinished))
            continue;
        QDir().mkpath(SplitPath(unfinished).folder);
        writeFile(unfinished, {});
        if (copyFiles(missingFiles(shipped, own), shipped, own))
            QFile::remove(unfinished);
    }
}

static int programRevision()
{
    return VersionText().section(u'.', 2).toInt();
}

bool isUserFilesCheckOff(const IniFile &settings)
{
    const int declined = settings.number(u"RunOptions", u"UserFilesCheck");
    return declined > 10 && declined == programRevision(); // smaller ones are from a time when it was a switch
}

bool saveUserFilesCheck(bool isOff)
{
    IniFile settings(folders().settingsFile());
    settings.setNumber(u"RunOptions", u"UserFilesCheck", isOff ? programRevision() : 0);
    return settings.save();
}

void copyMissingUserFiles()
{
    const std::pair<QString, QString> kept[] = {
        {folders().app + u"sheets/"_qs, folders().sheets},
        {folders().app + u"iconics/"_qs, folders().characters + u"iconics/"_qs},
    };
    for (const auto &[shipped, own] : kept) {
        const QStringList missing = missingFiles(shipped, own);
        if (missing.isEmpty())
            continue;
        LogWrite(u"Default set of User files doesn't appear to exist. Creating them."_qs);
        copyFiles(missing, shipped, own);
    }
}
