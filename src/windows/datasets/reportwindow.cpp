#include "reportwindow.h"

#include "answerdialog.h"

#include <QTextBrowser>
#include <QTextCursor>
#include <QVBoxLayout>

ReportWindow::ReportWindow(QWidget *parent) : QDialog(parent), rtfInfo(new QTextBrowser)
{
    setObjectName(u"frmRTFReport"_qs);
    setWindowTitle(u"RTF Report"_qs);
    rtfInfo->setObjectName(u"rtfInfo"_qs);
    rtfInfo->setAccessibleName(u"Report"_qs);
    rtfInfo->setTextInteractionFlags(rtfInfo->textInteractionFlags() | Qt::TextSelectableByKeyboard);
    rtfInfo->setTabStopDistance(8 * fontMetrics().averageCharWidth());
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(rtfInfo);
    resize(sizeForText(*this, 100, 32));
}

void ReportWindow::showReport(const QString &title, const Report &report)
{
    const QColor colours[] = {palette().color(QPalette::Text), wrongColour(palette()), isDark(palette()) ? QColor(0x8a, 0xb4, 0xff) : QColor(0x11, 0x11, 0xff)};
    setWindowTitle(title);
    rtfInfo->clear();
    QTextCursor cursor(rtfInfo->document());
    cursor.beginEditBlock();
    for (const ReportLine &line : report) {
        QTextCharFormat format;
        format.setForeground(colours[line.color]);
        cursor.insertText(line.text + u'\n', format);
    }
    cursor.endEditBlock();
    rtfInfo->moveCursor(QTextCursor::Start);
    show();
    raise();
    activateWindow();
}
