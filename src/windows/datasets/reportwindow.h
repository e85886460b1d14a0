#pragma once

#include "compliance.h"

#include <QDialog>

class QTextBrowser;

/// Shows a report beside the main window. The next one takes its place.
class ReportWindow : public QDialog
{
public:
    explicit ReportWindow(QWidget *parent);
    void showReport(const QString &title, const Report &report);

private:
    QTextBrowser *m_text;
};
