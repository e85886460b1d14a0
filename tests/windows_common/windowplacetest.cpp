#include "windowplace.h"

#include "folders.h"
#include "inifile.h"

#include <QGuiApplication>
#include <QScreen>
#include <QTemporaryDir>
#include <QWidget>

#include <gtest/gtest.h>

namespace {

class WindowPlaces : public testing::Test
{
protected:
    WindowPlaces() { folders().appData = home.path() + u'/'; }
    ~WindowPlaces() override { folders() = Folders::under(); }

    QTemporaryDir home;
    const WindowPlace place{u"WindowPos"_qs, u"Preview"_qs};
};

} // namespace

TEST_F(WindowPlaces, ComeBackWithTheirLastNormalSize)
{
    QWidget window;
    window.setGeometry(100, 50, 400, 300);
    window.show();
    window.showMaximized();
    place.save(window);
    const IniFile settings(folders().settingsFile());
    EXPECT_EQ(settings.number(u"WindowPos", u"PreviewState"), 2);
    EXPECT_EQ(settings.number(u"WindowPos", u"PreviewWidth"), 6000);

    QWidget again;
    place.restore(again);
    EXPECT_TRUE(again.isMaximized());
    again.setWindowState(Qt::WindowNoState);
    again.show();
    EXPECT_EQ(again.geometry(), QRect(100, 50, 400, 300));
}

TEST_F(WindowPlaces, MoveOntoAScreenThatIsThere)
{
    ASSERT_TRUE(changeIniFile(folders().settingsFile(), [](IniFile &settings) {
        for (const auto &[key, twips] : {std::pair{u"PreviewTop", -90000},
                                         {u"PreviewLeft", 900000},
                                         {u"PreviewWidth", 6000},
                                         {u"PreviewHeight", 900000},
                                         {u"PreviewState", 1}})
            settings.setNumber(u"WindowPos", key, twips);
    }));
    QWidget window;
    place.restore(window, true);
    EXPECT_FALSE(window.isMaximized());
    EXPECT_FALSE(window.isMinimized());
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    EXPECT_TRUE(screen.contains(window.geometry()));
    EXPECT_EQ(window.width(), 400);

    window.show();
    window.resize(500, window.height());
    place.save(window);
    const IniFile settings(folders().settingsFile());
    EXPECT_EQ(settings.number(u"WindowPos", u"PreviewHeight"), 900000) << "for a larger screen";
    EXPECT_EQ(settings.number(u"WindowPos", u"PreviewWidth"), 7500);
}

TEST_F(WindowPlaces, AreMaximizedAtFirstWhereAskedFor)
{
    QWidget window;
    place.restore(window, true);
    EXPECT_TRUE(window.isMaximized());
}
