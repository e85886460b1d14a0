#pragma once

#include <QWidget>

struct Desk;
class PageEditing;
class PageView;
class Program;
class QAction;
class QLabel;
class QStackedWidget;
class QToolBar;
class QuickView;
class TraitsBar;

/// The Quick View: the whole character on one page, on which every value can be clicked and changed.
class QuickViewWindow : public QWidget
{
    Q_OBJECT

public:
    explicit QuickViewWindow(Program &program, QWidget *parent = nullptr);
    ~QuickViewWindow() override;

protected:
    bool focusNextPrevChild(bool next) override;
    void closeEvent(QCloseEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void makeToolBar();
    QAction *addTool(const QString &key, const QString &icon, const QString &caption, const QString &tip);
    void showTraitsBar(bool show);
    void zoom(int direction);
    void showZoom();
    bool isCovered() const;
    void showPage();
    void showPageButtons();
    void turnTo(int page);
    void addLibraryTraits(const QStringList &keys);

    Program &m_program;
    QuickView *m_pages;
    PageView *m_view;
    PageEditing *m_editing;
    TraitsBar *m_traits;
    QToolBar *m_tools;
    QAction *m_traitsTool = nullptr;
    QLabel *m_zoomLabel = nullptr;
    QList<QAction *> m_pageTools;
    QLabel *m_problem;
    QLabel *m_panel;
    QStackedWidget *m_area;
    bool m_isOutdated = false; ///< something changed while nobody could see the page
};

/// The Quick View.
void installQuickView(Desk &desk);
