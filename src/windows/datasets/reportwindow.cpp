#include "reportwindow.h"

#include "answerdialog.h"

#include <QTextBrowser>
#include <QTextCursor>

ReportWindow::ReportWindow(QWidget *parent) : QDialog(parent), m_text(new QTextBrowser)
{
    setObjectName(u"frmRTFReport"_qs);
    setWindowTitle(u"RTF Report"_qs);
    setNames(*m_text, u"rtfInfo"_qs, u"Report"_qs);
    m_text->setTextInteractionFlags(m_text->textInteractionFlags() | Qt::TextSelectableByKeyboard);
    m_text->setTabStopDistance(8 * fontMetrics().averageCharWidth());
    setLayout(inColumn({m_text}));
    resize(sizeForText(*this, 100, 32));
}

void ReportWindow::showReport(const QString &title, const Report &report)
{
    const QColor colours[] = {palette().color(QPalette::Text), wrongColour(palette()),
                              isDark(palette()) ? QColor(0x8a, 0xb4, 0xff) : QColor(0x11, 0x11, 0xff)};
    setWindowTitle(title);
    m_text->clear();
    QTextCursor cursor(m_text->document());
    cursor.beginEditBlock();
    for (const ReportLine &line : report) {
        QTextCharFormat format;
        format.setForeground(colours[line.color]);
        cursor.insertText(line.text + u'\n', format);
    }
    cursor.endEditBlock();
    m_text->moveCursor(QTextCursor::Start);
    show();
    raise();
    activateWindow();
}
