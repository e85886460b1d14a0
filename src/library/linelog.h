#pragma once

#include "log.h"

/// Tells the author of a data file what is wrong with a line, and where it stands. The first message about a line
/// has its place in front.
class LineLog
{
public:
    explicit LineLog(const QString &fileName = {}) : m_fileName(fileName) { }

    void setLine(int line)
    {
        m_line = line;
        m_isLocated = false;
    }

    void write(const QString &text, LogKind kind = LogKind::Normal)
    {
        if (!m_isLocated && m_line > 0)
            LogWrite(u"%1, line %2:"_qs.arg(m_fileName, QString::number(m_line)));
        m_isLocated = true;
        LogWrite(text, kind);
    }

private:
    QString m_fileName;
    int m_line = 0;
    bool m_isLocated = false;
};
