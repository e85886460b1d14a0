#include "shippedworld.h"
#include "calc/traitcalculation.h"
#include "tagtext.h"

#include <gtest/gtest.h>

#include <QMap>

namespace {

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

/// After any edit, calculating everything anew changes nothing.
TEST(Calculation, IncrementalEqualsFull)
{
    ShippedWorld world;
    KIVCharacter *character = world.character.get();
    // Longer walks for those who change the calculation: CALC_STEPS=3000 CALC_SEED=5 test_character
    const int steps = qEnvironmentVariableIsSet("CALC_STEPS") ? qEnvironmentVariableIntValue("CALC_STEPS") : 300;
    world.random.seed(qEnvironmentVariableIntValue("CALC_SEED"));
    for (int step = 0; step < steps; ++step) {
        clsItem &item = world.anyTrait();
        const QString name = item.FullName();
        TraitCalculation calculation(*character, item);
        const int action = world.below(ShippedWorld::edits + 5);
        switch (action - ShippedWorld::edits) {
        case 0:
        case 1:
            calculation.Increment();
            break;
        case 2:
            calculation.Decrement();
            break;
        case 3:
            calculation.SetScoreTo(world.below(20));
            calculation.Calculate(); // a level outside the limits stands as typed until then
            break;
        case 4:
            item.setTagItem(u"load"_qs, world.below(2) ? u"Camp, Road"_qs : QString());
            character->CurrentLoadout = world.below(2) ? u"Road"_qs : QString();
            break;
        default:
            world.edit(item, action);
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
