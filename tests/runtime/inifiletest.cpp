#include "inifile.h"

#include <gmock/gmock.h>

static const QByteArray sample = "; mine\r\n[One]\r\na=1\nB = \" x \" \r\nbroken\r\n\r\n[two]\r\nc=-75x\r\nd=abc";

TEST(IniFile, ReadsValues)
{
    const IniFile ini = IniFile::fromBytes(sample);
    EXPECT_EQ(ini.text(u"one", u"A"), u"1");
    EXPECT_EQ(ini.text(u"ONE", u"b"), u" x ");
    EXPECT_EQ(ini.text(u"one", u"c", u"none"_qs), u"none");
    EXPECT_EQ(ini.number(u"two", u"c", 5), -75);
    EXPECT_EQ(ini.number(u"two", u"d", 5), 0);
    EXPECT_EQ(ini.number(u"two", u"e", 5), 5);
    EXPECT_EQ(ini.entries(u"One").size(), 2);
}

TEST(IniFile, KeepsEveryLineThatItDoesNotChange)
{
    IniFile ini = IniFile::fromBytes(sample);
    ini.setText(u"one", u"A", u"1"_qs);
    EXPECT_EQ(ini.bytes(), sample);
    ini.setText(u"one", u"A", u"2"_qs);
    ini.setText(u"One", u"new", u"\"q\""_qs);
    ini.setText(u"three", u"x", u"a\r\n[two]"_qs);
    EXPECT_EQ(ini.bytes(),
              "; mine\r\n[One]\r\na=2\nB = \" x \" \r\nbroken\r\nnew=\"\"q\"\"\r\n\r\n"
              "[two]\r\nc=-75x\r\nd=abc\r\n[three]\r\nx=a [two]\r\n");
    EXPECT_EQ(ini.text(u"one", u"new"), u"\"q\"");
}

TEST(IniFile, FindsEveryNameThatItWrote)
{
    IniFile ini = IniFile::fromBytes("");
    const QString section = u"plan [A4].qcs:Print [A4]"_qs;
    const QStringList keys{u"k=v"_qs, u"[x]"_qs, u"; note"_qs, u"a\nb"_qs, u" = "_qs};
    for (int run = 0; run < 2; ++run) {
        for (const QString &key : keys)
            ini.setText(section, key, key);
    }
    EXPECT_EQ(ini.sections(), QStringList{section});
    EXPECT_EQ(ini.entries(section).size(), 4) << ini.bytes().toStdString();
    for (const QString &key : keys.first(4))
        EXPECT_FALSE(ini.text(section, key).isEmpty()) << qPrintable(key);
}

TEST(IniFile, BecomesUtf8OnlyWhenAValueNeedsIt)
{
    IniFile ini = IniFile::fromBytes("[a]\r\nx=\xFC\r\n");
    ini.setText(u"a", u"y", u"\u20AC"_qs);
    EXPECT_EQ(ini.bytes(), "[a]\r\nx=\xFC\r\ny=\x80\r\n");
    ini.setText(u"a", u"y", u"\u0416"_qs);
    EXPECT_EQ(ini.bytes(), "\xEF\xBB\xBF[a]\r\nx=\xC3\xBC\r\ny=\xD0\x96\r\n");
    EXPECT_EQ(ini.text(u"a", u"x"), u"\u00FC");
}

TEST(IniFile, RemovesAndReplacesSections)
{
    IniFile ini = IniFile::fromBytes("[a]\r\nx=1\r\n[b]\r\ny=2\r\n[A]\r\nz=3\r\n");
    ini.replaceSection(u"a", {u"q=4"_qs});
    EXPECT_EQ(ini.bytes(), "[b]\r\ny=2\r\n[a]\r\nq=4\r\n");
}
