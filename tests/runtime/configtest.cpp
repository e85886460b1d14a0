#include "config.h"

#include "inifile.h"

#include <gmock/gmock.h>

TEST(Config, BeginsWithTheDefaults)
{
    const Config config;
    EXPECT_EQ(config.BasePoints, 150);
    EXPECT_EQ(config.DisadLimit, -75);
    EXPECT_TRUE(config.RefuseDupes[ItemTypes::Attribute]);
    EXPECT_FALSE(config.Combo[ItemTypes::Attribute]);
    EXPECT_EQ(config.SysWidth[ItemTypes::Template], 45);
    EXPECT_EQ(config.AlternateQCS, QStringList{folders().sheets + u"text layout.qcs"_qs});
    EXPECT_EQ(config.NeedsDefaultLevelSkills, Money::fromWhole(1));
}

TEST(Config, TakesOnlyWhatTheFileHas)
{
    Config config;
    config.read(IniFile::fromBytes("[RunOptions]\r\nBasePoints=250\r\nDefaultTL=99999999999\r\n[Folders]\r\n"
                                   "NumAltQCS=3\r\nAlternateQCS1=a\r\nDataSetPath=C:\\another computer\\\r\n[NeedsChecking]\r\n"
                                   "NeedsDefaultLevelSkills= 2.5\r\nNeedsDefaultLevelAds=abc\r\n"
                                   "[HiddenItems]\r\nStatShowHidden=-1\r\n"));
    EXPECT_EQ(config.BasePoints, 250);
    EXPECT_EQ(config.DefaultTL, 3);
    EXPECT_EQ(config.AlternateQCS, (QStringList{u"a"_qs, u""_qs, u""_qs}));
    EXPECT_EQ(config.NeedsDefaultLevelSkills, Money::fromUnits(25'000));
    EXPECT_EQ(config.NeedsDefaultLevelAds, Money());
    EXPECT_TRUE(config.ShowHidden[ItemTypes::Attribute]);
    EXPECT_EQ(config.DataSetPath, folders().dataSets);
}

TEST(Config, WritesWhatItReads)
{
    Config config;
    config.RefuseDupes[ItemTypes::Equipment] = false;
    config.ChosenPrinter = QString(400, u'x');
    config.AlternateQCS.clear();
    IniFile ini = IniFile::fromBytes({});
    config.write(ini);
    EXPECT_TRUE(ini.bytes().startsWith("[RunOptions]\r\nAutoAddNeeds=-1\r\nSysSpellsNeedsFilter=0\r\n"));
    EXPECT_THAT(ini.bytes().toStdString(), testing::HasSubstr("NeedsDefaultLevelStats= 1\r\n"));

    const Folders former = folders();
    folders().dataSets = u"/home/bob/sets/"_qs;
    Config other;
    other.read(ini);
    EXPECT_EQ(other.DataSetPath, folders().dataSets) << "another account has its own";
    folders() = former;
    EXPECT_FALSE(other.RefuseDupes[ItemTypes::Equipment]);
    EXPECT_EQ(other.ChosenPrinter, config.ChosenPrinter);
    EXPECT_TRUE(other.AlternateQCS.isEmpty());
}
