#include "datafilelines.h"

#include <QStringList>

#include <gtest/gtest.h>

struct LinesCase
{
    const char *name;
    QStringView text;
    QStringView lines; ///< separated by "~"
};

class DataFileLinesOf : public testing::TestWithParam<LinesCase>
{ };

TEST_P(DataFileLinesOf, Reads)
{
    DataFileLines lines(GetParam().text.toString());
    QStringList read;
    while (!lines.atEnd())
        read += lines.next().toString();
    EXPECT_EQ(read.join(u'~'), GetParam().lines);
}

INSTANTIATE_TEST_SUITE_P(
    Texts, DataFileLinesOf,
    testing::Values(LinesCase{"AnyLineBreak", u" a\r\nb\rc\n", u"a~b~c"},
                    LinesCase{"CommaGoesOnWithABlank", u"name1, cost(5),\n  cat(A)\nb", u"name1, cost(5), cat(A)~b"},
                    LinesCase{"OnlyTheLastMarkCounts", u"a,_\nb", u"a,b"},
                    LinesCase{"UnderscoreVanishes", u"abc_\ndef\nabc _\ndef", u"abcdef~abc def"},
                    LinesCase{"BarStays", u"a|\nb", u"a|b"}, LinesCase{"BlankLineDoesNotEndIt", u"a,\n\nb", u"a, b"},
                    LinesCase{"NoSectionJoinsALine", u"a,\n\n[Skills]\nb _\n[x]\nc,\n[SKILLS", u"a~[Skills]~b [x]~c, [SKILLS"},
                    LinesCase{"EndOfTextCompletesALine", u"a\nb,", u"a~b,"}, LinesCase{"EndAfterUnderscore", u"a_", u"a"},
                    LinesCase{"TabsAndNullsAreBlanks", u"\ta\tb\t", u"a b"},
                    LinesCase{"CommentBehindABlank", u"Skill, type(IQ/H) // note", u"Skill, type(IQ/H)"},
                    LinesCase{"CommentBehindAMark", u"a, // note\nb", u"a, b"},
                    LinesCase{"OnlyTheFirstSlashesCount", u"a//b // note\nc//d,\ne // note", u"a//b // note~c//d, e // note"},
                    LinesCase{"WholeLineComments", u"* one\n// two\nx", u"~~x"},
                    LinesCase{"StarInsideALine", u"a,\n* b", u"a, * b"}, LinesCase{"SlashesAcrossAJoint", u"a /_\n/ b", u"a"}),
    [](const auto &info) { return info.param.name; });

TEST(DataFileLines, AnEndlessLineIsReadInOneGo)
{
    DataFileLines lines(u"a//b,\n"_qs.repeated(200'000));
    EXPECT_EQ(lines.next().size(), 200'000 * 6 - 1);
    EXPECT_TRUE(lines.atEnd());
}
