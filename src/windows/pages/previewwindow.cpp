#include "previewwindow.h"

#include "folders.h"
#include "inifile.h"
#include "pagecontrol.h"
#include "pageview.h"
#include "prompts.h"
#include "vpnavbar.h"
#include "windowplace.h"

#include <QCloseEvent>
#include <QVBoxLayout>

static const QString section = u"WindowPos"_qs;
static const WindowPlace place{section, u"Preview"_qs};

PreviewWindow::PreviewWindow(std::unique_ptr<PageControl> pages, Prompts &prompts)
    : m_pages(std::move(pages)), m_prompts(prompts), vpNav(new VPNavBar), VSPrinter1(new PageView)
{
    setObjectName(u"frmReport"_qs);
    setWindowTitle(u"KIV 4 Print Preview"_qs);
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_QuitOnClose, false); // the program ends with its main window
    vpNav->setObjectName(u"vpNav"_qs);
    VSPrinter1->setObjectName(u"VSPrinter1"_qs);
    VSPrinter1->setFocusPolicy(Qt::StrongFocus);

    auto *column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(vpNav);
    column->addWidget(VSPrinter1, 1);
    VSPrinter1->setFocus();

    connect(VSPrinter1, &PageView::moved, vpNav, &VPNavBar::SYNCHRONIZE);
    connect(vpNav, &VPNavBar::ExitClick, this, &QWidget::close);
    connect(vpNav, &VPNavBar::PrintClick, this, &PreviewWindow::print);

    resize(sizeHint());
    place.restore(*this, true);
    readZoom();
    VSPrinter1->showDocument(m_pages->document());
    vpNav->setVPControl(VSPrinter1);
}

PreviewWindow::~PreviewWindow() = default;

void PreviewWindow::readZoom()
{
    const IniFile settings(folders().settingsFile());
    VSPrinter1->setZoom(settings.number(section, u"PreviewZoom"));
    VSPrinter1->setZoomMode(settings.number(section, u"PreviewZoomMode", VSPrinter1->zoomMode()));
}

void PreviewWindow::closeEvent(QCloseEvent *event)
{
    place.save(*this);
    changeIniFile(folders().settingsFile(), [this](IniFile &settings) {
        settings.setNumber(section, u"PreviewZoom", qRound(VSPrinter1->zoom()));
        settings.setNumber(section, u"PreviewZoomMode", VSPrinter1->zoomMode());
    });
    event->accept();
}

void PreviewWindow::print()
{
    try {
        m_pages->printWithDialog();
    } catch (const PageError &error) {
        m_prompts.report(Prompts::Severity::Error, u"The pages can't be printed: "_qs + error.text);
    }
}
