#include "datasetwindows.h"

#include "changedatafilesdialog.h"
#include "datafilelists.h"
#include "datasetfile.h"
#include "datasetsdialog.h"
#include "dialogprompts.h"
#include "entrylist.h"
#include "findfiledialog.h"
#include "inifile.h"
#include "resyncdialog.h"
#include "textfile.h"
#include "userfoldersdialog.h"
#include "windows_common/windowtest.h"

#include <QApplication>
#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QTextBrowser>
#include <QTimer>
#include <QToolButton>

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

const QString core = QStringLiteral("Quarn Core Rules--Characters.qdf");
const QString spells = QStringLiteral("Quarn Core Rules--Spells.qdf");

struct Answers : DialogPrompts
{
    QStringList seen;
    Answer answer = Answer::Yes;
    bool accepts = true;
    QStringList files;

    void report(Severity, const QString &text, const QString &) override { seen += text; }
    bool showMessage(const Message &message) override
    {
        seen += message.text;
        return accepts;
    }
    Answer ask(const Question &question) override
    {
        seen += question.text;
        return answer;
    }
    QStringList pickFiles(FileQuestion &question) override
    {
        return question.isLost ? DialogPrompts::pickFiles(question) : files;
    }
};

class DataSetWindows : public WindowTest<Answers>
{
protected:
    DataSetWindows() { installDataSetWindows(desk); }
    static void click(QWidget &window, const QString &name)
    {
        QTest::mouseClick(&find<QAbstractButton>(window, name), Qt::LeftButton);
    }
    /// Done to the dialog that opens next.
    template<class Do>
    static void whenAsked(Do what)
    {
        QTimer::singleShot(0, qApp, [what] { what(*QApplication::activeModalWidget()); });
    }
    static QStringList rowsOf(const EntryList &list)
    {
        QStringList rows;
        for (int i = 0; i < list.count(); ++i)
            rows += list.item(i)->text();
        return rows;
    }
    static QString path(const QString &dataSet) { return folders().dataSets + dataSet; }
};

TEST_F(DataSetWindows, KeepEachChangeOfASetAtOnce)
{
    WriteDataSetFile(path(u"a.qds"_qs), {core});
    DataSetsDialog dialog(program, path(u"a.qds"_qs), &frame);
    show(dialog);
    auto &available = find<EntryList>(dialog, u"flxAvailableFiles"_qs);
    auto &included = find<EntryList>(dialog, u"flxIncludedFiles"_qs);
    EXPECT_THAT(rowsOf(included), ElementsAre(core));
    available.select({int(rowsOf(available).indexOf(spells))});
    click(dialog, u"btnAdd"_qs);
    EXPECT_THAT(ReadDataSetFiles(path(u"a.qds"_qs)), ElementsAre(core, spells));
    included.select({1});
    click(dialog, u"btnShift(0)"_qs);
    EXPECT_THAT(ReadDataSetFiles(path(u"a.qds"_qs)), ElementsAre(spells, core));
    EXPECT_THAT(included.selectedPositions(), ElementsAre(0));
    EXPECT_TRUE(find<QTextBrowser>(dialog, u"rtfDescription"_qs).toPlainText().startsWith(spells));
    QTest::keyClick(&included, Qt::Key_Delete);
    EXPECT_THAT(ReadDataSetFiles(path(u"a.qds"_qs)), ElementsAre(core));
}

TEST_F(DataSetWindows, LeaveASetAsOthersHaveChangedItMeanwhile)
{
    WriteDataSetFile(path(u"a.qds"_qs), {core});
    DataSetsDialog dialog(program, path(u"a.qds"_qs), &frame);
    show(dialog);
    WriteDataSetFile(path(u"a.qds"_qs), {core, spells});
    click(dialog, u"btnOkay"_qs);
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_THAT(ReadDataSetFiles(path(u"a.qds"_qs)), ElementsAre(core, spells));
}

TEST_F(DataSetWindows, RenameASetInPlace)
{
    WriteDataSetFile(path(u"a.qds"_qs), {core});
    WriteDataSetFile(path(u"b.qds"_qs), {core});
    DataSetsDialog dialog(program, path(u"a.qds"_qs), &frame);
    show(dialog);
    auto &sets = find<EntryList>(dialog, u"flxDataSets"_qs);
    const auto type = [&](const QString &name) {
        find<QAction>(dialog, u"RENAME"_qs).trigger();
        auto *editor = sets.viewport()->findChild<QLineEdit *>();
        ASSERT_TRUE(editor);
        editor->setText(name);
        QTest::keyClick(editor, Qt::Key_Return);
        for (int i = 0; i < 3; ++i) // the editor closes, then the list is shown anew
            QApplication::processEvents();
    };
    type(u"zebra"_qs);
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_THAT(rowsOf(sets).last(3), ElementsAre(u"b.qds", u"default.qds", u"zebra.qds"));
    EXPECT_EQ(dialog.DataSet(), path(u"zebra.qds"_qs));
    type(u"b"_qs);
    EXPECT_THAT(rowsOf(sets).last(3), ElementsAre(u"b.qds", u"default.qds", u"zebra.qds"));
    EXPECT_EQ(prompts.seen.size(), 1);
    EXPECT_EQ(find<QLineEdit>(dialog, u"Text1(0)"_qs).text(), u"zebra.qds");
}

TEST_F(DataSetWindows, LeadToTheToolAboveTheFilesByTab)
{
    DataSetsDialog dialog(program, {}, &frame);
    show(dialog);
    auto &box = find<QLineEdit>(dialog, u"Text1(0)"_qs);
    box.setFocus();
    QTest::keyClick(&box, Qt::Key_Tab);
    EXPECT_TRUE(qobject_cast<QToolButton *>(dialog.focusWidget()));
}

TEST_F(DataSetWindows, StartANewSetWithItsName)
{
    DataSetsDialog dialog(program, {}, &frame);
    show(dialog);
    find<QAction>(dialog, u"NEW"_qs).trigger();
    auto *editor = find<EntryList>(dialog, u"flxDataSets"_qs).viewport()->findChild<QLineEdit *>();
    ASSERT_TRUE(editor);
    editor->setText(u"Campaign"_qs);
    dialog.accept(); // with the name still being typed
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(dialog.DataSet(), path(u"Campaign.qds"_qs));
    EXPECT_THAT(ReadDataSetFiles(dialog.DataSet()), ElementsAre(core));
}

TEST_F(DataSetWindows, OpenNothingButDataSets)
{
    const QString other = dir.path() + u"/Gorm.kiv4"_qs;
    writeFile(other, "[System]\r\n");
    DataSetsDialog dialog(program, {}, &frame);
    show(dialog);
    prompts.files = {other}; // typed in the file dialog
    find<QAction>(dialog, u"OPEN"_qs).trigger();
    dialog.accept();
    EXPECT_TRUE(FileExists(other));
    EXPECT_EQ(dialog.DataSet(), path(u"all lands.qds"_qs));
}

TEST_F(DataSetWindows, KeepATypedNameWhenTheNextSetIsMade)
{
    DataSetsDialog dialog(program, {}, &frame);
    show(dialog);
    auto &sets = find<EntryList>(dialog, u"flxDataSets"_qs);
    for (const QString &name : {u"First"_qs, u"Second"_qs}) {
        find<QAction>(dialog, u"NEW"_qs).trigger();
        QApplication::processEvents();
        QTest::keyClicks(QApplication::focusWidget(), name);
    }
    find<QAction>(dialog, u"SAVE"_qs).trigger();
    EXPECT_THAT(rowsOf(sets).last(3), ElementsAre(u"default.qds", u"First.qds", u"Second.qds"));
}

TEST_F(DataSetWindows, StayOpenForAListThatTheUserWantsToChange)
{
    WriteDataSetFile(path(u"a.qds"_qs), {u"gone.qdf"_qs});
    DataSetsDialog dialog(program, path(u"a.qds"_qs), &frame);
    show(dialog);
    prompts.accepts = false;
    click(dialog, u"btnOkay"_qs);
    EXPECT_TRUE(dialog.isVisible());
    prompts.accepts = true;
    click(dialog, u"btnOkay"_qs);
    EXPECT_FALSE(dialog.isVisible());
}

TEST_F(DataSetWindows, GoOnWithASetThatHadNoFiles)
{
    WriteDataSetFile(path(u"a.qds"_qs), {core});
    WriteDataSetFile(path(u"b.qds"_qs), {core});
    QFile::remove(path(u"default.qds"_qs));
    DataSetsDialog dialog(program, path(u"b.qds"_qs), &frame);
    show(dialog);
    find<EntryList>(dialog, u"flxIncludedFiles"_qs).select({0});
    click(dialog, u"btnRemove"_qs);
    EXPECT_FALSE(FileExists(path(u"b.qds"_qs)));
    auto &available = find<EntryList>(dialog, u"flxAvailableFiles"_qs);
    available.select({int(rowsOf(available).indexOf(spells))});
    click(dialog, u"btnAdd"_qs);
    EXPECT_THAT(ReadDataSetFiles(path(u"b.qds"_qs)), ElementsAre(spells));
    EXPECT_EQ(find<EntryList>(dialog, u"flxDataSets"_qs).currentItem()->text(), u"b.qds");
    EXPECT_THAT(ReadDataSetFiles(path(u"a.qds"_qs)), ElementsAre(core));
}

TEST_F(DataSetWindows, DeleteOnlyWhenTheUserAgrees)
{
    WriteDataSetFile(path(u"a.qds"_qs), {core});
    DataSetsDialog dialog(program, path(u"a.qds"_qs), &frame);
    show(dialog);
    prompts.answer = Prompts::Answer::No;
    auto &sets = find<EntryList>(dialog, u"flxDataSets"_qs);
    QTest::keyClick(&sets, Qt::Key_Delete);
    EXPECT_TRUE(FileExists(path(u"a.qds"_qs)));
    prompts.answer = Prompts::Answer::Yes;
    QTest::keyClick(&sets, Qt::Key_Delete);
    EXPECT_FALSE(FileExists(path(u"a.qds"_qs)));
    EXPECT_NE(dialog.DataSet(), path(u"a.qds"_qs));
    EXPECT_TRUE(FileExists(dialog.DataSet()));
}

TEST_F(DataSetWindows, LoadChangedFilesAtOnce)
{
    WriteDataSetFile(path(u"a.qds"_qs), {core});
    ASSERT_TRUE(program.loadDataSet(path(u"a.qds"_qs)));
    const int count = program.library->Items.count();
    ChangeDataFilesDialog dialog(program, path(u"a.qds"_qs), &frame);
    show(dialog);
    auto &available = find<EntryList>(dialog, u"flxAvailableFiles"_qs);
    available.select({int(rowsOf(available).indexOf(spells))});
    click(dialog, u"btnAdd"_qs);
    EXPECT_THAT(ReadDataSetFiles(path(u"a.qds"_qs)), ElementsAre(core));
    click(dialog, u"btnOkay"_qs);
    EXPECT_TRUE(dialog.FilesChanged());
    EXPECT_THAT(ReadDataSetFiles(path(u"a.qds"_qs)), ElementsAre(core, spells));
    EXPECT_GT(program.library->Items.count(), count);
}

TEST_F(DataSetWindows, ResynchronizeTheCurrentCharacter)
{
    ASSERT_TRUE(program.loadDataSet(program.chosenDataSet()));
    program.loader.CreateNewCharacter();
    KIVCharacter &character = *program.characters.current();
    character.findItem(u"ST")->DeleteTag(u"up");
    QString kept;
    whenAsked([&](QWidget &dialog) {
        kept = find<QCheckBox>(dialog, u"chkOption(5)"_qs).text();
        click(dialog, u"btnClearAll"_qs);
        find<QCheckBox>(dialog, u"chkOption(5)"_qs).click();
        click(dialog, u"btnOkay"_qs);
    });
    program.commands.DoCommand(u"RESYNC"_qs);
    EXPECT_EQ(kept, u"Attributes");
    EXPECT_FALSE(character.findItem(u"ST")->TagItem(u"up").isEmpty());
    EXPECT_TRUE(FileExists(character.TempBackupFileName)); // written first
}

TEST_F(DataSetWindows, ShowOneReport)
{
    ASSERT_TRUE(program.loadDataSet(program.chosenDataSet()));
    program.loader.CreateNewCharacter();
    program.config.RuleOf = 22;
    for (const QString &word : {u"VALIDATECURRENT"_qs, u"VALIDATE4TH"_qs}) {
        program.commands.DoCommand(word);
        const QList<QTextBrowser *> reports = frame.findChildren<QTextBrowser *>(u"rtfInfo"_qs);
        ASSERT_EQ(reports.size(), 1);
        EXPECT_TRUE(reports.first()->toPlainText().contains(u"Validation complete"));
    }
    EXPECT_EQ(program.library->DataSet, u"compliance_checking.qds");
    EXPECT_EQ(program.config.RuleOf, 22) << "looking at a character changes no options";
}

TEST_F(DataSetWindows, FindLostFiles)
{
    const QString folder = dir.path() + u"/elsewhere/"_qs;
    QDir().mkpath(folder);
    writeFile(folder + u"house.qdf"_qs, "[ADS]\r\nHouse Luck, 5\r\n");
    WriteDataSetFile(path(u"a.qds"_qs), {u"%user%\\house.qdf"_qs});
    whenAsked([&](QWidget &dialog) {
        EXPECT_EQ(dialog.windowTitle(), u"Find Folder Containing: house.qdf");
        auto &folders = find<EntryList>(dialog, u"dirFolders"_qs);
        for (const QString &name : {u".."_qs, u".."_qs, u"elsewhere"_qs}) {
            folders.setCurrentRow(int(rowsOf(folders).indexOf(name)));
            QTest::keyClick(&folders, Qt::Key_Return);
        }
        click(dialog, u"btnOkay"_qs);
    });
    ASSERT_TRUE(program.loadDataSet(path(u"a.qds"_qs)));
    EXPECT_TRUE(program.library->Items.item(u"2House Luck"));
}

TEST_F(DataSetWindows, MoveFoldersWithTheDocuments)
{
    Folders chosen = folders();
    chosen.sheets = dir.path() + u"/sheets elsewhere/"_qs;
    UserFoldersDialog dialog(chosen, prompts, &frame);
    show(dialog);
    prompts.files = {dir.path() + u"/moved"_qs};
    click(dialog, u"btnBrowse(0)"_qs);
    EXPECT_EQ(dialog.chosen().characters, dir.path() + u"/moved/characters/"_qs);
    EXPECT_EQ(dialog.chosen().sheets, chosen.sheets);
    prompts.files.clear();
    click(dialog, u"btnBrowse(1)"_qs);
    EXPECT_EQ(dialog.chosen().dataFilesUser, dir.path() + u"/moved/data files/"_qs);
}

TEST_F(DataSetWindows, TellThatFoldersAreSetFromOutside)
{
    qputenv("KIV_DOCUMENTS_FOLDER", dir.path().toUtf8());
    Folders chosen = folders();
    EXPECT_FALSE(desk.prompts.data.chooseUserFolders(chosen));
    qunsetenv("KIV_DOCUMENTS_FOLDER");
    EXPECT_TRUE(prompts.seen.value(0).contains(u"KIV_DOCUMENTS_FOLDER"));
}

TEST_F(DataSetWindows, AskAtTheStartOnlyAboutNewFiles)
{
    program.config.ChooseDataSetAtStartup = false;
    program.config.CheckFilesAtStartup = true;
    for (int start = 1; start <= 2; ++start) {
        EXPECT_EQ(ProcessSelectDataSet(desk), StartingDataSet::HasToBeLoaded);
        EXPECT_THAT(prompts.seen, IsEmpty()) << start;
    }
    changeIniFile(folders().settingsFile(),
                  [](IniFile &settings) { settings.replaceSection(u"DataFileList", {u"1=old.qdf"_qs}); });
    whenAsked([](QWidget &dialog) { click(dialog, u"btnOkay"_qs); });
    EXPECT_EQ(ProcessSelectDataSet(desk), StartingDataSet::IsLoaded);
    EXPECT_EQ(prompts.seen.size(), 1);
}

TEST_F(DataSetWindows, LetTheUserChooseAtTheStart)
{
    WriteDataSetFile(path(u"mine.qds"_qs), {core});
    program.config.ChooseDataSetAtStartup = true;
    whenAsked([](QWidget &dialog) { click(dialog, u"btnCancel"_qs); });
    EXPECT_EQ(ProcessSelectDataSet(desk), StartingDataSet::None);
    whenAsked([](QWidget &dialog) {
        auto &sets = find<EntryList>(dialog, u"flxDataSets"_qs);
        sets.select({int(rowsOf(sets).indexOf(u"mine.qds"_qs))});
        QTest::keyClick(&sets, Qt::Key_Return);
    });
    EXPECT_EQ(ProcessSelectDataSet(desk), StartingDataSet::HasToBeLoaded);
    EXPECT_EQ(program.config.DataSet, u"mine.qds");
}

} // namespace
