#pragma once

#include <QObject>
#include <QStringList>
#include <QTimer>

class Program;

/// Characters that other starts of the program handed over. They are loaded together, a moment after the last one came,
/// and only when no dialog is open and no command runs: loading changes the current character.
class PendingFiles : public QObject
{
    Q_OBJECT

public:
    explicit PendingFiles(Program &program);

    /// From the end of the start on.
    void open() { m_isOpen = true; }
    void add(const QStringList &arguments);

private:
    void process();

    Program &m_program;
    QStringList m_files;
    QTimer m_timer;
    bool m_isOpen = false;
};

/// The files that arguments mean: a bare name stands in the characters folder. Those that aren't there are said in the log.
QStringList characterFiles(const QStringList &arguments);
