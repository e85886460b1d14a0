#include "datafilelines.h"

#include "datafilereader.h"
#include "texts.h"

#include <algorithm>

DataFileLines::DataFileLines(QString text) : m_text(BlankNullsAndTabs(std::move(text))) { }

/// Lines end with CR LF, LF or CR.
QStringView DataFileLines::nextAsWritten()
{
    const QChar *const begin = m_text.constData() + m_position;
    const QChar *const end = m_text.constData() + m_text.size();
    const QChar *const lineEnd = std::find_if(begin, end, [](QChar c) { return c == u'\n' || c == u'\r'; });
    m_position += lineEnd - begin + 1;
    if (lineEnd + 1 < end && lineEnd[0] == u'\r' && lineEnd[1] == u'\n')
        ++m_position;
    ++m_lineNumber;
    return trimBlanks(QStringView(begin, lineEnd));
}

/// Cuts a comment off. It stands in a line of its own or behind a blank, and only the first "//" can begin one:
/// "a//b // note" stays whole. Returns false once no comment can follow in this line.
static bool cutComment(QStringView &line, qsizetype from)
{
    qsizetype mark = line.indexOf(u'/', from); // looking for a single letter is much faster
    while (mark >= 0 && !line.sliced(mark + 1).startsWith(u'/'))
        mark = line.indexOf(u'/', mark + 1);
    if (line.startsWith(u'*') || mark == 0)
        line = {};
    else if (mark > 0 && line[mark - 1] == u' ')
        line = trimBlanks(line.first(mark));
    else if (mark > 0)
        return false;
    return true;
}

static bool goesOn(QStringView line) { return line.endsWith(u'_') || line.endsWith(u',') || line.endsWith(u'|'); }

/// Joins lines that go on, but never a section to what stands above it. The marks for that and for comments count in the
/// joined line, so a comment may stand behind such a mark: "a, // note".
QStringView DataFileLines::next()
{
    QStringView line = nextAsWritten();
    bool mayHaveComment = cutComment(line, 0);
    if (!goesOn(line))
        return line;

    m_joined = line.toString();
    while (goesOn(m_joined)) {
        const QChar mark = m_joined.back();
        if (mark == u'_')
            m_joined.chop(1);
        if (atEnd())
            break;
        const qsizetype position = m_position;
        const QStringView next = nextAsWritten();
        if (DataFileReader::isSectionHeader(next)) {
            m_position = position;
            --m_lineNumber;
            if (mark == u',')
                m_joined.chop(1);
            break;
        }
        if (mark == u',')
            m_joined += u' ';
        const qsizetype joint = m_joined.size();
        m_joined += next;
        line = m_joined;
        if (mayHaveComment)
            mayHaveComment = cutComment(line, std::max(joint - 1, qsizetype(0)));
        m_joined.truncate(trimBlanks(line).size());
    }
    return trimBlanks(m_joined);
}
