#include "builtinpages.h"
#include "fieldediting.h"
#include "quickviewworld.h"
#include "weapontables.h"

#include <gmock/gmock.h>

namespace {

using testing::Contains;
using testing::ElementsAreArray;
using testing::Not;
using enum ItemTypes::Type;

QStringList tagsOf(const BuiltInPage &page)
{
    QStringList tags;
    for (const PageField &field : page.fields)
        tags += field.trait() && field.tag == u"score" ? field.trait()->Name() : field.tag;
    return tags;
}

QStringList textsOf(const BuiltInPage &page)
{
    QStringList texts;
    for (const PageItem &item : page.document.pages.front()->items) {
        if (const auto *line = std::get_if<PlacedLine>(&item))
            texts += line->line.text();
    }
    return texts;
}

TEST(BuiltInPages, LetTheUserEditFromTopToBottom)
{
    QuickViewWorld world;
    world.add(Skill, u"name(Juggling),type(DX/A),basepoints(1)"_qs);
    world.add(Skill, u"name(Secret),type(DX/A),hide(yes)"_qs);
    world.add(Advantage, u"name(Old Kharn),cost(2),cat(Mental, language)"_qs);
    world.add(Advantage, u"name(Quick),cost(5)"_qs);
    const BuiltInPage page = drawBuiltInPage(world.character(), 1);
    const char *const expected[] = {"name",        "player",     "height",    "weight",     "Size Modifier",
                                    "age",         "appearance", "ST",        "DX",         "IQ",
                                    "HT",          "Hit Points", "Will",      "Perception", "Fatigue Points",
                                    "Basic Speed", "Basic Move", "templates", "ads",        "*ad",
                                    "*ad",         "perks",      "disads",    "quirks",     "Tech Level",
                                    "skills",      "*skill"};
    EXPECT_THAT(tagsOf(page), ElementsAreArray(std::begin(expected), std::end(expected)));
    EXPECT_EQ(page.fields[19].trait()->Name(), u"Quick") << "languages come last";
    EXPECT_THAT(textsOf(page), Contains(u"Languages"_qs));
    EXPECT_THAT(textsOf(page), Not(Contains(u"Secret"_qs)));
}

/// With far too much of everything, lists are cut and say so; nothing covers anything else or leaves the paper.
TEST(BuiltInPages, HoldNoMoreThanFits)
{
    QuickViewWorld world;
    for (int type : {Advantage, Disadvantage, Quirk, Perk, Skill, Spell, Equipment}) {
        for (int i = 0; i < 120; ++i) {
            world.add(type,
                      u"name(A rather long name for something that many people know, number %1),type(DX/A),"
                      "reach(1),damage(1d),mode(Hit)"_qs.arg(i));
        }
    }
    const QStringList cut[] = {{u"Advantages"_qs, u"Disadvantages"_qs, u"Perks"_qs, u"Quirks"_qs, u"Skills"_qs},
                               {u"Spells"_qs, u"Equipment"_qs},
                               {u"Hand Weapon Modes"_qs}};
    for (int number = 1; number <= builtInPages; ++number) {
        const BuiltInPage page = drawBuiltInPage(world.character(), number);
        ASSERT_EQ(page.document.pages.size(), 1u);
        for (const QString &list : cut[number - 1])
            EXPECT_THAT(textsOf(page), Contains(u"(%1 listing truncated for space.)"_qs.arg(list)));
        for (int i = 0; i < page.fields.size(); ++i) {
            const QRectF box = page.fields[i].box;
            EXPECT_LE(box.bottom(), 15840 - 720);
            for (int j = 0; j < i; ++j)
                EXPECT_FALSE(page.fields[j].box.adjusted(1, 1, -1, -1).intersects(box.adjusted(1, 1, -1, -1)))
                    << number << ": " << i << " covers " << j;
        }
    }
}

TEST(BuiltInPages, KeepValuesInTheirBoxes)
{
    QuickViewWorld world;
    KIVCharacter &character = world.character();
    character.setTagItem(u"name"_qs, u"Hedda of the Seven Hills "_qs.repeated(9));
    character.setTagItem(u"weight"_qs, u"170 pounds"_qs);
    character.setTagItem(u"appearance"_qs, u"Tall,\r\ngrim"_qs);
    character.SetStatToValue(u"ST"_qs, u"1234567"_qs);
    const BuiltInPage page = drawBuiltInPage(character, 1);
    for (const QString &text : {u"170 pounds"_qs, u"Tall, grim"_qs, u"1234567"_qs})
        EXPECT_THAT(textsOf(page), Contains(text));
    EXPECT_THAT(textsOf(page), Contains(testing::Truly([](const QString &text) {
                    return text.startsWith(u"Hedda of") && text.endsWith(u'…');
                })));
    for (const PageItem &item : page.document.pages.front()->items) {
        const auto *line = std::get_if<PlacedLine>(&item);
        for (const PageField &field : page.fields) {
            const bool isInside = line && field.type != PageField::AddButton && field.contains(line->position);
            EXPECT_TRUE(!isInside || line->position.x() + line->line.width <= field.box.right()) << qPrintable(line->line.text());
        }
    }
}

TEST(BuiltInPages, KeepColumnsApart)
{
    QuickViewWorld world;
    for (int length = 10; length < 60; ++length) { // one of them ends at the very edge
        const QString name = u"Axe "_qs + QString(length, u'i');
        world.add(Skill, u"name(%1),type(DX/A)"_qs.arg(name));
        world.add(Equipment, u"name(%1),damage(1d),damtype(%1),reach(1),skillused(DX)"_qs.arg(name));
    }
    for (int number = 1; number <= builtInPages; ++number) {
        const BuiltInPage page = drawBuiltInPage(world.character(), number);
        const PlacedLine *left = nullptr;
        for (const PageItem &item : page.document.pages.front()->items) {
            const auto *line = std::get_if<PlacedLine>(&item);
            if (left && line && line->position.y() == left->position.y() && line->line.text() != u"[") {
                EXPECT_GE(line->position.x() - left->position.x() - left->line.width, 45) << qPrintable(left->line.text());
            }
            if (line)
                left = line->line.text().contains(u'i') ? line : nullptr;
        }
    }
}

/// As in the lists and the points bar; an editor that opens over a number has the same one.
TEST(BuiltInPages, WriteNumbersAsTheUserDoes)
{
    const QLocale before;
    QLocale::setDefault(QLocale::German);
    QuickViewWorld world;
    world.character().SetStatToValue(u"Basic Speed"_qs, u"5.2"_qs);
    world.add(Advantage, u"name(Half a Gift),cost(0.5)"_qs);
    world.add(Equipment, u"name(Rope),baseweight(1.5),count(1)"_qs);
    const BuiltInPage page = drawBuiltInPage(world.character(), 1);
    EXPECT_THAT(textsOf(page), Contains(u"0,5"_qs));
    EXPECT_THAT(textsOf(page), Contains(u"5,2"_qs));
    for (const PageField &field : page.fields)
        EXPECT_TRUE(!field.isNumber() || textsOf(page).contains(valueOf(field))) << qPrintable(valueOf(field));
    EXPECT_THAT(textsOf(drawBuiltInPage(world.character(), 2)), Contains(u"1,5"_qs));
    QLocale::setDefault(before);
}

TEST(BuiltInPages, EndADamageWithoutATypeInABlank)
{
    clsItem club;
    club.setTagItem(u"chardamage"_qs, u"2d"_qs);
    EXPECT_EQ(attackDamage(club, 1), u"2d ");
}

TEST(BuiltInPages, ShrinkAListBeforeCuttingIt)
{
    QuickViewWorld world;
    for (int i = 0; i < 50; ++i)
        world.add(Spell, u"name(Spell %1),type(IQ/H)"_qs.arg(i));
    const BuiltInPage page = drawBuiltInPage(world.character(), 2);
    EXPECT_EQ(tagsOf(page).count(u"*spell"), 50);
    EXPECT_EQ(tagsOf(page).count(u"spells"), 1) << "smaller attempts leave nothing behind";
    EXPECT_EQ(textsOf(page).count(u"SPELLS"), 1);
}

} // namespace
