#pragma once

#include "prompts.h"

#include <QDialog>
#include <QElapsedTimer>

class DialogPrompts;
class QLabel;
class QProgressBar;

/// How far a long piece of work has come, with a way to stop it. Nothing else can be clicked meanwhile.
class ProgressDialog : public QDialog
{
public:
    ProgressDialog(const QString &title, QWidget *parent);
    void showStep(double done, const QString &text);
    bool isStopped() const { return m_isStopped; }
    void reject() override { m_isStopped = true; }

private:
    QLabel *m_text;
    QProgressBar *m_bar;
    bool m_isStopped = false;
};

/// Work that ends within a second only changes the status bar; what takes longer gets the dialog. The time in which the
/// user answers questions doesn't count.
class ShownProgress : public QObject, public Progress
{
public:
    ShownProgress(const QString &title, DialogPrompts &prompts);
    ~ShownProgress() override;
    bool update(double done, const QString &text = {}) override;

private:
    bool eventFilter(QObject *watched, QEvent *event) override;

    QString m_title;
    QString m_text;
    DialogPrompts &m_prompts;
    QElapsedTimer m_sinceStart;
    QElapsedTimer m_sinceShown;
    std::unique_ptr<ProgressDialog> m_dialog;
};
