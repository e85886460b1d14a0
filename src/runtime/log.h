#pragma once

#include <QFile>
#include <QList>
#include <QObject>

enum class LogKind { Normal = 0, Warning = 1 };

struct LogEntry
{
    QString text;
    LogKind kind;
};

/// The program's running commentary: start-up facts, problems in data files, warnings. Writing never fails.
class Log : public QObject
{
    Q_OBJECT
public:
    static Log &instance();

    /// Without it nothing is written anywhere.
    bool isEnabled() const { return m_enabled; }
    void setEnabled(bool enabled) { m_enabled = enabled; }

    /// From now on every line is also appended to this file, which starts empty. An empty path ends that.
    void echoTo(const QString &path);

    void write(const QString &text, LogKind kind);
    /// The latest lines, at most 2001.
    const QList<LogEntry> &lines() const { return m_lines; }
    void clear();
    /// Writes the latest lines to a file.
    bool exportTo(const QString &path) const;

Q_SIGNALS:
    void lineWritten(const QString &text, LogKind kind);

private:
    bool m_enabled = true;
    QList<LogEntry> m_lines;
    QFile m_echo;
};

/// Writes a line to the program's log.
inline void LogWrite(const QString &text, LogKind kind = LogKind::Normal) { Log::instance().write(text, kind); }
