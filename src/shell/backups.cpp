#include "backups.h"

#include "calc/calculationstate.h"
#include "characterloader.h"
#include "files/characterfile.h"
#include "folders.h"
#include "opencharacters.h"
#include "prompts.h"
#include "refresh.h"
#include "textfile.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QLocale>
#include <QRegularExpression>

#include <algorithm>

void TempFilesCleanup(const QString &folder, const QString &pattern, const QStringList &spared)
{
    for (const QString &name : GetFileList(folder, pattern)) {
        if (!spared.contains(folder + name))
            QFile::remove(folder + name); // one in use stays
    }
}

CharacterBackups::CharacterBackups(OpenCharacters &characters, Refresh &refresh, Prompts &prompts)
    : m_characters(characters), m_refresh(refresh), m_prompts(prompts)
{
    connect(&m_timer, &QTimer::timeout, this, &CharacterBackups::saveInPause);
    connect(&refresh, &Refresh::due, this, &CharacterBackups::expectChanges);
    connect(&characters, &OpenCharacters::currentChanged, this, &CharacterBackups::hearAll);
}

/// Traits are also given to characters that aren't shown.
void CharacterBackups::hearAll()
{
    for (const KIVCharacter *character : m_characters.all())
        connect(character, &KIVCharacter::listChanged, this, &CharacterBackups::expectChanges, Qt::UniqueConnection);
    expectChanges();
}

void CharacterBackups::expectChanges()
{
    m_sinceLastChange.start();
    if (m_timer.isActive())
        return;
    m_sinceFirstChange.start();
    m_timer.start(pause / 3);
}

/// What a template brings and sets before it asks for more is half of it, and may still be cancelled.
static bool isGettingTrait(const KIVCharacter *character) { return !character->calculation->unfinished.empty(); }

void CharacterBackups::saveInPause()
{
    const bool isPause = m_sinceLastChange.hasExpired(pause) || m_sinceFirstChange.hasExpired(10'000);
    if (!isPause || m_refresh.isUnsettled() || std::ranges::any_of(m_characters.all(), isGettingTrait))
        return;
    m_timer.stop();
    SaveBackupCharacters();
}

bool CharacterBackups::writeCopies()
{
    bool isWhole = true;
    std::map<QString, SavedCharacter> copies; // without those of closed characters
    withTyped([&] {
        for (KIVCharacter *character : m_characters.all()) {
            auto copy = m_copies.extract(character->TempBackupFileName);
            if (copy && QFileInfo::exists(copy.key()) && (isGettingTrait(character) || copy.mapped().isStill(*character)))
                copies.insert(std::move(copy));
            else if (FileWriteTempBackup(*character))
                copies[character->TempBackupFileName].remember(*character);
            else
                isWhole = false;
        }
    });
    m_copies = std::move(copies);
    return writeList() && isWhole; // the next start removes copies that aren't listed
}

void CharacterBackups::SaveBackupCharacters()
{
    if (m_characters.count() == 0)
        return;
    if (writeCopies()) {
        removeRecovered();
    } else if (!std::exchange(m_hasWarned, true)) {
        m_prompts.report(Prompts::Severity::Warning,
                         u"The copies that protect your characters against a crash can't be written to '%1'. Please save "
                         "often."_qs.arg(folders().appData));
    }
}

void CharacterBackups::removeRecovered()
{
    for (const QString &file : std::exchange(m_recovered, {}))
        QFile::remove(file);
}

void CharacterBackups::removeAll()
{
    m_timer.stop();
    removeRecovered();
    for (KIVCharacter *character : m_characters.all()) {
        if (!character->TempBackupFileName.isEmpty())
            QFile::remove(character->TempBackupFileName);
        character->TempBackupFileName.clear();
    }
}

/// Copies that others made stay in the list as long as they exist: those of an earlier run that wait for their recovery,
/// and those of another instance that runs now.
bool CharacterBackups::writeList() const
{
    QList<Backup> own;
    for (const KIVCharacter *character : m_characters.all())
        own.append({nameInLists(*character), character->TempBackupFileName,
                    character->FileName.isEmpty() ? character->formerFile : character->FileName, character->fileHash});
    const QList<Backup> listed = IniReadTempFiles(IniFile(folders().settingsFile()));
    if (std::ranges::all_of(own, [&](const Backup &backup) { return listed.contains(backup); }))
        return true; // without waiting for the disk
    return changeIniFile(folders().settingsFile(), [&own](IniFile &settings) {
        QList<Backup> backups = IniReadTempFiles(settings);
        for (const Backup &backup : own) {
            backups.removeIf([&](const Backup &other) { return other.file == backup.file; });
            backups.append(backup);
        }
        IniWriteTempFiles(settings, backups);
    });
}

/// Whether the character was saved after its last change.
static bool isAsSaved(const Backup &backup)
{
    const std::optional<QByteArray> copy = readFile(backup.file);
    return copy && !backup.formerFile.isEmpty() && copy == readFile(backup.formerFile);
}

/// Copies of the same name are told apart by their time. So is one from its character's file, if the user has gone on there.
static QString namesOf(const QList<Backup> &backups)
{
    QString names;
    for (const Backup &backup : backups) {
        const QDateTime time = QFileInfo(backup.file).lastModified();
        const QFileInfo saved(backup.formerFile);
        const bool isOlder = saved.exists() && saved.lastModified() > time;
        names += backup.name;
        if (isOlder || std::ranges::count(backups, backup.name, &Backup::name) > 1)
            names += u" ("_qs + QLocale().toString(time, QLocale::ShortFormat)
                + (isOlder ? u"; its file was saved later)"_qs : u")"_qs);
        names += u"\r\n"_qs;
    }
    return names;
}

/// Copies are written before their list, which a full disk may have refused.
static QList<Backup> unlistedCopies(const QList<Backup> &listed)
{
    static const QRegularExpression character(u"^charname\\((.*)\\)\r?$"_qs, QRegularExpression::MultilineOption);
    QList<Backup> copies;
    for (const QString &name : GetFileList(folders().appData, u"~*.tmp"_qs)) {
        const QString file = folders().appData + name;
        if (std::ranges::count(listed, file, &Backup::file))
            continue;
        if (const auto match = character.match(ReadTextFile(file)); match.hasMatch())
            copies.append({match.captured(1), file});
    }
    return copies;
}

void CharacterBackups::ProcessTempFiles(CharacterLoader &loader)
{
    QList<Backup> found = IniReadTempFiles(IniFile(folders().settingsFile()));
    found += unlistedCopies(found);
    found.removeIf([](const Backup &backup) { return isAsSaved(backup) && QFile::remove(backup.file); });
    if (!found.isEmpty()) {
        const QString text =
            u"Load characters from previously crashed KIV session?\r\n\r\n"
            "KIV does not seem to have been shut down properly last time it was run. One or more characters appear not to "
            "have been saved at that time. The following characters have been found as temporary backup files:\r\n\r\n"_qs
            + namesOf(found)
            + u"\r\nWould you like to load these characters now from the temporary backup files? (If you do not do so, "
              "the temporary files will be removed, and you will be unable to recover from those files in the future.)"_qs;
        const Prompts::Answer answer = m_prompts.confirm(text, u"Load found files?"_qs);
        for (const Backup &backup : found) {
            if (answer == Prompts::Answer::No) {
                m_recovered += backup.file;
            } else if (answer == Prompts::Answer::Yes && loader.load(backup.file, {.doNotUseFileName = true})) {
                KIVCharacter &character = *m_characters.current();
                character.setDirty(true); // it was never saved
                character.formerFile = backup.formerFile;
                character.fileHash = backup.formerHash; // saving asks when others have changed the file meanwhile
                if (!character.isIncomplete) // the new copy lacks what couldn't be read
                    m_recovered += backup.file;
            }
        }
        if (writeCopies() || answer == Prompts::Answer::No)
            removeRecovered();
    }
    writeList();
    QStringList spared;
    for (const Backup &backup : found + IniReadTempFiles(IniFile(folders().settingsFile()))) // what is done with has gone
        spared += backup.file;
    TempFilesCleanup(folders().appData, u"~*.tmp"_qs, spared);
    TempFilesCleanup(folders().appData, u"~*.tmp.xml"_qs);
}
