#include "pageview.h"

#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <QWheelEvent>

#include <gtest/gtest.h>

namespace {

PageDocument documentOf(int pages, QSizeF paper = {12240, 15840})
{
    PageDocument document;
    for (int i = 0; i < pages; ++i) {
        document.pages.push_back(std::make_shared<Page>());
        document.pages.back()->width = paper.width();
        document.pages.back()->height = paper.height();
        document.pages.back()->items.push_back(
            Shape{.kind = Shape::Kind::Rectangle, .box = {1440, 1440, 1440, 720}, .brush = {qRgb(200, 0, 0), 0}});
    }
    return document;
}

struct ShownView : PageView
{
    explicit ShownView(int pages)
    {
        resize(1000, 800);
        showDocument(documentOf(pages));
        show();
        QCoreApplication::sendPostedEvents();
    }
    void wheel(int delta, Qt::KeyboardModifiers modifiers)
    {
        const QPoint at = viewport()->rect().center();
        QWheelEvent event(at, viewport()->mapToGlobal(at), {}, {0, delta}, Qt::NoButton, modifiers, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(viewport(), &event);
    }
};

} // namespace

TEST(PageView, KeepsThePercentageOfTheUserWithinBounds)
{
    ShownView view(3);
    EXPECT_EQ(view.zoomMode(), PageView::WholePage);
    const double whole = view.zoom();
    EXPECT_LT(whole, 80);
    view.setZoomMode(PageView::Percentage);
    EXPECT_DOUBLE_EQ(view.zoom(), whole);
    view.setZoomMode(PageView::PageWidth);
    EXPECT_GT(view.zoom(), 110);
    for (const auto &[typed, kept] : {std::pair{130.0, 130.0}, {0.0, 130.0}, {-5.0, 130.0}, {100000.0, 800.0}, {1.0, 10.0}}) {
        view.setZoom(typed);
        EXPECT_DOUBLE_EQ(view.zoom(), kept) << typed;
        EXPECT_EQ(view.zoomMode(), PageView::Percentage);
    }
    view.setZoomMode(7);
    EXPECT_DOUBLE_EQ(view.zoom(), 10);
}

TEST(PageView, TellsOfZoomingByTheUserOnly)
{
    ShownView view(1);
    QSignalSpy zoomed(&view, &PageView::zoomedByUser);
    view.setZoom(90);
    view.setZoomMode(PageView::PageWidth);
    EXPECT_TRUE(zoomed.isEmpty());
    view.wheel(120, Qt::ControlModifier);
    EXPECT_EQ(zoomed.size(), 1);
    EXPECT_DOUBLE_EQ(view.zoom(), std::round(view.zoom()));
    EXPECT_EQ(view.zoomMode(), PageView::Percentage);
    for (int i = 0; i < 40; ++i)
        view.wheel(-120, Qt::ControlModifier);
    EXPECT_DOUBLE_EQ(view.zoom(), 10);
}

TEST(PageView, FindsPlacesBothWays)
{
    ShownView view(7);
    for (const double percent : {25, 50, 100, 333}) {
        view.setZoom(percent);
        for (const int page : {1, 4, 7}) {
            const PageView::Place place{page, {3000, 9000, 1500, 300}};
            view.bringIntoView(place);
            const QRect rect = view.rectOf(place);
            EXPECT_TRUE(view.viewport()->rect().contains(rect)) << percent << " " << page;
            EXPECT_NEAR(rect.width(), percent, 1);
            const PageView::Place found = view.placeAt(rect.topLeft());
            EXPECT_EQ(found.page, page);
            EXPECT_NEAR(found.box.x(), 3000, 1500 / percent);
            EXPECT_NEAR(found.box.y(), 9000, 1500 / percent);
        }
    }
    EXPECT_EQ(view.placeAt({-5000, 3}).page, 0);
    EXPECT_TRUE(view.rectOf({8, {0, 0, 10, 10}}).isEmpty());
    view.showDocument({});
    EXPECT_EQ(view.placeAt({300, 300}).page, 0);
    EXPECT_EQ(view.page(), 0);
}

TEST(PageView, PutsThePageAskedForFirst)
{
    ShownView view(7);
    view.setZoomMode(PageView::TwoPages);
    EXPECT_EQ(view.pagesShown(), 2);
    for (int page = 1; page <= 7; ++page) {
        view.setPage(page);
        EXPECT_EQ(view.page(), page);
        EXPECT_EQ(view.pagesShown(), page == 7 ? 1 : 2);
        const QRect rect = view.rectOf({page, {0, 0, 12240, 15840}});
        EXPECT_TRUE(view.viewport()->rect().contains(rect)) << page;
        EXPECT_LT(rect.right(), view.viewport()->rect().center().x() + 1);
    }
    view.setPage(99);
    EXPECT_EQ(view.page(), 7);
    view.setPage(-3);
    EXPECT_EQ(view.page(), 1);

    view.setPage(5);
    view.resize(700, 500);
    QCoreApplication::sendPostedEvents();
    EXPECT_EQ(view.page(), 5);
    view.setZoomMode(PageView::WholePage);
    EXPECT_EQ(view.page(), 5);
}

TEST(PageView, BeginsAtTheTopWhateverWasSetBefore)
{
    PageView view;
    view.setZoomMode(PageView::WholePage);
    view.showDocument(documentOf(3));
    view.resize(900, 700);
    view.show();
    EXPECT_EQ(view.page(), 1);
    EXPECT_EQ(view.verticalScrollBar()->value(), 0);
}

TEST(PageView, TurnsPagesWithKeysAndSaysWhenThereIsNone)
{
    ShownView view(2);
    QSignalSpy past(&view, &PageView::turnedPastEnd);
    QTest::keyClick(&view, Qt::Key_PageDown);
    EXPECT_EQ(view.page(), 2);
    EXPECT_TRUE(past.isEmpty());
    QTest::keyClick(&view, Qt::Key_PageDown);
    ASSERT_EQ(past.size(), 1);
    EXPECT_EQ(past[0][0].toInt(), 1);
    QTest::keyClick(&view, Qt::Key_Home);
    QTest::keyClick(&view, Qt::Key_PageUp);
    ASSERT_EQ(past.size(), 2);
    EXPECT_EQ(past[1][0].toInt(), -1);
}

TEST(PageView, ScrollsWidgetsAlongWithTheirPlace)
{
    ShownView view(3);
    view.setZoom(100);
    const PageView::Place place{1, {1440, 2880, 1440, 300}};
    QWidget editor(view.viewport());
    QObject::connect(&view, &PageView::moved, &editor, [&] { editor.setGeometry(view.rectOf(place)); });
    editor.setGeometry(view.rectOf(place));
    const int top = editor.y();
    view.verticalScrollBar()->setValue(100);
    EXPECT_EQ(editor.y(), top - 100);
    EXPECT_EQ(editor.geometry(), view.rectOf(place));
    view.setZoom(200);
    EXPECT_EQ(editor.geometry(), view.rectOf(place));
}

TEST(PageView, SaysWhereItWasPressed)
{
    ShownView view(1);
    QList<PageView::Place> places;
    QObject::connect(&view, &PageView::pressed, [&](const PageView::Place &place) { places += place; });
    const QRect target = view.rectOf({1, {7200, 3600, 0, 0}});
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, target.topLeft());
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, {2, 2});
    ASSERT_EQ(places.size(), 2);
    EXPECT_EQ(places[0].page, 1);
    EXPECT_NEAR(places[0].box.x(), 7200, 30);
    EXPECT_EQ(places[1].page, 0);
    EXPECT_FALSE(view.hasFocus());
}
