#include "exporting.h"
#include "folders.h"
#include "log.h"
#include "ownfolders.h"
#include "program.h"
#include "textfile.h"

#include <gtest/gtest.h>

#include <QRegularExpression>

namespace {

/// What readers copy from the reference for authors has to run.
struct HelpExamples : testing::Test
{
    /// Those that hold this text.
    QStringList examples(const QString &part) const
    {
        static const QRegularExpression example(u"<pre>(.*?)</pre>"_qs, QRegularExpression::DotMatchesEverythingOption);
        const QString page = ReadTextFile(folders().app + u"help/index_reference.html"_qs);
        QStringList found;
        for (auto matches = example.globalMatch(page); matches.hasNext();) {
            QString text = matches.next().captured(1);
            text.replace(u"&lt;"_qs, u"<"_qs).replace(u"&gt;"_qs, u">"_qs).replace(u"&amp;"_qs, u"&"_qs);
            if (text.contains(part))
                found += text;
        }
        return found;
    }

    OwnFolders user;
    std::unique_ptr<TraitPrompts> prompts = standardErrorPrompts();
    Program program{StartArguments::read({u"/export="_qs}), *prompts};
};

}

TEST_F(HelpExamples, DataFileBringsATraitOfEachKind)
{
    const QStringList files = examples(u"[ADVANTAGES]"_qs);
    const QStringList sets = examples(u"files("_qs);
    ASSERT_EQ(files.size(), 1);
    ASSERT_EQ(sets.size(), 1);
    writeFile(folders().dataFilesUser + u"House.qdf"_qs, files[0].toUtf8());
    writeFile(folders().dataSets + u"house.qds"_qs, sets[0].toUtf8());
    Log::instance().clear();
    ASSERT_TRUE(program.loadDataSet(folders().dataSets + u"house.qds"_qs));
    for (const LogEntry &entry : Log::instance().lines())
        EXPECT_EQ(entry.kind, LogKind::Normal) << qPrintable(entry.text);

    program.loader.CreateNewCharacter();
    KIVCharacter &character = *program.characters.current();
    const auto traitOf = [&](QStringView name, int type) -> const clsItem * {
        const int position = character.itemByNameAndExt(name, type);
        return position < 0 ? nullptr : character.Items.at(position);
    };
    EXPECT_TRUE(traitOf(u"Luck", ItemTypes::Attribute));
    for (const QStringView key :
         {u"2Fast Healer", u"3Afraid of Clocks", u"4Talks to Clocks", u"5Always on Time", u"7Stop Clock", u"9Clockmaker"})
        EXPECT_GT(character.AddItemFromSystem(key.toString()), 0) << qPrintable(key.toString());
    const clsItem *skill = traitOf(u"Clock Making", ItemTypes::Skill);
    ASSERT_TRUE(skill);
    EXPECT_EQ(skill->Level, 13);
    EXPECT_TRUE(traitOf(u"Pocket Clock", ItemTypes::Equipment));
}

TEST_F(HelpExamples, SheetsRun)
{
    ASSERT_TRUE(program.loadDataSet(program.chosenDataSet()));
    ASSERT_TRUE(program.loader.load(folders().characters + u"Hedda Varn, warrior.kiv4"_qs));
    const QStringList sheets = examples(u"'VBScript"_qs);
    ASSERT_EQ(sheets.size(), 3);
    for (const QString &sheet : sheets) {
        SCOPED_TRACE(qPrintable(sheet));
        Exporter exporter(program.characters, program.config, *prompts, program.optionSets, program.printer);
        exporter.unattended = true;
        exporter.ExportSheet = folders().sheets + u"example%1.qcs"_qs.arg(sheets.indexOf(sheet));
        writeFile(exporter.ExportSheet, sheet.toUtf8());
        EXPECT_EQ(exporter.Export(u"HTML"_qs).problem, u"");
        const QString text = ReadTextFile(exporter.ExportText(u".txt"_qs).file);
        EXPECT_TRUE(text.startsWith(sheet.contains(u"Infobox"_qs) ? u"{{Infobox|name=Hedda Varn}}"_qs : u"Hedda Varn"_qs))
            << qPrintable(text);
        EXPECT_TRUE(text.contains(u"Sword"_qs, Qt::CaseInsensitive));
    }
}
