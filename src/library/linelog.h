#pragma once

#include "log.h"

/// Tells the author of a data file what is wrong with a line, and where it stands. The first message about a line
/// has its place in front, as a warning, which stands out.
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
            add(u"%1, line %2:"_qs.arg(m_fileName, QString::number(m_line)), LogKind::Warning);
        m_isLocated = true;
        add(text, kind);
    }

    /// What a line has done, which is no problem.
    void tell(const QString &text) { LogWrite(text); }

    /// The first lines that were written, for a run without a person, which keeps no log.
    const QStringList &firstLines() const { return m_firstLines; }

private:
    void add(const QString &text, LogKind kind)
    {
        constexpr qsizetype most = 30;
        if (m_firstLines.size() < most)
            m_firstLines += text.left(200);
        else if (m_firstLines.size() == most)
            m_firstLines += u"..."_qs;
        LogWrite(text, kind);
    }

    QStringList m_firstLines;
    QString m_fileName;
    int m_line = 0;
    bool m_isLocated = false;
};
