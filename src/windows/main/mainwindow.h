#pragma once

#include "childwindows.h"
#include "dialogprompts.h"
#include "refresh.h"

#include <QMainWindow>
#include <QPointer>
#include <QTimer>

#include <array>
#include <memory>

class LogWindow;
class PointsBar;
class Program;
class QMdiArea;
class QMenu;
class QTabBar;
class QToolBar;

/// The frame of the program: menus, toolbar, the two tab bars, the points bar, and the ten child windows inside.
class MainWindow : public QMainWindow
{
public:
    MainWindow(Program &program, DialogPrompts &prompts);
    ~MainWindow() override;

    ChildWindows &windows() { return *m_windows; }

    /// Where the window stood last, and which child windows the user closed.
    void restorePlaces();
    void keepPlaces() const;

protected:
    void closeEvent(QCloseEvent *event) override;
    void changeEvent(QEvent *event) override;
    /// Bars are shown and hidden by options and commands, which Qt's own menu knows nothing of.
    QMenu *createPopupMenu() override { return nullptr; }

private:
    void installCommands();
    void buildToolbar();
    void fillSheetMenu(const QString &word, QMenu *menu);
    void arrangeBars();
    void showTabs();
    void showCharacterTabs();
    void closeTabMenu(QTabBar *bar, QPoint position);
    void characterOpened(bool isNew);
    void currentChanged();
    void showChanges(const Refresh::Due &due);
    void showBusy(bool busy);
    void showLog();
    std::shared_ptr<void> showWork(const QString &title);

    Program &m_program;
    DialogPrompts &m_prompts;
    QMdiArea *m_area;
    ChildWindows *m_windows;
    QToolBar *m_toolbar = nullptr;
    QToolBar *m_characterBar = nullptr;
    QToolBar *m_windowBar = nullptr;
    QTabBar *m_characterTabs;
    QTabBar *m_windowTabs;
    PointsBar *m_points;
    QPointer<LogWindow> m_log;
    QTimer m_busyTimer;
    std::array<int, 4> m_arranged{-99}; ///< the options by which the bars were arranged last
    int m_busyDepth = 0;
    int m_busyFrame = 0;
};
