#include "config.h"
#include "datasetfile.h"
#include "datasetloader.h"
#include "fastload.h"
#include "librarydump.h"
#include "log.h"
#include "prompts.h"
#include "textfile.h"

#include <QDir>
#include <QTemporaryDir>

#include <gmock/gmock.h>

using testing::Contains;

/// Folders of its own, with one data set in them.
struct DataSets : testing::Test
{
    DataSets()
    {
        folders() = Folders::under(temporary.filePath(u"app"_qs), temporary.filePath(u"data"_qs),
                                   temporary.filePath(u"documents"_qs));
        folders().create();
        QDir().mkpath(folders().dataFilesSystem());
        config = Config();
        Log::instance().clear();
    }
    ~DataSets() override { folders() = Folders::under(); }

    void writeDataFile(const QString &name, const QByteArray &text)
    {
        ASSERT_TRUE(writeFile(folders().dataFilesSystem() + name, text));
    }
    QString set(const QStringList &files, const QString &name = u"test.qds"_qs)
    {
        EXPECT_TRUE(WriteDataSetFile(folders().dataSets + name, files));
        return name;
    }
    std::unique_ptr<KIVSystem> load(const QString &name)
    {
        Log::instance().clear();
        return LoadDataSet(name, config, prompts);
    }
    static bool wasLogged(QStringView start)
    {
        const QList<LogEntry> &lines = Log::instance().lines();
        return std::any_of(lines.begin(), lines.end(), [&](const LogEntry &line) { return line.text.startsWith(start); });
    }
    static bool wasFast() { return wasLogged(u"Data Set FastLoad took"); }

    QTemporaryDir temporary;
    Config config;
    Prompts prompts;
};

TEST_F(DataSets, FilesKeepTheirPathsExactly)
{
    const QStringList paths = {u"a.qdf"_qs, u"%user%\\b (2.qdf"_qs, u"/c, d)/e.qdf"_qs, u"Regeln für Ritter.qdf"_qs, u"ж.qdf"_qs};
    for (int count = 0; count <= paths.size(); ++count) {
        set(paths.first(count));
        EXPECT_EQ(ReadDataSetFiles(folders().dataSets + u"test.qds"_qs), paths.first(count));
    }
    EXPECT_FALSE(WriteDataSetFile(folders().dataSets + u"test.qds"_qs, {u"a \"b.qdf"_qs}));
    EXPECT_EQ(ReadDataSetFiles(folders().dataSets + u"test.qds"_qs), paths);
    const QString file = folders().dataSets + u"old.qds"_qs;
    writeFile(file, "files(\"a\"),other(\"x\")\r\nFILES( b.qdf , \"c\" )");
    EXPECT_EQ(ReadDataSetFiles(file), (QStringList{u"b.qdf"_qs, u"c"_qs}));
}

TEST_F(DataSets, DescriptionsStandBeforeTheFirstSection)
{
    const QString file = folders().dataFilesSystem() + u"a.qdf"_qs;
    const std::pair<QByteArray, QStringView> cases[] = {
        {"* x\nDescription=abc,\ndef\n[ADS]", u"abc, def"},
        {"Description = x", u"<no description found>"},
        {"description= x", u" x"},
        {"[ADS]\ndescription=x", u"<no description found>"},
    };
    for (const auto &[text, description] : cases) {
        writeFile(file, text);
        EXPECT_EQ(GetQDFDescription(file), description);
    }
    EXPECT_EQ(GetQDFDescription(u"nowhere.qdf"_qs), u"<file not found>");
}

static const QByteArray everything = R"(version=2
program=4.0.99
[ATTRIBUTES]
ST, basevalue(10), up(10/10)
[ADS]
<Mental:ME>
Läuterung (ж), 5/5, cat(Mental, Social), adds(#input("x"))
Lost, 1
Ally, 5
[SKILLS]
<Combat>
Bow, DX/A
Bow (Long), DX/A, page(2)
[EQUIPMENT]
<Gear>
Sword, basecost(5), newmode(Swing, damage(sw)), newmode(Thrust)
[GROUPS]
<Weapons>
SK:Bow
SK:Bow (Long)
[LISTS]
<Colours>
Red
Blue
[MODIFIERS]
<Area>
Cone, +10%/+10%
[PACKAGES]
<Group>
{Same=Comment}
AD:Ally
{Same=Comment}
{Same=Comment}
[SKILLTYPES]
DX/A, costs(1/2/4/8), baseadj(-2), zeropointsokay(yes), adds(1/3)
[SETTINGS]
RuleOf = 7
[BASICDAMAGE]
st(9), thr(1d-2), sw(1d)
st(10), thr(ST:x/2d), sw(2d)
[CONVERTDICE]
break(4), adddice(1), subtract(4)
[BODY]
name(Skull), posx(0.1), posy(1234.567), display(1), db(1), dr(2), hp(3)
)";

static const QByteArray changes = R"([SKILLS]
#clone SK:Bow as SK:Arc
#delete AD:Lost
#replacetags in all SK:Bow with page(9)
#mergetags in AD:Ally with cat(Social)
#deletebytag equipment, text, name contains Nothing
#deletecat ads, Mental
#deletefromgroup GR:Weapons SK:Bow
Bow, DX/H, cat(New)
)";

TEST_F(DataSets, AFastLoadGivesTheSameLibrary)
{
    writeDataFile(u"a.qdf"_qs, everything);
    writeDataFile(u"b.qdf"_qs, changes);
    const QString name = set({u"a.qdf"_qs, u"b.qdf"_qs});
    const auto full = load(name);
    ASSERT_TRUE(full);
    EXPECT_FALSE(wasFast());
    EXPECT_EQ(config.RuleOf, 7);

    config.RuleOf = 8; // the user's own choice since
    const auto fast = load(name);
    ASSERT_TRUE(fast);
    EXPECT_TRUE(wasFast());
    EXPECT_EQ(config.RuleOf, 8);
    EXPECT_EQ(dump(*full).join(u'\n'), dump(*fast).join(u'\n'));

    writeDataFile(u"b.qdf"_qs, changes + "Spear, DX/A\n");
    load(name);
    EXPECT_FALSE(wasFast());
    EXPECT_EQ(config.RuleOf, 8);
    config.SettingsDataSet = u"another"_qs;
    load(name);
    EXPECT_EQ(config.RuleOf, 7);
}

TEST_F(DataSets, AChangedOrDamagedCacheIsNotUsed)
{
    writeDataFile(u"a.qdf"_qs, everything);
    const QString name = set({u"a.qdf"_qs});
    const QStringList expected = dump(*load(name));

    for (const char *ending : {".fst", ".fstndx", ".fstcrc"}) {
        const QString file = folders().dataSetsSystem() + name + QLatin1String(ending);
        const QByteArray good = readFile(file).value_or("");
        ASSERT_FALSE(good.isEmpty());
        QByteArray flipped = good;
        flipped[good.size() / 2] = char(flipped[good.size() / 2] ^ 1);
        for (const QByteArray &bad : {QByteArray(), good.first(good.size() / 2), flipped}) {
            writeFile(file, bad);
            EXPECT_EQ(dump(*load(name)), expected);
            EXPECT_FALSE(wasFast()) << ending;
        }
        load(name);
        EXPECT_TRUE(wasFast());
    }
    writeDataFile(u"a.qdf"_qs, QByteArray(everything).replace("Bow", "Box"));
    EXPECT_TRUE(load(name)->Items.item(u"6Box"));

    load(name);
    config.KeepFastFiles = false;
    load(name);
    EXPECT_FALSE(wasFast());
    EXPECT_TRUE(QDir(folders().dataSetsSystem()).entryList(QDir::Files).isEmpty());
}

TEST_F(DataSets, AnIndexThatMakesNoSenseIsRefused)
{
    writeDataFile(u"a.qdf"_qs, everything);
    const auto library = load(set({u"a.qdf"_qs}));
    QByteArray tags;
    const QString index = FastLoad::indexOf(*library, tags);
    const QStringList lines = index.split(u"\r\n"_qs);
    for (qsizetype i = 0; i + 1 < lines.size(); ++i) {
        QStringList shorter = lines;
        shorter.removeAt(i);
        KIVSystem fresh;
        EXPECT_FALSE(FastLoad::readIndex(fresh, shorter.join(u"\r\n"_qs), tags)) << i;
    }
    KIVSystem fresh;
    EXPECT_FALSE(FastLoad::readIndex(fresh, index, QByteArrayView(tags).chopped(1)));
}

TEST_F(DataSets, TellWhichSkillTypesAreMissing)
{
    writeDataFile(u"a.qdf"_qs, "[SKILLS]\nHaul, ST/VH\nLift, st/e\nTask, %kind%/A\n[SPELLS]\nLight");
    writeDataFile(u"b.qdf"_qs, "[SKILLTYPES]\nST/E, costs(1/2)\nM/H, costs(1/2)");
    const QString name = set({u"a.qdf"_qs, u"b.qdf"_qs});
    for (const bool isFast : {false, true}) {
        load(name);
        EXPECT_EQ(wasFast(), isFast);
        EXPECT_TRUE(wasLogged(u"No data file has the skill type 'ST/VH'. 'Haul' needs it"));
        EXPECT_EQ(std::ranges::count(Log::instance().lines(), LogKind::Warning, &LogEntry::kind), 1);
    }
}

struct Reports : Prompts
{
    void report(Severity, const QString &text, const QString &) override { texts += text; }
    QStringList texts;
};

TEST_F(DataSets, TellWhatIsOverwrittenWithZeros)
{
    Reports reports;
    writeDataFile(u"a.qdf"_qs, everything);
    writeDataFile(u"b.qdf"_qs, QByteArray(1000, '\0'));
    const QString name = set({u"a.qdf"_qs, u"b.qdf"_qs});
    ASSERT_TRUE(LoadDataSet(name, config, reports));
    ASSERT_EQ(reports.texts.size(), 1);
    EXPECT_TRUE(reports.texts.first().contains(u"b.qdf") && !reports.texts.first().contains(u"a.qdf"));

    writeFile(folders().dataSets + name, QByteArray(1000, '\0'));
    ASSERT_TRUE(LoadDataSet(name, config, reports));
    EXPECT_TRUE(reports.texts.last().contains(u"names no data files"));
}

TEST_F(DataSets, TellAboutFilesThatCannotBeRead)
{
    Reports reports;
    writeDataFile(u"a.qdf"_qs, everything);
    writeDataFile(u"b.qdf"_qs, "[ADS]\nMine, 1");
    const QString name = set({u"a.qdf"_qs, u"b.qdf"_qs});
    const QString hidden = folders().dataFilesSystem() + u"b.qdf"_qs;
    QFile::setPermissions(hidden, {});
    if (QFile(hidden).open(QIODevice::ReadOnly))
        GTEST_SKIP() << "this user may read everything";

    const auto library = LoadDataSet(name, config, reports);
    ASSERT_TRUE(library);
    EXPECT_TRUE(library->Items.item(u"6Bow"));
    ASSERT_EQ(reports.texts.size(), 1);
    EXPECT_TRUE(reports.texts.first().contains(u"b.qdf"));

    QFile::setPermissions(folders().dataSets + name, {});
    EXPECT_FALSE(LoadDataSet(name, config, reports));
    EXPECT_EQ(reports.texts.size(), 2);
}

TEST_F(DataSets, FilesThatMovedAreFoundAndTheSetIsMended)
{
    writeFile(folders().app + u"kivaliaslist.ini"_qs, "[Data]\r\nold.qdf=a.qdf\r\ngone.qdf=deleted\r\n");
    writeDataFile(u"a.qdf"_qs, everything);
    writeFile(folders().dataFilesUser + u"mine.qdf"_qs, "[ADS]\nMine, 1");
    const auto library = load(set({u"old.qdf"_qs, u"gone.qdf"_qs, u"mine.qdf"_qs}));
    ASSERT_TRUE(library);
    EXPECT_TRUE(library->Items.item(u"6Bow"));
    EXPECT_TRUE(library->Items.item(u"2Mine"));
    EXPECT_EQ(ReadDataSetFiles(folders().dataSets + u"test.qds"_qs), (QStringList{u"a.qdf"_qs, u"%user%\\mine.qdf"_qs}));
}

TEST_F(DataSets, MissingFilesStopNothingWithoutAPerson)
{
    EXPECT_FALSE(load(u"nowhere.qds"_qs));
    writeDataFile(u"a.qdf"_qs, everything);
    writeDataFile(u"binary.qdf"_qs, QByteArray::fromHex("00ff28295b5d0a0d2322").repeated(1000));
    const auto library = load(set({u"missing.qdf"_qs, u"binary.qdf"_qs, u"a.qdf"_qs}));
    ASSERT_TRUE(library);
    EXPECT_TRUE(library->Items.item(u"6Bow"));
    EXPECT_TRUE(wasLogged(u"Skipping file ("));
    writeDataFile(u"missing.qdf"_qs, "[ADS]\nBack, 1");
    EXPECT_TRUE(load(u"test.qds"_qs)->Items.item(u"2Back"));
}

/// Finds the set and stops as soon as data files are read.
struct StoppingPrompts : Prompts
{
    struct Stop : Progress
    {
        bool update(double, const QString &text) override { return !text.endsWith(u".qdf"); }
    };
    std::unique_ptr<Progress> startProgress(const QString &) override { return std::make_unique<Stop>(); }
};

TEST_F(DataSets, AStoppedLoadChangesNothing)
{
    writeDataFile(u"a.qdf"_qs, everything);
    StoppingPrompts stopping;
    const int ruleOf = config.RuleOf;
    EXPECT_FALSE(LoadDataSet(set({u"a.qdf"_qs}), config, stopping));
    EXPECT_EQ(config.RuleOf, ruleOf);
}
