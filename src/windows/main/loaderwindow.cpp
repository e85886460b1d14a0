#include "loaderwindow.h"

#include "answerdialog.h"

#include <QCloseEvent>
#include <QPlainTextEdit>

LoaderWindow::LoaderWindow(const QString &title, QWidget *parent) : QDialog(parent), m_log(new QPlainTextEdit)
{
    setObjectName(u"frmCharLoader"_qs);
    setWindowTitle(title);
    setWindowModality(Qt::ApplicationModal);
    setNames(*m_log, u"txtLog"_qs, title);
    m_log->setReadOnly(true);
    setLayout(inColumn({m_log}));
    resize(sizeForText(*this, 70, 12));
}

void LoaderWindow::tell(const QString &text)
{
    m_log->appendPlainText(text);
    m_log->ensureCursorVisible();
    repaint();
}

void LoaderWindow::closeEvent(QCloseEvent *event) { event->ignore(); }
