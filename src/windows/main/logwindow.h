#pragma once

#include "log.h"

#include <QWidget>

class QPlainTextEdit;

/// What the program has to say about its work, warnings in red.
class LogWindow : public QWidget
{
    Q_OBJECT

public:
    explicit LogWindow(QWidget *parent = nullptr);
    ~LogWindow() override;

    /// Where the user put it last; without that, the main window puts it below itself.
    static bool hasOwnPlace();
    void standBelow(const QRect &mainWindow);

Q_SIGNALS:
    void closedByUser();

protected:
    void showEvent(QShowEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void append(const QString &text, LogKind kind);
    void showLatest();
    void exportLog();

    QPlainTextEdit *m_text;
};
