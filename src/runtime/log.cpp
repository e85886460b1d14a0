#include "log.h"

#include "textfile.h"

Log &Log::instance()
{
    static Log log;
    return log;
}

void Log::echoTo(const QString &path)
{
    m_echo.close();
    if (path.isEmpty())
        return;
    m_echo.setFileName(path);
    m_echo.open(QIODevice::WriteOnly | QIODevice::Truncate);
}

void Log::write(const QString &text, LogKind kind)
{
    if (!m_enabled)
        return;
    constexpr qsizetype mostKept = 2000;
    if (m_lines.size() > mostKept)
        m_lines.removeFirst();
    m_lines.append({text, kind});
    if (m_echo.isOpen()) {
        m_echo.write(toAnsi(text) + "\r\n");
        m_echo.flush(); // the last lines matter most when the program crashes
    }
    Q_EMIT lineWritten(text, kind);
}

void Log::clear() { m_lines.clear(); }

bool Log::exportTo(const QString &path) const
{
    QString text;
    for (const LogEntry &line : m_lines)
        text += line.text + u"\r\n"_qs;
    return writeFile(path, toAnsiOrUtf8(text));
}
