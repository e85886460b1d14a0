#include "folders.h"
#include "log.h"
#include "settingslists.h"
#include "textfile.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QFileInfo>
#include <QTemporaryDir>

#include <thread>

/// Gives each test folders of its own.
class Files : public testing::Test
{
protected:
    void SetUp() override
    {
        folders() = Folders::under(m_dir.filePath(u"Program"_qs), m_dir.filePath(u"settings"_qs),
                                   m_dir.filePath(u"My Documents"_qs));
        folders().create();
        QDir().mkpath(folders().dataFilesSystem());
        Log::instance().clear();
    }
    void TearDown() override { folders() = Folders::under(); }

    QString path(const QString &name) const { return m_dir.filePath(name); }

private:
    QTemporaryDir m_dir;
};

TEST_F(Files, KnowTheirEncoding)
{
    const struct
    {
        QByteArray bytes;
        TextEncoding encoding;
        QString expected;
    } cases[] = {
        {"\xEF\xBB\xBF"
         "Encoding=UTF-8\r\nB\xC3\xA4ume",
         TextEncoding::Detect, u"\r\nB\u00E4ume"_qs},
        {"ENCODING=utf-8\xC3\xA4", TextEncoding::Detect, u"\u00E4"_qs},
        {"encoding=x\xE4\x80", TextEncoding::Detect, u"encoding=x\u00E4\u20AC"_qs},
        {"\xC3\xA4", TextEncoding::Utf8, u"\u00E4"_qs},
        {"\xC3\xA4", TextEncoding::Detect, u"\u00E4"_qs},
        {"\xC3\xA4\xE4", TextEncoding::Detect, u"\u00C3\u00A4\u00E4"_qs},
        {"", TextEncoding::Detect, u""_qs},
    };
    for (const auto &[bytes, encoding, expected] : cases) {
        ASSERT_TRUE(writeFile(path(u"x.txt"_qs), bytes));
        EXPECT_EQ(ReadTextFileBytes(path(u"x.txt"_qs), encoding), expected);
    }
}

TEST_F(Files, InAnsiGiveTheirTextAgain)
{
    for (const QStringView text : {u"M\u00E4rz", u"plain", u"\u20AC"})
        EXPECT_TRUE(fitsAnsi(text)) << text.toUtf8().constData();
    for (const QStringView text : {u"\u0416", u"\u00C3\u00BC"}) // the latter would be read as an u with dots
        EXPECT_FALSE(fitsAnsi(text)) << text.toUtf8().constData();
}

TEST_F(Files, GiveTheirLines)
{
    const QString file = path(u"x"_qs);
    writeFile(file, "a\r\nb\rc\n");
    EXPECT_EQ(readLines(file, TextEncoding::Utf8), (QStringList{u"a"_qs, u"b"_qs, u"c"_qs, u""_qs}));
    EXPECT_EQ(readLines(file, TextEncoding::Utf8, 2), (QStringList{u"a"_qs, u""_qs}));
    writeFile(file, "");
    EXPECT_TRUE(readLines(file, TextEncoding::Utf8).isEmpty());
    EXPECT_EQ(ReadTextFile(path(u"none"_qs)), u"");
    EXPECT_THAT(Log::instance().lines().last().text.toStdString(), testing::HasSubstr("none' does not exist."));
}

TEST_F(Files, AreWrittenAsUtf8Lines)
{
    clsFileWriter writer;
    writer.FileOpen(path(u"x"_qs));
    writer.FilePrint(u"x");
    writer.FilePrint(u"\u00FC");
    EXPECT_FALSE(FileExists(path(u"x"_qs)));
    EXPECT_TRUE(writer.FileClose());
    writer.FileOpen(path(u"x"_qs), true);
    writer.FilePrint(u"y");
    EXPECT_TRUE(writer.FileClose());
    EXPECT_EQ(readFile(path(u"x"_qs)), "x\r\n\xC3\xBC\r\ny\r\n");
}

TEST_F(Files, AreFoundWhateverSeparatorAndCase)
{
    const QString file = folders().dataFilesSystem() + u"Core.qdf"_qs;
    writeFile(file, "x");
    for (const QString &stored : {u"core.QDF"_qs, u"%SYS%\\core.qdf"_qs, u"%app%\\Data Files\\CORE.qdf"_qs, u"%sys%/Core.qdf"_qs})
        EXPECT_EQ(ResolveAliasPath(PathKind::DataFiles, BareName::InSystemFolder, stored), file);
    EXPECT_EQ(GetFileList(folders().dataFilesSystem(), u"*.QDF"_qs), QStringList{u"Core.qdf"_qs});
    EXPECT_FALSE(FileExists(folders().dataFilesSystem() + u"*.qdf"_qs));
    EXPECT_FALSE(FileExists(folders().dataFilesSystem()));
    EXPECT_FALSE(FileExists({}));
}

TEST_F(Files, AreWrittenUnderExactlyTheirName)
{
    writeFile(path(u"Bob.kiv4"_qs), "Bob");
    if (QFileInfo::exists(path(u"BOB.kiv4"_qs)))
        GTEST_SKIP() << "this disk has one name for both";
    EXPECT_TRUE(writeFile(path(u"bob.kiv4"_qs), "bob"));
    EXPECT_EQ(readFile(path(u"Bob.kiv4"_qs)), "Bob");
    EXPECT_TRUE(writeFile(path(u"MY documents\\x"_qs), "x")) << "the folder is found";
    EXPECT_TRUE(FileExists(folders().documents + u"x"_qs));

    writeFile(path(u"KIV.INI"_qs), "[a]\r\nx=1\r\n"); // one that was read is written back
    EXPECT_TRUE(changeIniFile(path(u"kiv.ini"_qs), [](IniFile &file) { file.setText(u"a", u"y", u"2"_qs); }));
    EXPECT_EQ(readFile(path(u"KIV.INI"_qs)), "[a]\r\nx=1\r\ny=2\r\n");
    EXPECT_FALSE(QFileInfo::exists(path(u"kiv.ini"_qs)));
}

TEST_F(Files, OfSettingsLoseNothingWhenProgramsWriteThemTogether)
{
    const QString file = path(u"kiv.ini"_qs);
    std::vector<std::thread> writers;
    for (int writer = 0; writer < 4; ++writer) {
        writers.emplace_back([&file, writer] {
            for (int i = 0; i < 25; ++i)
                changeIniFile(file, [&](IniFile &ini) { ini.setNumber(u"a", QString::number(writer * 100 + i), i); });
        });
    }
    for (std::thread &writer : writers)
        writer.join();
    EXPECT_EQ(IniFile(file).entries(u"a").size(), 100);
}

TEST_F(Files, AreStoredWithAliases)
{
    const struct
    {
        PathKind kind;
        QString path, stored;
    } cases[] = {
        {PathKind::DataFiles, folders().dataFilesSystem() + u"sub/a.qdf"_qs, u"%sys%\\sub\\a.qdf"_qs},
        {PathKind::DataFiles, folders().app + u"b.qdf"_qs, u"%app%\\b.qdf"_qs},
        {PathKind::Characters, folders().characters + u"k.kiv4"_qs, u"%user%\\k.kiv4"_qs},
        {PathKind::Characters, folders().documents + u"k.kiv4"_qs, u"%userbase%\\k.kiv4"_qs},
        {PathKind::Characters, u"/elsewhere"_qs + folders().documents + u"k"_qs,
         u"/elsewhere"_qs + folders().documents + u"k"_qs},
        {PathKind::Sheets, u"D:\\my sheets\\a.qcs"_qs, u"D:\\my sheets\\a.qcs"_qs},
    };
    for (const auto &[kind, path, stored] : cases) {
        EXPECT_EQ(MakeAliasPath(kind, path), stored);
        EXPECT_EQ(ResolveAliasPath(kind, BareName::StaysBare, stored), path);
    }
    EXPECT_EQ(ResolveAliasPath(PathKind::DataSets, BareName::InUserFolder, u"%sys%\\x.qds"_qs), u"x.qds");
}

TEST_F(Files, GetNamesThatWereNeverGivenBefore)
{
    QSet<QString> names;
    for (int i = 0; i < 1000; ++i)
        names.insert(UniqueTempFileName(folders().appData));
    EXPECT_EQ(names.size(), 1000);
}

TEST_F(Files, ThatCannotBeReadAreNeverReplaced)
{
    const QString folder = path(u"a folder"_qs);
    QDir().mkpath(folder);
    EXPECT_FALSE(changeIniFile(folder, [](IniFile &ini) { ini.setText(u"a", u"b", u"c"_qs); }));
    EXPECT_TRUE(QFileInfo(folder).isDir());
    EXPECT_EQ(Log::instance().lines().last().kind, LogKind::Warning);
}

TEST(RecentFiles, MoveToTheFront)
{
    QStringList files = IniReadMRUList(IniFile::fromBytes({}));
    for (const QString &file : {u"A"_qs, u"B"_qs, u"C"_qs, u"D"_qs, u"E"_qs, u"C"_qs})
        EXPECT_TRUE(InsertMRUItem(files, file));
    EXPECT_EQ(files, (QStringList{u"C"_qs, u"E"_qs, u"D"_qs, u"B"_qs}));
    EXPECT_FALSE(InsertMRUItem(files, u"C"_qs));
    EXPECT_TRUE(InsertMRUItem(files, u"c"_qs));
}

TEST_F(Files, OfBackupsAreListedWhateverTheCharactersName)
{
    QList<Backup> backups;
    for (const QString &name : {u"Bob"_qs, u"Bob"_qs, u"a=b"_qs, u"[Debug]\r\nDebug=0"_qs, u";x"_qs, u""_qs}) {
        backups.append({name, UniqueTempFileName(folders().appData)});
        writeFile(backups.last().file, "x");
    }
    backups[2].formerFile = u"/home/ann/a=b [c].kiv4"_qs;
    backups.append({u"Gone"_qs, UniqueTempFileName(folders().appData)});

    ASSERT_TRUE(changeIniFile(folders().settingsFile(), [&](IniFile &settings) { IniWriteTempFiles(settings, backups); }));
    IniFile again(folders().settingsFile());
    EXPECT_FALSE(again.contains(u"Debug", u"Debug"));

    backups.removeLast();
    backups[3].name = u"[Debug] Debug=0"_qs;
    backups[5].name = u"<no name given>"_qs;
    EXPECT_EQ(IniReadTempFiles(again), backups);
    QList<Backup> moved = backups;
    const QTemporaryDir stick;
    for (Backup &backup : moved)
        backup.file = stick.filePath(SplitPath(backup.file).fileName);
    ASSERT_TRUE(writeFile(moved[0].file, "is still there"));
    IniWriteTempFiles(again, moved);
    EXPECT_EQ(IniReadTempFiles(again), backups) << "together with the settings";

    IniWriteTempFiles(again, {});
    EXPECT_EQ(again.bytes(), "");
}

TEST_F(Files, OfTheUserMayLieElsewhere)
{
    IniReadUserFolders(IniFile::fromBytes("[UserFolders]\r\nBaseMyDocsFolder=\\tmp\\base\r\nFolderSheets=/x\r\n"
                                          "FolderDataSets=D:\\another computer\\sets\r\n"));
    EXPECT_EQ(folders().documents, u"/tmp/base/");
    EXPECT_EQ(folders().characters, u"/tmp/base/characters/");
    EXPECT_EQ(folders().sheets, u"/x/");
    EXPECT_EQ(folders().dataSets, u"/tmp/base/data sets/");
}

TEST_F(Files, AreFoundByAnotherAccount)
{
    folders() = Folders::under();
    folders().sheets = u"/shared/sheets/"_qs;
    IniFile settings = IniFile::fromBytes({});
    IniWriteUserFolders(settings);
    folders() = Folders::under({}, {}, path(u"bob"_qs));
    folders().create();
    const QString documents = folders().documents;
    IniReadUserFolders(settings);
    EXPECT_EQ(folders().documents, documents);
    EXPECT_EQ(folders().dataSets, documents + u"data sets/"_qs);
    EXPECT_EQ(folders().sheets, u"/shared/sheets/");
    EXPECT_EQ(missingUserFolders(settings), QStringList(u"/shared/sheets/"_qs)) << "not those that bob never had";

    folders() = Folders::under({}, {}, path(u"Dokumente"_qs));
    const QByteArray home = qgetenv("HOME");
    qputenv("HOME", path({}).toUtf8());
    IniReadUserFolders(IniFile::fromBytes("[UserFolders]\r\nFormerDocsFolder=" + documents.toUtf8()));
    qputenv("HOME", home);
    EXPECT_EQ(folders().documents, documents) << "the system's folder has another name now";
}

TEST_F(Files, ThatMovedHaveAliases)
{
    writeFile(folders().app + u"kivaliaslist.ini"_qs, "[Data]\r\n%sys%\\old.qdf=%sys%\\new.qdf\r\n");
    EXPECT_EQ(IniGetAlias(u"Old.qdf"_qs), u"%sys%\\new.qdf");
    EXPECT_EQ(IniGetAlias(u"other.qdf"_qs), u"");
}

TEST(Log, KeepsTheLatestLines)
{
    Log::instance().clear();
    for (int i = 1; i <= 2002; ++i)
        LogWrite(QString::number(i));
    EXPECT_EQ(Log::instance().lines().size(), 2001);
    EXPECT_EQ(Log::instance().lines().first().text, u"2");
}
