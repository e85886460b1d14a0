#include "calc/calculationstate.h"
#include "calc/traitcalculation.h"
#include "files/characterfile.h"
#include "protection.h"
#include "shippedworld.h"
#include "solver.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

using enum ItemTypes::Type;

class ShippedData : public testing::Test
{
protected:
    /// What differs from \a before, and not the whole character.
    QString changes(const QString &before) const
    {
        const QStringList old = before.split(u'\n');
        QString changes;
        for (const QString &line : traces(*character).split(u'\n')) {
            if (!old.contains(line))
                changes += line + u'\n';
        }
        return changes;
    }

    void expectConsistentLists()
    {
        int count = 0;
        for (const clsSortedItemCollection &list : character->ItemsByType)
            count += list.count();
        ASSERT_EQ(count, character->Items.count());
        for (int i = 1; i < character->Items.count(); ++i)
            ASSERT_LE(TraitOrder()(*character->Items.at(i - 1), *character->Items.at(i)), 0);
        ASSERT_TRUE(character->calculation->RecalcQueue.empty());
    }

    /// Removes all that can be had, and undoes what templates set: both stay when the template goes.
    void clearCharacter()
    {
        for (int i = character->Items.count() - 1; i >= 0; i = std::min(i, character->Items.count()) - 1) {
            clsItem &item = *character->Items.at(i);
            if (item.ItemType() != Attribute) {
                character->RemoveItem(item);
            } else if (item.Level != 0) {
                item.Level = 0;
                character->calculate(item);
            }
        }
    }

    ShippedWorld world;
    KIVCharacter *character = world.character.get();
};

TEST_F(ShippedData, MissingSpellsAreNamedByTheirCollege)
{
    for (const auto &[spell, needed] : {std::pair(u"Heart of the Forge"_qs, u"5 spells of Fire"_qs),
                                        {u"Call Back"_qs, u"2 spells from each of 3 colleges"_qs}}) {
        clsItem &item = *character->itemByKey(character->AddItemFromSystem(u'7' + spell, {.noAutoAddNeeds = true}));
        world.prompts.seen.clear();
        character->NeedsCheckAll();
        ASSERT_EQ(world.prompts.seen.size(), 1);
        EXPECT_TRUE(world.prompts.seen[0].contains(needed)) << qPrintable(world.prompts.seen[0]);
        character->RemoveItem(item);
    }
}

TEST_F(ShippedData, ASwordMayHaveAnyNameForNamedBlade)
{
    world.prompts.texts = {u"Widow"_qs};
    character->AddItemFromSystem(QString::number(Equipment) + u"Longsword"_qs);
    character->AddItemFromSystem(QString::number(Perk) + u"Named Blade"_qs, {.noAutoAddNeeds = true});
    clsItem *sword = character->findItem(u"Longsword", Equipment);
    ASSERT_TRUE(sword);
    character->RenameItem(*sword, u"Father's Sword"_qs, {}, true);
    world.prompts.seen.clear();
    character->NeedsCheckAll();
    EXPECT_EQ(world.prompts.seen, QStringList());
    character->RemoveItem(*sword);
    character->NeedsCheckAll();
    ASSERT_EQ(world.prompts.seen.size(), 1);
    EXPECT_TRUE(world.prompts.seen[0].contains(u"1 of the Hand Weapons")) << qPrintable(world.prompts.seen[0]);
}

TEST_F(ShippedData, ABrakkarsHideProtectsWithoutATick)
{
    const clsBodyItem &torso = *character->Body->item(u"Torso");
    character->AddItemFromSystem(u"9Brakkar"_qs);
    EXPECT_EQ(torso.DR(), u"1");
    clsItem &hide = *character->findItem(u"Thick Hide");
    KIVCharacter other(character->services());
    other.InitStartupValues();
    other.addCopiesOf({&hide}, *character);
    EXPECT_EQ(other.Body->item(u"Torso")->DR(), u"1");
    wearArmor(*character, *character->Body, {});
    TraitCalculation(*character, hide).Calculate();
    EXPECT_EQ(torso.DR(), u"0") << "the user has taken it off";

    wearArmor(other, *other.Body, {other.itemByKey(other.AddItemFromSystem(u"8Ring Shirt"_qs))});
    EXPECT_EQ(other.Body->item(u"Torso")->DR(), u"4/2");
    other.AddItemFromSystem(u"9Brakkar"_qs);
    EXPECT_EQ(other.Body->item(u"Torso")->DR(), u"1+4/2");
}

TEST_F(ShippedData, ATemplateTeachesASkillOnceThoughAnAttackNeedsIt)
{
    world.prompts.combine = [this](Combination &combination) {
        const int key = character->AddItemFromSystem(u"6Sword"_qs); // as its attacks need it
        combination.attackKeys = {collectionKey(key), collectionKey(key)};
        return true;
    };
    character->CreateNewItem(Template, u",name(School),adds({SK:Blade Dance}, {SK:Sword}=13)"_qs, {}, {});
    const auto isSword = [](const clsItem &item) { return item.Name() == u"Sword"; };
    EXPECT_EQ(std::ranges::count_if(character->ItemsByType[Skill], isSword), 1);
    EXPECT_EQ(character->findItem(u"Sword")->Level, 13);

    const int own = character->CreateNewItem(Skill, u",name(Bow),type(DX/A),owns(yes),adds({SK:Bow})"_qs, {}, {});
    EXPECT_EQ(character->itemByKey(own)->TagItem(u"keep"), u"") << "no skill is its own component";
}

TEST_F(ShippedData, TypedProtectionStaysWhenAHideComesAndGoes)
{
    const clsBodyItem &arms = *character->Body->item(u"Arms"), &torso = *character->Body->item(u"Torso");
    character->Body->item(u"Arms")->setDR(u"5"_qs);
    const int people = character->AddItemFromSystem(u"9Brakkar"_qs);
    EXPECT_EQ(torso.DR(), u"1");
    character->RemoveItem(*character->itemByKey(people));
    EXPECT_EQ(arms.DR(), u"5");
    EXPECT_EQ(torso.DR(), u"0");

    const auto armor = [this](const QString &tags) {
        return character->itemByKey(character->CreateNewItem(Equipment, tags + u",location(Torso)"_qs, {}, {}));
    };
    wearArmor(*character, *character->Body, {armor(u"name(Vest),dr(4/2)"_qs), armor(u"name(Coat),dr(3/1)"_qs)});
    const QString protection = torso.DR();
    character->RemoveItem(*character->itemByKey(character->AddItemFromSystem(u"9Brakkar"_qs)));
    EXPECT_EQ(torso.DR(), protection) << "nobody typed it";
}

TEST_F(ShippedData, ATemplatesArmourIsWornInPlaceOfTheOneThatGoesForIt)
{
    clsItem &jack = *character->itemByKey(character->AddItemFromSystem(u"8Leather Jack"_qs));
    wearArmor(*character, *character->Body, {&jack});
    const QString protection = character->Body->item(u"Torso")->DR();
    EXPECT_NE(protection, u"0");
    world.prompts.answers = QList<TraitPrompts::Answer>(20, TraitPrompts::Answer::Yes);
    const int key = jack.IDKey();
    character->AddItemFromSystem(u"9Sellsword"_qs);
    EXPECT_EQ(character->itemByKey(key), nullptr);
    EXPECT_EQ(character->Body->item(u"Torso")->DR(), protection);
}

TEST_F(ShippedData, AKitWithoutAPartDoesNotTakeWhatTheOtherCharacterHad)
{
    character->AddItemFromSystem(u"8Travel Kit"_qs);
    character->RemoveItem(*character->findItem(u"Bedroll", Equipment));
    for (const bool hasBedroll : {true, false}) {
        KIVCharacter other(character->services());
        if (hasBedroll)
            other.AddItemFromSystem(u"8Bedroll"_qs);
        world.prompts.answers = QList<TraitPrompts::Answer>(20, TraitPrompts::Answer::Yes); // for the kit's parts
        other.addCopiesOf({character->findItem(u"Travel Kit", Equipment)}, *character);
        EXPECT_EQ(other.findItem(u"Bedroll", Equipment) != nullptr, hasBedroll);
    }
}

TEST_F(ShippedData, WhatLayInAReplacedBackpackIsCarried)
{
    clsItem &backpack = *character->itemByKey(character->AddItemFromSystem(u"8Backpack"_qs));
    backpack.setTagItem(u"load", u"On the Road"_qs);
    clsItem &rope = *character->itemByKey(
        character->CreateNewItem(Equipment, u"name(Old Rope)"_qs, {}, {.parentKey = collectionKey(backpack.IDKey())}));
    character->CurrentLoadout = u"On the Road"_qs;
    world.prompts.answers = {TraitPrompts::Answer::Yes};
    character->AddItemFromSystem(u"8Pilgrim Pack"_qs);
    EXPECT_EQ(rope.ParentKey, u"");
    EXPECT_EQ(rope.TagItem(u"load"), u"On the Road");
    EXPECT_EQ(character->CurrentLoadout, u"On the Road");
}

TEST_F(ShippedData, ATypedLevelIsReachedFromTheDefaultToo)
{
    character->AddItemFromSystem(u"2Born Woodsman"_qs);
    character->AddItemFromSystem(u"6Tracking"_qs);
    clsItem &tracking = *character->findItem(u"Tracking");
    TraitCalculation calculation(*character, tracking);
    for (const int level : {12, 15, 11, 13}) {
        if (level == 13)
            character->CreateNewItem(Disadvantage, u"name(Cold),gives(=-3 to SK:Tracking)"_qs, {}, {});
        tracking.BasePoints = Money();
        calculation.Calculate();
        calculation.SetScoreTo(level);
        EXPECT_EQ(tracking.Level, level);
        const Money points = tracking.BasePoints;
        calculation.SetScoreTo(level);
        EXPECT_EQ(tracking.BasePoints, points);
    }
}

TEST_F(ShippedData, TheFirstPointAboveADefaultMayBuyOnlyABonus)
{
    character->AddItemFromSystem(u"6Healing"_qs);
    TraitCalculation(*character, *character->findItem(u"Healing")).SetScoreTo(12);
    character->AddItemFromSystem(u"8Healer Bag"_qs); // +1 to First Care, which defaults from Healing
    character->AddItemFromSystem(u"6First Care"_qs);
    clsItem &care = *character->findItem(u"First Care");
    TraitCalculation calculation(*character, care);
    QStringList seen;
    const auto note = [&] { seen += u"%1 for %2"_qs.arg(care.Level).arg(care.BasePoints.toText()); };
    for (const int level : {14, 13, 12, 13}) {
        calculation.SetScoreTo(level);
        note();
    }
    for (const bool isUp : {true, false, false, true}) {
        isUp ? calculation.Increment() : calculation.Decrement();
        note();
    }
    const QStringList expected{u"14 for 4"_qs, u"13 for 1"_qs, u"12 for 0"_qs, u"13 for 1"_qs};
    EXPECT_EQ(seen, expected + expected);
}

TEST_F(ShippedData, TheFirstPointIsEnoughWhereItBringsMoreThanTheNextLevel)
{
    for (const QString &name : {u"Seamanship"_qs, u"Boats"_qs})
        character->AddItemFromSystem(u'6' + name);
    TraitCalculation(*character, *character->findItem(u"Seamanship")).SetScoreTo(18); // Boats defaults from it
    character->CreateNewItem(Advantage, u"name(Sea Legs),gives(=+3 to SK:Boats, =+4 pts to SK:Boats)"_qs, {}, {});
    clsItem &boats = *character->findItem(u"Boats");
    TraitCalculation calculation(*character, boats);
    while (boats.BasePoints > Money())
        calculation.Decrement();
    calculation.Increment();
    EXPECT_EQ(boats.BasePoints, Money::fromWhole(1));
}

TEST_F(ShippedData, PlusBuysTheFirstLevelInSpiteOfLostPoints)
{
    for (const QString &name : {u"Tarric"_qs, u"Old Kharn"_qs})
        character->AddItemFromSystem(u'6' + name);
    TraitCalculation(*character, *character->findItem(u"Tarric")).SetScoreTo(11); // Old Kharn defaults from it
    character->CreateNewItem(Disadvantage, u"name(Bad Memory),gives(=-2 pts to SK:Old Kharn)"_qs, {}, {});
    clsItem &kharn = *character->findItem(u"Old Kharn");
    kharn.BasePoints = Money();
    character->settle(kharn);
    ASSERT_EQ(kharn.Level, 5);
    TraitCalculation(*character, kharn).Increment();
    EXPECT_EQ(kharn.Level, 8);
    EXPECT_EQ(kharn.BasePoints, Money::fromWhole(3));
}

TEST_F(ShippedData, ALowerLevelIsNotPaidTwiceWhenTheOtherSkillBecomesTheDefault)
{
    character->AddItemFromSystem(u"6Bluff"_qs);
    character->AddItemFromSystem(u"6Acting"_qs);
    clsItem &bluff = *character->findItem(u"Bluff");
    clsItem &acting = *character->findItem(u"Acting");
    for (const bool isTyped : {true, false}) {
        for (clsItem *skill : {&bluff, &acting}) {
            skill->BasePoints = Money::fromWhole(20);
            character->settle(*skill);
        }
        ASSERT_EQ(acting.TagItem(u"deffrom"), u"Bluff");
        TraitCalculation calculation(*character, bluff);
        while (bluff.Level > 12)
            isTyped ? void(calculation.SetScoreTo(12)) : calculation.Decrement();
        EXPECT_EQ(bluff.TagItem(u"deffrom"), u"Acting");
        EXPECT_EQ(bluff.Level, 12);
        EXPECT_EQ(bluff.BasePoints, Money::fromWhole(4));
        bluff.BasePoints = acting.BasePoints = {};
        character->settle(bluff);
        character->settle(acting);
    }
}

TEST_F(ShippedData, ASkillLearntBeforeItsBetterDefaultMissesNoLevels)
{
    for (const auto &[name, points] : {std::pair(u"Herb Lore"_qs, 17), {u"Healing"_qs, 36}}) {
        character->AddItemFromSystem(u'6' + name);
        clsItem &skill = *character->findItem(name);
        skill.BasePoints = Money::fromWhole(points);
        character->settle(skill);
    }
    EXPECT_EQ(character->findItem(u"Healing")->Level, 17) << "with or without the default from Herb Lore";
    EXPECT_EQ(character->findItem(u"Herb Lore")->Level, 17);
}

TEST_F(ShippedData, SkillsThatDefaultFromEachOtherKeepTheirParts)
{
    const auto learn = [this](const QString &name, int points) {
        character->AddItemFromSystem(u'6' + name);
        clsItem &skill = *character->findItem(name);
        skill.BasePoints = Money::fromWhole(points);
        character->settle(skill);
    };
    learn(u"Sword"_qs, 14);
    learn(u"Knife"_qs, 13);
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"hero.kiv4"_qs);
    ASSERT_TRUE(FileWrite(*character, path, true));
    KIVCharacter loaded(character->services()); // which calculates its traits in another order
    ASSERT_EQ(FileRead(loaded, path), ReadResult::Done);
    const clsItem &knife = *loaded.findItem(u"Knife");
    const int level = knife.Level;
    for (const int dexterity : {11, 12, 9, 10}) {
        loaded.SetStatToValue(u"DX"_qs, QString::number(dexterity));
        EXPECT_EQ(knife.Level, level + dexterity - 10);
        EXPECT_EQ(knife.TagItem(u"deffrom"), u"Sword");
    }
    KIVCharacter other(character->services());
    other.InitStartupValues();
    other.addCopiesOf({loaded.findItem(u"Knife"), loaded.findItem(u"Sword")}, loaded);
    EXPECT_EQ(other.findItem(u"Knife")->Level, level);
    EXPECT_EQ(other.findItem(u"Knife")->TagItem(u"deffrom"), u"Sword");
}

TEST_F(ShippedData, EveryTraitGoesWithoutATrace)
{
    ASSERT_GT(world.library.Items.count(), 100);
    const QString before = traces(*character);
    for (const clsSystemItem *source : world.library.Items) {
        SCOPED_TRACE(source->FullName().toStdString());
        if (source->ItemType() == Attribute)
            continue;
        clsItem *item = character->itemByKey(character->AddItemFromSystem(source->collectionKey()));
        if (item) // somebody has to answer for some
            character->RemoveItem(*item);
        clearCharacter();
        ASSERT_EQ(changes(before), u"");
    }
}

TEST_F(ShippedData, RandomStepsLeaveNothingBehind)
{
    const QString before = traces(*character);
    const int attributes = character->Items.count();
    for (int step = 0; step < 400; ++step) {
        clsItem &item = world.anyTrait();
        SCOPED_TRACE(u"step %1, %2"_qs.arg(step).arg(item.FullName()).toStdString());
        world.edit(item, world.below(ShippedWorld::edits));
        expectConsistentLists();
    }
    EXPECT_GT(character->Items.count(), attributes);
    clearCharacter();
    EXPECT_EQ(changes(before), u"");
}

// The cache has to forget what an edit changes, however far away.
TEST_F(ShippedData, FormulasHaveTheSameValueWithAndWithoutTheCache)
{
    for (const char *key : {"2Ally", "6Broadsword", "6Stealth", "7Light"})
        character->AddItemFromSystem(QString::fromLatin1(key));
    for (int step = 0; step < 300; ++step) {
        clsItem &item = world.anyTrait();
        const QString name = item.FullName();
        if (step % 3 == 0) {
            const clsSystemItem *source = world.library.Items.at(world.below(world.library.Items.count()));
            character->AddItemFromSystem(source->collectionKey());
        } else if (step % 3 == 1) {
            TraitCalculation(*character, item).Increment();
        } else {
            TraitCalculation(*character, item).Decrement();
        }
        for (const clsItem &reader : character->Items) {
            const QString reference = u'{' + PrefixFromType(reader.ItemType()) + u':' + reader.FullName() + u'}';
            for (const QString &formula : {reference, reference + u"+ST:DX"_qs, reader.rawTagItem(u"basevalue")}) {
                const double cached = Solver(formula, reader);
                clsTokenCollection kept;
                std::swap(kept, character->CachedTokens);
                const double fresh = Solver(formula, reader);
                std::swap(kept, character->CachedTokens);
                EXPECT_EQ(cached, fresh) << formula.toStdString() << " after step " << step << " on " << name.toStdString();
            }
        }
        if (HasFailure())
            break;
    }
}

} // namespace
