#include "checklist.h"

#include <QSignalSpy>
#include <QTest>

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct CheckLists : testing::Test
{
    CheckLists()
    {
        list.resize(300, 300);
        list.setRows({{{u"a"_qs}}, {{u"b"_qs}, true}, {{u"c"_qs}}, {{u"d"_qs}}, {{u"e"_qs}}});
        list.show();
    }
    QPoint placeOf(int row, int column) const { return list.visualRect(list.model()->index(row, column)).center(); }
    void click(int row, int column) { QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, placeOf(row, column)); }

    CheckList list;
};

} // namespace

TEST_F(CheckLists, HaveNothingToCopyWhenEmpty)
{
    list.setRows({});
    QTest::keyClick(&list, Qt::Key_C, Qt::ControlModifier);
    EXPECT_THAT(list.checkedRows(), IsEmpty());
}

TEST_F(CheckLists, TickByTheBoxOrByASecondClick)
{
    QTest::keyClick(&list, Qt::Key_Space);
    QTest::keyClick(&list, Qt::Key_Space);
    QSignalSpy changes(&list, &CheckList::checkChanged);
    click(3, 1);
    EXPECT_THAT(list.checkedRows(), ElementsAre(1)) << "the first click only selects";
    click(3, 1);
    click(0, 0);
    EXPECT_THAT(list.checkedRows(), ElementsAre(1, 3, 0)) << "in the order of ticking";
    click(0, 0);
    QTest::keyClick(&list, Qt::Key_Space);
    EXPECT_THAT(list.checkedRows(), ElementsAre(1, 3, 0));
    EXPECT_EQ(changes.size(), 4);

    QTest::keyClick(&list, Qt::Key_E); // goes to the row of that name
    QTest::keyClick(&list, Qt::Key_Space);
    EXPECT_THAT(list.checkedRows(), ElementsAre(1, 3, 0, 4));
    list.setColumns(u"48|90%"_qs);
    list.setRows({{{u"SK"_qs, u"Sword"_qs}}, {{u"EQ"_qs, u"Axe"_qs}}, {{u"AD"_qs, u"Ear for Music"_qs}}});
    QTest::keyClick(&list, Qt::Key_E);
    QTest::keyClick(&list, Qt::Key_Space);
    EXPECT_THAT(list.checkedRows(), ElementsAre(2));
    list.setRows({{{u"L 2"_qs, u"Leather Gloves"_qs}}, {{u"AR"_qs, u"Leather Jack"_qs}}});
    QTest::keyClicks(&list, u"leather j"_qs);
    EXPECT_THAT(list.checkedRows(), ElementsAre()) << "the blank belongs to the name";
    QTest::keyClick(&list, Qt::Key_Space);
    EXPECT_THAT(list.checkedRows(), ElementsAre(1));
    QTest::keyClicks(&list, u"l "_qs);
    EXPECT_THAT(list.checkedRows(), ElementsAre(1, 0)) << "no name goes on so";
}

TEST_F(CheckLists, TurnEachBoxThatADragPasses)
{
    QTest::mousePress(list.viewport(), Qt::LeftButton, {}, placeOf(0, 0));
    for (int row = 1; row <= 3; ++row) {
        QMouseEvent move(QEvent::MouseMove, placeOf(row, 0), list.viewport()->mapToGlobal(placeOf(row, 0)), Qt::NoButton,
                         Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(list.viewport(), &move);
    }
    QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, placeOf(3, 0));
    EXPECT_THAT(list.checkedRows(), ElementsAre(0, 2, 3));
    EXPECT_THAT(list.highlightedRows(), ElementsAre(0, 1, 2, 3));
}

TEST_F(CheckLists, LeaveOneTickIfOnlyOneIsWanted)
{
    list.setOneOnly(true);
    QSignalSpy changes(&list, &CheckList::checkChanged);
    click(4, 0);
    EXPECT_THAT(list.checkedRows(), ElementsAre(4));
    EXPECT_EQ(changes.size(), 2);
    click(4, 0);
    EXPECT_THAT(list.checkedRows(), IsEmpty());
}
