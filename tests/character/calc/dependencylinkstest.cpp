#include "bonus.h"
#include "calc/bonustext.h"
#include "calc/traitcalculation.h"
#include "testworld.h"

#include <gtest/gtest.h>

#include <random>

namespace {

using enum ItemTypes::Type;

/// Names of all scripts, and texts in which they stand alone, one after the other and within longer words.
class Scribe
{
public:
    QString name()
    {
        static const QString scripts[] = {u"abc"_qs, u"ab 12"_qs, u"жук"_qs, u"aбв"_qs,
                                          u"λόγ"_qs, u"剑术"_qs,  u"é-ß"_qs, u"İı\U0001F5E1"_qs};
        const QString &signs = scripts[below(int(std::size(scripts)))];
        QString name;
        for (int left = 1 + below(9); left > 0; --left)
            name += signs[below(int(signs.size()))];
        name = name.trimmed();
        return name.isEmpty() ? u"a"_qs : name;
    }
    QString text(const QStringList &names)
    {
        static const QString between[] = {u" "_qs, u""_qs, u"-"_qs, u"a"_qs, u"3"_qs, u"ж"_qs, u", "_qs};
        QString text;
        for (int left = below(4); left > 0; --left)
            text += between[below(int(std::size(between)))] + names[below(int(names.size()))];
        return text;
    }
    int below(int count) { return int(random() % unsigned(count)); }

    std::mt19937 random{3};
};

// Links are found by an index of the texts. Reading all texts has to find the same.
TEST(DependencyLinks, AreThoseThatReadingEveryTextFinds)
{
    TestWorld world;
    KIVCharacter &character = world.start();
    world.config.RefuseDupes = {};
    clsSkillCosts skillType;
    skillType.NewTagList(u"name(DX/A),costs(1/2/4/8),baseadj(-1),defaultstat(DX)");
    character.SkillTypes.add(skillType, skillType.Name);
    for (const QStringView attribute : {u"ST", u"DX", u"HT", u"Parry", u"Striking ST", u"Damage Base", u"Two Arm Reach"})
        world.add(Attribute, u"name(%1),symbol(剑%1)"_qs.arg(attribute));
    Scribe scribe;
    QStringList names{u"ST"_qs, u"剑ST"_qs, u"HT"_qs, u"damage(1)"_qs, u"DX"_qs};
    for (int i = 0; i < 250; ++i) {
        names += scribe.name();
        const QString tags = u"name(%1),usernotes(%2),type(DX/A)%3%4"_qs.arg(
            names.last(), scribe.text(names), i % 9 ? QString() : u",damage(sw),reach(1)"_qs,
            i % 5 ? QString() : u",gives(+1 to SK:%1)"_qs.arg(names[scribe.below(int(names.size()))]));
        clsItem &item = world.add(i % 3 ? Skill : Equipment, tags, {.noAutoAddNeeds = true});
        if (i % 4 == 0)
            character.CreateNewMod(u"name(%1),note(%2)"_qs.arg(i).arg(scribe.text(names)), {}, item);
    }

    const auto expectAllLinks = [&character] {
        int links = 0;
        for (const clsItem &item : character.Items) {
            for (const clsItem &other : character.Items) {
                const bool isLinked = &item != &other && character.ThisItemAffectsThatItem(item, other);
                ASSERT_EQ(item.Affects.contains(&other), isLinked)
                    << item.Name().toStdString() << " in " << other.TagList().toStdString();
                ASSERT_EQ(other.DependsOn.contains(&item), isLinked);
                links += isLinked;
            }
        }
        EXPECT_GT(links, 1000);
        for (clsItem &item : character.Items) {
            for (const clsBonus &bonus : character.Bonuses) {
                ASSERT_EQ(item.AffectsBonuses.contains(&bonus),
                          character.ThisItemAffectsThatBonus(item, bonus) && rootOwnerItem(bonus) != &item);
                ASSERT_EQ(item.AffectedByBonuses.contains(&bonus), TraitCalculation(character, item).BonusAppliesByRef(bonus));
            }
        }
    };
    const auto linkEach = [&character] { // calculations write names into texts
        for (clsItem &item : character.Items)
            character.CreateAffectsLinks(item);
    };
    linkEach();
    expectAllLinks();

    // Each way of changing what texts say.
    for (int i = 0; i < 100; ++i) {
        clsItem &item = *character.Items.at(scribe.below(character.Items.count()));
        if (i % 4 == 0)
            character.RenameItem(item, scribe.name(), {});
        else if (i % 4 == 1)
            item.setTagItem(u"usernotes", scribe.text(names));
        else if (i % 4 == 2 && !item.Mods.isEmpty())
            item.Mods.at(0)->setTagItem(u"note", scribe.text(names));
        else if (item.ItemType() != Attribute)
            character.RemoveItem(item);
    }
    linkEach();
    expectAllLinks();
    character.linkAllItems();
    expectAllLinks();
    for (clsBonus &bonus : character.Bonuses) {
        character.ClearBonusAffectsLinks(bonus);
        character.CreateBonusAffectsLinks(bonus);
    }
    expectAllLinks();
}

TEST(DependencyLinks, KnowNumbersThatCalculationsHaveChanged)
{
    TestWorld world;
    world.start();
    const clsItem &bag = world.add(Equipment, u"name(Bag),basecost(5),count(1)"_qs);
    world.add(Equipment, u"name(Rope),basecost(52),count(1)"_qs, {.parentKey = collectionKey(bag.IDKey())});
    ASSERT_EQ(bag.TagItem(u"cost"), u"57");
    for (const QStringView name : {u"57", u"7", u"cost(57)"}) {
        const clsItem &item = world.add(Skill, u"name(%1)"_qs.arg(name));
        EXPECT_TRUE(item.Affects.contains(&bag)) << qPrintable(item.Name());
    }
}

} // namespace
