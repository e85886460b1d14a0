#include "charactercells.h"
#include "testworld.h"

#include <gtest/gtest.h>

using enum ItemTypes::Type;

struct CharacterCell
{
    int type;
    QStringView tags;
    QStringView field;
    QStringView text;
};

TEST(CharacterCells, ShowTraits)
{
    const CharacterCell cells[] = {
        {Attribute, u"name(ST),symbol(S)", u"%standard\" = \"symbol", u"ST = S"},
        {Advantage, u"name(Tall),cost(5/10),levelnames(Bit, Very)", u"%standard", u"Tall (Bit)"},
        {Advantage, u"name(Rich),cost(5/10)", u"%standard", u"Rich 1"},
        {Skill, u"name(Guns),nameext(Pistol),type(DX/E)", u"%Standard", u"Guns (Pistol), DX/E"},
        {Skill, u"name(Mix),combolevel(12/13)", u"level", u"12/13"},
        {Equipment, u"name(Axe),nameext(Big)", u"%standard", u"Axe (Big)"},
        {Equipment, u"name(Axe),nameext(Big)", u"nosuchtag", u""},
    };
    for (const CharacterCell &cell : cells) {
        TestWorld world;
        KIVCharacter &character = world.start();
        clsItem &item = world.add(cell.type, cell.tags);
        EXPECT_EQ(CharFieldBits(character, item, {cell.field}, cell.type), cell.text) << cell.tags.toUtf8().constData();
        EXPECT_EQ(CharFieldBits(character, item, {u"%num"}, cell.type), u'k' + QString::number(item.IDKey()));
    }
}
