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
template<> inline constexpr const char *recordName<clsLogEntry> = "clsLogEntry";
template<> inline constexpr const char *recordName<clsBodyItem> = "clsBodyItem";
template<> inline constexpr const char *recordName<clsCampaignInfo> = "clsCampaignInfo";
template<> inline constexpr const char *recordName<const clsTokenCollection> = "clsTokenCollection";

using TabooObject = RecordObject<clsTaboo>;
using CategoryObject = RecordObject<clsCategory>;
using ReferenceObject = RecordObject<clsRefItem>;
using SkillTypeObject = RecordObject<clsSkillCosts>;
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

/// A row of a plain table of the character, by its place there: the table may change under a script.
template<class Row, auto &(*rowsOf)(KIVCharacter &)>
class RowObject : public HostObject<RowObject<Row, rowsOf>>
{
public:
    static constexpr const char *scriptName = recordName<Row>;
    static std::span<const HostMember<RowObject>> members();

    RowObject(const Scope &scope, int position) : m_scope(scope), m_position(position) { }
    bool isAlive() const override { return m_scope->character && m_position < int(rowsOf(*m_scope->character).size()); }
    Row &operator*() const { return rowsOf(*m_scope->character)[m_position]; }

    static int count(const Scope &scope) { return int(rowsOf(*scope->character).size()); }

private:
    Scope m_scope;
    int m_position;
};

inline std::vector<clsBasicDamage> &damageRows(KIVCharacter &character) { return character.BasicDamageList; }
inline std::vector<clsDamageBreak> &damageBreaks(KIVCharacter &character) { return character.DamageBreaks; }
inline QList<clsLogEntry> &logEntries(KIVCharacter &character) { return character.Campaign.Log; }

using DamageRowObject = RowObject<clsBasicDamage, damageRows>;
using DamageBreakObject = RowObject<clsDamageBreak, damageBreaks>;
using LogEntryObject = RowObject<clsLogEntry, logEntries>;

template<class Rows>
Value tableOf(const Scope &scope, std::function<void(int position)> remove = {}, std::function<void(const Value &)> append = {})
{
    return makeShared<ListObject>(ListObject::Source{
        .count = [scope] { return Rows::count(scope); },
        .at = [scope](int i) { return Value(makeShared<Rows>(scope, i)); },
        .remove = std::move(remove),
        .append = std::move(append),
        .isAlive = [scope] { return bool(scope->character); },
    });
}
