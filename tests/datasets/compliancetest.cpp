#include "compliance.h"

#include "datasetfile.h"
#include "folders.h"
#include "playedworld.h"
#include "texts.h"
#include "textfile.h"
#include "traitlines.h"

#include <QDir>

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;

namespace {

using enum ItemTypes::Type;

struct Compliance : testing::Test
{
    void define(int type, QStringView line) { AddItemFromDataFile(library, type, line, {}, 3); }
    clsItem &add(int type, const QString &tags)
    {
        return *character.itemByKey(character.CreateNewItem(type, tags, {}, {.noAutoAddNeeds = true}));
    }
    QStringList report(const QString &firstLine = {})
    {
        QStringList lines;
        for (const ReportLine &line : ValidateCurrent(character, firstLine))
            lines += line.text;
        return lines;
    }

    Config config;
    KIVSystem library;
    Agreeable prompts;
    KIVCharacter character{{&library, &config, &prompts}};
};

} // namespace

TEST_F(Compliance, AcceptsWhatTheLibraryBrought)
{
    define(Advantage, u"Luck, 5, page(1)");
    define(Equipment, u"Mule, basecost(90), load(Left Behind)");
    character.AddItemFromSystem(u"2Luck"_qs);
    character.itemByKey(character.AddItemFromSystem(u"8Mule"_qs))->setTagItem(u"load", u"Travel"_qs);
    define(Quirk, u"Lore, -1, x(#inputreplace(Where?, %land%, Ashmere)), notes(Of %land%, by #list(Birth).)");
    const clsItem *lore = character.itemByKey(character.AddItemFromSystem(u"4Lore"_qs));
    EXPECT_EQ(lore->TagItem(u"notes"), u"Of Ashmere, by .");
    define(Quirk, u"Late, -1, x(#inputreplace({Who, or what, is to blame?}, XXWHO, the ferry)), notes(Blames XXWHO.)");
    const clsItem *late = character.itemByKey(character.AddItemFromSystem(u"4Late"_qs));
    EXPECT_EQ(late->TagItem(u"notes"), u"Blames the ferry.");
    character.Name = u"Bob"_qs;
    EXPECT_THAT(report(), ElementsAre(u"Character: Bob", u"", u"", u"Validation complete: All items compliant."));
    EXPECT_EQ(report(u"Beware"_qs).first(), u"Beware");
}

TEST_F(Compliance, ListsWhatDiffers)
{
    define(Advantage, u"Luck, 5, page(1), cat(Mind)");
    define(Skill, u"Smith, page(1)");
    AddModItemFromDataFile(library, u"Loud, +5%, page(1)", u"General"_qs, 3);
    add(Advantage, u"name(Fortune),basedon(Luck),cost(5),page(2),cat(Fate)"_qs).setNeedsCheck(false);
    clsItem &smith = add(Skill, u"name(Smith),nameext(Gold),page(1)"_qs);
    smith.setTabooFailed(true);
    smith.setTagItem(u"tabootext", u"AD:Luck"_qs);
    add(Quirk, u"name(Hums)"_qs);
    add(Perk, u"name(Off),disabled(yes)"_qs);
    character.CreateNewMod(u"name(Loud),cost(+5%),page(2)"_qs, u"General"_qs, smith);
    character.CreateNewMod(u"name(Strange),cost(+5%)"_qs, u"General"_qs, smith);

    const QStringList lines = report();
    for (const QString &line : {
             u"Match using BasedOn. 'Fortune' matched with system item 'Luck'"_qs,
             u"\tFortune:\tname, cat, page"_qs,
             u"No exact match. 'Smith (Gold)' matched with system item 'Smith'"_qs,
             u"'Off' ignored, since it is marked as disabled."_qs,
             u"\t1 items not found."_qs,
             u"\tHums"_qs,
             u"\t3 failed compliance in some way."_qs, // twice Fortune, and Smith for its taboo
             u"\tSmith (Gold): \tAD:Luck"_qs,
             u"\tStrange, of modifier group General\t(owned by Smith (Gold))"_qs,
             u"\tLoud, of modifier group General:\tpage\t(owned by Smith (Gold))"_qs,
         })
        EXPECT_THAT(lines, Contains(line));
    EXPECT_TRUE(character.findItem(u"Fortune")->TagItem(u"invalid").isEmpty());
}

TEST_F(Compliance, TakesTechLevelsWithinTheirRange)
{
    define(Skill, u"Baker, tl(7-9)");
    define(Skill, u"Smith, tl(9-12)");
    define(Skill, u"Tailor, tl(7)");
    for (const QString &name : {u"Baker"_qs, u"Smith"_qs, u"Tailor"_qs})
        add(Skill, u"name(%1),tl(8)"_qs.arg(name));
    const QStringList lines = report();
    EXPECT_THAT(lines, Contains(u"\tSmith:\ttl"));
    EXPECT_THAT(lines, Contains(u"\tTailor:\ttl"));
    EXPECT_THAT(lines, Contains(u"\t2 failed compliance in some way."));
}

TEST(ReferenceDataSetFile, NamesTheShippedFile)
{
    PlayedWorld world;
    const std::optional<ReferenceDataSet> reference = referenceDataSet(world.prompts);
    ASSERT_TRUE(reference);
    EXPECT_TRUE(reference->warning.isEmpty()) << "kivcheck.crc is outdated: " << reference->warning.toStdString();
    EXPECT_THAT(ReadDataSetFiles(reference->path), ElementsAre(u"Quarn Core Rules--Characters.qdf"));
}

TEST(ReferenceDataSetFile, IsCheckedFirst)
{
    PlayedWorld world;
    folders().app = world.folder.path() + u"/program/"_qs;
    QDir().mkpath(folders().dataFilesSystem());
    EXPECT_FALSE(referenceDataSet(world.prompts));
    writeFile(folders().app + u"kivcheck.crc"_qs, "[Compliance]\r\nfile=core.qdf\r\nsize=3\r\ncrc32=352441C2\r\n");
    EXPECT_FALSE(referenceDataSet(world.prompts));
    ASSERT_TRUE(writeFile(folders().dataFilesSystem() + u"core.qdf"_qs, "abc"));
    EXPECT_TRUE(referenceDataSet(world.prompts)->warning.isEmpty());
    ASSERT_TRUE(writeFile(folders().dataFilesSystem() + u"core.qdf"_qs, "abd"));
    EXPECT_TRUE(referenceDataSet(world.prompts)->warning.endsWith(u"core.qdf Failed CRC Check."));
}
