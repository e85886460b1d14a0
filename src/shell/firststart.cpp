#include "firststart.h"

#include "folders.h"
#include "inifile.h"
#include "log.h"
#include "prompts.h"
#include "settingslists.h"
#include "textfile.h"
#include "version.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <algorithm>

namespace {

QStringList missingFiles(const QString &shipped, const QString &own)
{
    QStringList names = GetFileList(shipped, u"*.*"_qs);
    names.removeIf([&](const QString &name) { return FileExists(own + name); });
    return names;
}

/// Returns the whole paths of those that couldn't be written.
QStringList copyFiles(const QStringList &names, const QString &shipped, const QString &own)
{
    if (!names.isEmpty())
        QDir().mkpath(own);
    QStringList failed;
    for (const QString &name : names) {
        // Written anew, since a copy of a protected file would be protected too.
        const std::optional<QByteArray> bytes = readFile(shipped + name);
        if (!bytes || !writeFile(own + name, *bytes))
            failed += own + name;
    }
    return failed;
}

} // namespace

bool mayMakeUserFolders(Prompts &prompts)
{
    const IniFile settings(folders().settingsFile());
    for (;;) {
        const QStringList missing = missingUserFolders(settings);
        if (missing.isEmpty())
            return true;
        const QString text = u"Your files can't be found here:\n\n%1\n\nIf this is on a drive or in a network that isn't "
                             "connected, connect it and try again. New folders begin with what ships with KIV.\n\nIf your files "
                             "are in another place now, make new folders and then choose that place: Tools > Options..., Program "
                             "Options, File Folders."_qs;
        const Prompts::Answer answer = prompts.ask({text.arg(QDir::toNativeSeparators(missing.join(u'\n'))),
                                                    u"Missing Folders"_qs, u"&Try Again"_qs, u"&Make New Folders"_qs,
                                                    u"&Close"_qs});
        if (answer != Prompts::Answer::Yes)
            return answer == Prompts::Answer::No;
    }
}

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
        if (copyFiles(missingFiles(shipped, own), shipped, own).isEmpty())
            QFile::remove(unfinished);
    }
}

void fillMovedUserFolders(const Folders &former)
{
    const Folders &now = folders();
    const auto fill = [&](const QString &name, const QString &before, const QString &own) {
        const QString shipped = now.app + name;
        if (own != before)
            copyFiles(missingFiles(shipped, own), shipped, own);
    };
    fill(u"data sets/"_qs, former.dataSets, now.dataSets);
    fill(u"sheets/"_qs, former.sheets, now.sheets);
    if (GetFileList(now.characters, u"*.*"_qs).isEmpty()) // else the user may have deleted some
        fill(u"characters/"_qs, former.characters, now.characters);
    fill(u"iconics/"_qs, former.characters + u"iconics/"_qs, now.characters + u"iconics/"_qs);
}

static int programRevision() { return VersionText().section(u'.', 2).toInt(); }

bool isUserFilesCheckOff(const IniFile &settings)
{
    const int declined = settings.number(u"RunOptions", u"UserFilesCheck");
    return declined > 10 && declined == programRevision(); // smaller ones are from a time when it was a switch
}

bool saveUserFilesCheck(bool isOff)
{
    return changeIniFile(folders().settingsFile(), [isOff](IniFile &settings) {
        settings.setText(u"RunOptions", u"UserFilesCheck",
                         {}); // so that it is written also when it stays: that tells whether it can be
        settings.setNumber(u"RunOptions", u"UserFilesCheck", isOff ? programRevision() : 0);
    });
}

namespace {

/// Files that ship, of which the user has copies.
struct ShippedFiles
{
    QString name; ///< of their folder, as the user is told
    QString shipped;
    QString own;
    QStringList missing{};
    QStringList older{};
};

/// Whether the user's copy is from an earlier version. After a mere reinstallation its bytes are the same.
bool isOlder(const QString &own, const QString &shipped)
{
    return QFileInfo(shipped).lastModified() > QFileInfo(own).lastModified() && readFile(own) != readFile(shipped);
}

QList<ShippedFiles> shippedFiles()
{
    QList<ShippedFiles> all{
        {u"sheets"_qs, folders().app + u"sheets/"_qs, folders().sheets},
        {u"iconics"_qs, folders().app + u"iconics/"_qs, folders().characters + u"iconics/"_qs},
    };
    for (ShippedFiles &files : all) {
        files.missing = missingFiles(files.shipped, files.own);
        files.older = GetFileList(files.shipped, u"*.*"_qs);
        files.older.removeIf([&](const QString &name) {
            return files.missing.contains(name) || !isOlder(files.own + name, files.shipped + name);
        });
    }
    return all;
}

/// "sheet.qcs.bak", "sheet.qcs.bak2": the user may have changed it.
bool keepBeside(const QString &file)
{
    QString kept = file + u".bak"_qs;
    for (int number = 2; QFile::exists(kept); ++number)
        kept = file + u".bak"_qs + QString::number(number);
    return QFile::copy(file, kept);
}

Prompts::Reminder questionFor(const QList<ShippedFiles> &all)
{
    QString names;
    bool isAnyMissing = false;
    for (const ShippedFiles &files : all) {
        isAnyMissing |= !files.missing.isEmpty();
        for (const QString &name : files.missing + files.older)
            names += u"\\%1\\%2\r\n"_qs.arg(files.name, name);
    }
    const QString state = isAnyMissing ? u"are missing, or are older"_qs : u"are older"_qs;
    return {u"Update User Files?"_qs,
            u"The following files from your User Files Folders %1 than the versions currently shipping with KIV:\r\n\r\n"_qs.arg(
                state)
                + names + u"\r\nWould you like to update them?"_qs,
            u"Do not perform this check again (not recommended)."_qs, true};
}

} // namespace

bool CheckUserFiles(Prompts &prompts, bool isUnattended)
{
    const QList<ShippedFiles> all = shippedFiles();
    const bool isAnyOlder = std::ranges::any_of(all, [](const ShippedFiles &files) { return !files.older.isEmpty(); });
    const bool isAnyMissing = std::ranges::any_of(all, [](const ShippedFiles &files) { return !files.missing.isEmpty(); });
    Prompts::Reminder question = questionFor(all);
    const bool asks = isAnyOlder && !isUnattended;
    const bool isWanted = !asks || prompts.remind(question);
    if (question.isTicked)
        saveUserFilesCheck(true);
    if (!isWanted)
        return question.isTicked;
    if (isAnyMissing && !isAnyOlder)
        LogWrite(u"Default set of User files doesn't appear to exist. Creating them."_qs);
    QStringList failed;
    for (const ShippedFiles &files : all) {
        if (!files.missing.isEmpty())
            failed += copyFiles(files.missing, files.shipped, files.own);
        for (const QString &name : files.older) {
            if (!asks)
                LogWrite(u"Older than the one that ships, but kept: "_qs + files.own + name);
            else
                failed += keepBeside(files.own + name) ? copyFiles({name}, files.shipped, files.own)
                                                       : QStringList(files.own + name);
        }
    }
    if (!failed.isEmpty()) {
        const QString problem = u"These files couldn't be written:\r\n\r\n"_qs
            + QDir::toNativeSeparators(failed.join(u"\r\n"_qs));
        LogWrite(problem, LogKind::Warning);
        if (asks) // or it would be said at every start
            prompts.report(Prompts::Severity::Warning, problem);
    }
    return question.isTicked;
}
