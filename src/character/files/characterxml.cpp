#include "characterfile.h"

#include "characterlayout.h"
#include "folders.h"
#include "generalvalues.h"
#include "recordfields.h"
#include "textfile.h"
#include "version.h"
#include "xmltext.h"

namespace {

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
        open("Categories");
        for (const clsCategory &category : m_character.Cats) {
            open("CategoryItem");
            data("Type", ListNameFromType(category.ItemType));
            data("Name", category.Name);
            data("Code", category.Code);
            close();
        }
        close();
        writeList("Bonuses", "BonusItem", m_character.Bonuses, bonusFields);
        writeList("Conditionals", "BonusItem", m_character.Conditionals, bonusFields);
        writeList("BasicDamageList", "BasicDamageItem", m_character.BasicDamageList, damageFields);
        writeList("DamageBreaks", "DamageBreakItem", m_character.DamageBreaks, damageBreakFields);
        writeList("SkillTypes", "SkillTypeItem", m_character.SkillTypes, skillTypeFields);
        writeList("ChangeLog", "ChangeLogItem", m_character.ChangeLog, changeFields);
        close();
        return m_xml.bytes();
    }

private:
    void open(const char *tag) { m_xml.XMLOpenElement(QString::fromLatin1(tag)); }
    void close() { m_xml.XMLCloseElement(); }
    void plain(const char *tag, const QString &value) { m_xml.XMLWriteElement(QString::fromLatin1(tag), value); }
    void data(const char *tag, const QString &value) { m_xml.XMLWriteCData(QString::fromLatin1(tag), value); }
    void data(const auto &record, const auto &fields)
    {
        for (const auto &field : fields)
            m_xml.XMLWriteCData(field.key == u"OwnerID" ? u"Owner"_qs : field.key.toString(), field.text(record));
    }

    void writeList(const char *tag, const char *itemTag, const auto &list, const auto &fields)
    {
        open(tag);
        for (const auto &record : list) {
            open(itemTag);
            data(record, fields);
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
            if (key.startsWith(u"pd") || key == u"otherpd" || key == u"bodytype" || key == u"formerlocation")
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
        open("Campaign");
        data(m_character.Campaign, campaignFields);
        for (const clsLogEntry &entry : m_character.Campaign.Log) {
            open("LogEntry");
            data(entry, logFields);
            data("notes", entry.Notes);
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
                data("Name", group);
            }
            open("GroupItem");
            data("Type", ListNameFromType(reference.ItemType));
            data("Name", reference.Name);
            data("NameExt", reference.NameExt);
            close();
        }
        if (isOpen)
            close();
        close();
    }

    const KIVCharacter &m_character;
    XmlText m_xml;
};

} // namespace

QByteArray characterXml(const KIVCharacter &character) { return Document(character).write(); }

bool FileWriteXML(const KIVCharacter &character, const QString &path) { return writeFile(path, characterXml(character)); }
