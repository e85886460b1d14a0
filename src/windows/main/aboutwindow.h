#pragma once

#include <QDialog>

class QLabel;
class Prompts;

/// The window that greets while the program starts and, with an OK button, the one that says what the program is.
class AboutWindow : public QDialog
{
public:
    AboutWindow(Prompts &prompts, bool beAbout, QWidget *parent = nullptr);

    /// What the start is busy with. Shown at once.
    void setStatus(const QString &status);

private:
    QLabel *m_working;
};

/// Who made the program.
class CreditsWindow : public QDialog
{
public:
    explicit CreditsWindow(QWidget *parent);
};
