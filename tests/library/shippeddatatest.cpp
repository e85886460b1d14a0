#include "crc32.h"
#include "datafilereader.h"
#include "datasetfile.h"
#include "folders.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "settingslists.h"
#include "tagtext.h"
#include "textfile.h"
#include "textsplitter.h"

#include <QFile>
#include <QRegularExpression>

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace {

const QString programFolder = QStringLiteral(PROGRAM_FOLDER "/");

QString textOf(const QString &dataFile) { return ReadTextFile(programFolder + u"data files/"_qs + dataFile); }

/// Everything that a library says about itself and doesn't have.
class Loose
{
public:
    explicit Loose(const KIVSystem &library) : m_library(library)
    {
        for (const clsSystemItem *item : library.Items)
            checkItem(*item);
        for (const clsMod &modifier : library.Mods)
            checkTags(modifier.FullName(), modifier.TagList());
        for (const clsRefItem &member : library.Groups)
            checkTrait(u"group "_qs + member.Group, PrefixFromType(member.ItemType), member.Name);
    }
    QStringList ends;

private:
    void report(const QString &where, const QString &what) { ends += where + u": "_qs + what; }

    void checkItem(const clsSystemItem &item)
    {
        const QString name = item.collectionKey();
        clsSystemItem copy(item.ItemType()); // of no library, so it can be changed
        copy.NewTagList(item.TagList());
        copy.DeleteTag(u"description");
        copy.DeleteTag(u"creates"); // its traits are made on the spot
        checkTags(name, copy.TagList());

        if (item.ItemType() == ItemTypes::Skill || item.ItemType() == ItemTypes::Spell) {
            const QString type = item.TagItem(u"type");
            if (!m_library.SkillTypes.contains(type))
                report(name, u"skill type "_qs + type);
        }
        for (const QString &modifiers : entries(item.TagItem(u"mods"))) {
            if (!isModifierGroup(modifiers))
                report(name, u"modifier group "_qs + modifiers);
        }
        for (const QString &location : entries(item.TagItem(u"location"))) {
            if (!isBodyArea(location) && location != u"Shield") // which covers no place of the body
                report(name, u"location "_qs + location);
        }
        const QString body = item.TagItem(u"bodytype");
        if (!body.isEmpty() && !m_library.BodyTypes.contains(body))
            report(name, u"body type "_qs + body);
        checkDefaults(name, item.TagItem(u"default"));
    }

    static QStringList entries(const QString &list)
    {
        return list.isEmpty() ? QStringList() : ParseToArray(list, u",", Nesting::Quotes);
    }

    /// A default without a prefix counts from an attribute: "DX-5".
    void checkDefaults(const QString &where, const QString &defaults)
    {
        for (const QString &entry : entries(defaults)) {
            const QString name = ParseByChars(entry, u"-+*/", Nesting::Quotes).first().trimmed().toString();
            if (!name.contains(u':') && !isTrait(name, ItemTypes::Attribute))
                report(where, u"default "_qs + name);
        }
    }

    /// Finds "SK:Sword" and its like wherever they stand.
    void checkTags(const QString &where, const QString &tags)
    {
        static const QRegularExpression reference(
            u"(?<![a-z]|#newitem\\()(ST|AD|DI|QU|PE|SK|SP|EQ|TE|GR|SKILLCAT|SPELLCAT|CO):([^%,|{}\"<>=*/+:]+)"_qs,
            QRegularExpression::CaseInsensitiveOption);
        static const QRegularExpression list(u"#(list|grouplist)\\(([^,)]+)"_qs);

        for (auto match = reference.globalMatch(tags); match.hasNext();) {
            const auto found = match.next();
            checkTrait(where, found.captured(1).toUpper(), found.captured(2));
        }
        for (auto match = list.globalMatch(tags); match.hasNext();) {
            const auto found = match.next();
            if (!hasGroup(found.captured(1) == u"list" ? m_library.Lists : m_library.Groups, found.captured(2)))
                report(where, found.captured());
        }
    }

    /// A name ends where the text stops being one: "Sword-2", "Sword to EQ" and "Sword (Short)) #noneeds" all begin
    /// with it.
    void checkTrait(const QString &where, const QString &prefix, QString name)
    {
        static const QRegularExpression lastWord(u"[ ()-]+[^ ()-]*$"_qs);
        const QString whole = name;
        while (!isKnown(prefix, name.trimmed())) {
            const qsizetype end = name.lastIndexOf(lastWord);
            if (end <= 0)
                return report(where, prefix + u':' + whole);
            name.truncate(end);
        }
    }
    bool isKnown(const QString &prefix, const QString &name) const
    {
        if (prefix == u"GR")
            return hasGroup(m_library.Groups, name);
        if (prefix == u"SKILLCAT")
            return isCategory(name, ItemTypes::Skill);
        if (prefix == u"SPELLCAT" || prefix == u"CO")
            return isCategory(name, ItemTypes::Spell);
        return isTrait(name, TypeIndexFromPrefix(prefix));
    }
    bool isTrait(const QString &name, int type) const
    {
        if (m_library.ItemPositionByNameAndExt(name, type) >= 0 || m_library.ItemPositionByNameOnly(name, type) >= 0)
            return true;
        const auto &attributes = m_library.ItemsByType(ItemTypes::Attribute);
        return type == ItemTypes::Attribute && !name.isEmpty()
            && std::any_of(attributes.begin(), attributes.end(), [&](const clsSystemItem *attribute) {
                   return attribute->TagItem(u"symbol").compare(name, Qt::CaseInsensitive) == 0;
               });
    }
    bool isCategory(const QString &nameOrCode, int type) const
    {
        return std::any_of(m_library.Cats.begin(), m_library.Cats.end(), [&](const clsCategory &category) {
            return category.ItemType == type && !nameOrCode.isEmpty()
                && (category.Name.compare(nameOrCode, Qt::CaseInsensitive) == 0
                    || category.Code.compare(nameOrCode, Qt::CaseInsensitive) == 0);
        });
    }
    static bool hasGroup(const clsSortedRefCollection &references, const QString &group)
    {
        return std::any_of(references.begin(), references.end(), [&](const clsRefItem &reference) {
            return reference.Group.compare(group.trimmed(), Qt::CaseInsensitive) == 0;
        });
    }
    bool isModifierGroup(const QString &group) const
    {
        return std::any_of(m_library.Mods.begin(), m_library.Mods.end(),
                           [&](const clsMod &modifier) { return modifier.Group() == group; });
    }
    bool isBodyArea(const QString &area) const
    {
        return std::any_of(m_library.BodyParts.begin(), m_library.BodyParts.end(),
                           [&](const clsBodyItem &location) { return IsInList(area, location.Group); });
    }

    const KIVSystem &m_library;
};

/// The data files that ship, read in this order.
struct ShippedData : testing::TestWithParam<QStringList>
{
    ShippedData()
    {
        Log::instance().clear();
        for (const QString &file : GetParam()) {
            const QString text = textOf(file);
            EXPECT_FALSE(text.isEmpty()) << qPrintable(file);
            DataFileReader(library).read(text, file);
        }
    }
    KIVSystem library;
};

TEST_P(ShippedData, LoadsWithoutComplaints)
{
    EXPECT_GT(library.Items.count(), 300);
    QStringList complaints;
    for (const LogEntry &entry : Log::instance().lines()) {
        if (entry.kind == LogKind::Warning || !entry.text.trimmed().startsWith(u"Reading "))
            complaints += entry.text;
    }
    EXPECT_THAT(complaints, IsEmpty());
}

TEST_P(ShippedData, NamesNothingThatIsMissing) { EXPECT_THAT(Loose(library).ends, IsEmpty()); }

const QString core = u"Quarn Core Rules--Characters.qdf"_qs;
const QString spells = u"Quarn Core Rules--Spells.qdf"_qs;
const QString roads = u"Quarn Lands--Old Roads.qdf"_qs;

INSTANTIATE_TEST_SUITE_P(Sets, ShippedData,
                         testing::Values(QStringList{core}, QStringList{core, spells}, QStringList{core, roads},
                                         QStringList{core, spells, roads, u"Quarn Examples--House Rules.qdf"_qs,
                                                     u"Quarn Examples--Old Notation.qdf"_qs}));

/// What the two examples for authors say that they do.
TEST(ShippedFiles, ExamplesChangeTheCoreRules)
{
    KIVSystem library;
    for (const QString &file : {core, u"Quarn Examples--House Rules.qdf"_qs, u"Quarn Examples--Old Notation.qdf"_qs})
        DataFileReader(library).read(textOf(file), file);
    const auto tag = [&](QStringView key, QStringView name) {
        const clsSystemItem *item = library.Items.item(key);
        return item ? item->TagItem(name) : u"(missing)"_qs;
    };
    EXPECT_EQ(tag(u"6Sword (Two Blades)", u"type"), u"DX/H");
    EXPECT_EQ(tag(u"6Sword (Two Blades)", u"default"), tag(u"6Sword", u"default"));
    EXPECT_EQ(tag(u"6Instrument (Harp)", u"cat"), u"Stage, Court");
    EXPECT_EQ(tag(u"4Hates Turnips", u"name"), u"(missing)");
    EXPECT_EQ(tag(u"8Mule", u"basecost"), u"700");
    EXPECT_EQ(tag(u"8Riding Horse", u"basecost"), u"1400");
    EXPECT_LT(library.Groups.itemPosition(u"Woodcraft", u"Bow", {}, ItemTypes::Skill), 0);
    EXPECT_EQ(tag(u"5Loud Whistle", u"cat"), u"Small Gifts, House Perks");
    EXPECT_EQ(tag(u"2Friend of the Ferryman", u"cost"), u"3/6/10");
    EXPECT_EQ(tag(u"1Ferry Tokens", u"up"), u"1/2/4");
}

/// The shipped files are the examples for authors, so they show everything that can be written.
TEST(ShippedFiles, ShowEveryWordOfTheDataLanguage)
{
    QString all;
    for (const QString &file : GetFileList(programFolder + u"data files"_qs, u"*.qdf"_qs))
        all += textOf(file);
    // clang-format off
    const char *const words[] = {
        "#input(", "#inputreplace(", "#inputtotag(", "#inputtotagreplace(", "#buildlist(", "#list(", "#grouplist(",
        "#buildcharitemlist(", "#buildselectlist(", "#message(", "#choice(", "#choicelist(", "#buildit", "#buildcombo(",
        "#edit", "#codes(", "#newitem(", "#newmod(", "#donotown", "#noneeds", "%AddedItemsList%", "#childlist(",
        "#clone ", "#delete ", "#replacetags ", "#mergetags ", "#deletebytag ", "#deletecat ", "#deleteallcats ",
        "#deletefromgroup ", " sets(", " creates(", " adds(", " addmods(", " removemods(", " select1(", " select2(",
        " parentof(", " childof(", " mergetags(", " replacetags(", " race(", " bodytype(", " charweight(", " charheight(",
        " owns(", " locks(", " hides(", " initmods(", " init(", " respond ", " input ", " tagwith(", " multitype(",
        " gives(", " conditional(", " taboo(", " mitigator(", " addmode(", "newmode(", " upto ", " when ", " listas ",
    };
    // clang-format on
    for (const char *word : words)
        EXPECT_TRUE(all.contains(QLatin1String(word))) << word;
}

TEST(ShippedFiles, DataSetsListFilesThatAreThere)
{
    const QString folder = programFolder + u"data sets/"_qs;
    const QStringList sets = GetFileList(folder, u"*.qds"_qs);
    EXPECT_TRUE(sets.contains(u"default.qds"_qs));
    for (const QString &set : sets) {
        for (const QString &file : ReadDataSetFiles(folder + set))
            EXPECT_TRUE(FileExists(programFolder + u"data files/"_qs + file)) << qPrintable(set + u": "_qs + file);
    }
}

/// The compliance report compares the core rules with this record.
TEST(ShippedFiles, ComplianceRecordFitsTheCoreRules)
{
    const QString file = programFolder + u"data files/"_qs + core;
    const QString crc = QString::number(quint32(GetFileCrc32(file).value_or(0)), 16).toUpper();
    const QString record = u"[Compliance]\r\nfile=%1\r\nsize=%2\r\ncrc32=%3\r\n"_qs.arg(core).arg(QFile(file).size()).arg(crc);
    EXPECT_EQ(readFile(programFolder + u"kivcheck.crc"_qs), record.toUtf8()) << "Write this into program/kivcheck.crc";
}

}
