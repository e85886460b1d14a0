#include "inifile.h"

#include "folders.h"
#include "log.h"
#include "textfile.h"
#include "texts.h"

#include <QFileInfo>

static constexpr QByteArrayView byteOrderMark = "\xEF\xBB\xBF";

IniFile::IniFile(const QString &path)
    : m_path(path)
{
    if (!QFileInfo::exists(realPath(path)))
        return;
    const std::optional<QByteArray> bytes = readFile(path);
    m_canSave = bytes.has_value(); // what can't be read must not be replaced
    setBytes(bytes.value_or(QByteArray()));
}

IniFile IniFile::fromBytes(const QByteArray &bytes)
{
    IniFile file;
    file.m_canSave = false;
    file.setBytes(bytes);
    return file;
}

void IniFile::setBytes(QByteArray bytes)
{
    m_isUtf8 = bytes.startsWith(byteOrderMark);
    if (m_isUtf8)
        bytes.remove(0, byteOrderMark.size());
    for (qsizetype start = 0; start < bytes.size();) {
        const qsizetype lineFeed = bytes.indexOf('\n', start);
        const qsizetype end = lineFeed < 0 ? bytes.size() : lineFeed + 1;
        m_lines.append(bytes.mid(start, end - start));
        start = end;
    }
}

QByteArray IniFile::bytes() const
{
    const QByteArray text = m_lines.join();
    return m_isUtf8 ? byteOrderMark.toByteArray() + text : text;
}

QString IniFile::decoded(const QByteArray &line) const
{
    return (m_isUtf8 ? QString::fromUtf8(line) : fromAnsi(line)).trimmed();
}

QByteArray IniFile::encoded(const QString &line)
{
    if (!m_isUtf8 && !fitsAnsi(line)) {
        for (QByteArray &old : m_lines)
            old = fromAnsi(old).toUtf8();
        m_isUtf8 = true;
    }
    return m_isUtf8 ? line.toUtf8() : toAnsi(line);
}

static bool isSectionLine(QStringView line)
{
    return line.startsWith(u'[');
}

/// The name in "[name] rest".
static QStringView sectionName(QStringView line)
{
    const qsizetype close = line.indexOf(u']');
    return line.sliced(1, (close < 0 ? line.size() : close) - 1).trimmed();
}

static QStringView keyOf(QStringView line)
{
    return line.startsWith(u';') ? QStringView() : line.first(qMax(line.indexOf(u'='), qsizetype(0))).trimmed();
}

/// What reading makes of a value: the blanks and one pair of quotes around it go.
static QString unquoted(QStringView value)
{
    value = value.trimmed();
    const bool quoted = value.size() > 1 && value.front() == value.back()
        && (value.front() == u'"' || value.front() == u'\'');
    return (quoted ? value.sliced(1, value.size() - 2) : value).toString();
}

static QString valueOf(QStringView line)
{
    return unquoted(line.sliced(line.indexOf(u'=') + 1));
}

IniFile::Range IniFile::findSection(QStringView section) const
{
    section = section.trimmed();
    Range range;
    for (qsizetype i = 0; i < m_lines.size(); ++i) {
        const QString line = decoded(m_lines[i]);
        if (!isSectionLine(line))
            continue;
        if (range.first >= 0) {
            range.end = i;
            return range;
        }
        if (equalsNoCase(sectionName(line), section))
            range.first = i + 1;
    }
    range.end = range.first < 0 ? -1 : m_lines.size();
    return range;
}

qsizetype IniFile::findKey(Range section, QStringView key) const
{
    key = key.trimmed();
    for (qsizetype i = section.first; i < section.end && !key.isEmpty(); ++i) {
        if (equalsNoCase(keyOf(decoded(m_lines[i])), key))
            return i;
    }
    return -1;
}

bool IniFile::contains(QStringView section, QStringView key) const
{
    return findKey(findSection(section), key) >= 0;
}

QString IniFile::text(QStringView section, QStringView key, const QString &otherwise) const
{
    const qsizetype line = findKey(findSection(section), key);
    return line < 0 ? otherwise : valueOf(decoded(m_lines[line]));
}

int IniFile::number(QStringView section, QStringView key, int otherwise) const
{
    const qsizetype line = findKey(findSection(section), key);
    if (line < 0)
        return otherwise;
    const QString value = valueOf(decoded(m_lines[line]));
    qsizetype end = value.startsWith(u'-') ? 1 : 0;
    while (end < value.size() && value[end] >= u'0' && value[end] <= u'9')
        ++end;
    bool fits = false;
    const qint64 number = QStringView(value).first(end).toLongLong(&fits);
    if (end == 0 || value.first(end) == u"-")
        return 0;
    return fits && number == int(number) ? int(number) : otherwise;
}

QList<IniEntry> IniFile::entries(QStringView section) const
{
    QList<IniEntry> entries;
    const Range range = findSection(section);
    for (qsizetype i = range.first; i < range.end; ++i) {
        const QString line = decoded(m_lines[i]);
        if (const QStringView key = keyOf(line); !key.isEmpty())
            entries.append({key.toString(), valueOf(line)});
    }
    return entries;
}

QStringList IniFile::lines(QStringView section) const
{
    QStringList lines;
    const Range range = findSection(section);
    for (qsizetype i = range.first; i < range.end; ++i) {
        if (const QString line = decoded(m_lines[i]); !line.isEmpty())
            lines.append(line);
    }
    return lines;
}

/// A line break in a value could forge a key or a section.
static QString onOneLine(QString text)
{
    text.replace(u"\r\n"_qs, u" "_qs);
    for (QChar &c : text) {
        if (c == u'\r' || c == u'\n' || c == QChar(0))
            c = u' ';
    }
    return text;
}

void IniFile::setText(QStringView section, QStringView key, const QString &value)
{
    const QString line = onOneLine(value);
    const bool losesItsEnds = unquoted(line) != line;
    setRawText(section, key, losesItsEnds ? u'"' + line + u'"' : line);
}

void IniFile::setNumber(QStringView section, QStringView key, int value)
{
    setRawText(section, key, QString::number(value));
}

void IniFile::setRawText(QStringView section, QStringView key, const QString &value)
{
    const QString newValue = onOneLine(value);
    Range range = findSection(section);
    if (range.first < 0) {
        insertLine(m_lines.size(), u'[' + onOneLine(section.trimmed().toString()) + u']');
        range = {m_lines.size(), m_lines.size()};
    }
    const qsizetype old = findKey(range, key);
    if (old < 0) {
        qsizetype at = range.end;
        while (at > range.first && decoded(m_lines[at - 1]).isEmpty())
            --at;
        insertLine(at, onOneLine(key.trimmed().toString()) + u'=' + newValue);
        return;
    }
    const QByteArray valueBytes = encoded(newValue); // may change the encoding of all lines
    const QByteArray &line = m_lines[old];
    const QByteArray lineBreak = line.endsWith("\r\n") ? "\r\n" : line.endsWith('\n') ? "\n" : "";
    const QByteArray changed = line.first(line.indexOf('=') + 1) + valueBytes + lineBreak;
    m_isChanged |= changed != line;
    m_lines[old] = changed;
}

void IniFile::insertLine(qsizetype at, const QString &line)
{
    if (at > 0 && !m_lines[at - 1].endsWith('\n'))
        m_lines[at - 1] += "\r\n";
    const QByteArray bytes = encoded(line);
    m_lines.insert(at, bytes + "\r\n");
    m_isChanged = true;
}

void IniFile::removeSection(QStringView section)
{
    for (Range range = findSection(section); range.first >= 0; range = findSection(section)) {
        m_lines.remove(range.first - 1, range.end - range.first + 1);
        m_isChanged = true;
    }
}

void IniFile::replaceSection(QStringView section, const QStringList &lines)
{
    removeSection(section);
    insertLine(m_lines.size(), u'[' + section.toString() + u']');
    for (const QString &line : lines)
        insertLine(m_lines.size(), onOneLine(line));
}

bool IniFile::save()
{
    if (!m_isChanged)
        return true;
    if (!m_canSave || !writeFile(m_path, bytes()))
        return false;
    m_isChanged = false;
    return true;
}
