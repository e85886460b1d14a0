#include "charactervalues.h"
#include "shippedworld.h"
#include "calc/traitcalculation.h"

#include <gtest/gtest.h>

namespace {

using enum ItemTypes::Type;

/// How the traits of defineTangled() are called instead, by their place among them. Some names are a part of others.
struct Names
{
    const char *kind;
    QString (*name)(const QString &written, qsizetype number);
};

class Calculation : public testing::TestWithParam<Names>
{
};

INSTANTIATE_TEST_SUITE_P(Names, Calculation, testing::Values(
    Names{"Latin", [](const QString &written, qsizetype) { return written; }},
    Names{"Numbered", [](const QString &, qsizetype number) { return u"Tangle "_qs + u"1234567890"_qs.repeated(6).first(number); }},
    Names{"Cyrillic", [](const QString &, qsizetype number) { return u"Узел "_qs + u"абвгдежзик"_qs.repeated(6).first(number); }},
    Names{"GreekAndLatin", [](const QString &written, qsizetype) { return u"Δεσμός"_qs + written.sliced(6); }},
    Names{"Chinese", [](const QString &, qsizetype number) { return u"一二三四五六七八九十"_qs.repeated(6).first(number); }}),
    [](const auto &info) { return std::string(info.param.kind); });

QStringList tangledNames; // as they are written here

QString newName(const QString &written)
{
    return Calculation::GetParam().name(written, tangledNames.indexOf(written) + 1);
}

QString withNewNames(QString text)
{
    for (const QString &name : std::as_const(tangledNames))
        text.replace(name, newName(name));
    return text;
}

/// Traits that read more of each other than shipped ones do.
void defineTangled(TestWorld &world)
{
    const struct
    {
        int type;
        QStringView line;
    } lines[] = {
        {Skill, u"Tangle Axe, DX/A, default(DX-5, SK:Tangle Bow-2), parryat(@int(%level/2)+3), blockat(@int(%level/2)+1)"},
        {Skill, u"Tangle Bow, DX/A, default(SK:Tangle Axe-2), cat(Tangled)"},
        {Skill, u"Tangle Craft, IQ/H, default(SK:Tangle Axe-1, SK:Tangle Bow-3), cat(Tangled)"},
        {Skill, u"Tangle Dodge, DX/E, default(DX-3), tl(2-5)"},
        {Perk, u"Tangle Draw, 1, page(1), gives(+1 to SK:Tangle Axe::parryat)"},
        {Perk, u"Tangle Guard, 1, page(1), gives(=x2 to SK:Tangle Axe::blockat, =1 to EQ:Tangle Hatchet::parry)"},
        {Advantage, u"Tangle Rule, 5/10, gives(=3 to ST:DX::raiseruleof, +6 to ST:DX)"},
        {Advantage, u"Tangle Points, 5, gives(=4 pts to SK:Tangle Axe, =-1 to SK:Tangle Axe)"},
        {Advantage, u"Tangle Reader, 1/2, formula(SK:Tangle Axe::parrylevel)"},
        {Advantage, u"Tangle Follower, 1/2, formula(SK:Tangle Bow::baselevel+char::skillcost)"},
        {Advantage, u"Tangle Talent, 5/10, gives(+1 to CL:Tangled)"},
        {Advantage, u"Tangle Arm, 5/10, gives(+1 to ST:Striking ST)"},
        {Equipment, u"Tangle Hatchet, basecost(40), damage(sw+1), acc(1), skillused(SK:Tangle Axe, DX-5), parry(0), minst(11), baseqty(1)"},
        {Equipment, u"Tangle Horn, basecost(5), radius(ST), baseqty(1), gives(=1 to EQ:Tangle Horn::radius)"},
        {Template, u"Tangle Kin, 0, mergetags(in {SK:Tangle Axe} with {cat(Tangled)}, in {SK:Tangle Dodge} with {cat(Tangled)})"},
        {Template, u"Tangle Folk, 0, mergetags(in {SK:Tangle Axe} with {cat(Tangled)})"},
    };
    tangledNames.clear();
    for (const auto &[type, line] : lines)
        tangledNames += line.first(line.indexOf(u',')).toString();
    for (const auto &[type, line] : lines)
        world.define(type, withNewNames(line.toString()));
    AddModItemFromDataFile(world.library, u"Tangled, +5%, gives(+char::adcost to owner::acc)", u"Craft"_qs, 3);
}

/// After any edit, calculating everything anew changes nothing.
TEST_P(Calculation, IncrementalEqualsFull)
{
    ShippedWorld world(defineTangled);
    QStringList tangled;
    for (const clsSystemItem *item : world.library.Items) {
        if (std::ranges::any_of(tangledNames, [item](const QString &name) { return item->FullName() == newName(name); }))
            tangled += item->collectionKey();
    }
    KIVCharacter *character = world.character.get();
    // Longer walks for those who change the calculation: CALC_STEPS=3000 CALC_SEED=5 test_character
    const int steps = qEnvironmentVariableIsSet("CALC_STEPS") ? qEnvironmentVariableIntValue("CALC_STEPS") : 300;
    world.random.seed(qEnvironmentVariableIntValue("CALC_SEED"));
    for (int step = 0; step < steps; ++step) {
        clsItem *const known = world.below(2) ? character->findItem(tangled[world.below(int(tangled.size()))].sliced(1)) : nullptr;
        clsItem &item = known ? *known : world.anyTrait();
        const QString name = item.FullName();
        TraitCalculation calculation(*character, item);
        const int action = world.below(ShippedWorld::edits + 10);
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
        case 5:
        case 6:
        case 7:
        case 8:
            // Back after a few steps, so that most of them are there at any time.
            character->AddItemFromSystem(tangled[world.below(int(tangled.size()))]);
            break;
        case 9:
            if (item.ItemType() != ItemTypes::Attribute)
                character->RenameItem(item, world.below(2) ? item.Name() : newName(u"Tangle Axe"_qs), world.below(2) ? QString() : u"Odd"_qs, true);
            break;
        default:
            world.edit(item, action);
        }
        ASSERT_EQ(changedByRecalculation(*character), QString())
            << "step " << step << ", action " << action << " on " << name.toStdString();
    }
    EXPECT_GT(character->Items.count(), 60);
}

} // namespace
