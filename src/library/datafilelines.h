#pragma once

#include <QString>

/// The lines of a data file, without comments. Lines that end in "_", "," or "|" go on in the next one.
class DataFileLines
{
public:
    explicit DataFileLines(QString text = {});

    bool atEnd() const { return m_position >= m_text.size(); }
    /// The view holds until the next call.
    QStringView next();
    /// A single line, comments included.
    QStringView nextAsWritten();

    int lineNumber() const { return m_lineNumber; } ///< of the last physical line
    qsizetype position() const { return m_position; }
    qsizetype size() const { return m_text.size(); }

private:
    QString m_text;
    qsizetype m_position = 0;
    int m_lineNumber = 0;
    QString m_joined; ///< a line that went on over several
};
