#include "traitinformation.h"

#include "celltext.h"
#include "item.h"
#include "itemtypes.h"
#include "libraryrows.h"
#include "numbers.h"
#include "richtext.h"
#include "systemitem.h"
#include "texts.h"

#include <algorithm>
#include <span>

QString RTFInfoHeader()
{
    return uR"({\rtf1\ansi\ansicpg1252\deff0\deflang1033{\fonttbl{\f0\froman\fprq2\fcharset0 MS Sans Serif;})"
           uR"({\f1\froman\fprq2\fcharset0 MS Sans Serif;}})"
           uR"({\colortbl ;\red255\green0\blue0;\red0\green210\blue0;\red0\green0\blue255;}\fs16 )"_qs;
}

QString withoutEmptyModes(const QString &values)
{
    return std::ranges::all_of(values, [](QChar c) { return c == u'|' || c == u' '; }) ? QString() : values;
}

namespace {

struct InfoLine
{
    QStringView label;
    QStringView tag;
    bool beginsGroup = false; ///< after an empty line
};

constexpr InfoLine advantageLines[] = {
    {u"Cat.", u"cat"},    {u"Cost", u"cost"},   {u"Upto", u"upto"},         {u"Modifiers", u"mods"}, {u"Gives", u"gives", true},
    {u"Needs", u"needs"}, {u"Taboo", u"taboo"}, {u"Desc.", u"description"}, {u"Notes", u"notes"},    {u"Page", u"page"},
};
constexpr InfoLine skillLines[] = {
    {u"Type", u"type"},       {u"Cat.", u"cat"},    {u"Upto", u"upto", true},   {u"Needs", u"needs"}, {u"Taboo", u"taboo"},
    {u"Default", u"default"}, {u"Gives", u"gives"}, {u"Desc.", u"description"}, {u"Notes", u"notes"}, {u"Page", u"page"},
};
constexpr InfoLine spellLines[] = {
    {u"Type", u"type"},
    {u"College", u"cat"},
    {u"Upto", u"upto", true},
    {u"Needs", u"needs"},
    {u"Taboo", u"taboo"},
    {u"Prereq Count", u"prereqcount", true},
    {u"Casting Cost", u"castingcost"},
    {u"Casting Time", u"time"},
    {u"Duration", u"duration"},
    {u"Desc.", u"description", true},
    {u"Notes", u"notes"},
    {u"Page", u"page"},
};
constexpr InfoLine equipmentLines[] = {
    {u"Cat.", u"cat"},    {u"Cost", u"basecost", true}, {u"Weight", u"baseweight"}, {u"Desc.", u"description", true},
    {u"Notes", u"notes"}, {u"Page", u"page"},
};
constexpr InfoLine templateLines[] = {
    {u"Cat.", u"cat"},
    {u"Base Cost", u"cost", true},
    {u"Final Cost", u"displaycost"},
    {u"Sets", u"sets", true},
    {u"Gives", u"gives"},
    {u"Adds", u"adds", true},
    {u"Creates", u"creates", true},
    {u"MergeTags", u"mergetags", true},
    {u"ReplaceTags", u"replacetags", true},
    {u"Taboo", u"taboo", true},
    {u"Features", u"features"},
    {u"Desc.", u"description"},
    {u"Notes", u"notes"},
    {u"Page", u"page"},
};

std::span<const InfoLine> linesOf(int type)
{
    switch (type) {
    case ItemTypes::Advantage:
    case ItemTypes::Disadvantage:
    case ItemTypes::Quirk:
    case ItemTypes::Perk: return advantageLines;
    case ItemTypes::Skill: return skillLines;
    case ItemTypes::Spell: return spellLines;
    case ItemTypes::Equipment: return equipmentLines;
    case ItemTypes::Template: return templateLines;
    default: return {};
    }
}

/// The lines of a text that someone typed. Line ends mean nothing in rich text, which values may hold, too.
QString withLines(QString text)
{
    if (text.contains(u"\\par") || text.contains(u"{\\rtf"))
        return text;
    return text.replace(u"\r\n"_qs, u"\n"_qs).replace(u"\n"_qs, uR"(\par )"_qs);
}

QString lineText(QStringView label, const QString &value)
{
    return uR"(\par {\f1 )"_qs + label.toString() + u": }"_qs + withLines(value);
}

/// The cost of a leveled trait shows whether it goes on.
QString valueOf(const SolverItem &item, QStringView tag)
{
    const QString value = withoutEmptyModes(item.TagItem(tag));
    const bool isLeveled = item.ItemType() >= ItemTypes::Advantage && item.ItemType() <= ItemTypes::Perk;
    return isLeveled && tag == u"cost" ? CostProgressionText(value, Money::fromLeadingNumber(item.TagItem(u"upto"))) : value;
}

QString infoText(const SolverItem &item, const QString &fullName)
{
    const std::span<const InfoLine> lines = linesOf(item.ItemType());
    if (lines.empty())
        return {};
    QString text = QString(40, u'-') + uR"(\par {\b\f1\fs18 )"_qs + rtfEscaped(fullName) + u'}';
    for (const InfoLine &line : lines)
        text += (line.beginsGroup ? uR"(\par )"_qs : QString()) + lineText(line.label, valueOf(item, line.tag));
    return text;
}

} // namespace

QString ReturnViewInfoText(const clsItem &item)
{
    return infoText(item, item.FullNameTL()) + lineText(u"User Notes", item.TagItem(u"usernotes"));
}

QString ReturnViewInfoText(const clsSystemItem &item) { return infoText(item, withoutVariables(item.FullNameTL())); }

QString viewInfo(const QStringList &infoTexts)
{
    QString text = RTFInfoHeader();
    for (const QString &info : infoTexts)
        text += info + uR"(\par )"_qs;
    return text + u'}';
}

QString costText(const clsItem &item)
{
    if (item.ItemType() == ItemTypes::Equipment)
        return u'$' + regionalText(item.TagItem(u"cost"));
    return regionalText(item.Points.toDouble()) + (item.Points == Money::fromWhole(1) ? u" point"_qs : u" points"_qs);
}

QString editorInformation(const clsItem &item)
{
    QStringList modifiers;
    for (const clsMod &modifier : item.Mods)
        modifiers += modifier.CaptionExpanded(true);
    const std::pair<QStringView, QString> panes[] = {
        {u"Cost", costText(item)},
        {u"Weight", item.ItemType() == ItemTypes::Equipment ? regionalText(item.TagItem(u"weight")) : QString()},
        {u"Bonuses", rtfEscaped(item.BonusListItems.join(u", "))},
        {u"Conditional Bonuses", rtfEscaped(item.ConditionalListItems.join(u", "))},
        {u"Current Modifiers", rtfEscaped(modifiers.join(u"; "))},
        {u"Current Taboos", rtfEscaped(item.TagItem(u"tabootext"))},
        {u"Defaulted From", rtfEscaped(item.TagItem(u"deffrom"))},
        {u"Needs", rtfEscaped(item.TagItem(u"needs"))},
        {u"Gives", rtfEscaped(item.TagItem(u"gives"))},
        {u"Description", withLines(item.TagItem(u"description"))},
        {u"Notes", withLines(withoutEmptyModes(item.TagItem(u"notes")))},
    };
    QStringList lines;
    for (const auto &[label, text] : panes) {
        if (!text.isEmpty())
            lines += u"{\\b "_qs + label.toString() + u":} "_qs + text;
    }
    return RTFInfoHeader() + lines.join(uR"(\par )"_qs) + u'}';
}

QString traitDescription(const SolverItem &item)
{
    const QString page = trimBlanks(item.TagItem(u"page")).toString();
    return uR"({\b )"_qs + rtfEscaped(withoutVariables(item.FullName())) + u": }"_qs
        + (page.isEmpty() ? QString() : u"(page "_qs + page + u") "_qs) + withLines(item.TagItem(u"description"));
}

QString viewDescriptions(const QStringList &descriptions)
{
    return RTFInfoHeader() + descriptions.join(uR"(\par \par )"_qs) + u'}';
}
