#include "windows.h"

#include <QLineEdit>
#include <QMainWindow>
#include <QMdiArea>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

// Whoever goes from window to window finds the keyboard where he left it.
TEST(ChildWindows, KeepTheirFocus)
{
    QMainWindow frame;
    QMdiArea area;
    frame.setCentralWidget(&area);
    Windows windows(area);
    for (const int number : {Windows::Skills, Windows::Spells}) {
        windows.setMaker(number, [] {
            auto *window = new QWidget;
            auto *layout = new QVBoxLayout(window);
            for (const QString &name : {u"first"_qs, u"second"_qs, u"third"_qs, u"fourth"_qs}) {
                auto *box = new QLineEdit;
                box->setObjectName(name);
                layout->addWidget(box);
            }
            window->setFocusProxy(layout->itemAt(1)->widget());
            return window;
        });
    }
    frame.resize(600, 400);
    frame.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&frame));
    const auto focus = [] { return QApplication::focusWidget() ? QApplication::focusWidget()->objectName() : QString(); };
    windows.open(Windows::Skills);
    EXPECT_EQ(focus(), u"second");
    for (int round = 0; round < 3; ++round) {
        windows.open(Windows::Spells);
        EXPECT_EQ(focus(), u"second");
        windows.open(Windows::Skills);
        EXPECT_EQ(focus(), u"second");
    }
    windows.widget(Windows::Skills)->findChild<QWidget *>(u"fourth"_qs)->setFocus();
    windows.open(Windows::Spells);
    windows.open(Windows::Skills);
    EXPECT_EQ(focus(), u"fourth");
    for (const Qt::KeyboardModifiers keys : {Qt::KeyboardModifiers(Qt::ControlModifier), Qt::ControlModifier | Qt::ShiftModifier}) {
        QTest::keyClick(QApplication::focusWidget(), keys & Qt::ShiftModifier ? Qt::Key_Backtab : Qt::Key_Tab, keys);
        EXPECT_EQ(windows.active(), Windows::Spells);
        EXPECT_EQ(focus(), u"second");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab, Qt::ControlModifier);
        EXPECT_EQ(focus(), u"fourth");
    }
    windows.open(Windows::Spells);
    windows.closeByUser(Windows::Spells);
    QApplication::processEvents();
    EXPECT_EQ(focus(), u"fourth") << "the other one, as it was left";
    frame.takeCentralWidget();
}
