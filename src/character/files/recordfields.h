#pragma once

#include "bonus.h"
#include "character.h"
#include "itemtypes.h"
#include "numbers.h"
#include "savedrecord.h"

// The records of a character file: writer, reader and the XML document all go by these tables.

/// One value: "posx(155)".
template<class Record>
struct RecordField
{
    QStringView key; ///< as the XML document has it; in lower case in the file
    QString (*text)(const Record &record);
    void (*take)(Record &record, const SavedRecord &saved, QStringView key); ///< null where the reader works it out
    bool isOptional = false; ///< left out while it is empty
};

inline QString savedText(const QString &value) { return value; }
inline QString savedText(int value) { return QString::number(value); }
inline QString savedText(bool value) { return value ? QStringLiteral("-1") : QStringLiteral("0"); }
inline QString savedText(Money value) { return value.toText(); }
inline QString savedText(double value) { return NumToText4(value); }
inline QString savedText(float value) { return QString::number(value, 'g', 7).toUpper(); }

inline void takeSaved(QString &value, const SavedRecord &saved, QStringView key) { value = saved.text(key); }
inline void takeSaved(int &value, const SavedRecord &saved, QStringView key) { value = saved.number(key); }
inline void takeSaved(bool &value, const SavedRecord &saved, QStringView key) { value = saved.flag(key); }
inline void takeSaved(Money &value, const SavedRecord &saved, QStringView key) { value = saved.money(key); }
inline void takeSaved(double &value, const SavedRecord &saved, QStringView key) { value = saved.real(key); }
inline void takeSaved(float &value, const SavedRecord &saved, QStringView key) { value = float(saved.real(key)); }

template<class Record, class Value>
Record recordOf(Value Record::*member);

template<auto member, class Record = decltype(recordOf(member))>
constexpr RecordField<Record> field(QStringView key, bool isOptional = false)
{
    return {key, [](const Record &record) { return savedText(record.*member); },
            [](Record &record, const SavedRecord &saved, QStringView key) { takeSaved(record.*member, saved, key); }, isOptional};
}

template<auto get, auto set, class Record = decltype(recordOf(get))>
constexpr RecordField<Record> field(QStringView key)
{
    return {key, [](const Record &record) { return savedText((record.*get)()); },
            [](Record &record, const SavedRecord &saved, QStringView key) {
                auto value = (record.*get)();
                takeSaved(value, saved, key);
                (record.*set)(value);
            }};
}

QStringList keysOfFields(const auto &fields)
{
    QStringList keys;
    for (const auto &field : fields)
        keys += field.key.toString().toLower();
    return keys;
}

QList<Tag> itemsOf(const auto &record, const auto &fields)
{
    QList<Tag> items;
    for (const auto &field : fields) {
        const QString text = field.text(record);
        if (!field.isOptional || !text.isEmpty())
            items.append({field.key.toString().toLower(), text});
    }
    return items;
}

template<class Record>
void takeFields(Record &record, const auto &fields, const SavedRecord &saved)
{
    for (const RecordField<Record> &field : fields) {
        if (field.take && saved.has(field.key))
            field.take(record, saved, field.key);
    }
}

template<class Record>
constexpr RecordField<Record> typeField{
    u"itemtype", [](const Record &record) { return ListNameFromType(record.ItemType).toLower(); },
    [](Record &record, const SavedRecord &saved, QStringView key) { record.ItemType = TypeFromListWord(saved.text(key)); }, true};

// clang-format off
inline constexpr RecordField<RuleSwitches> ruleFields[] = { // each on a line of its own
    field<&RuleSwitches::ModMultPercents>(u"modmultpercents"),
    field<&RuleSwitches::RuleOf>(u"ruleof"),
    field<&RuleSwitches::GlobalRuleOf>(u"globalruleof"),
    field<&RuleSwitches::UseDiceAddsConversion>(u"usediceaddsconversion"),
    field<&RuleSwitches::AllowNonIQOptSpecs>(u"allownoniqoptspecs"),
    field<&RuleSwitches::AllowHalfPointSpells>(u"allowhalfpointspells"),
};
inline constexpr RecordField<clsItem> traitFields[] = { // its tags follow
    field<&clsItem::IDKey, &clsItem::setIDKey, clsItem>(u"idkey"),
    field<&clsItem::ParentKey, clsItem>(u"parentkey", true), field<&clsItem::ChildKeyList, clsItem>(u"childkeylist", true),
};
inline constexpr RecordField<clsBodyItem> locationFields[] = {
    field<&clsBodyItem::Name>(u"name"),
    field<&clsBodyItem::BaseDB>(u"basedb"), field<&clsBodyItem::BaseDR>(u"basedr"), field<&clsBodyItem::BaseHP>(u"basehp"),
    field<&clsBodyItem::DB, &clsBodyItem::setDB>(u"db"), field<&clsBodyItem::DR, &clsBodyItem::setDR>(u"dr"),
    field<&clsBodyItem::HP>(u"hp"), field<&clsBodyItem::Group>(u"group"), field<&clsBodyItem::Display>(u"display"),
    field<&clsBodyItem::PosX>(u"posx"), field<&clsBodyItem::PosY>(u"posy"), field<&clsBodyItem::Expanded>(u"expanded"),
};
inline constexpr RecordField<clsRefItem> groupFields[] = {
    field<&clsRefItem::Group>(u"group"), field<&clsRefItem::Name>(u"name"), field<&clsRefItem::NameExt>(u"nameext", true),
    typeField<clsRefItem>,
};
inline constexpr RecordField<clsCategory> categoryFields[] = {
    field<&clsCategory::Name>(u"name"), field<&clsCategory::Code>(u"code", true), typeField<clsCategory>,
};
inline constexpr RecordField<clsCampaignInfo> campaignFields[] = {
    field<&clsCampaignInfo::Name>(u"name"), field<&clsCampaignInfo::BasePoints>(u"basepoints"),
    field<&clsCampaignInfo::DisadLimit>(u"disadlimit"), field<&clsCampaignInfo::QuirkLimit>(u"quirklimit"),
    field<&clsCampaignInfo::BaseTL>(u"basetl"),
    {u"loggedpoints", [](const clsCampaignInfo &campaign) { return campaign.LoggedPoints().toText(); }, nullptr},
    field<&clsCampaignInfo::OtherPoints, &clsCampaignInfo::setOtherPoints>(u"otherpoints"),
    {u"totalpoints", [](const clsCampaignInfo &campaign) { return campaign.TotalPoints.toText(); }, nullptr},
};
inline constexpr RecordField<clsLogEntry> logFields[] = {
    field<&clsLogEntry::EntryDate>(u"date"), field<&clsLogEntry::CampaignDate>(u"campaigndate"),
    field<&clsLogEntry::CharPoints>(u"charpoints"), field<&clsLogEntry::Caption>(u"caption"),
};
inline constexpr RecordField<clsBonus> bonusFields[] = {
    {u"OwnerID", [](const clsBonus &bonus) { return savedText(bonus.Owner ? bonus.Owner->IDKey() : 0); }, nullptr},
    field<&clsBonus::TargetPrefix>(u"TargetPrefix"), field<&clsBonus::TargetName>(u"TargetName"),
    field<&clsBonus::TargetExt>(u"TargetExt"), field<&clsBonus::TargetTag>(u"TargetTag"),
    field<&clsBonus::TargetType>(u"TargetType"), field<&clsBonus::Bonus>(u"Bonus"), field<&clsBonus::Affects>(u"Affects"),
    field<&clsBonus::Upto>(u"Upto"), field<&clsBonus::Value>(u"Value"),
    field<&clsBonus::StringValueText>(u"StringValueText"), field<&clsBonus::StringValue>(u"StringValue"),
    field<&clsBonus::BonusType>(u"BonusType"), field<&clsBonus::Notes>(u"Notes"), field<&clsBonus::ListAs>(u"ListAs"),
    field<&clsBonus::FullBonusText>(u"FullBonusText"),
};
inline constexpr RecordField<clsBasicDamage> damageFields[] = {
    field<&clsBasicDamage::ST>(u"ST"),
    field<&clsBasicDamage::THBase>(u"THBase"), field<&clsBasicDamage::THAdd>(u"THAdd"),
    field<&clsBasicDamage::SWBase>(u"SWBase"), field<&clsBasicDamage::SWAdd>(u"SWAdd"),
};
inline constexpr RecordField<clsDamageBreak> damageBreakFields[] = {
    field<&clsDamageBreak::Break>(u"Break"), field<&clsDamageBreak::AddDice>(u"AddDice"),
    field<&clsDamageBreak::Subtract>(u"Subtract"),
};
inline constexpr RecordField<clsSkillCosts> skillTypeFields[] = {
    field<&clsSkillCosts::Name>(u"Name"), field<&clsSkillCosts::Costs, &clsSkillCosts::setCosts>(u"Costs"),
    field<&clsSkillCosts::Base>(u"BaseAdj"), field<&clsSkillCosts::Adds, &clsSkillCosts::setAdds>(u"Adds"),
    field<&clsSkillCosts::DefaultStat>(u"DefaultStat"),
    {u"ZeroPointsOkay", [](const clsSkillCosts &type) { return QString::fromLatin1(type.ZeroPointsOkay ? "True" : "False"); },
     field<&clsSkillCosts::ZeroPointsOkay>({}).take},
    field<&clsSkillCosts::SubZero>(u"SubZero"), field<&clsSkillCosts::RelName>(u"RelName"),
};
inline constexpr RecordField<clsChangeItem> changeFields[] = {
    field<&clsChangeItem::Op>(u"Op"), field<&clsChangeItem::Target>(u"Target"), field<&clsChangeItem::Source>(u"Source"),
    field<&clsChangeItem::Tag>(u"Tag"), field<&clsChangeItem::OldValue>(u"OldValue"), field<&clsChangeItem::NewValue>(u"NewValue"),
};
// clang-format on
