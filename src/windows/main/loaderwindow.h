#pragma once

#include <QDialog>

class QPlainTextEdit;

/// Says how far the loading or making of characters has come. It closes itself: the user can't.
class LoaderWindow : public QDialog
{
public:
    LoaderWindow(const QString &title, QWidget *parent);

    /// Shown at once, without processing events.
    void tell(const QString &text);

    void reject() override { }

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    QPlainTextEdit *m_log;
};
