#include "rulesections.h"

#include "config.h"
#include "kivsystem.h"
#include "linelog.h"
#include "numbers.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitlines.h"

#include <algorithm>

void AddSkillTypeItemFromDataFile(KIVSystem &library, QStringView line, LineLog &log)
{
    clsSkillCosts type;
    if (!type.NewTagList(ReturnGenericItem(line)))
        log.write(u"The base of skill type '%1' has to be a whole number."_qs.arg(type.Name));
    library.SkillTypes.remove(type.Name);
    const QString key = type.Name;
    library.SkillTypes.add(std::move(type), key);
}

/// "1d+2" gives the dice and the adds. Without a "d" the adds stay.
static void readDice(const QString &value, QString &dice, QString &adds)
{
    const QStringList parts = ParseToArray(value, u"d", Nesting::Quotes | Nesting::Parens);
    dice = parts[0];
    if (parts.size() > 1)
        adds = parts[1];
}

void AddBasicDamageFromDataFile(KIVSystem &library, QStringView line)
{
    clsBasicDamage row;
    for (const Tag &tag : ReturnTagItems(line)) {
        if (tag.name == u"st")
            row.ST = toInt(leadingNumber(tag.value));
        else if (tag.name == u"thr")
            readDice(tag.value, row.THBase, row.THAdd);
        else if (tag.name == u"sw")
            readDice(tag.value, row.SWBase, row.SWAdd);
    }
    library.BasicDamageList.add(std::move(row));
}

void AddDamageBreakFromDataFile(KIVSystem &library, QStringView line)
{
    clsDamageBreak row;
    for (const Tag &tag : ReturnTagItems(line)) {
        const int number = toInt(leadingNumber(tag.value));
        if (tag.name == u"break")
            row.Break = number;
        else if (tag.name == u"adddice")
            row.AddDice = number;
        else if (tag.name == u"subtract")
            row.Subtract = number;
    }
    library.DamageBreaks.add(std::move(row));
}

struct BodyTag
{
    QStringView name;
    void (*read)(clsBodyItem &location, const QString &value);
};

static constexpr BodyTag bodyTags[] = {
    {u"name", [](clsBodyItem &location, const QString &value) { location.Name = value; }},
    {u"cat", [](clsBodyItem &location, const QString &value) { location.Cat = value; }},
    {u"basedb", [](clsBodyItem &location, const QString &value) { location.BaseDB = value; }},
    {u"basedr", [](clsBodyItem &location, const QString &value) { location.BaseDR = value; }},
    {u"basehp", [](clsBodyItem &location, const QString &value) { location.BaseHP = value; }},
    {u"db", [](clsBodyItem &location, const QString &value) { location.setDB(value); }},
    {u"dr", [](clsBodyItem &location, const QString &value) { location.setDR(value); }},
    {u"hp", [](clsBodyItem &location, const QString &value) { location.HP = value; }},
    {u"group", [](clsBodyItem &location, const QString &value) { location.Group = value; }},
    {u"display", [](clsBodyItem &location, const QString &value) { location.Display = toInt(leadingNumber(value)); }},
    {u"expanded", [](clsBodyItem &location, const QString &value) { location.Expanded = toInt(leadingNumber(value)); }},
    {u"posx", [](clsBodyItem &location, const QString &value) { location.PosX = float(leadingNumber(value)); }},
    {u"posy", [](clsBodyItem &location, const QString &value) { location.PosY = float(leadingNumber(value)); }},
};

void AddBodyPartFromDataFile(KIVSystem &library, QStringView line, const QString &bodyType)
{
    library.BodyTypes.add(bodyType, bodyType);
    clsBodyItem location;
    location.Cat = bodyType;
    for (const Tag &tag : ReturnTagItems(line)) {
        const auto known = std::ranges::find(bodyTags, tag.name, &BodyTag::name);
        if (known != std::end(bodyTags))
            known->read(location, tag.value);
    }
    const QString key = location.Cat + location.Name;
    library.BodyParts.remove(key);
    library.BodyParts.add(std::move(location), key);
}

template<typename Value>
struct Setting
{
    QStringView key;
    Value Config::*option;
};

static constexpr Setting<Money> levelSettings[] = {
    {u"needsdefaultlevelstats", &Config::NeedsDefaultLevelStats},
    {u"needsdefaultstatvalue", &Config::NeedsDefaultLevelStats},
    {u"needsdefaultlevelads", &Config::NeedsDefaultLevelAds},
    {u"needsdefaultadvalue", &Config::NeedsDefaultLevelAds},
    {u"needsdefaultlevelskills", &Config::NeedsDefaultLevelSkills},
    {u"needsdefaultskillvalue", &Config::NeedsDefaultLevelSkills},
    {u"needsdefaultlevelspells", &Config::NeedsDefaultLevelSpells},
    {u"needsdefaultspellvalue", &Config::NeedsDefaultLevelSpells},
    {u"needsdefaultlevelequipment", &Config::NeedsDefaultLevelEquipment},
    {u"needsdefaultequipmentvalue", &Config::NeedsDefaultLevelEquipment},
    {u"needsdefaultlevelmaneuvers", &Config::NeedsDefaultLevelManeuvers},
    {u"needsdefaultmaneuvervalue", &Config::NeedsDefaultLevelManeuvers},
    {u"needsdefaulttechniquevalue", &Config::NeedsDefaultLevelManeuvers},
};

static constexpr Setting<QString> tagSettings[] = {
    {u"needsdefaultvaluestats", &Config::NeedsDefaultValueStats},
    {u"needsdefaultstattag", &Config::NeedsDefaultValueStats},
    {u"needsdefaultvalueads", &Config::NeedsDefaultValueAds},
    {u"needsdefaultadtag", &Config::NeedsDefaultValueAds},
    {u"needsdefaultvalueskills", &Config::NeedsDefaultValueSkills},
    {u"needsdefaultskilltag", &Config::NeedsDefaultValueSkills},
    {u"needsdefaultvaluespells", &Config::NeedsDefaultValueSpells},
    {u"needsdefaultspelltag", &Config::NeedsDefaultValueSpells},
    {u"needsdefaultvalueequipment", &Config::NeedsDefaultValueEquipment},
    {u"needsdefaultequipmenttag", &Config::NeedsDefaultValueEquipment},
    {u"needsdefaultvaluemaneuvers", &Config::NeedsDefaultValueManeuvers},
    {u"needsdefaultmaneuvertag", &Config::NeedsDefaultValueManeuvers},
    {u"needsdefaulttechniquetag", &Config::NeedsDefaultValueManeuvers},
};

static constexpr Setting<int> numberSettings[] = {
    {u"modmaxnegpercentlimit", &Config::ModMaxNegPercentLimit},
    {u"ruleof", &Config::RuleOf},
};

static constexpr Setting<bool> switchSettings[] = {
    {u"allowhalfpointspells", &Config::AllowHalfPointSpells},
    {u"modmultpercents", &Config::ModMultPercents},
    {u"usecharinplay", &Config::UseCharInPlay},
};

void applySettings(const QStringList &lines, Config &config)
{
    for (const QString &line : lines) {
        const auto [key, value] = SplitAtEquals(line);
        const auto apply = [&, key = key](const auto &settings, const auto &newValue) {
            for (const auto &setting : settings) {
                if (equalsNoCase(setting.key, key))
                    config.*setting.option = newValue;
            }
        };
        apply(levelSettings, Money::fromLeadingNumber(value));
        apply(tagSettings, value.toString());
        apply(numberSettings, toInt(leadingNumber(value)));
        apply(switchSettings, toInt(leadingNumber(value)) != 0);
    }
}
