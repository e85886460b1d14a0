#include "folders.h"
#include "inifile.h"
#include "log.h"
#include "prompts.h"
#include "scripthost.h"
#include "sheetoptionsets.h"
#include "sheetprofiles.h"
#include "textfile.h"

#include <QDir>
#include <QTemporaryDir>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct Answers : Prompts
{
    QStringList texts;
    QList<Answer> confirmations;
    QStringList files;
    int chosen = 0;
    int reports = 0;

    void report(Severity, const QString &, const QString &) override { ++reports; }
    std::optional<QString> askText(const QString &, const QString &, const QString &) override
    {
        return texts.isEmpty() ? std::optional<QString>() : texts.takeFirst();
    }
    Answer confirm(const QString &, const QString &) override
    {
        return confirmations.isEmpty() ? Answer::Cancel : confirmations.takeFirst();
    }
    QStringList pickFiles(FileQuestion &question) override
    {
        const bool wasRefused = files.contains(question.fileName);
        return wasRefused ? QStringList() : files;
    }
    std::optional<QList<int>> choose(const ChoiceList &) override { return QList<int>{chosen}; }
};

class SheetOptionsTest : public testing::Test
{
protected:
    void SetUp() override
    {
        m_before = folders();
        folders() = Folders::under(dir.path(), dir.path() + u"/settings"_qs, dir.path() + u"/documents"_qs);
        folders().create();
        Log::instance().clear();
    }
    void TearDown() override { folders() = m_before; }

    void writeSheet(const char *text) { writeFile(folders().sheets + u"a.qcs"_qs, text); }
    void writeStored(const char *text) { writeFile(sheetOptionsFile(), text); }
    QString stored() { return ReadTextFile(sheetOptionsFile()); }
    static bool wasLogged(const QString &text)
    {
        return std::ranges::any_of(Log::instance().lines(), [&](const LogEntry &e) { return e.text == text; });
    }
    /// What a script with these options sees.
    QString evaluate(const QString &expression)
    {
        ScriptHost host(answers);
        host.addObject(u"Options"_qs, sets.find(u"a.qcs"_qs));
        const auto value = host.evaluate(expression);
        return value ? value->toText() : u"error %1"_qs.arg(host.error().number);
    }

    QTemporaryDir dir;
    Answers answers;
    SheetOptionSets sets{answers};

private:
    Folders m_before;
};

const char *sheet = R"(
Sub CharacterSheetOptions
    DebugLog "declaring"
    Options.AddOption " Skills ", 0, "", True, "Show skills?"
    Options.AddOption "SKILLS", 7
    Options.AddOption "Parts", 10, "Head|Body|Feet", Array(True, "1", "False")
    Options.AddOption "Order", 8, "b|a", ""
    Options.AddOption "Colour", 5, "", 255
    Options.AddOption "Title", 7, "", "Hero"
    Options.SetVar "Count", 5
    Options.SetVar "count", 6
End Sub
)";

TEST_F(SheetOptionsTest, AreDeclaredBySheetsAndReadWithTheirDefaults)
{
    writeSheet(sheet);
    sets.SheetOptionsAdd(u"a.qcs:Travel"_qs);
    sets.SheetOptionsAdd(u"a.qcs"_qs);
    sets.SheetOptionsLoad(u"a.qcs"_qs, folders().sheets);
    EXPECT_TRUE(wasLogged(u"  declaring"_qs));
    EXPECT_TRUE(wasLogged(u"Failed to add a (duplicate) sheet option named: SKILLS"_qs));
    EXPECT_TRUE(wasLogged(u"Options: For a.qcs created."_qs));
    EXPECT_EQ(evaluate(u"TypeName(Options.Value(\"skills\"))"_qs), u"Empty");

    sets.SheetOptionsGetPrefs(u"a.qcs"_qs);
    const std::pair<const char *, const char *> expected[] = {
        {"Options.OptionCount", "6"},
        {"Options.Value(\"skills\")", "True"},
        {"Options.Value(1)", "True"},
        {"Options.Value(\"2\")(1) & Options.Value(2)(2) & Options.Value(2)(3)", "TrueFalseFalse"},
        {"UBound(Options.Value(\"parts\"))", "3"},
        {"Options.Value(\"order\")", "b|a"},
        {"TypeName(Options.Value(\"colour\"))", "Long"},
        {"TypeName(Options.GetVar(\"count\")) & Options.GetVar(\"count\")", "String5"},
        {"Options.Value(\"nothing\")", "False"},
        {"Options.List(\"nothing\")", "error 5"},
    };
    for (const auto &[expression, result] : expected)
        EXPECT_EQ(evaluate(QString::fromLatin1(expression)).toStdString(), result) << expression;
    EXPECT_TRUE(wasLogged(u"Option 'nothing' is not valid."_qs));
}

TEST_F(SheetOptionsTest, SayWhyTheyAreNotAllDeclared)
{
    writeSheet("Sub CharacterSheetOptions\nOptions.AddOption \"O\", 0\nx = 1 / 0\nEnd Sub");
    sets.SheetOptionsAdd(u"a.qcs"_qs);
    sets.SheetOptionsLoad(u"a.qcs"_qs, folders().sheets);
    EXPECT_EQ(sets.find(u"a.qcs"_qs)->OptionCount(), 1);
    EXPECT_EQ(sets.find(u"a.qcs"_qs)->problem, u"Error 11: Division by zero in line 3");
}

TEST_F(SheetOptionsTest, KeepTheirValuesInTheFileAndLeaveOtherKeysAlone)
{
    writeSheet(sheet);
    writeStored("[Other.qcs]\r\nx=1\r\n[a.qcs]\r\nSkills=no\r\nOld=7\r\nParts=1|0\r\nTitle={{null}}\r\n");
    sets.SheetOptionsAdd(u"a.qcs"_qs);
    sets.SheetOptionsLoad(u"a.qcs"_qs, folders().sheets);
    sets.SheetOptionsGetPrefs(u"a.qcs"_qs);
    EXPECT_EQ(evaluate(u"Options.Value(1)"_qs), u"True") << "only \"No\" is False";
    EXPECT_EQ(evaluate(u"UBound(Options.Value(\"parts\"))"_qs), u"2");
    EXPECT_EQ(evaluate(u"Options.Value(\"title\")"_qs), u"");

    sets.find(u"a.qcs"_qs)->option(0).OptionSelectedValue = false;
    sets.find(u"a.qcs"_qs)->option(3).OptionSelectedValue = u"red"_qs; // no number: the stored value stays
    EXPECT_TRUE(sets.SheetOptionsSetPrefs(u"a.qcs"_qs));
    EXPECT_EQ(stored(),
              u"[Other.qcs]\r\nx=1\r\n[a.qcs]\r\nSkills=No\r\nOld=7\r\nParts=1|0\r\nTitle={{null}}\r\nOrder=b|a\r\n"
              "Count=5\r\n"_qs);
}

TEST_F(SheetOptionsTest, OfSheetsMayNotLeaveTheUsersFolders)
{
    auto &set = sets.SheetOptionsAdd(u"a.qcs"_qs);
    for (const QString &name : {u"kiv.ini"_qs, u"../b.ini"_qs, u"notes.txt"_qs})
        set.setFileNameFromScript(name);
    for (const QString &folder : {u"/etc"_qs, QString(folders().sheets + u"../../.."_qs), QString()})
        set.setFilePathFromScript(folder);
    EXPECT_EQ(set.IniFileName, u"sheetoptions.ini");
    EXPECT_EQ(set.INIFilePath, folders().appData);
    set.setFileNameFromScript(u"mine.ini"_qs);
    set.setFilePathFromScript(folders().sheets);
    set.setFileValue(SheetOptionType::Text, u"k"_qs, u" a "_qs);
    EXPECT_EQ(set.fileValue(SheetOptionType::Text, u"k"_qs, u""_qs).toText(), u" a ");
    EXPECT_TRUE(FileExists(folders().sheets + u"mine.ini"_qs));
}

TEST_F(SheetOptionsTest, FileOfOlderVersionsIsUpgradedOnce)
{
    writeStored(
        "\xEF\xBB\xBF[D:\\First\\f.qcs]\r\n[Settings]\r\n[plain.qcs]\r\na=1\r\n[D:\\Other\\plain.qcs]\r\nb=2\r\n[D:\\Other\\plain.qcs:Big]\r\n");
    writeFile(folders().appData + u"sheetoptions.bak"_qs, "older");
    UpgradeSheetOptions();
    EXPECT_EQ(stored(),
              u"[f.qcs:D:_First_]\r\n[Settings]\r\nFileVersion=2\r\n[plain.qcs]\r\na=1\r\n[plain.qcs:D:_Other_]\r\nb=2\r\n"
              "[plain.qcs:Big_D:_Other_]\r\n"_qs);
    EXPECT_TRUE(FileExists(folders().appData + u"sheetoptions(1).bak"_qs));
    const QString once = stored();
    UpgradeSheetOptions();
    EXPECT_EQ(stored(), once);
}

TEST_F(SheetOptionsTest, KeepASavedValueWhoseDefaultIsWrong)
{
    writeSheet("Sub CharacterSheetOptions\nOptions.AddOption \"O\", 8, \"a|b\", Array(\"a\", \"b\")\nEnd Sub");
    const char *before = "[a.qcs]\r\nO=b|a\r\n";
    writeStored(before);
    sets.SheetOptionsAdd(u"a.qcs"_qs);
    sets.SheetOptionsLoad(u"a.qcs"_qs, folders().sheets);
    sets.SheetOptionsGetPrefs(u"a.qcs"_qs);
    EXPECT_EQ(evaluate(u"Options.Value(1)"_qs), u"b|a");
    EXPECT_TRUE(sets.SheetOptionsSetPrefs(u"a.qcs"_qs));
    EXPECT_EQ(stored(), QString::fromLatin1(before));
    writeStored("");
    sets.SheetOptionsGetPrefs(u"a.qcs"_qs);
    sets.find(u"a.qcs"_qs)->option(0).OptionSelectedValue = Value();
    EXPECT_TRUE(sets.SheetOptionsSetPrefs(u"a.qcs"_qs));
    EXPECT_EQ(stored(), u"") << "what was never chosen isn't stored";
}

TEST_F(SheetOptionsTest, GetTheirDefaultsBack)
{
    writeSheet(R"(
Sub CharacterSheetOptions
    Options.AddOption "Order", 8, "A|B|C"
    Options.AddOption "Flag", 0, "", , "flag"
    Options.AddOption "Quiet", 0, "", Empty, "quiet"
    Options.AddOption "Title", 7, "", Empty, "title"
    Options.AddOption "Marks", 4, "A|B|C", "&H3"
    Options.AddOption "Choice", 3, "A|B|C", 2
End Sub)");
    sets.SheetOptionsAdd(u"a.qcs"_qs);
    sets.SheetOptionsLoad(u"a.qcs"_qs, folders().sheets);
    const QString values =
        uR"(Options.Value("order") & Options.Value("flag") & Options.Value("quiet") & ":" & Options.Value("title")
                               & Options.Value("marks") & Options.Value("choice"))"_qs.simplified();
    sets.SheetOptionsGetPrefs(u"a.qcs"_qs);
    EXPECT_EQ(evaluate(values), u"A|B|CTrueFalse:32");
    writeStored("[a.qcs]\r\nOrder=C|B|A\r\nFlag=No\r\nQuiet=Yes\r\nTitle=Bard\r\nMarks=4\r\nChoice=1\r\n");
    sets.SheetOptionsGetPrefs(u"a.qcs"_qs);
    EXPECT_EQ(evaluate(values), u"C|B|AFalseTrue:Bard41");
    sets.find(u"a.qcs"_qs)->resetValues();
    EXPECT_EQ(evaluate(values), u"A|B|CTrueFalse:32");
    EXPECT_TRUE(sets.save());
    EXPECT_EQ(stored(), u"[a.qcs]\r\nOrder=A|B|C\r\nFlag=Yes\r\nQuiet=No\r\nTitle={{null}}\r\nMarks=3\r\nChoice=2\r\n");
}

TEST_F(SheetOptionsTest, StayOpenWhenTheyCannotBeWritten)
{
    writeSheet(sheet);
    QDir().mkpath(sheetOptionsFile()); // in the way
    sets.SheetOptionsAdd(u"a.qcs"_qs);
    sets.SheetOptionsLoad(u"a.qcs"_qs, folders().sheets);
    sets.find(u"a.qcs"_qs)->option(0).OptionSelectedValue = true;
    answers.texts = {QString()};
    answers.confirmations = {Prompts::Answer::Yes};
    EXPECT_EQ(saveProfileAs(sets, u"a.qcs"_qs, answers), std::nullopt);
    EXPECT_FALSE(deleteProfile(sets, u"a.qcs"_qs, answers));
    answers.files = {dir.filePath(u"nowhere/x.ini"_qs)};
    exportProfile(sets, u"a.qcs"_qs, answers);
    EXPECT_EQ(answers.reports, 3);
    EXPECT_TRUE(sets.find(u"a.qcs"_qs));
}

TEST_F(SheetOptionsTest, ProfilesAreSavedExportedAndImported)
{
    writeSheet(sheet);
    writeStored("[a.qcs:Big]\r\n[a.qcsx:Other]\r\n");
    sets.SheetOptionsAdd(u"a.qcs"_qs);
    sets.SheetOptionsLoad(u"a.qcs"_qs, folders().sheets);
    sets.SheetOptionsGetPrefs(u"a.qcs"_qs);
    EXPECT_THAT(ListSheetProfiles({u"a.qcs"_qs}), ElementsAre(u"a.qcs:Big"));

    answers.texts = {u"a:b"_qs, u"big "_qs, u"Small"_qs};
    answers.confirmations = {Prompts::Answer::No};
    EXPECT_EQ(saveProfileAs(sets, u"a.qcs"_qs, answers), u"a.qcs:Small");
    EXPECT_TRUE(SheetProfileExists(u"a.qcs"_qs, u"SMALL"_qs));

    answers.files = {folders().sheets + u"out"_qs};
    exportProfile(sets, u"a.qcs"_qs, answers);
    const QString exported = folders().sheets + u"out.ini"_qs;
    ASSERT_TRUE(changeIniFile(exported, [](IniFile &file) { file.setText(u"a.qcs", u"Title", u"Bard"_qs); }));
    answers.files = {exported};
    EXPECT_TRUE(importProfile(sets, u"a.qcs"_qs, folders().sheets, answers));
    EXPECT_EQ(evaluate(u"Options.Value(\"title\") & Options.SheetName"_qs), u"Barda.qcs");
    EXPECT_TRUE(GetFileList(folders().appData, u"*.tmp"_qs).isEmpty());

    EXPECT_TRUE(deleteProfile(sets, u"a.qcs:Small"_qs, answers));
    EXPECT_FALSE(SheetProfileExists(u"a.qcs"_qs, u"Small"_qs));
}

} // namespace
