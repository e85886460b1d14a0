#include "calc/calculationstate.h"
#include "datafilereader.h"
#include "testworld.h"
#include "textfile.h"
#include "calc/traitcalculation.h"
#include "tagtext.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QMap>

#include <random>

namespace {

using enum ItemTypes::Type;
using Values = QMap<QString, QString>;

/// Everything that calculations write, by trait and tag.
Values valuesOf(KIVCharacter &character)
{
    character.CalcPointCosts();
    Values values;
    for (const clsItem &item : character.Items) {
        const QString name = item.FullName() + u'#' + QString::number(item.IDKey()) + u' ';
        for (const Tag &tag : ReturnTagItems(item.TagList())) {
            // Needs and taboos such as "3 spells" name no trait, and checks build on earlier ones: the user runs them
            // over the whole character.
            if (tag.name != u"needscheck" && tag.name != u"taboofailed" && tag.name != u"tabootext")
                values[name + tag.name] = tag.value;
        }
        values[name + u"bonuses"_qs] = item.BonusListItems.join(u'|');
        values[name + u"conditionals"_qs] = item.ConditionalListItems.join(u'|');
    }
    for (int type = 1; type < ItemTypes::Count; ++type)
        values[u"cost of "_qs + ListNameFromType(type)] = character.Cost[type].toText();
    values[u"load"_qs] = character.CurrentLoad.toText() + u' ' + QString::number(character.EncumbranceLevel);
    values[u"damage"_qs] = character.BaseTH + u' ' + character.BaseSW;
    values[u"defence"_qs] = QString::number(character.ParryScore) + u' ' + QString::number(character.BlockScore);
    return values;
}

QString differences(const Values &before, const Values &after)
{
    QString text;
    for (const QString &key : (before.keys() + after.keys())) {
        if (before.value(key) != after.value(key) && !text.contains(key))
            text += u"%1: '%2', recalculated '%3'\n"_qs.arg(key, before.value(key), after.value(key));
    }
    return text.left(3000);
}

class ShippedTraits : public testing::Test
{
protected:
    ShippedTraits()
    {
        const QDir folder(QStringLiteral(PROGRAM_FOLDER "/data files"));
        DataFileReader reader(world.library);
        for (const QString &name : folder.entryList({u"*.qdf"_qs}))
            reader.read(ReadTextFile(folder.filePath(name)), name);
        world.library.setComplete();
        world.config.AutoAddNeeds = false;
        character = &world.start();
        character->InitStartupValues();
    }

    TestWorld world;
    KIVCharacter *character = nullptr;
};

/// After any edit, calculating everything anew changes nothing.
TEST_F(ShippedTraits, IncrementalEqualsFull)
{
    // Longer walks for those who change the calculation: CALC_STEPS=3000 CALC_SEED=5 test_character
    const int steps = qEnvironmentVariableIsSet("CALC_STEPS") ? qEnvironmentVariableIntValue("CALC_STEPS") : 300;
    std::mt19937 random(qEnvironmentVariableIntValue("CALC_SEED"));
    const auto below = [&random](int count) { return int(random() % unsigned(count)); };
    for (int step = 0; step < steps; ++step) {
        clsItem &item = *character->Items.at(below(character->Items.count()));
        const QString name = item.FullName();
        TraitCalculation calculation(*character, item);
        const int action = below(13);
        switch (action) {
        case 0:
            if (item.ItemType() != Attribute)
                character->RemoveItem(item);
            break;
        case 1:
            character->DisableItem(item);
            break;
        case 2:
            character->EnableItem(item);
            break;
        case 3:
            if (item.ItemType() != Attribute)
                character->DeActivateItem(item);
            break;
        case 4:
            character->ReActivateItem(item);
            break;
        case 5:
            if (item.ItemType() != Attribute) {
                character->AddModFromSystem(world.library.Mods.keyAt(below(world.library.Mods.count())), item);
                character->CreateAffectsLinks(item);
                character->calculate(item);
                character->PushTrickle(item);
            }
            break;
        case 6:
        case 7:
            calculation.Increment();
            break;
        case 8:
            calculation.Decrement();
            break;
        case 9:
            calculation.SetScoreTo(below(20));
            calculation.Calculate(); // a level outside the limits stands as typed until then
            break;
        case 10:
            item.setTagItem(u"load"_qs, below(2) ? u"Camp, Road"_qs : QString());
            character->CurrentLoadout = below(2) ? u"Road"_qs : QString();
            character->CalcPointCosts();
            break;
        default:
            character->AddItemFromSystem(world.library.Items.at(below(world.library.Items.count()))->collectionKey());
        }
        const Values incremental = valuesOf(*character);
        for (clsItem &each : character->Items)
            character->CreateAffectsLinks(each);
        character->RecalculateAll();
        ASSERT_EQ(differences(incremental, valuesOf(*character)), QString())
            << "step " << step << ", action " << action << " on " << name.toStdString();
    }
    EXPECT_GT(character->Items.count(), 60);
}

} // namespace
