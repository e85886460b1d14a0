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

Q_SIGNALS:
    void closedByUser();

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void append(const QString &text, LogKind kind);
    void exportLog();

    QPlainTextEdit *m_text;
};
