#include "celltext.h"
#include "datafilereader.h"
#include "kivsystem.h"

#include <gtest/gtest.h>

static clsSystemItem &itemFrom(KIVSystem &library, int type, QStringView tags)
{
    clsSystemItem &item = library.newItem(type);
    item.NewTagList(tags);
    return item;
}

TEST(SystemItem, KeepsTagsAsTheyWereGiven)
{
    KIVSystem library;
    clsSystemItem &item = itemFrom(library, 6, u"name(A),nameext(B),x(a(b)c),cost(1),COST(2), page (5),junk,cat(Skills)");
    EXPECT_EQ(item.TagList(), u",name(A),nameext(B),cat(Skills),x(a(b)c),cost(1),cost(2),page (5)");
    EXPECT_EQ(item.TagItem(u"X"), u"a(b)c");
    EXPECT_EQ(item.TagItem(u"page"), u"");
    item.setTagItem(u"Page", u" B12 ");
    item.setTagItem(u"cost", u"3");
    item.setTagItem(u"nameext", u"");
    item.DeleteTag(u"cat");
    EXPECT_EQ(item.TagList(), u",name(A),cat(Skills),x(a(b)c),cost(3),cost(2),page (5),Page(B12)");
}

TEST(SystemItem, SegmentsNeverChangeNames)
{
    KIVSystem library;
    clsSystemItem &item = itemFrom(library, 6, u"name(A),cat(Bar),initmods(x)");
    EXPECT_FALSE(item.TagListSegmentReplace(u"name(X),cost(5)"));
    EXPECT_TRUE(item.TagListSegmentInsert(u"cat(Foo),cat(bar),initmods(y, z)"));
    EXPECT_FALSE(item.TagListSegmentReplace(u"cat(a(b)")); // would swallow what follows
    EXPECT_EQ(item.TagList(), u",name(A),cat(Bar, Foo),initmods(x|y, z),cost(5)");
}

TEST(SystemItem, IsReadOnlyInACompleteLibrary)
{
    KIVSystem library;
    clsSystemItem &item = itemFrom(library, 6, u"name(A),cost(1)");
    library.Items.add(&item);
    library.setComplete();
    item.setTagItem(u"name", u"B");
    item.NewTagList(u"cost(2)");
    item.DeleteTag(u"cost");
    EXPECT_FALSE(item.TagListSegmentReplace(u"cost(2)"));
    EXPECT_EQ(item.TagList(), u",name(A),cat(),cost(1)");
}

struct RowCase
{
    const char *name;
    int type;
    QStringView tags;
    QStringView row;
    QStringView shortRow;
};

class Rows : public testing::TestWithParam<RowCase>
{ };

TEST_P(Rows, Show)
{
    KIVSystem library;
    const clsSystemItem &item = itemFrom(library, GetParam().type, GetParam().tags);
    EXPECT_EQ(item.DisplayString(), GetParam().row);
    EXPECT_EQ(item.DisplayStringShort(), GetParam().shortRow);
}

INSTANTIATE_TEST_SUITE_P(
    Items, Rows,
    testing::Values(RowCase{"Attribute", 1, u"name(ST)", u"\t", u"\t"},
                    RowCase{"OneCost", 2, u"name(A),cost(5)", u"\tA\t5", u"\tA\t5"},
                    RowCase{"EndlessCost", 2, u"name(A),cost(5/10/15)", u"\tA\t5/10/15/+", u"\tA\t5/10/15/+"},
                    RowCase{"CostWithLimit", 2, u"name(A),cost(5/10/15),upto(3)", u"\tA\t5/10/15", u"\tA\t5/10/15"},
                    RowCase{"CostBeyondTheList", 2, u"name(A),cost(5/10/15),upto(5)", u"\tA\t5/10/15/+", u"\tA\t5/10/15/+"},
                    RowCase{"Skill", 6, u"name(Engineer),nameext(Ships),tl(7),type(IQ/H)", u"\tEngineer/TL (Ships), IQ/H",
                            u"\tEngineer/TL (Ships)\tIQ/H"},
                    RowCase{"Spell", 7, u"name(Light),type(IQ/H)", u"\tLight, IQ/H", u"\tLight\tIQ/H"},
                    RowCase{"Equipment", 8, u"name(Axe),basecost(50),displayweight(4 lb),baseweight(4)", u"\tAxe\t50\t4 lb",
                            u"\tAxe\t50"},
                    RowCase{"Template", 9, u"name(Knight),cost(9),points(90)", u"\tKnight\t90", u"\tKnight\t90"}),
    [](const auto &info) { return info.param.name; });

TEST(ListColumns, QuotedTextStandsBetweenFields)
{
    const ListColumn column{u"name\" | \"page"};
    EXPECT_EQ(column.text([](QStringView field) { return field.toString().toUpper(); }), u"NAME | PAGE");
}

TEST(EditLists, LetTheUserChangeColumnsByTheirFields)
{
    const auto editableHeadings = [](int type) {
        QStringList headings;
        for (const EditedTag &tag : editedTags(type)) {
            if (tag.isEditable)
                headings += tag.heading.toString();
        }
        return headings.join(u' ').toStdString();
    };
    EXPECT_EQ(editableHeadings(1), "name abbreviation basevalue minscore maxscore step up down gives mainwin");
    EXPECT_EQ(editableHeadings(8),
              "name nameext cat load count mode weaponst damtype damage reach basecost baseweight acc 1/2d max rof "
              "shots st bulk rcl lc skillused description notes page gms");
    EXPECT_EQ(editableHeadings(9), "name nameext cat cost bonuslevels Upto needs taboo gives description notes page gms");
}

TEST(Library, FindsItemsByName)
{
    KIVSystem library;
    DataFileReader(library).read(u"[ADS]\nAcrobatics, 5\n[SKILLS]\nAcrobatics (Fast), DX/H\nAcrobatics, DX/H\nClimbing, DX/A"_qs,
                                 {});
    const auto found = [&](int position) {
        const clsSystemItem *item = library.Items.at(position);
        return item ? item->collectionKey() : QString();
    };
    EXPECT_EQ(found(library.ItemPositionByNameAndExt(u"acrobatics", 6)), u"6Acrobatics");
    EXPECT_EQ(found(library.ItemPositionByNameAndExt(u"Acrobatics (FAST)", 6)), u"6Acrobatics (Fast)");
    EXPECT_EQ(found(library.ItemPositionByNameAndExt(u"Acrobatics (Fast)", 0)), u"6Acrobatics"); // the middle one
    EXPECT_EQ(found(library.ItemPositionByNameAndExt(u"Acrobatics", 7)), u"");
    EXPECT_EQ(found(library.ItemPositionByNameOnly(u"Acrobatics (Fast)", 2)), u"2Acrobatics");
    EXPECT_EQ(library.GetAllItems(u"Acrobatics", 6).size(), 2);
    EXPECT_EQ(library.GetAllItems(u"Acrobatics", 0).size(), 3);
    EXPECT_EQ(KIVSystem::FullTagList().size(), 37);
}
