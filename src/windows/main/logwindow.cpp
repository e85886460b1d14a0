#include "logwindow.h"

#include "answerdialog.h"
#include "folders.h"
#include "windowplace.h"

#include <QCloseEvent>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QScreen>
#include <QScrollBar>
#include <QStyle>

static const WindowPlace place{u"WindowPos"_qs, u"Log"_qs, false};

LogWindow::LogWindow(QWidget *parent) : QWidget(parent, Qt::Window), m_text(new QPlainTextEdit)
{
    setObjectName(u"frmLog"_qs);
    setWindowTitle(u"Logging"_qs);
    setNames(*m_text, u"txtLog"_qs, u"Log"_qs);
    m_text->setReadOnly(true);
    m_text->setTextInteractionFlags(m_text->textInteractionFlags() | Qt::TextSelectableByKeyboard);
    m_text->setMaximumBlockCount(2001);
    setMinimumHeight(96);
    setAttribute(Qt::WA_ShowWithoutActivating); // dialogs open over the active window
    m_text->setLineWrapMode(QPlainTextEdit::NoWrap);
    auto *buttons = inRow({pushButton(u"btnClear"_qs, u"Clear Log"_qs, this,
                                      [this] {
                                          Log::instance().clear();
                                          m_text->clear();
                                      }),
                           pushButton(u"btnExport"_qs, u"Export Log"_qs, this, &LogWindow::exportLog), spring});
    setLayout(inColumn({m_text, buttons}));

    const Log &log = Log::instance();
    for (const LogEntry &entry : log.lines())
        append(entry.text, entry.kind);
    connect(&log, &Log::lineWritten, this, &LogWindow::append);
    resize(sizeForText(*this, 90, 18));
    place.restore(*this);
}

LogWindow::~LogWindow()
{
    if (isVisible())
        place.save(*this);
}

void LogWindow::append(const QString &text, LogKind kind)
{
    QTextCharFormat format;
    if (kind == LogKind::Warning)
        format.setForeground(wrongColour(palette()));
    m_text->setCurrentCharFormat(format);
    m_text->appendPlainText(text);
    showLatest();
}

void LogWindow::showLatest() { m_text->verticalScrollBar()->setValue(m_text->verticalScrollBar()->maximum()); }

bool LogWindow::hasOwnPlace() { return place.isKept(); }

void LogWindow::standBelow(const QRect &mainWindow)
{
    constexpr int frame = 8; // about, below each of the two
    const int title = style()->pixelMetric(QStyle::PM_TitleBarHeight);
    const int top = mainWindow.bottom() + 1 + title + frame;
    const int room = screen()->availableGeometry().bottom() + 1 - frame - top;
    setGeometry(onAScreen(
        {mainWindow.left(), top, mainWindow.width(), std::clamp(room, minimumHeight(), std::max(height(), minimumHeight()))}));
}

void LogWindow::exportLog()
{
    const QString file = folders().documents + u"debug.log"_qs;
    if (!Log::instance().exportTo(file))
        QMessageBox::warning(this, windowTitle(), u"The log can't be written to '%1'."_qs.arg(file));
}

void LogWindow::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    showLatest(); // only now it is known how many lines fit
}

void LogWindow::closeEvent(QCloseEvent *event)
{
    place.save(*this);
    event->accept();
    Q_EMIT closedByUser();
}
