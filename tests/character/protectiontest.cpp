#include "protection.h"

#include "files/characterfile.h"
#include "testworld.h"
#include "textfile.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using enum ItemTypes::Type;

namespace {

struct Protection : testing::Test
{
    Protection()
    {
        hero = &world.start();
        hero->Body->Clear();
        const std::tuple<QString, QString, QString> places[] = {
            {u"Arms"_qs, u"Arms, Limbs"_qs, u"0"_qs},
            {u"LeftArm"_qs, u"LeftArm, Arms, Limbs"_qs, u"0"_qs},
            {u"Skull"_qs, u"Skull, All"_qs, u"2"_qs},
            {u"All"_qs, u"All"_qs, u"0"_qs},
        };
        for (const auto &[name, group, baseDr] : places) {
            auto location = std::make_shared<clsBodyItem>();
            location->Name = name;
            location->Group = group;
            location->BaseDR = baseDr;
            hero->Body->add(location, name);
        }
    }
    clsItem &add(const QString &tags)
    {
        clsItem *item = hero->itemByKey(hero->CreateNewItem(Equipment, tags, {}, {}));
        EXPECT_TRUE(item) << qPrintable(tags);
        return *item;
    }
    QString dr(const QString &place) const { return hero->Body->item(place)->DR(); }

    TestWorld world;
    KIVCharacter *hero = nullptr;
};

} // namespace

TEST_F(Protection, AddsWhatCoversAPlace)
{
    clsItem &sleeves = add(u",name(Sleeves),dr(3), location(Arms)"_qs);
    clsItem &mail = add(u",name(Mail),dr(4/2), location(Limbs, Skull)"_qs);
    clsItem &glove = add(u",name(Long Glove),dr(1), location(Arms, LeftArm)"_qs); // counts for both of its places
    wearArmor(*hero, *hero->Body, {&sleeves, &mail, &glove});
    EXPECT_EQ(dr(u"Arms"_qs), u"4+4/2");
    EXPECT_EQ(dr(u"LeftArm"_qs), u"5+4/2");
    EXPECT_EQ(dr(u"Skull"_qs), u"2+4/2");
    EXPECT_EQ(mail.TagItem(u"aa"), u"1");

    wearArmor(*hero, *hero->Body, {});
    EXPECT_EQ(dr(u"Arms"_qs) + dr(u"LeftArm"_qs) + dr(u"Skull"_qs), u"002");
    EXPECT_EQ(mail.TagItem(u"aa"), u"");

    wearArmor(*hero, *hero->Body, {&add(u",name(Ward),dr(1), location(All)"_qs)});
    EXPECT_EQ(dr(u"Skull"_qs), u"3");
    wearArmor(*hero, *hero->Body, {});
    EXPECT_EQ(dr(u"Skull"_qs), u"2"); // its own, not that of all places together
}

TEST_F(Protection, EndsWithTheArmour)
{
    hero->CreateNewItem(Attribute, u"name(DB),basevalue(0)"_qs, {}, {});
    clsItem &mail = add(u",name(Mail),dr(4), location(Limbs)"_qs);
    clsItem &cloak = add(u",name(Cloak),dr(0),db(1)"_qs);
    wearArmor(*hero, *hero->Body, {&mail, &cloak});
    EXPECT_EQ(hero->findItem(u"DB")->Score, 1);
    hero->RemoveItem(cloak);
    EXPECT_EQ(hero->findItem(u"DB")->Score, 0);
    EXPECT_EQ(dr(u"Arms"_qs), u"4");
    EXPECT_EQ(hero->itemByKey(hero->addCopyOf(mail))->TagItem(u"aa"), u"") << "a second one isn't worn";
    hero->RemoveItem(mail);
    EXPECT_EQ(dr(u"Arms"_qs) + dr(u"Skull"_qs), u"02");
}

TEST_F(Protection, FollowsTheArmour)
{
    hero->CreateNewItem(Attribute, u"name(DB),basevalue(0)"_qs, {}, {});
    clsItem &hide = *hero->itemByKey(
        hero->CreateNewItem(Advantage, u"name(Hide),cost(1/2/3),dr(0),location(Limbs, Skull),gives(=1 to me::dr)"_qs, {}, {}));
    clsItem &mail = add(u",name(Mail),dr(4), location(Limbs)"_qs);
    clsItem &cloak = add(u",name(Cloak),dr(0),db(1)"_qs);
    wearArmor(*hero, *hero->Body, {&hide, &mail, &cloak});
    hero->Body->item(u"LeftArm")->Freeze = true;
    hero->Body->item(u"LeftArm")->setDR(u"9"_qs);
    EXPECT_EQ(dr(u"Arms"_qs) + dr(u"Skull"_qs), u"53");

    hero->CreateNewItem(Perk, u"name(Oil),cost(1),gives(=2 to EQ:Mail::dr, =1 to AD:Hide::dr, =1 to EQ:Cloak::db)"_qs, {}, {});
    EXPECT_EQ(dr(u"Arms"_qs) + dr(u"Skull"_qs), u"84");
    EXPECT_EQ(hero->findItem(u"DB")->Score, 2);
    EXPECT_EQ(dr(u"LeftArm"_qs), u"9") << "as typed";
    hero->RemoveItem(*hero->findItem(u"Oil"));
    hero->RecalculateAll(true);
    EXPECT_EQ(dr(u"Arms"_qs) + dr(u"Skull"_qs), u"53");

    mail.NewTagList(u"name(Mail),dr(5),location(Skull),aa(1),baseqty(1),count(1)"_qs); // as the rules are now
    hero->settle(mail);
    EXPECT_EQ(dr(u"Arms"_qs) + dr(u"Skull"_qs), u"18");
    mail.setTagItem(u"count", u"0"_qs);
    hero->settle(mail);
    EXPECT_EQ(dr(u"Skull"_qs), u"3") << "it was lost";
    mail.setTagItem(u"count", u"1"_qs);
    hero->settle(mail);
    mail.setTagItem(u"keep", u"1"_qs);
    hero->DisableItem(mail);
    EXPECT_EQ(dr(u"Skull"_qs), u"3") << "it is disabled";
    hero->EnableItem(mail);
    hero->updateBody();
    EXPECT_EQ(dr(u"Torso"_qs) + dr(u"Skull"_qs), u"08");
}

TEST_F(Protection, FollowsTheBody)
{
    for (const auto &[name, baseDr] : {std::pair(u"Torso"_qs, u"1"_qs), {u"Arms"_qs, u"0"_qs}, {u"Coils"_qs, u"2"_qs}}) {
        clsBodyItem location;
        location.Cat = u"Serpent"_qs;
        location.Name = location.Group = name;
        location.BaseDR = baseDr;
        location.setDR(baseDr);
        world.library.BodyParts.add(location, name);
    }
    hero->InitBodyParts(); // human
    hero->Body->item(u"Arms")->Freeze = true;
    hero->Body->item(u"Arms")->setDR(u"5"_qs);
    hero->Body->item(u"Feet")->setDR(u"1"_qs);
    hero->Body->item(u"Torso")->BaseDR = u"2"_qs;
    hero->Body->item(u"Torso")->setDR(u"2"_qs);
    clsItem &snake = *hero->itemByKey(hero->CreateNewItem(Template, u"name(Snake),bodytype(Serpent)"_qs, {}, {}));
    ASSERT_EQ(hero->Body->count(), 3);
    EXPECT_EQ(dr(u"Torso"_qs) + dr(u"Arms"_qs) + dr(u"Coils"_qs), u"152")
        << "what was typed stays, other values are those of the body";

    clsItem &mail = add(u",name(Mail),dr(4), location(Torso)"_qs);
    wearArmor(*hero, *hero->Body, {&mail});
    EXPECT_EQ(dr(u"Torso"_qs), u"5");
    hero->Body->item(u"Arms")->setDR(u"3"_qs);

    const QTemporaryDir dir;
    const QString file = dir.filePath(u"hero.kiv4"_qs);
    ASSERT_TRUE(FileWrite(*hero, file));
    world.library.BodyTypes.add(u"Humanoid"_qs, u"Humanoid"_qs);
    for (const char *damage : {"(Humanoid),name(Neck)", "(Humanoid),nume(Neck)"}) {
        ASSERT_TRUE(writeFile(file, readFile(file)->replace("(Humanoid),name(Neck)", damage)));
        KIVCharacter loaded(hero->services());
        ASSERT_EQ(FileRead(loaded, file), ReadResult::Done);
        EXPECT_FALSE(loaded.isIncomplete);
        loaded.RemoveItem(*loaded.findItem(u"Snake"));
        EXPECT_EQ(loaded.Body->item(u"Feet")->DR(), u"1") << "also when it was saved in between";
        EXPECT_EQ(loaded.Body->count(), 24) << damage;
        EXPECT_TRUE(loaded.Body->item(u"Neck")) << damage;
    }

    hero->RemoveItem(snake);
    EXPECT_EQ(hero->Body->count(), 24);
    EXPECT_EQ(dr(u"Torso"_qs) + dr(u"Arms"_qs) + dr(u"Skull"_qs), u"632") << "armour doesn't change that";
    EXPECT_EQ(dr(u"Feet"_qs), u"1") << "snakes have none";
    hero->RemoveItem(mail);
    EXPECT_EQ(dr(u"Torso"_qs) + dr(u"Arms"_qs) + dr(u"Skull"_qs), u"232") << "nor does selling it";
}

TEST_F(Protection, ShieldsCoverTheSidesOfTheirArm)
{
    add(u",name(Buckler),db(1), aa(1), shieldarc(Left Arm)"_qs);
    add(u",name(Big Shield),db(2), aa(1), shieldarc(right arm)"_qs);
    add(u",name(Spare Shield),db(3), shieldarc(Back)"_qs);
    const ShieldSides sides = shieldSides(*hero);
    EXPECT_EQ(sides.mask, u"+++++-");
    EXPECT_THAT(sides.defense, testing::ElementsAre(1, 3, 3, 3, 2, 0));
}
