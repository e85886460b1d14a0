#include "cleaning.h"

#include "textfile.h"

#include <QDir>
#include <QFile>
#include <QLockFile>
#include <QTemporaryDir>

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Cleaning : testing::Test
{
    QString in(const QString &path) const { return dir.path() + u'/' + path; }
    void make(const QString &path) const
    {
        QDir().mkpath(SplitPath(in(path)).folder);
        ASSERT_TRUE(writeFile(in(path), "x"));
    }
    /// All files that are left, hidden ones too.
    QStringList left(const QString &folder = {}) const
    {
        QStringList names;
        for (const QFileInfo &entry :
             QDir(in(folder)).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot)) {
            const QString name = folder + entry.fileName();
            names += name;
            if (entry.isDir() && !entry.isSymLink())
                names += left(name + u'/');
        }
        return names;
    }
    int clean(const Paths &paths, const QByteArray &answer, bool isSilent = false)
    {
        QTextStream input(answer);
        QTextStream out(&output);
        QTextStream error(&errors);
        return deleteAll(paths, folders, {input, out, error, isSilent});
    }

    QTemporaryDir dir;
    Folders folders = Folders::under(in(u"program"_qs), in(u"settings"_qs), in(u"documents"_qs));
    QString output;
    QString errors;
};

} // namespace

TEST_F(Cleaning, FindsTheVirtualStoreOfTheProgram)
{
    EXPECT_EQ(virtualStoreFolder(u"/local"_qs, u"C:/Games/KIV/"_qs), u"/local/VirtualStore/Games/KIV/data files/");
}

TEST_F(Cleaning, TakesAFolderWithAllInItButFollowsNoLink)
{
    make(u"store/a.qdf"_qs);
    make(u"store/.hidden"_qs);
    make(u"store/deep/er/b"_qs);
    make(u"precious/c"_qs);
    QFile::link(in(u"precious"_qs), in(u"store/folder link"_qs));
    QFile::link(in(u"precious/c"_qs), in(u"store/file link"_qs));
    QFile::link(in(u"nowhere"_qs), in(u"store/dead link"_qs));
    EXPECT_EQ(clean(wholeFolder(in(u"store"_qs)), "y\n"), 0);
    EXPECT_THAT(left(), ElementsAre(u"precious", u"precious/c"));

    QFile::link(in(u"precious"_qs), in(u"store"_qs));
    EXPECT_EQ(clean(wholeFolder(in(u"store/"_qs)), "y\n"), 0);
    EXPECT_THAT(left(), ElementsAre(u"precious", u"precious/c"));
    EXPECT_THAT(wholeFolder(in(u"store"_qs)), IsEmpty());
}

TEST_F(Cleaning, FollowsNoLinkPlantedMeanwhile)
{
    make(u"store/deep/a"_qs);
    make(u"precious/a"_qs);
    const Paths listed = wholeFolder(in(u"store"_qs));
    ASSERT_TRUE(QDir(in(u"store/deep"_qs)).removeRecursively());
    QFile::link(in(u"precious"_qs), in(u"store/deep"_qs));
    EXPECT_EQ(clean(listed, "y\n"), 1);
    EXPECT_THAT(left(), ElementsAre(u"precious", u"precious/a"));
}

TEST_F(Cleaning, TakesNamesThatAreNoText)
{
    make(u"store/a"_qs);
    const std::filesystem::path odd = QFileInfo(in(u"store"_qs)).filesystemFilePath() / "\xff\n";
    std::filesystem::copy(odd.parent_path() / "a", odd);
    EXPECT_EQ(clean(wholeFolder(in(u"store"_qs)), "y\n"), 0);
    EXPECT_THAT(left(), IsEmpty());
}

TEST_F(Cleaning, ServesSettingsThatWereMovedBehindALink)
{
    make(u"elsewhere/kiv.ini"_qs);
    make(u"precious/a.qds.fst"_qs);
    QFile::link(in(u"elsewhere"_qs), in(u"settings"_qs));
    QFile::link(in(u"precious"_qs), in(u"elsewhere/data sets"_qs));
    EXPECT_EQ(clean(applicationData(folders), "y\n"), 0);
    EXPECT_THAT(left(), ElementsAre(u"elsewhere", u"elsewhere/data sets", u"precious", u"precious/a.qds.fst", u"settings"));
}

TEST_F(Cleaning, LeavesWhatTheUserMade)
{
    for (const QString &file : {u"settings/kiv.ini"_qs, u"settings/.dot"_qs, u"settings/data sets/a.qds.fst"_qs,
                                u"program/kiv.ini"_qs, u"program/a.fstndx"_qs, u"program/~1.tmp"_qs, u"program/others.tmp"_qs,
                                u"program/kivlinks.ini"_qs, u"settings/mine/note"_qs, u"documents/characters/Bob.kiv4"_qs})
        make(file);
    EXPECT_EQ(clean(applicationData(folders), "y\n"), 0);
    EXPECT_THAT(left(),
                ElementsAre(u"documents", u"documents/characters", u"documents/characters/Bob.kiv4", u"program",
                            u"program/kivlinks.ini", u"program/others.tmp", u"settings", u"settings/data sets", u"settings/mine",
                            u"settings/mine/note"));
}

TEST_F(Cleaning, AsksFirst)
{
    make(u"settings/kiv.ini"_qs);
    for (const char *answer : {"\n", "n\n", "maybe\n"})
        EXPECT_EQ(clean(applicationData(folders), answer), 0);
    EXPECT_EQ(clean(applicationData(folders), {}), 1) << "without a terminal";
    EXPECT_TRUE(errors.contains(u"/s"));
    EXPECT_TRUE(FileExists(folders.settingsFile()));
    EXPECT_TRUE(output.contains(u"kiv.ini"));
    EXPECT_EQ(clean(applicationData(folders), {}, true), 0);
    EXPECT_FALSE(FileExists(folders.settingsFile()));
}

TEST_F(Cleaning, DeletesNothingBesideTheRunningProgram)
{
    make(u"settings/kiv.ini"_qs);
    QLockFile program(Folders::instanceLock(folders.appData));
    ASSERT_TRUE(program.tryLock(0));
    EXPECT_EQ(clean(applicationData(folders), {}, true), 1);
    EXPECT_TRUE(errors.contains(u"is running"));
    EXPECT_TRUE(FileExists(folders.settingsFile()));
}

TEST_F(Cleaning, SaysWhatIsLeftAndGoesOn)
{
    make(u"store/full/file"_qs);
    make(u"store/other"_qs);
    const std::filesystem::path store = QFileInfo(in(u"store"_qs)).filesystemFilePath();
    // The folder isn't empty when its turn comes.
    EXPECT_EQ(clean({store / "full/", store / "gone", store / "other"}, {}, true), 1);
    EXPECT_EQ(errors.count(u'\n'), 1);
    EXPECT_TRUE(errors.contains(u"full"));
    EXPECT_THAT(left(), ElementsAre(u"store", u"store/full", u"store/full/file"));
}

TEST(SilentSwitch, StandsAlone)
{
    for (const QStringList &arguments : {QStringList{u"/s"_qs}, {u"-S"_qs}})
        EXPECT_TRUE(Console::isSilentSwitch(arguments));
    for (const QStringList &arguments : {QStringList{}, {u"s"_qs}, {u"/s"_qs, u"now"_qs}})
        EXPECT_FALSE(Console::isSilentSwitch(arguments));
}
