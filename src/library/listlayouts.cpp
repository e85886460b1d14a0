#include "listlayouts.h"

#include "numbers.h"
#include "tagtext.h"
#include "textsplitter.h"

#include <array>

static constexpr int listCount = 10;

static constexpr std::array<ListLayout, listCount> libraryLayouts = {{
    {u""},
    {u""},
    {u"%standard|costprog", u"60%|30%", u"Available Advantages|Cost", u"<|<"},
    {u"%standard|costprog", u"60%|30%", u"Available Disadvantages|Cost", u"<|<"},
    {u"%standard|costprog", u"60%|30%", u"Available Quirks|Cost", u"<|<"},
    {u"%standard|costprog", u"60%|30%", u"Available Perks|Cost", u"<|<"},
    {u"%standard", u"100%", u"Available Skills", u"<"},
    {u"%standard", u"100%", u"Available Spells", u"<"},
    {u"%standard|equipcost|equipweight", u"55%|15%|20%", u"Available Equipment|$|Wgt", u"<|<|<"},
    {u"%standard|pointsorcost", u"70%|20%", u"Available Templates|Cost", u"<|<"},
}};

static constexpr std::array<QStringView, listCount> shortFields = {
    u"",
    u"",
    u"%standard|costprog",
    u"%standard|costprog",
    u"%standard|costprog",
    u"%standard|costprog",
    u"fullnametl|type",
    u"fullnametl|type",
    u"%standard|basecost",
    u"%standard|pointsorcost",
};

static constexpr std::array<ListLayout, listCount> characterLayouts = {{
    {u"points|%standard|score", u"20%|40%|20%", u"Pts|Attribute|Score", u"<|<|<"},
    {u"%standard|symbol|score|points", u"50%|20%|10%|10%", u"Name|Abbreviation|Score|Pts", u"<|<|<|<"},
    {u"%standard|points", u"70%|20%", u"Character Advantages|Cost", u"<|<"},
    {u"%standard|points", u"70%|20%", u"Character Disadvantages|Cost", u"<|<"},
    {u"%standard|points", u"70%|20%", u"Character Quirks|Cost", u"<|<"},
    {u"%standard|points", u"70%|20%", u"Character Perks|Cost", u"<|<"},
    {u"%standard|points|level", u"60%|15%|15%", u"Character Skills|Pts|Level", u"<|<|<"},
    {u"%standard|points|level", u"60%|15%|15%", u"Character Spells|Pts|Level", u"<|<|<"},
    {u"%standard|count|cost|weight", u"55%|10%|15%|10%", u"Character Equipment|Qty|$|Wgt", u"<|<|<|<"},
    {u"%standard|points", u"80%|15%", u"Character Templates|Pts", u"<|<"},
}};

// In the edit lists the columns stand below each other, so the blanks belong to the texts.

static constexpr ListLayout editAttributes = {
    u"name|symbol|basevalue|minscore|maxscore|step|up|down|score|points|gives|bonuslist|mainwin",
    u"1440|1000 |1000     |500     |500     |500 |1440|1440|1000|1000 |1440 |1000     |1000",
    u"name|abbreviation|basevalue|minscore|maxscore|step|up|down|score|points|gives|bonuslist|mainwin",
    u"<   |<    |<        |^       |<       |<   |<   |<   |^   |^    |<    |<        |<",
};

#define ADVANTAGE_FIELDS(upto) \
    u"name|nameext|cat|cost|points|bonuslevels|level|" upto \
    u"|needs|taboo|tabootext|gives|bonuslist|description|notes|page|gms"
static constexpr ListLayout editAdvantages = {
    ADVANTAGE_FIELDS(u"upto"),
    u"1440|1000  |999|500 |999   |999        |999  |700 |1000 |1000 |1000     |1000 |1000     |700        |700  "
    u"|500 |500",
    ADVANTAGE_FIELDS(u"upto"),
    u"<   |<     |<  |^   |>     |>          |>    |<   |<    |<    |<        |<    |<        |<          |<    "
    u"|<   |<",
};
static constexpr ListLayout editTemplates = {
    ADVANTAGE_FIELDS(u"Upto"),
    editAdvantages.widths,
    ADVANTAGE_FIELDS(u"Upto"),
    editAdvantages.alignments,
};
#undef ADVANTAGE_FIELDS

static constexpr QStringView skillFields =
    u"name|nameext|tl|cat|type|stat|familiarities|basepoints|bonuspoints|points|bonuslevels|level|upto|default|deffrom"
    u"|deflevel|needs|taboo|tabootext|gives|bonuslist|parryat|parrylevel|blockat|blocklevel|description|notes|page|gms";
static constexpr ListLayout editSkills = {
    skillFields,
    u"1440|1000  |500|999|700|500 |1440         |999       |999        |999   |999        |999  |700 |1440   |1000   "
    u"|999     |1000 |1000 |1000     |1000 |1000     |1000   |500       |1000   |500       |1000       |1000 |500 "
    u"|500",
    skillFields,
    u"<   |<     |<  |<  |<  |<   |<            |>         |>          |>     |>          |>    |<   |<      |<      "
    u"|>       |<    |<    |<        |<    |<        |<      |<         |<      |<         |<          |<    |<   "
    u"|<",
};

static constexpr ListLayout editEquipment = {
    u"name|nameext|cat|load|count|mode|weaponst|damtype|chardamtype|damage|chardamage|reach|charreach|basecost|cost"
    u"|baseweight|weight|acc|characc|rangehalfdam|charrangehalfdam|rangemax|charrangemax|rof|charrof|shots|charshots"
    u"|minst|bulk|rcl|charrcl|lc|bonuslist|skillused|description|notes|page|gms",
    u"1000|700   |700|700 |700  |700 |700     |700    |700        |700   |700       |700  |700      |700     |700 "
    u"|700       |700   |700|700    |700         |700             |700     |700         |500|500    |500  |500      "
    u"|500  |500 |500|500    |500|1000    |700     |700        |700  |500 |500",
    u"name|nameext|cat|load|count|mode|weaponst|damtype|chardamtype|damage|chardamage|reach|charreach|basecost|cost"
    u"|baseweight|weight|acc|characc|1/2d        |char 1/2d       |max     |char max    |rof|charrof|shots|charshots"
    u"|st   |bulk|rcl|charrcl|lc|bonuslist|skillused|description|notes|page|gms",
    u"<   |<     |<  |<   |<    |<   |<       |<      |<          |<     |<         |<    |<        |<       |<   "
    u"|<         |<     |<  |<      |<           |<               |<       |<           |<  |<      |<    |<        "
    u"|<    |<   |<  |<      |<  |<       |<       |<          |<    |<   |<",
};

static constexpr std::array<const ListLayout *, listCount> editLayouts = {
    &editAttributes, &editAttributes, &editAdvantages, &editAdvantages, &editAdvantages,
    &editAdvantages, &editSkills,     &editSkills,     &editEquipment,  &editTemplates,
};

static constexpr QStringView editableOfTraits =
    u"name|nameext|tl|cat|type|stat|familiarities|cost|level|basepoints|bonuspoints|bonuslevels|upto|default|needs|taboo"
    u"|gives|parryat|blockat|description|notes|page|mode|damtype|damage|reach|basecost|baseweight|minst|ss|acc"
    u"|rangehalfdam|rangemax|skillused|load|bonuslevels|gms";

static constexpr std::array<QStringView, listCount> editableTags = {
    u"",
    u"name|symbol|basevalue|minscore|maxscore|step|up|down|gives|taboo|mainwin|bonuslevels",
    editableOfTraits,
    editableOfTraits,
    editableOfTraits,
    editableOfTraits,
    editableOfTraits,
    editableOfTraits,
    u"name|nameext|count|tl|cat|type|needs|taboo|gives|description|notes|page|mode|damtype|damage|reach|basecost"
    u"|baseweight|shots|minst|ss|acc|rangehalfdam|rangemax|skillused|load|rof|bulk|rcl|lc|weaponst|gms",
    u"name|nameext|tl|cat|type|stat|cost|bonuspoints|bonuslevels|upto|default|needs|taboo|gives|description|notes|page"
    u"|mode|damtype|damage|reach|basecost|baseweight|minst|ss|acc|rangehalfdam|rangemax|skillused|gms",
};

static int knownList(int list)
{
    return list >= 0 && list < listCount ? list : 0;
}

const ListLayout &libraryListLayout(int list) { return libraryLayouts[knownList(list)]; }
QStringView shortListFields(int list) { return shortFields[knownList(list)]; }
const ListLayout &characterListLayout(int list) { return characterLayouts[knownList(list)]; }
const ListLayout &editListLayout(int list) { return *editLayouts[knownList(list)]; }

bool isEditableTag(QStringView field, int list)
{
    return IsInListSep(field, editableTags[knownList(list)], u"|") && !field.isEmpty();
}

static ColumnAlignment alignmentFrom(const QString &mark)
{
    return mark == u"<" ? ColumnAlignment::Left
        : mark == u"^"  ? ColumnAlignment::Centred
        : mark == u">"  ? ColumnAlignment::Right
                        : ColumnAlignment::Unchanged;
}

QList<ListColumn> listColumns(const ListLayout &layout)
{
    const TextViews widths = ParseByChars(layout.widths, u"|", Nesting::None); // "60% " is no percentage
    const QStringList headings = ParseToArray(layout.headings, u"|", Nesting::None);
    const QStringList alignments = ParseToArray(layout.alignments, u"|", Nesting::None);

    QList<ListColumn> columns;
    for (const QString &field : ParseToArray(layout.fields, u"|", Nesting::Quotes)) {
        const qsizetype i = columns.size();
        columns.append({field.split(u'"'), i < widths.size() ? widths[i].toString() : QString(), headings.value(i),
                        alignmentFrom(alignments.value(i))});
    }
    return columns;
}

int ListColumn::widthIn(int usableWidth) const
{
    const double number = leadingNumber(width);
    return toInt(width.endsWith(u'%') ? number / 100 * usableWidth : number);
}
