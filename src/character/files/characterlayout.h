#pragma once

#include "character.h"

#include <QStringList>

// The character file: sections of lines, each made of items like "name(Bob),race(Human)". Here stands what writer
// and reader have to agree on, but for the values of the records: see recordfields.h.

namespace CharacterLayout {

// clang-format off
enum class Section {
    None,
    System, Author, General, ShieldArcs, Body, Settings,
    Traits,
    Mods, Description, Notes, Groups, Cats, Campaign, LogEntry, Bonuses, Conditionals,
    BasicDamageList, DamageBreaks, SkillTypes, ChangeLog,
};
// clang-format on

struct SectionHeader
{
    const char *text;
    Section section;
    int itemType = 0; ///< of a section of traits
    bool isWritten = true;
};

/// In the order of the file.
inline constexpr SectionHeader headers[] = {
    {"[System]", Section::System},
    {"[Author]", Section::Author},
    {"[General]", Section::General},
    {"[ShieldArcs]", Section::ShieldArcs},
    {"[Body]", Section::Body},
    {"[Settings]", Section::Settings},
    {"[Stats]", Section::Traits, ItemTypes::Attribute},
    {"[Advantages]", Section::Traits, ItemTypes::Advantage},
    {"[Perks]", Section::Traits, ItemTypes::Perk},
    {"[Powers]", Section::Traits, ItemTypes::Perk, false}, // what older versions called them
    {"[Disadvantages]", Section::Traits, ItemTypes::Disadvantage},
    {"[Quirks]", Section::Traits, ItemTypes::Quirk},
    {"[Skills]", Section::Traits, ItemTypes::Skill},
    {"[Spells]", Section::Traits, ItemTypes::Spell},
    {"[Equipment]", Section::Traits, ItemTypes::Equipment},
    {"[Packages]", Section::Traits, ItemTypes::Template},
    {"[Mods]", Section::Mods},
    {"[Description]", Section::Description},
    {"[Notes]", Section::Notes},
    {"[Groups]", Section::Groups},
    {"[Cats]", Section::Cats},
    {"[Campaign]", Section::Campaign},
    {"[LogEntry]", Section::LogEntry},
    {"[Bonuses]", Section::Bonuses},
    {"[Conditionals]", Section::Conditionals},
    {"[BasicDamageList]", Section::BasicDamageList},
    {"[DamageBreaks]", Section::DamageBreaks},
    {"[SkillTypes]", Section::SkillTypes},
    {"[ChangeLog]", Section::ChangeLog},
};

/// Null unless the whole line is a header, in any letter case.
const SectionHeader *headerOf(QStringView line);

/// The types in the order in which traits are written.
inline constexpr int typeOrder[] = {ItemTypes::Attribute,    ItemTypes::Advantage, ItemTypes::Perk,
                                    ItemTypes::Disadvantage, ItemTypes::Quirk,     ItemTypes::Skill,
                                    ItemTypes::Spell,        ItemTypes::Equipment, ItemTypes::Template};

inline const QString lineBreakMark = QStringLiteral("<CRLF>");

/// Whether a line of a section of traits begins one: "idkey(12)|,name(Luck)", even with a letter wrong in the key.
bool beginsTrait(QStringView line);

// A line of text that could be taken for the structure of the file gets a blank: behind it when it is like a header,
// before it when it begins like a trait or a log entry.
// The first line of a record needs none: it begins with a key.
enum class FirstLine { IsText, IsRecord };
QString protectedText(const QString &text, FirstLine first = FirstLine::IsText);
QString unprotectedText(const QString &text, FirstLine first = FirstLine::IsText);

/// The description and notes on one line: rich text as it is, else with a mark for each line break.
QString onOneLine(const QString &text);
/// Back from the lines of such a section.
QString fromLines(const QStringList &lines);

/// Earlier versions wrote numbers of traits with the comma of some countries: "basepoints(0,5)".
QString withDecimalPoints(QString tags);

} // namespace CharacterLayout
