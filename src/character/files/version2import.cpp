#include "version2import.h"

#include "character.h"
#include "characterlayout.h"
#include "costnotation.h"
#include "generalvalues.h"
#include "log.h"
#include "numbers.h"
#include "tagtext.h"
#include "textfile.h"
#include "texts.h"
#include "textsplitter.h"

#include <QHash>

namespace {

constexpr const char *sections[] = {
    "[system]",     "[systemnotes]",   "[general]", "[points]", "[race]",   "[stats]",  "[pd/dr]",    "[misc]",
    "[advantages]", "[disadvantages]", "[quirks]",  "[powers]", "[skills]", "[spells]", "[packages]", "[packageitems]",
};

/// Lower case; empty for any other line.
QString sectionOf(const QString &line)
{
    const QString name = line.startsWith(u'[') ? line.toLower() : QString();
    return std::ranges::any_of(sections, [&](const char *s) { return name == QLatin1StringView(s); }) ? name : QString();
}

int typeOf(const QString &section)
{
    static const QHash<QString, int> types = {
        {u"[stats]"_qs, ItemTypes::Attribute},
        {u"[advantages]"_qs, ItemTypes::Advantage},
        {u"[disadvantages]"_qs, ItemTypes::Disadvantage},
        {u"[quirks]"_qs, ItemTypes::Quirk},
        {u"[powers]"_qs, ItemTypes::Perk},
        {u"[skills]"_qs, ItemTypes::Skill},
        {u"[spells]"_qs, ItemTypes::Spell},
    };
    return types.value(section);
}

/// One old record. The new trait is made from the same text, but calculating it changes its numbers at once, so they
/// are taken from here.
class OldTrait
{
public:
    OldTrait(KIVCharacter &character, const QString &record)
        : m_character(character), m_record(record), m_tags(ReturnTagItems(record))
    {
    }

    void add(int itemType)
    {
        const int lastKey = m_character.LastKey;
        const int key = m_character.CreateNewItem(itemType, m_record, {}, {.noBuild = true, .noAutoAddNeeds = true});
        m_item = key > lastKey ? m_character.itemByKey(key) : nullptr;
        if (!m_item) {
            LogWrite(u"Not taken over: "_qs + old(u"name"), LogKind::Warning);
            return;
        }
        if (itemType == ItemTypes::Attribute)
            convertAttribute();
        else if (itemType <= ItemTypes::Perk)
            convertLeveled();
        else if (itemType == ItemTypes::Skill)
            takePoints();
        else
            convertSpell();
        convertMods();
        m_character.calculate(*m_item);
    }

private:
    // Not by tagValue(): the modifiers inside "currentmods" have levels and costs too.
    auto find(QStringView tag) const { return std::ranges::find(m_tags, tag, &Tag::name); }
    bool hasOld(QStringView tag) const { return find(tag) != m_tags.end(); }
    QString old(QStringView tag) const { return hasOld(tag) ? find(tag)->value : QString(); }
    double oldNumber(QStringView tag) const { return leadingNumber(old(tag)); }
    void set(QStringView tag, const QString &value) { m_item->setTagItem(tag, value); }

    void takePoints()
    {
        if (hasOld(u"points") && !hasOld(u"basepoints"))
            m_item->BasePoints = Money::fromDouble(oldNumber(u"points"));
    }

    void convertAttribute()
    {
        static const QStringList main = {u"ST"_qs, u"DX"_qs, u"IQ"_qs, u"HT"_qs};
        if (const qsizetype place = main.indexOf(m_item->Name().toUpper()); place >= 0)
            set(u"mainwin", QString::number(place + 1));
        for (const QStringView tag : {u"up", u"down"}) {
            if (hasOld(tag))
                set(tag, costInTotals(old(tag)));
        }
        if (hasOld(u"points"))
            m_item->BasePoints = Money::fromDouble(oldNumber(u"points"));
        if (hasOld(u"levels"))
            m_item->Level = toInt(oldNumber(u"levels"));
        m_item->DeleteTag(u"levels");
        if (oldNumber(u"doubleinplay") != 0)
            set(u"inplaymult", u"2"_qs);
        m_item->DeleteTag(u"doubleinplay");
        if (oldNumber(u"display") != 0)
            set(u"display", u"yes"_qs);
        else
            m_item->DeleteTag(u"display");
    }

    void convertLeveled()
    {
        if (hasOld(u"basecost")) {
            QString cost = NumToText4(oldNumber(u"basecost"));
            if (!old(u"costcnt").isEmpty())
                cost += u'/' + NumToText4(oldNumber(u"costcnt"));
            set(u"cost", costInTotals(cost));
        }
        m_item->DeleteTag(u"basecost");
        m_item->DeleteTag(u"costcnt");
        if (hasOld(u"level"))
            m_item->BaseLevel = toInt(oldNumber(u"level"));
    }

    void convertSpell()
    {
        takePoints();
        if (hasOld(u"college"))
            set(u"cat", old(u"college"));
        m_item->DeleteTag(u"college");
    }

    void convertMods()
    {
        const QString mods = old(u"currentmods");
        if (mods.isEmpty())
            return;
        m_item->DeleteTag(u"currentmods");
        m_item->DeleteTag(u"hasmods");
        for (const QString &text : ParseToArray(mods, u"|", Nesting::Quotes | Nesting::Parens)) {
            clsMod mod;
            mod.NewTagList(text);
            QString cost = mod.TagItem(u"basemod");
            if (const QString step = mod.TagItem(u"modcnt"); !step.isEmpty())
                cost += u'/' + step;
            mod.setTagItem(u"cost", modifierCostInTotals(cost));
            mod.setTagItem(u"level", mod.TagItem(u"count"));
            for (const QStringView tag : {u"basemod", u"modcnt", u"curmod", u"count", u"roundup"})
                mod.DeleteTag(tag);
            const int key = m_character.CreateNewMod(mod.TagList(), u"KIV2"_qs, *m_item);
            if (clsMod *added = m_item->Mods.item(collectionKey(key)))
                added->Calculate();
        }
    }

    KIVCharacter &m_character;
    QString m_record;
    QList<Tag> m_tags;
    clsItem *m_item = nullptr;
};

QString withLineBreaks(QString text)
{
    ParagraphMarksToCRLF(text);
    return text;
}

void readGeneral(KIVCharacter &character, const QString &line, bool &isInPlay)
{
    for (const Tag &item : ReturnTagItems(line)) {
        if (item.name == u"charname")
            character.Name = item.value;
        else if (item.name == u"playername")
            character.Player = item.value;
        else if (item.name == u"portraitfile")
            character.Portrait = item.value;
        else if (item.name == u"charinplay")
            isInPlay = leadingNumber(item.value) != 0;
        else if (item.name == u"description")
            character.Description = withLineBreaks(item.value);
        else if (item.name == u"notes")
            character.Notes = withLineBreaks(item.value);
    }
}

/// "name(legs),pd(2),dr(3)". The same values stand in later files under "pdlegs" and "drlegs".
void readProtection(KIVCharacter &character, const QString &line)
{
    static const QStringList parts = {u"head"_qs, u"body"_qs, u"arms"_qs, u"legs"_qs, u"hands"_qs, u"feet"_qs};
    QString part = parts.first();
    for (const Tag &item : ReturnTagItems(line)) {
        if (item.name == u"name") {
            if (parts.contains(item.value, Qt::CaseInsensitive))
                part = item.value.toLower();
            continue;
        }
        const bool isOfPart = item.name == u"pd" || item.name == u"dr";
        if (!isOfPart && item.name != u"otherpd" && item.name != u"otherdr")
            continue;
        const QString key = isOfPart ? item.name + part : item.name;
        const auto value = std::ranges::find_if(generalValues(), [&](const GeneralValue &known) { return known.key == key; });
        value->take(character, item.value);
    }
}

} // namespace

bool isVersion2File(const QString &path)
{
    bool hasOldSection = false;
    for (const QString &line : readLines(path, TextEncoding::Detect)) {
        const QString section = sectionOf(line);
        if (section.isEmpty() && CharacterLayout::headerOf(line))
            return false; // a later file that lost its version
        hasOldSection |= !section.isEmpty() && section != u"[system]";
    }
    return hasOldSection;
}

QStringList GetCharacterKIV2DataFilesUsed(const QString &path)
{
    QStringList files;
    bool isInSystem = false;
    for (const QString &line : readLines(path, TextEncoding::Detect)) {
        isInSystem = isInSystem || equalsNoCase(trimBlanks(line), u"[system]");
        if (!isInSystem)
            continue;
        for (const Tag &item : ReturnTagItems(line)) {
            if (item.name == u"fileset")
                files = ParseToArray(item.value, u",", Nesting::Quotes);
        }
    }
    return files;
}

bool FileReadKIV2(KIVCharacter &character, const QString &path)
{
    LogWrite(u"Loading character '%1'..."_qs.arg(path));
    auto &attributes = character.ItemsByType[ItemTypes::Attribute];
    for (int i = attributes.count() - 1; i >= 0; --i)
        character.RemoveItem(*attributes.at(i));
    // The old file has no tables of its own.
    character.InitSkillTypes();
    character.InitBasicDamageList();
    character.InitDamageBreaks();

    bool isInPlay = false;
    QString section;
    for (const QString &line : readLines(path, TextEncoding::Detect)) {
        if (const QString name = sectionOf(line); !name.isEmpty()) {
            section = name;
        } else if (line.isEmpty()) {
            continue;
        } else if (section == u"[general]") {
            readGeneral(character, line, isInPlay);
        } else if (section == u"[race]") {
            for (const Tag &item : ReturnTagItems(line)) {
                if (item.name == u"race")
                    character.Race = item.value;
            }
        } else if (section == u"[pd/dr]") {
            readProtection(character, line);
        } else if (const int type = typeOf(section)) {
            OldTrait(character, CharacterLayout::withDecimalPoints(line)).add(type);
        }
    }
    character.Campaign.Calculate();
    character.RecalculateAll();
    if (isInPlay)
        character.setInPlay(true); // only now: what was bought before keeps its cost
    character.setDirty(false);
    LogWrite(u"Character loaded. Since this was a KIV 2 character, you should probably do a Resynchronize also."_qs);
    return true;
}
