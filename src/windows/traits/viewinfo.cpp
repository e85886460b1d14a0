#include "viewinfo.h"

#include "answerdialog.h"
#include "desk.h"
#include "richtextview.h"
#include "windowplace.h"

#include <QApplication>
#include <QDockWidget>
#include <QMainWindow>
#include <QPointer>
#include <QScopedValueRollback>
#include <QVBoxLayout>

static const WindowPlace place{u"WindowPos"_qs, u"ViewInfo"_qs, false};

static RichTextView *showInformation(Desk &desk, RichTextView *view)
{
    setNames(*view, u"rtfInfo"_qs, u"Information on the selected traits"_qs);
    QObject::connect(&desk.program.information, &InformationText::changed, view, [&desk, view](const QString &text) {
        if (desk.program.config.ViewInfo)
            view->showRichText(text);
    });
    return view;
}

/// The kind of a dialog keeps it above the main window, where the traits are selected.
ViewInfoWindow::ViewInfoWindow(Desk &desk, QWidget *parent)
    : QWidget(parent, Qt::Dialog | Qt::WindowMinMaxButtonsHint | Qt::WindowCloseButtonHint), m_desk(desk)
{
    setObjectName(u"frmViewInfo"_qs);
    setWindowTitle(u"View Info"_qs);
    RichTextView *text = showInformation(desk, new RichTextView(this));
    auto *layout = marginless<QVBoxLayout>(this);
    layout->addWidget(text);
    resize(50 * fontMetrics().averageCharWidth(), 20 * fontMetrics().lineSpacing());
    place.restore(*this);
}

void ViewInfoWindow::closeByProgram()
{
    const QScopedValueRollback closing(m_isClosing, true);
    close();
}

void ViewInfoWindow::closeEvent(QCloseEvent *event)
{
    place.save(*this);
    QWidget::closeEvent(event);
    if (!m_isClosing) {
        m_desk.program.config.ViewInfo = false;
        m_desk.program.saveSettings(); // the program may end without warning
        m_desk.program.commands.refresh();
    }
}

namespace {

/// The pane's text. It comes back as wide as the user dragged it.
class InfoText : public RichTextView
{
public:
    explicit InfoText(int &width) : m_width(width) { }

    QSize sizeHint() const override
    {
        const QSize usual = RichTextView::sizeHint();
        return m_width > 0 ? QSize(m_width, usual.height()) : usual;
    }

private:
    void resizeEvent(QResizeEvent *event) override
    {
        RichTextView::resizeEvent(event);
        if (QApplication::mouseButtons() & Qt::LeftButton) // and not because the window is small
            m_width = width();
    }

    int &m_width;
};

/// The pane in the main window and the window of its own, of which at most one is open.
class ViewInfo : public QObject
{
public:
    explicit ViewInfo(Desk &desk) : QObject(&desk.frame), m_desk(desk), m_pane(makePane(desk)) { apply(); }

    void apply()
    {
        const Config &config = m_desk.program.config;
        if (m_pane)
            m_pane->setVisible(config.ViewInfo && config.ViewInfoDocked);
        const bool needsWindow = config.ViewInfo && !config.ViewInfoDocked;
        if (needsWindow && !m_window)
            m_window = new ViewInfoWindow(m_desk, &m_desk.frame);
        if (needsWindow)
            m_window->show();
        else if (m_window)
            m_window->closeByProgram();
        InformationText &information = m_desk.program.information;
        information.setText(information.text()); // into what has just been opened
    }

private:
    static QDockWidget *makePane(Desk &desk)
    {
        auto *frame = qobject_cast<QMainWindow *>(&desk.frame);
        if (!frame)
            return nullptr;
        auto *pane = named(u"picViewInfo"_qs, new QDockWidget(u"View Info"_qs, frame));
        pane->setFeatures(QDockWidget::DockWidgetMovable);
        pane->setWidget(showInformation(desk, new InfoText(desk.program.config.ViewInfoWidth)));
        frame->addDockWidget(Qt::RightDockWidgetArea, pane);
        return pane;
    }

    Desk &m_desk;
    QDockWidget *m_pane;
    QPointer<ViewInfoWindow> m_window;
};

} // namespace

void installViewInfo(Desk &desk)
{
    auto *info = new ViewInfo(desk);
    Commands &commands = desk.program.commands;
    bool &isOn = desk.program.config.ViewInfo;
    commands.on(u"VIEWINFO", [info](const QString &) { info->apply(); });
    commands.on(u"SWITCHINFO", [info, &isOn](const QString &) {
        isOn = !isOn;
        info->apply();
    });
    commands.checkWhen(u"SWITCHINFO", [&isOn] { return isOn; });
}
