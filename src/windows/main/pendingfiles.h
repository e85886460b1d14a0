#pragma once

#include <QObject>
#include <QStringList>
#include <QTimer>

class Program;

/// Characters that other starts of the program handed over. They are loaded together, a moment after the last one came,
/// and only when no dialog is open and no command runs: loading changes the current character.
class PendingFiles : public QObject
{
public:
    PendingFiles();

    /// Loads what came during the start, and what comes from now on.
    void open(Program &program) { m_program = &program; }
    void add(const QStringList &arguments);
    bool isEmpty() const { return m_files.isEmpty(); }

private:
    void process();

    Program *m_program = nullptr; ///< null during the start
    QStringList m_files;
    QTimer m_timer;
};

/// The files that arguments mean: see characterPath(). Those that aren't there are said in the log.
QStringList characterFiles(const QStringList &arguments);
