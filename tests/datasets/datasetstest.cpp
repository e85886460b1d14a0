#include "datasets.h"

#include "datafilelist.h"
#include "datasetfile.h"
#include "folders.h"
#include "playedworld.h"
#include "shifting.h"
#include "textfile.h"

#include <QDir>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct DataSets : testing::Test
{
    static QString path(const QString &name) { return folders().dataSets + name; }
    static QStringList names()
    {
        QStringList names;
        for (const QString &path : availableDataSets())
            names += SplitPath(path).fileName;
        return names;
    }
    QString rename(const QString &from, const QString &to)
    {
        return SplitPath(renameDataSet(path(from), to, world.config, *world.library, world.prompts)).fileName;
    }

    PlayedWorld world;
};

QStringList namesOf(const QList<DataFileEntry> &entries)
{
    QStringList names;
    for (const DataFileEntry &entry : entries)
        names += (entry.isUsers ? u"user "_qs : QString()) + entry.name + (entry.isMissing ? u"?"_qs : QString());
    return names;
}

} // namespace

TEST_F(DataSets, AlwaysHoldOne)
{
    EXPECT_THAT(names(), ElementsAre(u"default.qds"));
    EXPECT_THAT(ReadDataSetFiles(path(u"default.qds"_qs)), ElementsAre(coreDataFile));
    deleteDataSet(path(u"default.qds"_qs));
    EXPECT_THAT(names(), ElementsAre(u"default.qds"));
}

TEST_F(DataSets, GetTheNextFreeNumber)
{
    createDataSet();
    EXPECT_EQ(createDataSet(), path(u"New Data Set 2.qds"_qs));
    deleteDataSet(path(u"New Data Set 1.qds"_qs));
    EXPECT_EQ(createDataSet(), path(u"New Data Set 1.qds"_qs));
}

TEST_F(DataSets, AreRenamedWithoutHarmToOthers)
{
    WriteDataSetFile(path(u"Campaign.qds"_qs), {u"mine.qdf"_qs});
    WriteDataSetFile(path(u"Other.qds"_qs), {u"other.qdf"_qs});
    for (const QString &name : {u"Campaign"_qs, u"campaign.QDS"_qs, u"other"_qs, u" "_qs, u"../x"_qs, u".x"_qs, u"a:b"_qs})
        EXPECT_EQ(rename(u"Campaign.qds"_qs, name), u"Campaign.qds") << name.toStdString();
    EXPECT_EQ(world.prompts.seen.size(), 5);
    EXPECT_EQ(rename(u"Campaign.qds"_qs, u" Heroes "_qs), u"Heroes.qds");
    EXPECT_THAT(names(), ElementsAre(u"Heroes.qds", u"Other.qds"));
    EXPECT_THAT(ReadDataSetFiles(path(u"Heroes.qds"_qs)), ElementsAre(u"mine.qdf"));
    EXPECT_THAT(ReadDataSetFiles(path(u"Other.qds"_qs)), ElementsAre(u"other.qdf"));
}

TEST_F(DataSets, KeepTheirPlaceInTheOptionsWhenRenamed)
{
    WriteDataSetFile(path(u"Campaign.qds"_qs), {coreDataFile});
    world.config.DataSetPath = u"%user%\\"_qs;
    world.config.DataSet = u"Campaign.qds"_qs;
    world.library->DataSetPath = folders().dataSets;
    world.library->DataSet = u"Campaign.qds"_qs;
    rename(u"Campaign.qds"_qs, u"Heroes"_qs);
    EXPECT_EQ(world.config.DataSet, u"Heroes.qds");
    EXPECT_EQ(world.library->DataSet, u"Heroes.qds");
}

TEST_F(DataSets, GoWithTheirLastFile)
{
    const QString set = path(u"Mine.qds"_qs);
    Prompts prompts;
    EXPECT_EQ(saveDataSet(set, {u"a.qdf"_qs, u"%user%\\b.qdf"_qs}, prompts), SavedDataSet::Written);
    EXPECT_THAT(ReadDataSetFiles(set), ElementsAre(u"a.qdf", u"%user%\\b.qdf"));
    const QString cache = folders().dataSetsSystem() + u"Mine.qds.fst"_qs;
    writeFile(cache, "old");
    EXPECT_EQ(saveDataSet(set, {}, prompts), SavedDataSet::Deleted);
    EXPECT_FALSE(FileExists(set));
    EXPECT_FALSE(FileExists(cache));
}

TEST_F(DataSets, ShowWhereTheirFilesAreNow)
{
    writeFile(folders().dataFilesUser + u"house.qdf"_qs, "");
    const QList<DataFileEntry> files = includedDataFiles(
        {coreDataFile, u"quarn basic rules.qdf"_qs, u"quarn starter sets.qdf"_qs, u"house.qdf"_qs, u"%user%\\gone.qdf"_qs});
    EXPECT_THAT(namesOf(files),
                ElementsAre(coreDataFile, coreDataFile, u"quarn starter sets.qdf?", u"user house.qdf", u"user gone.qdf?"));
    const QString core = u"%sys%\\"_qs + coreDataFile;
    EXPECT_THAT(referencesTo(files),
                ElementsAre(core, core, u"quarn starter sets.qdf", u"%user%\\house.qdf", u"%user%\\gone.qdf"));
}

TEST_F(DataSets, OfferFilesOfBothFolders)
{
    QDir().mkpath(folders().dataFilesUser + u"Old"_qs);
    writeFile(folders().dataFilesUser + u"Old/house.qdf"_qs, "");
    writeFile(folders().dataFilesUser + u"B.QDF"_qs, "");
    AvailableDataFiles available;
    const QStringList all = namesOf(available.entries());
    EXPECT_EQ(all.first(), coreDataFile); // from the program's folder nothing leads up
    EXPECT_THAT(all.last(3), ElementsAre(u"user ..", u"user Old", u"user B.QDF"));

    available.openFolder(available.entries().at(all.size() - 2));
    EXPECT_THAT(namesOf(available.entries()).last(2), ElementsAre(u"user ..", u"user house.qdf"));
    EXPECT_EQ(available.entries().last().reference, u"%user%\\Old\\house.qdf");
    available.openFolder(available.entries().at(all.size() - 3));
    EXPECT_EQ(namesOf(available.entries()), all);
}

TEST(ShiftedFiles, MoveAsBlocks)
{
    const auto shifted = [](const QList<int> &selected, Shift shift) {
        QList<DataFileEntry> files;
        for (const char name : {'1', '2', '3', '4', '5'})
            files.append({QString(QLatin1Char(name)), {}});
        const QList<int> now = shiftEntries(files, selected, shift);
        QString result = namesOf(files).join(QString()) + u' ';
        for (const int position : now)
            result += QString::number(position + 1);
        return result;
    };
    EXPECT_EQ(shifted({1, 2}, Shift::Down), u"14235 34");
    EXPECT_EQ(shifted({1, 2}, Shift::Up), u"23145 12");
    EXPECT_EQ(shifted({3, 4}, Shift::Down), u"12345 45");
    EXPECT_EQ(shifted({0, 2}, Shift::Up), u"13245 12");
    EXPECT_EQ(shifted({0, 4}, Shift::Down), u"21345 25");
}
