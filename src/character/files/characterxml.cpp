#include "characterfile.h"

#include "characterlayout.h"
#include "folders.h"
#include "generalvalues.h"
#include "numbers.h"
#include "textfile.h"
#include "version.h"
#include "xmltext.h"

#include <initializer_list>

namespace {

struct Element
{
    const char *tag;
    QString value;
};

class Document
{
public:
    explicit Document(const KIVCharacter &character) : m_character(character) { }

    QByteArray write()
    {
        open("Character");
        writeHead();
        open("Traits");
        for (int type : CharacterLayout::typeOrder) {
            for (const clsItem &item : m_character.Items) {
                if (item.ItemType() == type)
                    item.FileWriteXML(m_xml);
            }
        }
        close();
        m_xml.XMLWriteCData(u"Description"_qs, m_character.Description);
        m_xml.XMLWriteCData(u"Notes"_qs, m_character.Notes);
        writeCampaign();
        writeGroups();
        writeList("Categories", "CategoryItem", m_character.Cats, [](const clsCategory &category) {
            return std::vector<Element>{{"Type", ListNameFromType(category.ItemType)},
                                        {"Name", category.Name},
                                        {"Code", category.Code}};
        });
        writeList("Bonuses", "BonusItem", m_character.Bonuses, bonusElements);
        writeList("Conditionals", "BonusItem", m_character.Conditionals, bonusElements);
        writeTables();
        close();
        return m_xml.bytes();
    }

private:
    void open(const char *tag) { m_xml.XMLOpenElement(QString::fromLatin1(tag)); }
    void close() { m_xml.XMLCloseElement(); }
    void plain(const char *tag, const QString &value) { m_xml.XMLWriteElement(QString::fromLatin1(tag), value); }
    template<class Elements>
    void data(const Elements &elements)
    {
        for (const Element &element : elements)
            m_xml.XMLWriteCData(QString::fromLatin1(element.tag), element.value);
    }

    template<class List, class ElementsOf>
    void writeList(const char *tag, const char *itemTag, const List &list, ElementsOf elementsOf)
    {
        open(tag);
        for (const auto &record : list) {
            open(itemTag);
            data(elementsOf(record));
            close();
        }
        close();
    }

    void writeHead()
    {
        open("System");
        plain("Version", u"3"_qs);
        plain("LastKey", QString::number(m_character.LastKey));
        plain("DataSet", ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, m_character.DataSet));
        for (const QString &file : m_character.DataFiles)
            plain("DataFile", ResolveAliasPath(PathKind::DataFiles, BareName::InUserFolder, file));
        close();
        open("Author");
        plain("Program", u"Quarn Chartomy"_qs);
        plain("Version", VersionText());
        plain("Copyright", rightsNotice());
        close();
        writeGeneral();
    }

    /// The values of the character file but for the body, under their own names where those differ, and with whole
    /// paths.
    void writeGeneral()
    {
        open("General");
        for (const GeneralValue &value : generalValues()) {
            const QString key = value.key;
            if (key.startsWith(u"pd") || key == u"otherpd" || key == u"bodytype")
                continue;
            if (key == u"altcharactersheet") {
                for (const QString &sheet : m_character.AltFlexFiles)
                    m_xml.XMLWriteCData(key, ResolveAliasPath(PathKind::Sheets, BareName::InUserFolder, sheet));
                continue;
            }
            const QString tag = key == u"charname" ? u"name"_qs : key == u"charinplay" ? u"inplay"_qs : key;
            QString text = value.text(m_character);
            if (key == u"portraitfile")
                text = m_character.Portrait;
            else if (key == u"charactersheet")
                text = ResolveAliasPath(PathKind::Sheets, BareName::InUserFolder, m_character.FlexFile);
            else if (key == u"quickviewsheet")
                text = ResolveAliasPath(PathKind::Sheets, BareName::InUserFolder,
                                        m_character.QuickViewPath + m_character.QuickView);
            m_xml.XMLWriteCData(tag, text);
        }
        close();
    }

    void writeCampaign()
    {
        const clsCampaignInfo &campaign = m_character.Campaign;
        open("Campaign");
        data(std::initializer_list<Element>{{"name", campaign.Name},
                                            {"basepoints", campaign.BasePoints.toText()},
                                            {"disadlimit", campaign.DisadLimit.toText()},
                                            {"quirklimit", campaign.QuirkLimit.toText()},
                                            {"basetl", QString::number(campaign.BaseTL)},
                                            {"loggedpoints", campaign.LoggedPoints().toText()},
                                            {"otherpoints", campaign.OtherPoints().toText()},
                                            {"totalpoints", campaign.TotalPoints.toText()}});
        for (const clsLogEntry &entry : campaign.Log) {
            open("LogEntry");
            data(std::initializer_list<Element>{{"date", entry.EntryDate},
                                                {"campaigndate", entry.CampaignDate},
                                                {"charpoints", entry.CharPoints.toText()},
                                                {"caption", entry.Caption},
                                                {"notes", entry.Notes}});
            close();
        }
        close();
    }

    /// References of one group follow each other. Those without a group stand by themselves.
    void writeGroups()
    {
        open("Groups");
        QString group;
        bool isOpen = false;
        for (const clsRefItem &reference : m_character.Groups) {
            if (reference.Group != group) {
                if (isOpen)
                    close();
                isOpen = true;
                group = reference.Group;
                open("Group");
                data(std::initializer_list<Element>{{"Name", group}});
            }
            open("GroupItem");
            data(std::initializer_list<Element>{{"Type", ListNameFromType(reference.ItemType)},
                                                {"Name", reference.Name},
                                                {"NameExt", reference.NameExt}});
            close();
        }
        if (isOpen)
            close();
        close();
    }

    static std::vector<Element> bonusElements(const clsBonus &bonus)
    {
        return {{"Owner", QString::number(bonus.Owner ? bonus.Owner->IDKey() : 0)},
                {"TargetPrefix", bonus.TargetPrefix},
                {"TargetName", bonus.TargetName},
                {"TargetExt", bonus.TargetExt},
                {"TargetTag", bonus.TargetTag},
                {"TargetType", QString::number(bonus.TargetType)},
                {"Bonus", bonus.Bonus},
                {"Affects", bonus.Affects},
                {"Upto", bonus.Upto},
                {"Value", NumToText4(bonus.Value)},
                {"StringValueText", bonus.StringValueText},
                {"StringValue", bonus.StringValue},
                {"BonusType", QString::number(bonus.BonusType)},
                {"Notes", bonus.Notes},
                {"ListAs", bonus.ListAs},
                {"FullBonusText", bonus.FullBonusText}};
    }

    void writeTables()
    {
        writeList("BasicDamageList", "BasicDamageItem", m_character.BasicDamageList, [](const clsBasicDamage &row) {
            return std::vector<Element>{{"ST", QString::number(row.ST)},
                                        {"THBase", row.THBase},
                                        {"THAdd", row.THAdd},
                                        {"SWBase", row.SWBase},
                                        {"SWAdd", row.SWAdd}};
        });
        writeList("DamageBreaks", "DamageBreakItem", m_character.DamageBreaks, [](const clsDamageBreak &row) {
            return std::vector<Element>{{"Break", QString::number(row.Break)},
                                        {"AddDice", QString::number(row.AddDice)},
                                        {"Subtract", QString::number(row.Subtract)}};
        });
        writeList("SkillTypes", "SkillTypeItem", m_character.SkillTypes, [](const clsSkillCosts &type) {
            return std::vector<Element>{{"Name", type.Name},
                                        {"Costs", type.Costs()},
                                        {"BaseAdj", QString::number(type.Base)},
                                        {"Adds", type.Adds()},
                                        {"DefaultStat", type.DefaultStat},
                                        {"ZeroPointsOkay", type.ZeroPointsOkay ? u"True"_qs : u"False"_qs},
                                        {"SubZero", type.SubZero ? u"-1"_qs : u"0"_qs},
                                        {"RelName", type.RelName}};
        });
        writeList("ChangeLog", "ChangeLogItem", m_character.ChangeLog, [](const clsChangeItem &change) {
            return std::vector<Element>{{"Op", change.Op},
                                        {"Target", QString::number(change.Target)},
                                        {"Source", QString::number(change.Source)},
                                        {"Tag", change.Tag},
                                        {"OldValue", change.OldValue},
                                        {"NewValue", change.NewValue}};
        });
    }

    const KIVCharacter &m_character;
    XmlText m_xml;
};

} // namespace

QByteArray characterXml(const KIVCharacter &character) { return Document(character).write(); }

bool FileWriteXML(const KIVCharacter &character, const QString &path) { return writeFile(path, characterXml(character)); }
