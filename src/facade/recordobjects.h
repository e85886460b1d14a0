#pragma once

#include "facadeobject.h"
#include "listobject.h"

/// What scripts call the class of a record.
template<class Record>
constexpr const char *recordName = nullptr;

/// One of the small records of a character.
template<class Record>
class RecordObject : public FacadeObject<RecordObject<Record>, Record>
{
public:
    static constexpr const char *scriptName = recordName<Record>;
    static std::span<const HostMember<RecordObject>> members();
    using FacadeObject<RecordObject, Record>::FacadeObject;
};

template<> inline constexpr const char *recordName<clsTaboo> = "clsTaboo";
template<> inline constexpr const char *recordName<clsCategory> = "clsCategory";
template<> inline constexpr const char *recordName<clsRefItem> = "clsRefItem";
template<> inline constexpr const char *recordName<clsSkillCosts> = "clsSkillCosts";
template<> inline constexpr const char *recordName<clsBasicDamage> = "clsBasicDamage";
template<> inline constexpr const char *recordName<clsDamageBreak> = "clsDamageBreak";
template<> inline constexpr const char *recordName<clsBodyItem> = "clsBodyItem";
template<> inline constexpr const char *recordName<clsCampaignInfo> = "clsCampaignInfo";
template<> inline constexpr const char *recordName<const clsTokenCollection> = "clsTokenCollection";

using TabooObject = RecordObject<clsTaboo>;
using CategoryObject = RecordObject<clsCategory>;
using ReferenceObject = RecordObject<clsRefItem>;
using SkillTypeObject = RecordObject<clsSkillCosts>;
using DamageRowObject = RecordObject<clsBasicDamage>;
using DamageBreakObject = RecordObject<clsDamageBreak>;
using LocationObject = RecordObject<clsBodyItem>;
using CampaignObject = RecordObject<clsCampaignInfo>;
using TokensObject = RecordObject<const clsTokenCollection>;

/// A body is the list of its locations.
class BodyObject : public FacadeObject<BodyObject, clsBody>
{
public:
    static constexpr const char *scriptName = "clsBody";
    static std::span<const HostMember<BodyObject>> members();
    using FacadeObject::FacadeObject;
    Enumerator enumerator() override;
};

/// An entry of the campaign log, by its place there.
class LogEntryObject : public HostObject<LogEntryObject>
{
public:
    static constexpr const char *scriptName = "clsLogEntry";
    static std::span<const HostMember<LogEntryObject>> members();

    LogEntryObject(const Scope &scope, int position) : m_scope(scope), m_position(position) { }
    bool isAlive() const override
    {
        return m_scope->character && m_position < m_scope->character->Campaign.Log.size();
    }
    clsLogEntry &operator*() const { return m_scope->character->Campaign.Log[m_position]; }

private:
    Scope m_scope;
    int m_position;
};
