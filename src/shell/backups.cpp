#include "backups.h"

#include "characterloader.h"
#include "files/characterfile.h"
#include "folders.h"
#include "opencharacters.h"
#include "prompts.h"

#include <QFile>

void TempFilesCleanup(const QString &folder, const QString &pattern, const QStringList &spared)
{
    for (const QString &name : GetFileList(folder, pattern)) {
        if (!spared.contains(folder + name))
            QFile::remove(folder + name); // one in use stays
    }
}

void CharacterBackups::SaveBackupCharacters()
{
    if (m_characters.count() == 0)
        return;
    bool isWhole = true;
    for (KIVCharacter *character : m_characters.all())
        isWhole &= FileWriteTempBackup(*character);
    writeList();
    if (!isWhole && !std::exchange(m_hasWarned, true)) {
        m_prompts.report(Prompts::Severity::Warning,
                         u"The copies that protect your characters against a crash can't be written to '%1'. Please save "
                         "often."_qs.arg(folders().appData));
    }
}

void CharacterBackups::writeList() const
{
    QList<Backup> backups = m_left;
    for (const KIVCharacter *character : m_characters.all()) {
        QString name = character->Name;
        backups.append({name.replace(u'\r', u' ').replace(u'\n', u' '), character->TempBackupFileName});
    }
    IniFile settings(folders().settingsFile());
    IniWriteTempFiles(settings, backups);
    settings.save();
}

void CharacterBackups::ProcessTempFiles(CharacterLoader &loader)
{
    m_left = IniReadTempFiles(IniFile(folders().settingsFile()));
    if (!m_left.isEmpty()) {
        QString names;
        for (const Backup &backup : m_left)
            names += backup.name + u"\r\n"_qs;
        const QString text
            = u"Load characters from previously crashed KIV session?\r\n\r\n"
              "KIV does not seem to have been shut down properly last time it was run. One or more characters appear not to "
              "have been saved at that time. The following characters have been found as temporary backup files:\r\n\r\n"_qs
            + names
            + u"\r\nWould you like to load these these characters now from the temporary backup files? (If you do not do so, "
              "the temporary files will be removed, and you will be unable to recover from those files in the future.)"_qs;
        const Prompts::Answer answer = m_prompts.confirm(text, u"Load found files?"_qs);
        QList<Backup> failed;
        for (const Backup &backup : std::exchange(m_left, {})) {
            if (answer == Prompts::Answer::Yes && !loader.load(backup.file, {.doNotUseFileName = true})) {
                failed.append(backup);
                continue;
            }
            if (answer == Prompts::Answer::Cancel) { // nobody there to decide
                failed.append(backup);
                continue;
            }
            if (answer == Prompts::Answer::Yes)
                m_characters.current()->setDirty(true); // it was never saved
        }
        // The loaded characters get copies of their own before the old ones go.
        const QList<Backup> listed = IniReadTempFiles(IniFile(folders().settingsFile()));
        m_left = failed;
        SaveBackupCharacters();
        for (const Backup &backup : listed) {
            if (!failed.contains(backup))
                QFile::remove(backup.file);
        }
    }
    writeList();
    QStringList spared;
    for (const Backup &backup : m_left)
        spared += backup.file;
    for (const KIVCharacter *character : m_characters.all())
        spared += character->TempBackupFileName;
    TempFilesCleanup(folders().appData, u"~*.tmp"_qs, spared);
    TempFilesCleanup(folders().appData, u"~*.tmp.xml"_qs);
}
