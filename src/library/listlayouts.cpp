#include "listlayouts.h"

#include "itemtypes.h"

#include <array>

static constexpr int listCount = ItemTypes::Count;

static const QList<ListColumn> &columnsOf(const std::array<QList<ListColumn>, listCount> &lists, int list)
{
    return lists[size_t(list >= 0 && list < listCount ? list : 0)];
}

const QList<ListColumn> &libraryColumns(int list)
{
    static const std::array<QList<ListColumn>, listCount> lists = {{
        {},
        {},
        {{u"%standard", u"Available Advantages"_qs, 60}, {u"costprog", u"Cost"_qs, 30}},
        {{u"%standard", u"Available Disadvantages"_qs, 60}, {u"costprog", u"Cost"_qs, 30}},
        {{u"%standard", u"Available Quirks"_qs, 60}, {u"costprog", u"Cost"_qs, 30}},
        {{u"%standard", u"Available Perks"_qs, 60}, {u"costprog", u"Cost"_qs, 30}},
        {{u"%standard", u"Available Skills"_qs, 100}},
        {{u"%standard", u"Available Spells"_qs, 100}},
        {{u"%standard", u"Available Equipment"_qs, 55}, {u"equipcost", u"$"_qs, 15}, {u"equipweight", u"Wgt"_qs, 20}},
        {{u"%standard", u"Available Templates"_qs, 70}, {u"pointsorcost", u"Cost"_qs, 20}},
    }};
    return columnsOf(lists, list);
}

const QList<ListColumn> &shortLibraryColumns(int list)
{
    static const QList<ListColumn> nameAndCost = {{u"%standard"}, {u"costprog"}};
    static const QList<ListColumn> nameAndType = {{u"fullnametl"}, {u"type"}};
    static const std::array<QList<ListColumn>, listCount> lists = {{
        {},
        {},
        nameAndCost,
        nameAndCost,
        nameAndCost,
        nameAndCost,
        nameAndType,
        nameAndType,
        {{u"%standard"}, {u"basecost"}},
        {{u"%standard"}, {u"pointsorcost"}},
    }};
    return columnsOf(lists, list);
}

const QList<ListColumn> &characterColumns(int list)
{
    constexpr bool isNumber = true;
    static const std::array<QList<ListColumn>, listCount> lists = {{
        {{u"points", u"Pts"_qs, 20, isNumber}, {u"%standard", u"Attribute"_qs, 40}, {u"score", u"Score"_qs, 20, isNumber}},
        {{u"%standard", u"Name"_qs, 50},
         {u"symbol", u"Abbreviation"_qs, 20},
         {u"score", u"Score"_qs, 10, isNumber},
         {u"points", u"Pts"_qs, 10, isNumber}},
        {{u"%standard", u"Character Advantages"_qs, 70}, {u"points", u"Cost"_qs, 20, isNumber}},
        {{u"%standard", u"Character Disadvantages"_qs, 70}, {u"points", u"Cost"_qs, 20, isNumber}},
        {{u"%standard", u"Character Quirks"_qs, 70}, {u"points", u"Cost"_qs, 20, isNumber}},
        {{u"%standard", u"Character Perks"_qs, 70}, {u"points", u"Cost"_qs, 20, isNumber}},
        {{u"%standard", u"Character Skills"_qs, 60}, {u"points", u"Pts"_qs, 15, isNumber}, {u"level", u"Level"_qs, 15, isNumber}},
        {{u"%standard", u"Character Spells"_qs, 60}, {u"points", u"Pts"_qs, 15, isNumber}, {u"level", u"Level"_qs, 15, isNumber}},
        {{u"%standard", u"Character Equipment"_qs, 55},
         {u"count", u"Qty"_qs, 10, isNumber},
         {u"cost", u"$"_qs, 15, isNumber},
         {u"weight", u"Wgt"_qs, 10, isNumber}},
        {{u"%standard", u"Character Templates"_qs, 80}, {u"points", u"Pts"_qs, 15, isNumber}},
    }};
    return columnsOf(lists, list);
}

static constexpr EditedTag shown(QStringView tag, QStringView heading = {})
{
    return {tag, heading.isEmpty() ? tag : heading, false};
}

// clang-format off
static constexpr auto attributeTags = std::to_array<EditedTag>({
    {u"name"}, {u"symbol", u"abbreviation"}, {u"basevalue"}, {u"minscore"}, {u"maxscore"}, {u"step"}, {u"up"},
    {u"down"}, shown(u"score"), shown(u"points"), {u"gives"}, shown(u"bonuslist"), {u"mainwin"},
});
// clang-format on

static constexpr auto traitTags(bool isTemplate)
{
    // clang-format off
    return std::to_array<EditedTag>({
        {u"name"}, {u"nameext"}, {u"cat"}, {u"cost"}, shown(u"points"), {u"bonuslevels"}, {u"level", u"level", !isTemplate}, {u"upto", isTemplate ? u"Upto" : u"upto"},
        {u"needs"}, {u"taboo"}, shown(u"tabootext"), {u"gives"}, shown(u"bonuslist"), {u"description"}, {u"notes"},
        {u"page"}, {u"gms"},
    });
    // clang-format on
}
static constexpr auto advantageTags = traitTags(false);
static constexpr auto templateTags = traitTags(true);

// clang-format off
static constexpr auto skillTags = std::to_array<EditedTag>({
    {u"name"}, {u"nameext"}, {u"tl"}, {u"cat"}, {u"type"}, {u"stat"}, {u"familiarities"}, {u"basepoints"},
    {u"bonuspoints"}, shown(u"points"), {u"bonuslevels"}, {u"level"}, {u"upto"}, {u"default"},
    shown(u"deffrom"), shown(u"deflevel"), {u"needs"}, {u"taboo"}, shown(u"tabootext"), {u"gives"},
    shown(u"bonuslist"), {u"parryat"}, shown(u"parrylevel"), {u"blockat"}, shown(u"blocklevel"),
    {u"description"}, {u"notes"}, {u"page"}, {u"gms"},
});

static constexpr auto equipmentTags = std::to_array<EditedTag>({
    {u"name"}, {u"nameext"}, {u"cat"}, {u"load"}, {u"count"}, {u"mode"}, {u"weaponst"}, {u"damtype"},
    shown(u"chardamtype"), {u"damage"}, shown(u"chardamage"), {u"reach"}, shown(u"charreach"), {u"basecost"},
    shown(u"cost"), {u"baseweight"}, shown(u"weight"), {u"acc"}, shown(u"characc"), {u"rangehalfdam", u"1/2d"},
    shown(u"charrangehalfdam", u"char 1/2d"), {u"rangemax", u"max"}, shown(u"charrangemax", u"char max"),
    {u"rof"}, shown(u"charrof"), {u"shots"}, shown(u"charshots"), {u"minst", u"st"}, {u"bulk"}, {u"rcl"},
    shown(u"charrcl"), {u"lc"}, shown(u"bonuslist"), {u"skillused"}, {u"description"}, {u"notes"}, {u"page"},
    {u"gms"},
});
// clang-format on

std::span<const EditedTag> editedTags(int type)
{
    using namespace ItemTypes;
    switch (type) {
    case Attribute: return attributeTags;
    case Skill:
    case Spell: return skillTags;
    case Equipment: return equipmentTags;
    case Template: return templateTags;
    default: return advantageTags;
    }
}
