#include "loadlistcheck.h"

#include "folders.h"
#include "playedworld.h"
#include "textfile.h"

#include <gtest/gtest.h>

namespace {

struct LoadListCase
{
    const char *name;
    QList<QByteArray> headers; ///< of "a.qdf", "b.qdf" and so on; null for a missing file
    QStringView expected;      ///< titles and entries of the report
};

class LoadList : public testing::TestWithParam<LoadListCase>
{ };

/// Without rules, explanations and empty lines.
QString essence(const QString &report)
{
    QStringList lines = report.split(u"\r\n"_qs);
    lines.removeIf([](const QString &line) { return line.isEmpty() || line.startsWith(u'-') || line.size() > 70; });
    return lines.join(u'|');
}

} // namespace

TEST_P(LoadList, IsCheckedFileByFile)
{
    PlayedWorld world;
    QStringList files;
    for (const QByteArray &header : GetParam().headers) {
        const QString name = QChar(u'a' + int(files.size())) + u".qdf"_qs;
        if (!header.isNull())
            writeFile(folders().dataFilesUser + name, header);
        files += u"%user%\\"_qs + name;
    }
    EXPECT_EQ(essence(loadListProblems(files)), GetParam().expected);
}

INSTANTIATE_TEST_SUITE_P(
    Headers, LoadList,
    testing::Values(
        LoadListCase{"Nothing", {}, u""}, LoadListCase{"Fitting", {"", "requires=a.qdf"}, u""},
        LoadListCase{"Missing", {"", QByteArray(), "incomplete=yes"}, u"MISSING FILES|b.qdf"},
        LoadListCase{"Taboo", {"taboo=B.qdf, x.qdf // a comment", "incomplete=Yes"}, u"TABOO|a.qdf <-> B.qdf|INCOMPLETE|b.qdf"},
        LoadListCase{"TabooToItself", {"taboo=a.qdf"}, u"TABOO|a.qdf <-> a.qdf"},
        LoadListCase{"RequiredTooLate", {"requires=b.qdf, a.qdf"}, u"REQUIRES|a.qdf -> requires -> b.qdf"},
        LoadListCase{"RequiredNothing", {"requires="}, u"REQUIRES"},
        LoadListCase{"QuotedNames",
                     {"requires={x, y.qdf}, \"z, y.qdf\""},
                     u"REQUIRES|a.qdf -> requires -> x, y.qdf|a.qdf -> requires -> z, y.qdf"},
        LoadListCase{"After", {"loadafter=b.qdf", ""}, u"LOADAFTER|a.qdf -> after -> b.qdf"},
        LoadListCase{"AfterAll",
                     {"loadafter=all", "loadafter=all", "", ""},
                     u"LOADAFTER|a.qdf -> after -> ALL regular data files|b.qdf -> after -> ALL regular data files"},
        LoadListCase{"LastAfterAll", {"", "loadafter=All", "loadafter=ALL"}, u""},
        LoadListCase{"Settings",
                     {"worldbook=Corrow", "worldbook=no", "worldbook=corrow"},
                     u"WORLD BOOKS|a.qdf [Setting: Corrow]|c.qdf [Setting: corrow]"},
        LoadListCase{"OneSetting", {"worldbook=Corrow", "worldbook=Corrow"}, u""},
        LoadListCase{"SettingCalledNo",
                     {"worldbook= no", "worldbook=Corrow"},
                     u"WORLD BOOKS|a.qdf [Setting: no]|b.qdf [Setting: Corrow]"},
        LoadListCase{"OnlyTheHeaderCounts", {"* taboo=b.qdf\r\n// taboo=b.qdf\r\n[ADS]\r\ntaboo=b.qdf", ""}, u""},
        LoadListCase{"AccentedNames", {"requires=Caf\xe9.qdf"}, u"REQUIRES|a.qdf -> requires -> Caf\u00e9.qdf"}),
    [](const auto &info) { return std::string(info.param.name); });

TEST(LoadListQuestion, IsAskedOnlyWhenSomethingIsWrong)
{
    PlayedWorld world;
    EXPECT_FALSE(ValidateDataFileList({u"Quarn Core Rules--Characters.qdf"_qs}, world.prompts));
    EXPECT_TRUE(world.prompts.messages.isEmpty());
    EXPECT_FALSE(ValidateDataFileList({u"gone.qdf"_qs}, world.prompts));
    world.prompts.accepts = false;
    EXPECT_TRUE(ValidateDataFileList({u"gone.qdf"_qs}, world.prompts));
    EXPECT_EQ(world.prompts.messages.size(), 2);
}
