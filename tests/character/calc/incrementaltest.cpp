#include "calc/calculationstate.h"
#include "calc/traitcalculation.h"
#include "charactervalues.h"
#include "files/characterfile.h"
#include "shippedworld.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <map>

namespace {

using enum ItemTypes::Type;

/// How the traits of defineTangled() are called instead, by their place among them. Some names are a part of others.
struct Names
{
    const char *kind;
    QString (*name)(const QString &written, qsizetype number);
};

class Calculation : public testing::TestWithParam<Names>
{ };

INSTANTIATE_TEST_SUITE_P(
    Names, Calculation,
    testing::Values(
        Names{"Latin", [](const QString &written, qsizetype) { return written; }},
        Names{"Numbered",
              [](const QString &, qsizetype number) { return u"Tangle "_qs + u"1234567890"_qs.repeated(6).first(number); }},
        Names{"Cyrillic",
              [](const QString &, qsizetype number) { return u"Узел "_qs + u"абвгдежзик"_qs.repeated(6).first(number); }},
        Names{"GreekAndLatin", [](const QString &written, qsizetype) { return u"Δεσμός"_qs + written.sliced(6); }},
        Names{"Chinese", [](const QString &, qsizetype number) { return u"一二三四五六七八九十"_qs.repeated(6).first(number); }}),
    [](const auto &info) { return std::string(info.param.kind); });

QStringList tangledNames; // as they are written here

QString newName(const QString &written) { return Calculation::GetParam().name(written, tangledNames.indexOf(written) + 1); }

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
        {Skill, u"Tangle Dodge, DX/E, default(DX-3, SK:Tangle Bow-2), tl(2-5)"},
        {Perk, u"Tangle Draw, 1, page(1), gives(+1 to SK:Tangle Axe::parryat)"},
        {Perk, u"Tangle Guard, 1, page(1), gives(=x2 to SK:Tangle Axe::blockat, =1 to EQ:Tangle Hatchet::parry)"},
        {Advantage, u"Tangle Rule, 5/10, gives(=3 to ST:DX::raiseruleof, +6 to ST:DX)"},
        {Advantage, u"Tangle Points, 5, gives(=4 pts to SK:Tangle Axe, =-1 to SK:Tangle Axe)"},
        {Advantage, u"Tangle Reader, 1/2, formula(SK:Tangle Axe::parrylevel)"},
        {Advantage, u"Tangle Follower, 1/2, formula(SK:Tangle Bow::baselevel+char::skillcost)"},
        {Advantage, u"Tangle Talent, 5/10, gives(+1 to CL:Tangled)"},
        {Advantage, u"Tangle Arm, 5/10, gives(+1 to ST:Striking ST)"},
        {Equipment,
         u"Tangle Hatchet, basecost(40), damage(sw+1), acc(1), skillused(SK:Tangle Axe, DX-5), parry(0), minst(11), reach(1), baseqty(1)"},
        {Equipment, u"Tangle Horn, basecost(5), radius(ST), baseqty(1), gives(=1 to EQ:Tangle Horn::radius)"},
        {Template, u"Tangle Kin, 0, mergetags(in {SK:Tangle Axe} with {cat(Tangled)}, in {SK:Tangle Dodge} with {cat(Tangled)})"},
        {Template, u"Tangle Folk, 0, mergetags(in {SK:Tangle Axe} with {cat(Tangled)})"},
        // Limits that follow other traits, and what is below nothing.
        {Attribute, u"Tangle Health, basevalue(ST:ST), step(1), up(5), down(-5)"},
        {Attribute,
         u"Tangle Gap, basevalue(ST:Tangle Health-ST:ST), step(1), up(5), down(-5), maxscore(ST:Tangle Health-ST:ST+3 limitingtotal)"},
        {Skill, u"Tangle Feint, DX/H, default(DX-7), upto(SK:Tangle Axe)"},
        {Skill, u"Tangle Step, DX/E, upto(SK:Tangle Feint-1), downto(2 pts)"},
        {Advantage, u"Tangle Rank, 2/4, upto(ST:Tangle Health-8)"},
        {Disadvantage, u"Tangle Limp, -5/-10, gives(-1pts to SK:Tangle Feint, -2 to ST:Hit Points, -1 to ST:Tangle Gap)"},
        // Defaults in a row, of which the middle one never changes.
        {Skill, u"Tangle Cut, Trick/H, default(SK:Tangle Dodge-2)"},
        {Skill, u"Tangle Spin, DX/A, default(SK:Tangle Cut-1)"},
        {Disadvantage,
         u"Tangle Silence, -5, taboo(1 spells, 2 spells, 4 spells, 2 quirks, 10 skills, 13 skills, 16 skills, SK:Tangle Cut)"},
        {Skill, u"Tangle to Win, DX/A, default({SK:Tangle Dodge}-3)"},
        {Perk, u"Tangle Charm, 1, gives(+1 to {SK:Tangle to Win})"},
    };
    tangledNames.clear();
    for (const auto &[type, line] : lines)
        tangledNames += line.first(line.indexOf(u',')).toString();
    for (const auto &[type, line] : lines)
        world.define(type, withNewNames(line.toString()));
    AddModItemFromDataFile(world.library, u"Tangled, +5%, gives(+char::adcost to owner::acc)", u"Craft"_qs, 3);
}

/// What comes out differently when a step of \a item is calculated at once for the whole character. The order in which
/// traits have their turn must not decide what limits take away.
QString changedByOrder(KIVCharacter &character, const clsItem &item, const std::function<void()> &step)
{
    std::map<const clsItem *, Bought> bought;
    for (const clsItem &each : character.Items)
        bought[&each] = Bought::of(each);
    step();
    const CalculatedValues inTurn = valuesOf(character);
    bought.erase(&item);
    for (const auto &[each, before] : bought)
        before.giveTo(const_cast<clsItem &>(*each));
    character.RecalculateAll();
    return differences(inTurn, valuesOf(character));
}

/// What comes out differently when the character is saved and loaded.
QString changedByFile(KIVCharacter &character)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"hero.kiv4"_qs);
    if (!FileWrite(character, path, true))
        return u"not written"_qs;
    KIVCharacter loaded(character.services());
    FileRead(loaded, path);
    return differences(valuesOf(character), valuesOf(loaded));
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
    world.config.NeverAskAboutNewModes = true;
    world.config.UptoAffectsPoints = true;
    QList<clsItem *> attributes; // many others follow these, and some by more than their names
    for (const QStringView name : {u"ST", u"DX", u"IQ", u"Size Modifier", u"Damage Base", u"Striking ST"})
        attributes += character->findItem(name, Attribute);
    QString done;
    for (int step = 0; step < steps; ++step) {
        clsItem *const known = world.below(2) ? character->findItem(tangled[world.below(int(tangled.size()))].sliced(1))
                                              : nullptr;
        clsItem &item = known ? *known : world.anyTrait();
        const QString name = item.FullName();
        TraitCalculation calculation(*character, item);
        const int action = world.below(ShippedWorld::edits + 16);
        switch (action - ShippedWorld::edits) {
        case 0:
        case 1:
        case 2:
            ASSERT_EQ(changedByOrder(*character, item,
                                     [&] {
                                         const int bought = item.BaseLevel;
                                         if (action % 2 == 0)
                                             return calculation.Decrement();
                                         calculation.Increment();
                                         EXPECT_GE(item.BaseLevel, bought);
                                     }),
                      QString())
                << "step " << step << ", changed " << name.toStdString();
            break;
        case 3: calculation.SetScoreTo(world.below(20)); break;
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
                character->RenameItem(item, world.below(2) ? item.Name() : newName(u"Tangle Axe"_qs),
                                      world.below(2) ? QString() : u"Odd"_qs, true);
            break;
        case 10: {
            clsItem &attribute = *attributes[world.below(int(attributes.size()))];
            const bool isRenamed = attribute.Name().startsWith(u"New ");
            character->RenameItem(attribute, isRenamed ? attribute.Name().sliced(4) : u"New "_qs + attribute.Name(), {}, true);
            break;
        }
        case 11:
        case 12: {
            clsItem &attribute = *attributes[world.below(int(attributes.size()))];
            ASSERT_EQ(changedByOrder(*character, attribute,
                                     [&] {
                                         TraitCalculation(*character, attribute).SetScoreTo(attribute.Score + world.below(5) - 2);
                                     }),
                      QString())
                << "step " << step << ", changed " << attribute.FullName().toStdString();
            break;
        }
        case 13:
        case 14:
            if (item.ItemType() == Skill) {
                item.BasePoints = Money::fromWhole(world.below(2) * world.below(20));
                calculation.Calculate();
            }
            break;
        case 15:
            if (clsItem *hatchet = character->findItem(newName(u"Tangle Hatchet"_qs))) {
                if (!hatchet->Mods.isEmpty())
                    character->RemoveMod(*hatchet, *hatchet->Mods.at(0));
                else
                    character->CreateNewMod(
                        u"name(Hook),addmode({Hook, damage(sw-1), reach(%copyprev), skillused(%copyfirst)})"_qs, {}, *hatchet);
                character->CreateAffectsLinks(*hatchet);
                character->calculate(*hatchet);
                character->PushTrickle(*hatchet);
            }
            break;
        default: world.edit(item, action);
        }
        done += u"%1. %2 on %3\n"_qs.arg(step).arg(action).arg(name);
        if (world.below(4) != 0) // a full calculation also mends links that an edit has missed
            continue;
        ASSERT_EQ(changedByRecalculation(*character), QString()) << done.toStdString();
        done.clear();
        if (world.below(6) == 0) {
            ASSERT_EQ(changedByFile(*character), QString()) << "step " << step;
        }
    }
    EXPECT_GT(character->Items.count(), 60);
}

} // namespace
