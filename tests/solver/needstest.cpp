#include "config.h"
#include "needs.h"
#include "samplecharacter.h"

#include <gtest/gtest.h>

namespace {

class NeedsTest : public testing::Test
{
protected:
    NeedsTest()
    {
        character.categories = {{u"Fire"_qs, u"fi"_qs}, {u"Water"_qs, {}}, {u"Air"_qs, {}}};
        character.groups = {{u"Swords"_qs, u"Broadsword"_qs, {}, ItemTypes::Skill},
                            {u"Swords"_qs, u"Rapier"_qs, {}, ItemTypes::Skill}};
        const auto add = [this](int type, const QString &tags) { character.add(type, tags); };
        add(ItemTypes::Attribute, u",name(ST),score(14),baseapppoints(12),basepoints(9)"_qs);
        add(ItemTypes::Attribute, u",name(Dexterity),symbol(DX),score(11)"_qs);
        add(ItemTypes::Advantage, u",name(Luck),level(2)"_qs);
        add(ItemTypes::Advantage, u",name(Ward),level(1),mitigated(taboo)"_qs);
        add(ItemTypes::Advantage, u",name(Gift),level(1),countasneed(Magic, Other)"_qs);
        add(ItemTypes::Advantage, u",name(Secret),level(1),countasneed(NO)"_qs);
        add(ItemTypes::Advantage, u",name(Broken),level(1),needscheck(0)"_qs);
        add(ItemTypes::Quirk, u",name(Hums),level(1)"_qs);
        add(ItemTypes::Quirk, u",name(Limps),level(3)"_qs);
        add(ItemTypes::Skill, u",name(Broadsword),nameext(Short),level(12),points(4),baseapppoints(4),cat(Melee)"_qs);
        add(ItemTypes::Spell, u",name(Flame),level(13),points(1),cat(Fire, Air)"_qs);
        add(ItemTypes::Spell, u",name(Flood),level(12),points(1),cat(Water)"_qs);
        add(ItemTypes::Spell, u",name(Mist),level(10),points(1),cat(Water, Air, air)"_qs);
    }

    SampleCharacter character;
    SampleItem &owner = character.add(ItemTypes::Spell, u",name(Owner),level(3),points(1),ident(\"magic\"),cat(Fire)"_qs);
    Config config;
};

struct NeedsCase
{
    QStringView needs;
    bool met;
    QStringList unmet;
};

TEST_F(NeedsTest, ListsEveryWayToMeetWhatIsMissing)
{
    const NeedsCase cases[] = {
        {u"", true, {}},
        {u"ST", true, {}},
        {u"ST=12", true, {}},
        {u"ST==12", false, {u"ST=12"_qs}},
        {u"ST = 15", false, {u"ST>=15"_qs}},
        {u"ST >= 10+5", false, {u"ST>=15"_qs}},
        {u"DX>=12, ST>=12pts", false, {u"DX>=12"_qs}},
        {u"ST>=13pts", false, {u"ST>=13::baseapppoints"_qs}},
        {u"ST::basepoints>=9", true, {}},
        {u"ST>=10::basepoints", false, {u"ST>=10::basepoints"_qs}},
        {u"ST::basepoints>=10::score", false, {u"ST>=10::basepoints"_qs}},
        {u"ST<14 | ST>14 | DX<>11", false, {u"ST<14"_qs, u"ST>14"_qs, u"DX<>11"_qs}},
        {u">=1", false, {u">=1"_qs}},
        {u"SK:Rapier", false, {u"SK:Rapier>=1::points"_qs}},
        {u"SK:Rapier=12", false, {u"SK:Rapier>=12"_qs}},
        {u"SK:Broadsword", true, {}},
        {u"SK:Broadsword (Long)", false, {u"SK:Broadsword (Long)>=1::points"_qs}},
        {u"{SK:Broadsword (Short)}::points>=4", true, {}},
        {u"{SK:Broadsword (Short)}::points>=5", false, {u"SK:Broadsword (Short)>=5::points"_qs}},
        {u"AD:Luck=-9999", true, {}},
        {u"Flame", true, {}},
        {u"ST=20 | DX=11", true, {u"ST>=20"_qs}},
        {u"DX=11 | ST=20", true, {}},
        {u"AD:A, AD:B", false, {u"AD:A>=1, AD:B>=1"_qs}},
        {u"(AD:A | AD:B), (AD:C | AD:D), AD:E",
         false,
         {u"AD:A>=1, AD:C>=1, AD:E>=1"_qs, u"AD:A>=1, AD:D>=1, AD:E>=1"_qs, u"AD:B>=1, AD:C>=1, AD:E>=1"_qs,
          u"AD:B>=1, AD:D>=1, AD:E>=1"_qs}},
        {u"(AD:A | AD:Luck), DX", true, {}},
        {u"((AD:A, AD:B) | AD:C)", false, {u"AD:A>=1, AD:B>=1"_qs, u"AD:C>=1"_qs}},
        {u"{AD:A, B}, AD:C", false, {u"\"AD:A, B\">=1, AD:C>=1"_qs}},
        {u"(AD:A", false, {u"(AD:A"_qs}},
        {u"AD:Gift", true, {}},
        {u"AD:Secret", false, {u"AD:Secret>=1"_qs}},
        {u"AD:Broken", false, {u"AD:Broken>=1"_qs}},
        {u"@max(1,0)", true, {}},
        {u"ST-20 < 5", false, {u"ST-20<5"_qs}},
        {u"3 quirks, 2 CO:Air", false, {u"3 quirks"_qs}},
        {u"AD:Ward", true, {}},
    };
    for (const NeedsCase &c : cases) {
        QStringList unmet;
        EXPECT_EQ(NeedsCheckORItems(owner, c.needs, unmet, config), c.met) << c.needs.toString().toStdString();
        EXPECT_EQ(unmet, c.unmet) << c.needs.toString().toStdString() << " gives " << unmet.join(u" | ").toStdString();
    }
}

TEST_F(NeedsTest, CountsTraits)
{
    struct
    {
        QStringView need;
        bool met;
    } cases[] = {
        {u"2 quirks", true},
        {u"3 quirks", false},
        {u"2 quirks >= 2", false},
        {u"1 quirks >= 2", true},
        {u"3 spells", true},
        {u"4 spells", false}, // the owner doesn't count
        {u"1 skills >= 4pts", true},
        {u"1 skills >= 5pts", false},
        {u"1 skills >= 12::points", true},
        // "1 SK:Rapier" counts nothing: it is a formula that begins with 1.
        {u"1 CO:Fire", true},
        {u"1 CO:FI", true},
        {u"2 CO:Fire", false},
        {u"1 CO:Earth", false},
        {u"2 water", true},
        {u"2 SAMECAT:Air", true},
        {u"1 SK:Rapier", true},
        {u"1 GR:Swords", true},
        {u"GR:Swords", false},
        {u"1 GR:Swords >= 13", false},
        {u"3 colleges", true},
        {u"4 colleges", false},
        {u"2 other colleges", true},
        {u"3 other spell cats", false},
        {u"1 classes", true},
        {u"2 spells from 2 colleges", true},
        {u"2 spells from 3 colleges", false},
        {u"1 spells from 3 colleges", true},
        {u"1 spells from 3 other colleges", false},
        {u"1 spells from 3 other spell categories", true},
        {u"1 spells from 2 other colleges >= 10", true},
        {u"1 spell from 3 colleges", false},
        {u"2 skills from 1 classes", false},
        {u"0 quirks", false},
    };
    for (const auto &c : cases) {
        QStringList unmet;
        EXPECT_EQ(NeedsCheckORItems(owner, c.need, unmet, config), c.met) << c.need.toString().toStdString();
    }
    // The library counts its keys anew, so one of them may be that of a spell that the character has.
    const SampleItem ofLibrary(ItemTypes::Spell, owner.IDKey(), u",name(Gust)"_qs, &character);
    QStringList unmet;
    EXPECT_TRUE(NeedsCheckORItems(ofLibrary, u"4 spells", unmet, config));
}

TEST_F(NeedsTest, FindsTheTaboosThatApply)
{
    QString found;
    EXPECT_TRUE(TabooCheckItems(owner, u"AD:Ward, AD:Nobody, ", found, config)) << found.toStdString();
    EXPECT_FALSE(TabooCheckItems(owner, u"SK:Broadsword,AD:Ward, AD:Luck > 1", found, config));
    EXPECT_EQ(found, u"SK:Broadsword, AD:Luck > 1"_qs);
}

TEST_F(NeedsTest, EndsWhateverItIsGiven)
{
    QStringList unmet;
    EXPECT_FALSE(NeedsCheckORItems(owner, u"(AD:A|AD:B|AD:C),"_qs.repeated(40), unmet, config));
    EXPECT_FALSE(unmet.isEmpty());
    EXPECT_LE(unmet.size(), 10'000);
    const QString deep = u"("_qs.repeated(100'000);
    EXPECT_FALSE(NeedsCheckORItems(owner, deep, unmet, config));
    EXPECT_FALSE(NeedsCheckORItems(owner, deep + u"ST"_qs + u")"_qs.repeated(100'000), unmet, config));
    const SampleItem loose(ItemTypes::Spell, 0, {}, nullptr);
    EXPECT_FALSE(NeedsCheckORItems(loose, u"ST, 1 quirks", unmet, config));
    EXPECT_TRUE(NeedsCheckORItems(loose, u"1+1", unmet, config));
}

} // namespace
