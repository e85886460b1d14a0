#include "datafilereader.h"

#include "datacommands.h"
#include "datafilelines.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "numbers.h"
#include "rulesections.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitlinecheck.h"
#include "traitlines.h"

#include <algorithm>
#include <optional>

enum class Content {
    Traits,
    Modifiers,
    Groups,
    Lists,
    Packages,
    SkillTypes,
    Settings,
    BasicDamage,
    ConvertDice,
    Body,
    Nothing,
    Author, ///< nothing either, and its lines are neither joined nor checked
};

struct DataFileReader::Section
{
    QStringView names;
    QStringView message;
    Content content;
    bool hasHeaders = true; ///< <...> lines name the category, group, list or body type of what follows
    int itemType = ItemTypes::None;
};

const DataFileReader::Section DataFileReader::sections[] = {
    {u"|ADS|ADVANTAGES|", u"Reading Advantages", Content::Traits, true, ItemTypes::Advantage},
    {u"|DISADS|DISADVANTAGES|", u"Reading Disadvantages", Content::Traits, true, ItemTypes::Disadvantage},
    {u"|QUIRKS|", u"Reading Quirks", Content::Traits, true, ItemTypes::Quirk},
    {u"|PERKS|POWERS|", u"Reading Perks", Content::Traits, true, ItemTypes::Perk},
    {u"|SKILLS|", u"Reading Skills", Content::Traits, true, ItemTypes::Skill},
    {u"|SPELLS|", u"Reading Spells", Content::Traits, true, ItemTypes::Spell},
    {u"|STATS|ATTRIBUTES|ATTR|", u"Reading Attributes", Content::Traits, false, ItemTypes::Attribute},
    {u"|EQUIPMENT|EQUIP|POSSESSIONS|", u"Reading Equipment", Content::Traits, true, ItemTypes::Equipment},
    {u"|NEWPACKAGES|TEMPLATES|META-TRAITS|", u"Reading Templates", Content::Traits, true, ItemTypes::Template},
    {u"|MODS|MODIFIERS|", u"Reading Modifiers", Content::Modifiers},
    {u"|GROUPS|", u"Reading Groups", Content::Groups},
    {u"|LISTS|", u"Reading Lists", Content::Lists},
    {u"|PACKAGES|", u"Reading Packages", Content::Packages},
    {u"|SKILLCOSTS|SKILLTYPES|", u"Reading Skill Types", Content::SkillTypes, false},
    {u"|SETTINGS|", u"Reading Settings", Content::Settings, false},
    {u"|BASICDAMAGE|", u"Reading Basic Damage", Content::BasicDamage, false},
    {u"|CONVERTDICE|", u"Reading Convert Dice", Content::ConvertDice, false},
    {u"|BODY|", u"Reading Body Parts", Content::Body},
    {u"|BONUS|", u"Reading Bonus", Content::Nothing, false},
    {u"|AUTHOR|", u"Reading Author", Content::Author, false},
};

DataFileReader::DataFileReader(KIVSystem &library, std::function<bool(double)> goOn) : m_library(library), m_goOn(std::move(goOn))
{
}

DataFileReader::Result DataFileReader::read(QString text, const QString &fileName)
{
    m_log = LineLog(fileName);
    m_section = nullptr;
    m_isHead = true;
    m_fileVersion = 0;
    m_category.clear();
    m_package = nullptr;
    m_targetedProgramVersion.clear();

    if (const qsizetype damage = text.indexOf(QChar::ReplacementCharacter); damage >= 0) {
        m_log.setLine(int(text.first(damage).count(u'\n')) + 1);
        m_log.write(u"A letter here is no UTF-8, as which the file is marked. Please save it as UTF-8."_qs);
    }
    DataFileLines lines(std::move(text));

    constexpr qsizetype stride = 1 << 16; // characters between two questions to the user
    qsizetype nextQuestion = stride;
    while (!lines.atEnd()) {
        if (m_goOn && lines.position() >= nextQuestion) {
            if (!m_goOn(double(lines.position()) / lines.size()))
                return {false, {}, {}};
            nextQuestion = lines.position() + stride;
        }
        m_log.setLine(lines.lineNumber() + 1);
        readLine(isAuthor() ? lines.nextAsWritten() : lines.next());
    }
    return {true, m_targetedProgramVersion, m_log.firstLines()};
}

void DataFileReader::readLine(QStringView line)
{
    if (line.isEmpty() || readHeaderKey(line))
        return;
    if (line.startsWith(u'['))
        enterSection(line);
    else if (line.startsWith(u'#'))
        DoCommand(m_library, line, m_log);
    else if (!isAuthor() && hasPairedParens(line) && m_section)
        readRecord(line);
    else if (m_isHead)
        checkHead(line);
}

/// Above the first section stand settings such as "description=...", and nothing else is read.
void DataFileReader::checkHead(QStringView line)
{
    const QStringView key = SplitAtEquals(line).key;
    if (m_fileVersion == 0 && equalsNoCase(key, u"version"))
        m_log.write(u"Costs are read as before version 3, since 'version=' has no blank in it: "_qs + line.toString());
    if (!key.contains(u','))
        return;
    m_log.write(u"This stands above the first section, such as [SKILLS], so it isn't read: "_qs + line.toString());
    m_isHead = false; // one line is enough
}

bool DataFileReader::isAuthor() const { return m_section && m_section->content == Content::Author; }

bool DataFileReader::readHeaderKey(QStringView line)
{
    if (m_fileVersion == 0 && line.startsWith(u"version=", Qt::CaseInsensitive)) {
        m_fileVersion = toInt(leadingNumber(line.sliced(8)));
        return true;
    }
    if (m_section)
        return false;
    if (line.startsWith(u"program=", Qt::CaseInsensitive)) {
        m_targetedProgramVersion = line.sliced(8).toString();
        return true;
    }
    if (line.startsWith(u"incomplete", Qt::CaseInsensitive)) {
        const qsizetype equals = line.indexOf(u'=');
        if (equals >= 0 && equalsNoCase(line.sliced(equals + 1), u"yes"))
            LogWrite(u"File is marked as Incomplete."_qs, LogKind::Warning);
        return true;
    }
    return false;
}

const DataFileReader::Section *DataFileReader::sectionOf(QStringView line)
{
    const QString name = u'|' + line.mid(1, std::max(line.size() - 2, qsizetype(0))).toString().toUpper() + u'|';
    const auto known = std::ranges::find_if(sections, [&](const Section &section) {
        return name.count(u'|') == 2 && section.names.contains(name);
    });
    return known == std::end(sections) ? nullptr : known;
}

bool DataFileReader::isSectionHeader(QStringView line) { return line.startsWith(u'[') && line.endsWith(u']') && sectionOf(line); }

void DataFileReader::enterSection(QStringView line)
{
    m_isHead = false;
    const Section *known = sectionOf(line);
    if (!known) {
        m_section = nullptr;
        m_log.write(u"Reading Unknown section"_qs);
        m_log.write(u"  "_qs + line.toString());
        return;
    }
    m_section = known;
    LogWrite(known->message.toString());
    // These tables start anew with each file that has one.
    if (known->content == Content::BasicDamage)
        m_library.BasicDamageList.clear();
    else if (known->content == Content::ConvertDice)
        m_library.DamageBreaks.clear();
    else if (known->content == Content::Body)
        m_category = u"Humanoid"_qs;
}

bool DataFileReader::hasPairedParens(QStringView line)
{
    const qsizetype opening = line.count(u'(');
    const qsizetype closing = line.count(u')');
    if (opening == closing)
        return true;
    m_log.write(u"The following line does not have matched sets of parens:"_qs);
    m_log.write(u"  "_qs + line.toString());
    m_log.write(u"There are %1 '(' and %2 ')'."_qs.arg(opening).arg(closing));
    return false;
}

/// Reads "<name:code>". A name in quotes may hold the separator.
struct DataFileReader::Header
{
    QString name;
    QString code;

    static std::optional<Header> read(QStringView line, QStringView brackets, QStringView separator)
    {
        constexpr Nesting nesting = Nesting::Quotes | Nesting::Parens;
        const TextViews parts = ParseByChars(line, brackets, nesting);
        if (parts.size() != 3)
            return {};
        QStringView name = trimBlanks(parts[1]);
        QStringView code;
        if (const TextViews halves = ParseByChars(name, separator, nesting); halves.size() == 2) {
            name = trimBlanks(halves[0]);
            code = trimBlanks(halves[1]);
        }
        const TextViews quoted = ParseByChars(name, u"\"", Nesting::None);
        if (quoted.size() != 1 && quoted.size() != 3)
            return {};
        return Header{trimBlanks(quoted[quoted.size() / 2]).toString(), code.toString()};
    }
};

void DataFileReader::readCategoryHeader(QStringView line)
{
    const std::optional<Header> header = Header::read(line, u"<>", u":");
    if (!header)
        m_log.write(u"Bad header: "_qs + line.toString());
    m_category = header ? header->name : QString();
    if (header && (m_section->content == Content::Traits || m_section->content == Content::Packages))
        addCategory(m_library, header->name, header->code, m_section->itemType);
}

void DataFileReader::readPackageHeader(QStringView line)
{
    const std::optional<Header> header = Header::read(line, u"{}", u"=");
    if (!header)
        m_log.write(u"Bad Package Name: "_qs + line.toString());
    auto package = std::make_shared<clsPackage>();
    package->IDKey = m_library.NewKey();
    package->Name = header ? header->name : QString();
    package->Comment = header ? header->code : QString();
    package->Group = m_category;
    m_package = package.get();
    m_library.SysPackages.add(std::move(package), u'k' + QString::number(m_package->IDKey));
}

void DataFileReader::readPackageLine(QStringView line)
{
    if (line.startsWith(u'{'))
        readPackageHeader(line);
    else if (m_package)
        m_package->PackageItems.add(line.toString());
    else
        m_log.write(u"A package needs a header like {Name=Comment} before this line: "_qs + line.toString());
}

void DataFileReader::addReference(QStringView line)
{
    const auto [prefix, rest] = ParseItemReference(line);
    const auto [name, nameExt] = ParseNameAndExt(rest);
    if (const qsizetype comma = InStrTopLevel(line, u",", allNesting);
        comma >= 0 && !ParseItemReference(trimBlanks(line.sliced(comma + 1))).prefix.isEmpty())
        m_log.write(u"A comma ends no line here, and each trait has a line of its own: "_qs + line.toString());
    clsRefItem member{name.toString(), nameExt.toString(), TypeIndexFromPrefix(prefix), m_category};
    const QString key = member.collectionKey();
    m_library.Groups.add(std::move(member), key);
}

void DataFileReader::readRecord(QStringView line)
{
    if (m_section->hasHeaders && line.startsWith(u'<')) {
        readCategoryHeader(line);
        return;
    }
    if (m_section->content == Content::Traits || m_section->content == Content::Modifiers)
        checkTraitLine(m_section->itemType, line, m_log);
    switch (m_section->content) {
    case Content::Traits: AddItemFromDataFile(m_library, m_section->itemType, line, m_category, m_fileVersion); break;
    case Content::Modifiers: AddModItemFromDataFile(m_library, line, m_category, m_fileVersion); break;
    case Content::Groups: addReference(line); break;
    case Content::Lists: m_library.Lists.add({line.toString(), {}, 0, m_category}, m_category + line.toString()); break;
    case Content::Packages: readPackageLine(line); break;
    case Content::SkillTypes: AddSkillTypeItemFromDataFile(m_library, line, m_log); break;
    case Content::Settings: m_library.settings += line.toString(); break;
    case Content::BasicDamage: AddBasicDamageFromDataFile(m_library, line); break;
    case Content::ConvertDice: AddDamageBreakFromDataFile(m_library, line); break;
    case Content::Body: AddBodyPartFromDataFile(m_library, line, m_category); break;
    case Content::Nothing:
    case Content::Author: break;
    }
}
