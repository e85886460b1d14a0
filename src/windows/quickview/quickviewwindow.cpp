#include "quickviewwindow.h"

#include "answerdialog.h"
#include "childwindows.h"
#include "desk.h"
#include "helpkey.h"
#include "numbers.h"
#include "pageediting.h"
#include "pageview.h"
#include "pictures.h"
#include "quickview.h"
#include "tellbeside.h"
#include "traitediting.h"
#include "traitlist.h"
#include "traitsbar.h"
#include "zoomsteps.h"

#include <QAction>
#include <QApplication>
#include <QDropEvent>
#include <QLabel>
#include <QScrollBar>
#include <QShortcut>
#include <QSplitter>
#include <QStackedWidget>
#include <QToolBar>
#include <QToolButton>
#include <QVBoxLayout>

QuickViewWindow::QuickViewWindow(Program &program, QWidget *parent)
    : QWidget(parent), m_program(program), m_pages(new QuickView(program)), m_view(new PageView),
      m_editing(new PageEditing(program, *m_pages, *m_view)), m_traits(new TraitsBar(program)),
      m_tools(named(u"SmartBand(0)"_qs, new QToolBar(this))), m_problem(plainLabel({})), m_panel(plainLabel({})),
      m_area(new QStackedWidget)
{
    setHelpPage(*this, u"ref_quickviewwindow.html"_qs);
    m_pages->setParent(this);
    setMinimumSize(267, 200);
    for (QLabel *message : {m_problem, m_panel}) {
        message->setTextInteractionFlags(Qt::TextSelectableByMouse);
        message->setMargin(6);
    }
    m_panel->setAlignment(Qt::AlignTop | Qt::AlignLeft);
    setNames(*m_view, u"VSPrinter1"_qs, u"Page"_qs);
    m_view->setZoom(100);
    m_view->viewport()->setAcceptDrops(true);
    m_view->viewport()->installEventFilter(this);
    m_panel->installEventFilter(this);
    m_area->addWidget(m_view);
    m_area->addWidget(m_panel);

    auto *page = named(u"vsePreviewArea"_qs, new QWidget);
    auto *pageColumn = marginless<QVBoxLayout>(page);
    pageColumn->setSpacing(0);
    pageColumn->addWidget(m_problem);
    pageColumn->addWidget(m_area, 1);

    auto *panes = named(u"vsePreviewWindow"_qs, new QSplitter);
    panes->setChildrenCollapsible(false);
    panes->addWidget(m_traits);
    panes->addWidget(page);
    panes->setStretchFactor(1, 1);
    int &barWidth = program.config.TraitBarWidth;
    panes->setSizes({barWidth > 0 ? barWidth : 38 * fontMetrics().averageCharWidth(), 900});
    connect(panes, &QSplitter::splitterMoved, this, [&barWidth](int position) { barWidth = position; });

    makeToolBar();
    auto *column = marginless<QVBoxLayout>(this);
    column->setSpacing(0);
    column->addWidget(m_tools);
    column->addWidget(panes, 1);

    connect(m_pages, &QuickView::redrawn, this, &QuickViewWindow::showPage);
    connect(m_view, &PageView::zoomedByUser, this, &QuickViewWindow::showZoom);
    connect(m_view, &PageView::turnedPastEnd, this, [this](int direction) { turnTo(m_pages->currentPage() + direction); });
    connect(m_traits, &TraitsBar::closed, this, [this] { showTraitsBar(false); });
    connect(&m_traits->list(), &TraitList::chosen, this, [this] { addLibraryTraits(m_traits->list().selectedKeys()); });
    connect(&m_program.refresh, &Refresh::due, this, [this](const Refresh::Due &due) {
        if (!due.page)
            return;
        m_isOutdated = m_pages->UsingSheet() && isCovered(); // a slow sheet would hold up every change
        if (!m_isOutdated)
            m_pages->redraw();
    });
    connect(&m_program.characters, &OpenCharacters::currentChanged, this,
            [this, before = m_program.characters.count()]() mutable {
                const int now = m_program.characters.count();
                if (now <= std::exchange(before, now))
                    return;
                for (QScrollBar *bar : {m_view->horizontalScrollBar(), m_view->verticalScrollBar()})
                    bar->setValue(0); // a new character begins with its name
                if (isAncestorOf(QApplication::focusWidget())) // Enter opens it, and adds no trait from the bar
                    m_view->setFocus();
                setFocusProxy(m_view);
            });
    for (int digit = 0; digit <= 9; ++digit) {
        auto *shortcut = new QShortcut(QKeySequence(Qt::CTRL | Qt::Key(Qt::Key_0 + digit)), this);
        shortcut->setContext(Qt::WidgetWithChildrenShortcut);
        connect(shortcut, &QShortcut::activated, this, [this, position = digit ? digit - 1 : 9] {
            m_editing->store();
            if (position < m_program.characters.count())
                m_program.characters.setCurrentPosition(position);
        });
    }
    // As a child window of the program it would take the focus with each click on a tool or on the page, and so close
    // the editor before the click is known.
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *now) {
        const bool isTool = m_tools->isAncestorOf(now); // the first of them gets the focus of a fresh window
        setFocusProxy(now != this && isAncestorOf(now) && !isTool ? now : m_view);
    });
    setFocusProxy(m_view); // there Enter opens the first value
    m_traits->setVisible(m_program.config.ShowTraitBar > 0);
    m_pages->redraw();
}

QuickViewWindow::~QuickViewWindow()
{
    disconnect(qApp, nullptr, this, nullptr); // no focus moves in here any more
    delete m_editing; // before its editors, which would tell it that they lose the focus
}

/// Qt would come from the last button to the window itself, which hands the focus to the page, past tools and traits bar.
bool QuickViewWindow::focusNextPrevChild(bool next)
{
    const auto neighbour = [next](const QWidget *from) { return next ? from->nextInFocusChain() : from->previousInFocusChain(); };
    const QWidget *now = focusWidget() ? focusWidget() : this;
    for (QWidget *each = neighbour(now); each != now; each = neighbour(each)) {
        if (each != this && isAncestorOf(each) && each->focusPolicy() & Qt::TabFocus && each->isVisible() && each->isEnabled()) {
            each->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
            return true;
        }
    }
    return false;
}

void QuickViewWindow::closeEvent(QCloseEvent *event)
{
    m_editing->EditFieldDone();
    QWidget::closeEvent(event);
}

// Tools. They take no focus, so they store what was typed.

QAction *QuickViewWindow::addTool(const QString &key, const QString &icon, const QString &caption, const QString &tip)
{
    QAction *tool = m_tools->addAction(caption);
    tool->setObjectName(key);
    tool->setToolTip(tip);
    if (!icon.isEmpty())
        tool->setIcon(picture(icon));
    if (auto *button = qobject_cast<QToolButton *>(m_tools->widgetForAction(tool))) {
        setNames(*button, key, tip);
        button->setFocusPolicy(Qt::TabFocus);
        if (!caption.isEmpty())
            button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    }
    return tool;
}

void QuickViewWindow::makeToolBar()
{
    m_tools->setIconSize({16, 16});
    m_traitsTool = addTool(u"Traits"_qs, u"traitsbar"_qs, u"Traits"_qs, u"Show/Hide Traits Bar"_qs);
    m_traitsTool->setCheckable(true);
    m_traitsTool->setChecked(m_program.config.ShowTraitBar > 0);
    connect(m_traitsTool, &QAction::triggered, this, &QuickViewWindow::showTraitsBar);
    m_tools->addSeparator();

    const auto fit = [this](PageView::ZoomMode mode) {
        return [this, mode] {
            m_view->setZoomMode(mode);
            showZoom();
        };
    };
    connect(addTool(u"ZoomPage"_qs, u"zoom_page"_qs, {}, u"Fit Full Page"_qs), &QAction::triggered, this,
            fit(PageView::WholePage));
    connect(addTool(u"ZoomWidth"_qs, u"zoom_width"_qs, {}, u"Fit Page Width"_qs), &QAction::triggered, this,
            fit(PageView::PageWidth));
    connect(addTool(u"ZoomOut"_qs, u"zoom_out"_qs, {}, u"Zoom Out"_qs), &QAction::triggered, this, [this] { zoom(-1); });
    auto *label = named(u"ZoomLabel"_qs, new QLabel);
    label->setToolTip(u"Current Magnification"_qs);
    label->setAlignment(Qt::AlignCenter);
    label->setMinimumWidth(label->fontMetrics().horizontalAdvance(u"WholePage"_qs) + 12);
    m_zoomLabel = label;
    m_tools->addWidget(label);
    connect(addTool(u"ZoomIn"_qs, u"zoom_in"_qs, {}, u"Zoom In"_qs), &QAction::triggered, this, [this] { zoom(+1); });
    m_tools->addSeparator();
    showZoom();
}

void QuickViewWindow::showTraitsBar(bool show)
{
    m_program.config.ShowTraitBar = show ? 1 : -1;
    m_traitsTool->setChecked(show);
    m_traits->setVisible(show);
}

void QuickViewWindow::zoom(int direction)
{
    const double now = m_view->zoom(), next = nextZoom(now, direction);
    if (next != now)
        m_view->setZoom(next);
    showZoom();
}

void QuickViewWindow::showZoom()
{
    const int mode = m_view->zoomMode();
    m_zoomLabel->setText(mode == PageView::WholePage       ? u"WholePage"_qs
                             : mode == PageView::PageWidth ? u"PageWidth"_qs
                                                           : QString::number(toInt(m_view->zoom())) + u'%');
}

// Pages

void QuickViewWindow::turnTo(int page)
{
    if (page < 1 || page > m_pages->PreviewPageCount())
        return;
    m_editing->EditFieldDone();
    m_pages->SetPreviewPage(page);
    m_view->verticalScrollBar()->setValue(0);
}

/// Behind another window.
bool QuickViewWindow::isCovered() const
{
    const QWidget *page = m_area->currentIndex() == 0 ? m_view->viewport() : static_cast<QWidget *>(m_panel);
    return page->visibleRegion().isEmpty() && !isAncestorOf(QApplication::focusWidget()); // an editor may fill it
}

void QuickViewWindow::showPage()
{
    const PageDocument page = m_pages->shownPage();
    const bool hasPage = !page.pages.empty();
    m_view->showDocument(page);
    m_problem->setText(m_pages->problem());
    m_panel->setText(m_pages->problem());
    m_problem->setVisible(hasPage && !m_pages->problem().isEmpty());
    m_area->setCurrentIndex(hasPage ? 0 : 1);
    m_editing->pageChanged();
    showPageButtons();
}

/// Tools are kept: one of them may be the button whose click is being handled.
void QuickViewWindow::showPageButtons()
{
    const QString builtIn[] = {u"p.1: Attributes, Advantages, Etc."_qs, u"p.2: Spells, Equipment"_qs, u"p.3: Weapon Tables"_qs};
    const int count = m_pages->PreviewPageCount();
    while (m_pageTools.size() < count) {
        const int page = int(m_pageTools.size()) + 1;
        QAction *tool = addTool(u"Page%1"_qs.arg(page), u"page"_qs, u"Page %1"_qs.arg(page), u"Show Page %1"_qs.arg(page));
        tool->setCheckable(true);
        connect(tool, &QAction::triggered, this, [this, page] {
            turnTo(page);
            showPageButtons(); // also when it was the page already
        });
        m_pageTools += tool;
    }
    for (int i = 0; i < m_pageTools.size(); ++i) {
        QAction *tool = m_pageTools[i];
        tool->setVisible(i < count);
        tool->setText(m_pages->UsingSheet() ? u"Page %1"_qs.arg(i + 1) : builtIn[std::min(i, 2)]);
        tool->setToolTip(u"Show Page %1"_qs.arg(i + 1));
        tool->setChecked(i + 1 == m_pages->currentPage());
    }
}

// Adding traits

void QuickViewWindow::addLibraryTraits(const QStringList &keys)
{
    m_editing->store();
    QString raised;
    if (KIVCharacter *character = m_program.characters.current())
        addTraits(m_program, *character, keys, &raised);
    tellBeside(*m_traits->list().viewport(), m_traits->list().visualRect(m_traits->list().currentIndex()), raised);
}

/// Traits can be dropped anywhere on the page; each goes into its own list. A sheet that comes to light is brought up to
/// date.
bool QuickViewWindow::eventFilter(QObject *watched, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::Paint && std::exchange(m_isOutdated, false))
        QMetaObject::invokeMethod(m_pages, &QuickView::redraw, Qt::QueuedConnection);
    if (type != QEvent::DragEnter && type != QEvent::DragMove && type != QEvent::Drop)
        return QWidget::eventFilter(watched, event);
    auto *drop = static_cast<QDropEvent *>(event);
    const QStringList keys = TraitList::draggedKeys(drop->mimeData());
    if (keys.isEmpty())
        return false;
    drop->setDropAction(Qt::CopyAction);
    drop->accept();
    if (type == QEvent::Drop)
        QMetaObject::invokeMethod(this, [this, keys] { addLibraryTraits(keys); }, Qt::QueuedConnection); // questions may follow
    return true;
}

void installQuickView(Desk &desk)
{
    desk.windows.setMaker(ChildWindows::QuickView, [&desk] { return new QuickViewWindow(desk.program); });
    desk.samples[u"Quick View"_qs] = [&desk] { return std::make_unique<QuickViewWindow>(desk.program); };
}
