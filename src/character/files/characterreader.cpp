#include "characterfile.h"

#include "characterlayout.h"
#include "config.h"
#include "folders.h"
#include "generalvalues.h"
#include "itemtypes.h"
#include "log.h"
#include "numbers.h"
#include "traitprompts.h"
#include "recordfields.h"
#include "tagwalk.h"
#include "textfile.h"
#include "texts.h"
#include "version.h"

#include <QHash>
#include <QSet>
#include <QStringDecoder>

using namespace CharacterLayout;

namespace {

const QStringList &keysOf(Section section)
{
    static const QHash<Section, QStringList> all = {
        {Section::System, {u"version"_qs, u"lastkey"_qs, u"dataset"_qs, u"datafile"_qs}},
        {Section::ShieldArcs, {u"hexmask"_qs, u"facing"_qs, u"db"_qs}},
        {Section::Settings, keysOfFields(ruleFields)},
        {Section::Traits, keysOfFields(traitFields)},
        {Section::Body, keysOfFields(locationFields)},
        {Section::Mods, {u"idkey"_qs, u"parentkey"_qs}},
        {Section::Groups, keysOfFields(groupFields)},
        {Section::Cats, keysOfFields(categoryFields)},
        {Section::Campaign, keysOfFields(campaignFields)},
        {Section::LogEntry, keysOfFields(logFields)},
        {Section::Bonuses, keysOfFields(bonusFields)},
        {Section::Conditionals, keysOfFields(bonusFields)},
        {Section::BasicDamageList, keysOfFields(damageFields)},
        {Section::DamageBreaks, keysOfFields(damageBreakFields)},
        {Section::SkillTypes, keysOfFields(skillTypeFields)},
        {Section::ChangeLog, keysOfFields(changeFields)},
    };
    static const QStringList none;
    const auto found = all.find(section);
    return found == all.end() ? none : *found;
}

template<class Record>
Record recordFrom(const auto &fields, const SavedRecord &saved)
{
    Record record;
    takeFields(record, fields, saved);
    return record;
}

/// Whether the records of a section stand on one line each, whatever their texts hold.
bool hasOneLineRecords(Section section)
{
    return section == Section::System || section == Section::ShieldArcs || section == Section::Settings
        || section == Section::LogEntry;
}

bool mayHaveAnyLine(Section section)
{
    return section == Section::Traits || section == Section::Description || section == Section::Notes
        || section == Section::LogEntry;
}

/// Its records are nobody's.
constexpr SectionHeader unknownSection = {"", Section::None};

QString withoutSingleParens(QStringView value)
{
    QString paired;
    QList<qsizetype> open;
    for (const QChar c : value) {
        if (c == u')' && open.isEmpty())
            continue;
        if (c == u')')
            open.removeLast();
        else if (c == u'(')
            open += paired.size();
        paired += c;
    }
    while (!open.isEmpty())
        paired.remove(open.takeLast(), 1);
    return paired;
}

/// What can be told apart in damaged tags, written so that the next file is whole again.
QString mendedTags(QStringView tags)
{
    QString mended;
    forEachTag(tags, [&](QStringView name, QStringView value) {
        if (isTagName(name))
            mended += u',' + name.toString() + u'(' + withoutSingleParens(value) + u')';
    });
    return mended;
}

QString beginningOf(const QString &record) { return record.first(std::min<qsizetype>(record.size(), 80)); }

/// The lines of a file that the program wrote end in CR LF, and a single line feed is part of a text.
QStringList fileLines(const QString &text)
{
    if (text.indexOf(u'\n') > 0 && text[text.indexOf(u'\n') - 1] == u'\r') {
        QStringList lines;
        qsizetype start = 0;
        for (qsizetype end = 0; (end = text.indexOf(u'\n', end)) >= 0; ++end) {
            if (end == start || text[end - 1] != u'\r')
                continue;
            lines += text.sliced(start, end - 1 - start);
            start = end + 1;
        }
        return lines += text.sliced(start);
    }
    QString unified = text;
    unified.replace(u"\r\n"_qs, u"\n"_qs).replace(u'\r', u'\n');
    return unified.split(u'\n');
}

class Reader
{
public:
    Reader(KIVCharacter &character, const QString &fileName) : m_character(character), m_fileName(fileName) { }

    ReadResult read(const QByteArray &bytes, bool calculates)
    {
        clearCharacter();
        const QString text = decode(bytes);
        m_lines = fileLines(text);
        if (text.contains(QChar(u'\0')))
            lose(u"A part of the file is overwritten with zeros."_qs);
        m_endsWithBreak = m_lines.last().isEmpty();
        while (m_next < m_lines.size()) {
            const QString &line = m_lines[m_next];
            if (const SectionHeader *header = headerOf(line)) {
                endSection();
                startSection(*header);
                ++m_next;
            } else if (beginsUnknownSection(m_next)) {
                lose(u"%1 is unknown to this version of the program."_qs.arg(line));
                endSection();
                startSection(unknownSection);
                ++m_next;
            } else {
                readRecord(takeRecord());
            }
            if (m_isRefused)
                return ReadResult::Refused;
        }
        if (!holdsCharacter()) {
            m_character.prompts().report(Prompts::Severity::Error, u"The file '%1' holds no character."_qs.arg(m_fileName));
            return ReadResult::Refused;
        }
        endSection();
        checkEnd();
        finish(calculates);
        return ReadResult::Done;
    }

private:
    /// Data files have sections of the same names, but say nothing of a person, and their traits have no keys.
    bool holdsCharacter() const
    {
        const bool saysWhose = std::ranges::any_of(m_sectionsSeen, [](const SectionHeader *header) {
            return header->section == Section::System || header->section == Section::General;
        });
        return m_section && (saysWhose || std::ranges::any_of(m_holders.keys(), [](int key) { return key > 0; }));
    }

    /// Old files are in the ANSI code page. One in UTF-8 says so, but that line may be damaged.
    QString decode(const QByteArray &bytes)
    {
        QStringDecoder decoder(QStringDecoder::Utf8);
        QString text = decoder(bytes);
        if (!decoder.hasError())
            return text;
        suspect(u"Some characters can't be read."_qs);
        return decodeText(bytes, TextEncoding::Detect);
    }

    void clearCharacter()
    {
        for (int i = m_character.ItemsByType[ItemTypes::Attribute].count() - 1; i >= 0; --i)
            m_character.RemoveItem(*m_character.ItemsByType[ItemTypes::Attribute].at(i));
        m_character.Bonuses.clear();
        m_character.Conditionals.clear();
        m_character.Groups = {};
        m_character.Cats = {};
        m_character.AltFlexFiles.clear();
        m_character.CachedTokens.Clear();
    }

    /// Something of the file is lost, and the user should know.
    void lose(const QString &problem)
    {
        LogWrite(problem, LogKind::Warning);
        m_problems += problem;
    }

    /// The same, unless another program wrote the file: it may have its own ways.
    void suspect(const QString &problem) { m_suspicions += problem; }

    void suspectUnless(bool isSound, const QString &record)
    {
        if (!isSound)
            suspect(u"Damaged: "_qs + beginningOf(record));
    }

    /// A later version may have more sections. Traits and texts may have such lines of their own.
    bool beginsUnknownSection(qsizetype i) const
    {
        const QString &line = m_lines[i];
        return m_section && line.startsWith(u'[') && line.endsWith(u']') && !headerOf(line) && m_lines[i - 1].isEmpty()
            && (m_isNewer || !mayHaveAnyLine(m_section->section));
    }

    /// Whether the line belongs to a record that has an open parenthesis.
    bool continuesRecord(const QString &line) const
    {
        if (headerOf(line))
            return false;
        if (m_section->section == Section::General) {
            return std::ranges::none_of(generalValues(), [&](const GeneralValue &value) {
                return line.startsWith(value.key, Qt::CaseInsensitive) && line.sliced(value.key.size()).startsWith(u'(');
            });
        }
        const QStringList &keys = keysOf(m_section->section);
        return !hasOneLineRecords(m_section->section) && !keys.isEmpty()
            && !line.startsWith(keys.first() + u'(', Qt::CaseInsensitive);
    }

    /// The next line, with those that belong to it.
    QString takeRecord()
    {
        QString record = m_lines[m_next++];
        if (!m_section || record.isEmpty())
            return record;
        const bool isTrait = m_section->section == Section::Traits;
        auto isContinued = [&, open = isTrait ? 0 : openParentheses(record)](const QString &line) mutable {
            if (isTrait)
                return !headerOf(line) && !beginsTrait(line) && !(beginsUnknownSection(m_next) && openParentheses(record) <= 0);
            if (open <= 0 || SavedRecord::isMarked(record) || !continuesRecord(line))
                return false;
            open += openParentheses(line);
            return true;
        };
        while (m_next < m_lines.size() && isContinued(m_lines[m_next]))
            record += u"\r\n"_qs + m_lines[m_next++];
        while (record.endsWith(u"\r\n")) // these stood before the next header
            record.chop(2);
        return record;
    }

    /// Read once more, a bonus would count twice and a text would replace the first one. Traits have keys to tell.
    static bool standsOnce(Section section)
    {
        return section != Section::Traits && section != Section::Mods && section != Section::LogEntry && section != Section::None;
    }

    void startSection(const SectionHeader &header)
    {
        m_section = &header;
        m_text.clear();
        m_authorLine = 0;
        m_isRepeated = standsOnce(header.section) && m_sectionsSeen.contains(&header);
        m_sectionsSeen.insert(&header);
        if (m_isRepeated) {
            lose(u"%1 stands there twice. The first one was read."_qs.arg(QLatin1StringView(header.text)));
            return;
        }
        switch (header.section) {
        case Section::System: m_character.DataFiles.clear(); break;
        case Section::Groups: m_character.Groups = {}; break;
        case Section::Cats: m_character.Cats = {}; break;
        case Section::BasicDamageList: m_character.BasicDamageList.clear(); break;
        case Section::DamageBreaks: m_character.DamageBreaks.clear(); break;
        case Section::SkillTypes: m_character.SkillTypes.clear(); break;
        case Section::ChangeLog: m_character.ChangeLog.clear(); break;
        case Section::Body: m_character.Body = std::make_shared<clsBody>(); break;
        default: break;
        }
    }

    void endSection()
    {
        if (!m_section || m_isRepeated)
            return;
        if (m_text.size() > 1 || m_text.join(QString()).contains(u'\n'))
            suspect(u"More text than there should be: "_qs + beginningOf(m_text.last()));
        switch (m_section->section) {
        case Section::Description: m_character.Description = fromLines(m_text); break;
        case Section::Notes: m_character.Notes = fromLines(m_text); break;
        case Section::LogEntry:
            if (!m_character.Campaign.Log.isEmpty() && m_hasEntry)
                m_character.Campaign.Log.last().Notes = fromLines(m_text);
            else if (!m_text.isEmpty())
                lose(u"Notes without a log entry: "_qs + m_text.join(u' '));
            m_hasEntry = false;
            break;
        case Section::Body: renewEarlyBody(); break;
        default: break;
        }
    }

    /// Up to build 314 files had wrong hit locations.
    void renewEarlyBody()
    {
        if (m_version.value(0) != 4 || m_version.value(1) != 0 || m_version.value(2) > 314)
            return;
        LogWrite(u"Early characters had incorrect body part information."_qs);
        LogWrite(u"Resynchronizing body to obtain correct information."_qs);
        m_character.updateBody();
        LogWrite(u"Visit the Protection window to correct and reset armor values, if necessary."_qs, LogKind::Warning);
    }

    void readRecord(const QString &record)
    {
        if (!m_section || m_isRepeated || record.isEmpty())
            return;
        const Section section = m_section->section;
        const QString text = section == Section::Description || section == Section::Notes || section == Section::LogEntry
            ? record
            : unprotectedText(record, FirstLine::IsRecord);
        const auto blanks = section == Section::Bonuses ? SavedRecord::Blanks::Keep : SavedRecord::Blanks::Trim;
        const auto items = [&] {
            SavedRecord record(text, keysOf(section), blanks);
            suspectUnless(record.isSound(keysOf(section)), text);
            return record;
        };
        switch (section) {
        case Section::None: break;
        case Section::System: readSystem(items()); break;
        case Section::Author: readAuthor(text); break;
        case Section::General: readGeneral(text); break;
        case Section::ShieldArcs: readShieldArc(items()); break;
        case Section::Body: readLocation(items()); break;
        case Section::Settings: readSetting(items()); break;
        case Section::Traits: AddItemFromSaved(m_section->itemType, text); break;
        case Section::Mods: AddModFromSaved(text); break;
        case Section::Description:
        case Section::Notes: m_text += text; break;
        case Section::Groups: readGroup(items()); break;
        case Section::Cats: readCategory(items()); break;
        case Section::Campaign: takeFields(m_character.Campaign, campaignFields, items()); break;
        case Section::LogEntry: readLogLine(text); break;
        case Section::Bonuses: m_bonuses.push_back({items(), false}); break;
        case Section::Conditionals: m_bonuses.push_back({items(), true}); break;
        case Section::BasicDamageList:
            m_character.BasicDamageList.push_back(recordFrom<clsBasicDamage>(damageFields, items()));
            break;
        case Section::DamageBreaks:
            m_character.DamageBreaks.push_back(recordFrom<clsDamageBreak>(damageBreakFields, items()));
            break;
        case Section::SkillTypes: readSkillType(items()); break;
        case Section::ChangeLog: m_character.ChangeLog.push_back(recordFrom<clsChangeItem>(changeFields, items())); break;
        }
    }

    void readSystem(const SavedRecord &record)
    {
        for (const Tag &item : record.items()) {
            if (item.name == u"version") {
                if (leadingNumber(item.value) < 3) {
                    m_character.prompts().report(Prompts::Severity::Error,
                                                 u"The file format was radically changed, and will not read this version "
                                                 "of a saved character."_qs);
                    m_isRefused = true;
                    return;
                }
                if (leadingNumber(item.value) > 3) {
                    lose(u"It was saved by a newer version of the program, which may know more than this one."_qs);
                    m_isNewer = true;
                }
            } else if (item.name == u"lastkey") {
                m_character.LastKey = std::max(m_character.LastKey, toInt(leadingNumber(item.value)));
            } else if (item.name == u"dataset") {
                m_character.DataSet = item.value;
            } else if (item.name == u"datafile") {
                m_character.DataFiles += item.value;
            }
        }
    }

    void readAuthor(const QString &line)
    {
        if (++m_authorLine != 2)
            return;
        for (const QString &part : line.split(u'.'))
            m_version += toInt(leadingNumber(part));
        m_isOfThisVersion = line == VersionText(); // others write such files too
    }

    void readGeneral(const QString &line)
    {
        // One value to a line, but older files may have several.
        const QString key = line.first(std::max<qsizetype>(0, line.indexOf(u'('))).toLower().trimmed();
        const SavedRecord record(line, {key});
        QStringList known;
        for (const GeneralValue &value : generalValues()) {
            known += value.key;
            for (const Tag &item : record.items()) {
                if (value.key == item.name)
                    value.take(m_character, item.value);
            }
        }
        suspectUnless(record.isSound(known), line);
    }

    void readShieldArc(const SavedRecord &record)
    {
        if (record.has(u"hexmask"))
            m_character.ShieldFacingHexMask = record.text(u"hexmask");
        if (const int side = record.number(u"facing"); side >= 1 && side <= 6)
            m_character.ShieldFacingDB[size_t(side - 1)] = record.number(u"db");
    }

    void readSetting(const SavedRecord &record)
    {
        // Nobody else writes more than these.
        static const QStringList known = keysOf(Section::Settings).first(5);
        m_isOurs |= !record.items().isEmpty() && !known.contains(record.items().first().name);
        takeFields(m_character.Rules, ruleFields, record);
    }

    /// "idkey(12),parentkey(3)|,name(Luck)"
    std::optional<std::pair<SavedRecord, QString>> splitRecord(const QString &record)
    {
        const qsizetype bar = record.indexOf(u'|');
        if (bar < 0) {
            lose(u"No trait or modifier: "_qs + beginningOf(record));
            return {};
        }
        const QStringView tags = QStringView(record).sliced(bar + 1);
        const bool isSound = tags.startsWith(u",name(") && isWellFormed(tags);
        if (!isSound && openParentheses(record) > 0)
            lose(u"The end is missing: "_qs + beginningOf(record));
        else
            suspectUnless(isSound, record);
        const SavedRecord keys(QStringView(record).first(bar), keysOf(m_section->section));
        suspectUnless(keys.isSound(keysOf(m_section->section)) && keys.has(u"idkey"), record);
        m_character.LastKey = std::max(m_character.LastKey, keys.number(u"idkey"));
        const QString text = isSound ? tags.toString() : mendedTags(tags);
        return std::pair(keys, m_isOurs ? text : withDecimalPoints(text)); // which might be in a note, too
    }

    void AddItemFromSaved(int itemType, const QString &text)
    {
        const auto record = splitRecord(text);
        if (!record)
            return;
        const auto item = std::make_shared<clsItem>();
        item->setItemType(itemType);
        takeFields(*item, traitFields, record->first);
        item->NewTagList(record->second);
        item->BaseApplicablePoints = item->ApplicablePoints - item->DefaultPoints; // not in the file
        if (m_holders.contains(item->IDKey()) || !m_character.fileItem(item, true)) {
            lose(u"Another trait has the same key: "_qs + item->FullName());
            return;
        }
        m_holders.insert(item->IDKey(), item.get());
    }

    void AddModFromSaved(const QString &text)
    {
        const auto record = splitRecord(text);
        if (!record)
            return;
        const auto mod = std::make_shared<clsMod>();
        mod->setIDKey(record->first.number(u"idkey"));
        mod->setTagList(record->second);
        ModifierHolder *owner = m_holders.value(record->first.number(u"parentkey"));
        if (!owner) {
            lose(u"Error: Owning item not found for mod: "_qs + mod->FullName());
            return;
        }
        if (!owner->addModifier(mod, {m_character.config().ModifierGroupByType}, true)) {
            lose((owner->mayHaveModifiers() ? u"Another modifier has the same key: "_qs
                                            : u"Too many modifiers within modifiers: "_qs)
                 + mod->FullName());
            return;
        }
        if (!m_holders.contains(mod->IDKey()))
            m_holders.insert(mod->IDKey(), mod.get());
    }

    void addBonus(const SavedRecord &record, bool isConditional)
    {
        const auto bonus = std::make_shared<clsBonus>();
        QString owner = record.text(u"ownerid");
        if (owner.startsWith(u'k'))
            owner.remove(0, 1);
        takeFields(*bonus, bonusFields, record);
        if (!bonus->TargetPrefix.isEmpty()) // was stored as an attribute for a category of the same name
            bonus->TargetType = TypeIndexFromPrefix(bonus->TargetPrefix);
        bonus->Owner = m_holders.value(toInt(leadingNumber(owner)));
        if (!bonus->Owner) {
            lose((isConditional ? u"Error: Couldn't find owner for Conditional: "_qs
                                : u"Error: Couldn't find owner for Bonus: "_qs)
                 + bonus->FullBonusText);
            return;
        }
        bonus->IDKey = m_character.NewKeyTemp();
        if (isConditional) {
            m_character.Conditionals.add(bonus);
            m_character.CreateConditionalAffectsLinks(*bonus);
        } else {
            m_character.Bonuses.add(bonus);
            m_character.CreateBonusAffectsLinks(*bonus);
        }
        m_character.PushRecalcBonus(*bonus);
    }

    void readLogLine(const QString &line)
    {
        const QStringList &keys = keysOf(Section::LogEntry);
        const SavedRecord record(line, keys);
        const bool isEntry = line.startsWith(u"date(")
            && std::ranges::all_of(record.items(), [&](const Tag &item) { return keys.contains(item.name); });
        if (!isEntry) {
            m_text += line;
            return;
        }
        suspectUnless(record.isSound(keys), line);
        m_character.Campaign.Log.append(recordFrom<clsLogEntry>(logFields, record));
        m_hasEntry = true;
    }

    void readGroup(const SavedRecord &record)
    {
        auto reference = recordFrom<clsRefItem>(groupFields, record);
        const QString key = reference.collectionKey();
        if (!m_character.Groups.add(std::make_shared<clsRefItem>(std::move(reference)), key))
            suspect(u"A group has the same trait twice: "_qs + key);
    }

    void readCategory(const SavedRecord &record)
    {
        auto category = recordFrom<clsCategory>(categoryFields, record);
        const QString key = category.collectionKey();
        if (!m_character.Cats.add(std::move(category), key))
            suspect(u"Two categories have the same name: "_qs + record.text(u"name"));
    }

    void readLocation(const SavedRecord &record)
    {
        const auto location = std::make_shared<clsBodyItem>();
        location->Freeze = true;
        takeFields(*location, locationFields, record);
        if (!m_character.Body->add(location, location->Name))
            lose(u"Two body locations have the same name: "_qs + location->Name);
        location->Freeze = false;
    }

    void readSkillType(const SavedRecord &record)
    {
        auto type = recordFrom<clsSkillCosts>(skillTypeFields, record);
        const QString name = type.Name;
        if (!m_character.SkillTypes.add(std::move(type), name))
            lose(u"Two skill types have the same name: "_qs + name);
    }

    void checkEnd()
    {
        if (m_isOurs && m_isOfThisVersion) {
            for (const QString &problem : std::as_const(m_suspicions))
                lose(problem);
        }
        if (m_isOfThisVersion) {
            for (const SectionHeader &header : headers) {
                if (header.isWritten && header.section != Section::LogEntry && !m_sectionsSeen.contains(&header))
                    lose(u"%1 is missing."_qs.arg(QLatin1StringView(header.text)));
            }
            if (!m_endsWithBreak)
                lose(u"The last line is not complete."_qs);
        } else if (m_section->section == Section::System || m_section->section == Section::Author) {
            lose(u"The end of the file is missing."_qs); // before it could say which version wrote it
        }
    }

    void finish(bool calculates)
    {
        // Bonuses find their traits by these links, and the links of skills follow from their types.
        m_character.linkAllItems();
        for (const auto &[record, isConditional] : m_bonuses)
            addBonus(record, isConditional);
        m_character.Campaign.Calculate();
        if (calculates) {
            m_character.CalcPointCosts();
            m_character.RecalculateAll();
        }
        m_character.setDirty(false);
        LogWrite(u"Character loaded."_qs);
        if (m_problems.isEmpty())
            return;
        m_character.isIncomplete = true;
        constexpr qsizetype mostShown = 10;
        QString text = u"Not everything in '%1' could be read:\n"_qs.arg(m_fileName)
            + m_problems.first(std::min(mostShown, m_problems.size())).join(u'\n');
        if (m_problems.size() > mostShown)
            text += u"\n... and %1 more."_qs.arg(m_problems.size() - mostShown);
        m_character.prompts().report(Prompts::Severity::Warning, text);
    }

    KIVCharacter &m_character;
    QString m_fileName;
    QStringList m_lines;
    qsizetype m_next = 0;
    const SectionHeader *m_section = nullptr;
    QStringList m_text; ///< of the section, where it is one text
    QHash<int, ModifierHolder *> m_holders;
    std::vector<std::pair<SavedRecord, bool>> m_bonuses; ///< true for conditional ones
    QSet<const SectionHeader *> m_sectionsSeen;
    QStringList m_problems;
    QStringList m_suspicions;
    QList<int> m_version;
    int m_authorLine = 0;
    bool m_hasEntry = false;
    bool m_isOfThisVersion = false;
    bool m_isNewer = false; ///< than this program can know
    bool m_isOurs = false; ///< written by this program itself
    bool m_isRepeated = false; ///< the section under way was there before
    bool m_endsWithBreak = false;
    bool m_isRefused = false;
};

} // namespace

ReadResult FileRead(KIVCharacter &character, const QString &path, bool calculates)
{
    const QString name = SplitPath(path).fileName;
    LogWrite(u"Loading character '%1'..."_qs.arg(name));
    QString reason;
    const std::optional<QByteArray> bytes = readFile(path, &reason);
    if (bytes)
        reason = adviceForText(*bytes);
    if (!bytes || !reason.isEmpty()) {
        character.prompts().report(Prompts::Severity::Error, u"The file '%1' can't be read: %2"_qs.arg(path, reason));
        return ReadResult::Refused;
    }
    character.fileHash = qHash(*bytes);
    return Reader(character, name).read(*bytes, calculates);
}

double GetCharacterFileVersion(const QString &path)
{
    bool isInSystem = false;
    for (const QString &line : readLines(path, TextEncoding::Detect)) {
        if (equalsNoCase(trimBlanks(line), u"[system]"))
            isInSystem = true;
        else if (isInSystem && line.startsWith(u"version(", Qt::CaseInsensitive))
            return leadingNumber(SavedRecord(line, {u"version"_qs}).text(u"version"));
    }
    return 0;
}
