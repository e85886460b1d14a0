#include "inifile.h"

#include "folders.h"
#include "log.h"
#include "textfile.h"
#include "texts.h"

#include <QFileInfo>
#include <QLockFile>

#include <algorithm>

static constexpr QByteArrayView byteOrderMark = "\xEF\xBB\xBF";

IniFile::IniFile(const QString &path) : m_path(realPath(path)) // written back to the file that was read, whatever its letter case
{
    if (!QFileInfo::exists(m_path))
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
        m_lines.append(parsed(bytes.mid(start, end - start)));
        start = end;
    }
}

QByteArray IniFile::bytes() const
{
    QByteArray bytes = m_isUtf8 ? byteOrderMark.toByteArray() : QByteArray();
    for (const Line &line : m_lines)
        bytes += line.bytes;
    return bytes;
}

QString IniFile::textOf(const QByteArray &line) const { return (m_isUtf8 ? QString::fromUtf8(line) : fromAnsi(line)).trimmed(); }

/// "[name [with] brackets] rest" or "key = value"; all else, such as "; remark", has no name.
IniFile::Line IniFile::parsed(const QByteArray &bytes) const
{
    const QString text = textOf(bytes);
    if (text.startsWith(u'[')) {
        const qsizetype close = text.lastIndexOf(u']');
        return {bytes, text.sliced(1, (close < 0 ? text.size() : close) - 1).trimmed(), true};
    }
    const qsizetype equals = text.startsWith(u';') ? -1 : text.indexOf(u'=');
    return {bytes, text.first(qMax(equals, qsizetype(0))).trimmed(), false};
}

QByteArray IniFile::encoded(const QString &text)
{
    if (!m_isUtf8 && !fitsAnsi(text)) {
        for (Line &line : m_lines)
            line.bytes = fromAnsi(line.bytes).toUtf8();
        m_isUtf8 = true;
    }
    return m_isUtf8 ? text.toUtf8() : toAnsi(text);
}

/// A line break in a name or value could forge a key or a section.
static QString onOneLine(QString text)
{
    text.replace(u"\r\n"_qs, u" "_qs);
    for (QChar &c : text) {
        if (c == u'\r' || c == u'\n' || c == QChar(0))
            c = u' ';
    }
    return text;
}

static QString sectionName(QStringView section) { return onOneLine(section.toString()).trimmed(); }

/// A key as its line can hold it: it ends before the first "=", and "[" or ";" would make it something else.
static QString keyName(QStringView key)
{
    QString name = onOneLine(key.toString()).replace(u'=', u' ').trimmed();
    while (name.startsWith(u'[') || name.startsWith(u';'))
        name = name.sliced(1).trimmed();
    return name;
}

/// What reading makes of a value: the blanks and one pair of quotes around it go.
static QString unquoted(QStringView value)
{
    value = value.trimmed();
    const bool quoted = value.size() > 1 && value.front() == value.back() && (value.front() == u'"' || value.front() == u'\'');
    return (quoted ? value.sliced(1, value.size() - 2) : value).toString();
}

static QString valueOf(QStringView line) { return unquoted(line.sliced(line.indexOf(u'=') + 1)); }

IniFile::Range IniFile::findSection(QStringView section) const
{
    const QString name = sectionName(section);
    const auto begins = [&](const Line &line) { return line.isSection && equalsNoCase(line.name, name); };
    const auto isSection = [](const Line &line) { return line.isSection; };
    const auto first = std::find_if(m_lines.begin(), m_lines.end(), begins);
    if (first == m_lines.end())
        return {};
    const auto end = std::find_if(first + 1, m_lines.end(), isSection);
    return {first + 1 - m_lines.begin(), end - m_lines.begin()};
}

qsizetype IniFile::findKey(Range section, QStringView key) const
{
    const QString name = keyName(key);
    for (qsizetype i = section.first; i < section.end && !name.isEmpty(); ++i) {
        if (equalsNoCase(m_lines[i].name, name))
            return i;
    }
    return -1;
}

bool IniFile::contains(QStringView section, QStringView key) const { return findKey(findSection(section), key) >= 0; }

QString IniFile::text(QStringView section, QStringView key, const QString &otherwise) const
{
    const qsizetype line = findKey(findSection(section), key);
    return line < 0 ? otherwise : valueOf(textOf(m_lines[line].bytes));
}

std::optional<int> IniNumber(QStringView value)
{
    qsizetype end = value.startsWith(u'-') ? 1 : 0;
    const qsizetype digits = end;
    while (end < value.size() && value[end] >= u'0' && value[end] <= u'9')
        ++end;
    if (end == digits)
        return 0;
    bool fits = false;
    const int number = value.first(end).toInt(&fits);
    return fits ? std::optional(number) : std::nullopt;
}

int IniFile::number(QStringView section, QStringView key, int otherwise) const
{
    const qsizetype line = findKey(findSection(section), key);
    return line < 0 ? otherwise : IniNumber(valueOf(textOf(m_lines[line].bytes))).value_or(otherwise);
}

QList<IniEntry> IniFile::entries(QStringView section) const
{
    QList<IniEntry> entries;
    const Range range = findSection(section);
    for (qsizetype i = range.first; i < range.end; ++i) {
        if (const Line &line = m_lines[i]; !line.name.isEmpty())
            entries.append({line.name, valueOf(textOf(line.bytes))});
    }
    return entries;
}

QStringList IniFile::sections() const
{
    QStringList names;
    for (const Line &line : m_lines) {
        if (line.isSection)
            names += line.name;
    }
    return names;
}

void IniFile::renameSections(const std::function<QString(const QString &name)> &newName)
{
    for (Line &line : m_lines) {
        if (!line.isSection)
            continue;
        if (const QString name = sectionName(newName(line.name)); name != line.name) {
            const QByteArray bytes = encoded(u'[' + name + u']');
            line = parsed(bytes + (line.bytes.endsWith('\n') ? "\r\n" : ""));
            m_isChanged = true;
        }
    }
}

QStringList IniFile::lines(QStringView section) const
{
    QStringList lines;
    const Range range = findSection(section);
    for (qsizetype i = range.first; i < range.end; ++i) {
        if (const QString line = textOf(m_lines[i].bytes); !line.isEmpty())
            lines.append(line);
    }
    return lines;
}

void IniFile::setText(QStringView section, QStringView key, const QString &value)
{
    const QString line = onOneLine(value);
    const bool losesItsEnds = unquoted(line) != line;
    setRawText(section, key, losesItsEnds ? u'"' + line + u'"' : line);
}

void IniFile::setNumber(QStringView section, QStringView key, int value) { setRawText(section, key, QString::number(value)); }

void IniFile::setRawText(QStringView section, QStringView key, const QString &value)
{
    const QString name = keyName(key);
    if (name.isEmpty())
        return; // it would never be found again
    const QString newValue = onOneLine(value);
    Range range = findSection(section);
    if (range.first < 0) {
        insertLine(m_lines.size(), u'[' + sectionName(section) + u']');
        range = {m_lines.size(), m_lines.size()};
    }
    const qsizetype old = findKey(range, key);
    if (old < 0) {
        qsizetype at = range.end;
        while (at > range.first && m_lines[at - 1].bytes.trimmed().isEmpty())
            --at;
        insertLine(at, name + u'=' + newValue);
        return;
    }
    const QByteArray valueBytes = encoded(newValue); // may change the encoding of all lines
    QByteArray &line = m_lines[old].bytes;
    const QByteArray lineBreak = line.endsWith("\r\n") ? "\r\n" : line.endsWith('\n') ? "\n" : "";
    const QByteArray changed = line.first(line.indexOf('=') + 1) + valueBytes + lineBreak;
    m_isChanged |= changed != line;
    line = changed;
}

void IniFile::insertLine(qsizetype at, const QString &line)
{
    if (at > 0 && !m_lines[at - 1].bytes.endsWith('\n'))
        m_lines[at - 1].bytes += "\r\n";
    const QByteArray bytes = encoded(line);
    m_lines.insert(at, parsed(bytes + "\r\n"));
    m_isChanged = true;
}

void IniFile::removeSection(QStringView section)
{
    const QString name = sectionName(section);
    bool inside = false;
    m_isChanged |= m_lines.removeIf([&](const Line &line) {
        if (line.isSection)
            inside = equalsNoCase(line.name, name);
        return inside;
    }) > 0;
}

void IniFile::replaceSection(QStringView section, const QStringList &lines)
{
    removeSection(section);
    insertLine(m_lines.size(), u'[' + sectionName(section) + u']');
    for (const QString &line : lines)
        insertLine(m_lines.size(), onOneLine(line));
}

bool IniFile::save()
{
    if (!m_canSave || (m_isChanged && !writeFile(m_path, bytes())))
        return false;
    m_isChanged = false;
    return true;
}

bool changeIniFile(const QString &path, const std::function<void(IniFile &)> &change)
{
    QLockFile lock(newFilePath(path) + u".lock"_qs);
    constexpr int longestWait = 5000; // milliseconds; whoever has it needs a few
    lock.tryLock(longestWait); // where no lock can be had, saving tells what is wrong
    IniFile file(path);
    change(file);
    return file.save();
}
