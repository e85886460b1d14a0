#include "textfile.h"

#include "folders.h"
#include "log.h"

#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include <algorithm>
#include <iterator>

std::optional<QByteArray> readFile(const QString &path)
{
    QFile file(realPath(path));
    // A pipe or a device may never end.
    const bool mayNeverEnd = file.exists() && !QFileInfo(file).isFile();
    if (!mayNeverEnd && file.open(QIODevice::ReadOnly)) {
        QByteArray bytes = file.readAll();
        if (file.error() == QFile::NoError)
            return bytes;
    }
    LogWrite(u"Can't read '%1': %2"_qs.arg(path, mayNeverEnd ? u"It is no file"_qs : file.errorString()),
             LogKind::Warning);
    return {};
}

bool writeFile(const QString &path, const QByteArray &bytes)
{
    QSaveFile file(realPath(path));
    if (file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.commit())
        return true;
    LogWrite(u"Can't write '%1': %2"_qs.arg(path, file.errorString()), LogKind::Warning);
    return false;
}

QString decodeText(QByteArrayView bytes, TextEncoding encoding)
{
    constexpr QByteArrayView byteOrderMark = "\xEF\xBB\xBF";
    constexpr QByteArrayView marker = "Encoding=UTF-8";

    bool isUtf8 = encoding == TextEncoding::Utf8;
    if (bytes.startsWith(byteOrderMark)) {
        bytes = bytes.sliced(byteOrderMark.size());
        isUtf8 = true;
    }
    if (bytes.size() >= marker.size()
        && bytes.first(marker.size()).compare(marker, Qt::CaseInsensitive) == 0) {
        bytes = bytes.sliced(marker.size());
        isUtf8 = true;
    }
    return isUtf8 ? QString::fromUtf8(bytes) : fromAnsi(bytes);
}

QString ReadTextFileBytes(const QString &path, TextEncoding encoding)
{
    const QString text = decodeText(readFile(path).value_or(QByteArray()), encoding);
    if (text.contains(QChar::ReplacementCharacter))
        LogWrite(u"'%1' has characters that are no UTF-8."_qs.arg(path), LogKind::Warning);
    return text;
}

QString ReadTextFile(const QString &path)
{
    if (!FileExists(path)) {
        LogWrite(u"File '%1' does not exist."_qs.arg(path));
        return {};
    }
    QString text = ReadTextFileBytes(path, TextEncoding::Detect);
    if (text.startsWith(u"\r\n"))
        text.remove(0, 2);
    return text;
}

QStringList readLines(const QString &path, TextEncoding encoding, qsizetype mostCharacters)
{
    if (!FileExists(path))
        return {};
    QString text = ReadTextFileBytes(path, encoding);
    if (mostCharacters > 0)
        text.truncate(mostCharacters);
    if (text.isEmpty())
        return {};
    text.replace(u"\r\n"_qs, u"\n"_qs);
    text.replace(u'\r', u'\n');
    return text.split(u'\n');
}

// Where Windows-1252 differs from Latin-1: 0x80 to 0x9F. The five bytes without a character keep their number.
static constexpr char16_t ansiCharacters[] = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178,
};

QString fromAnsi(QByteArrayView bytes)
{
    QString text = QString::fromLatin1(bytes);
    for (QChar &c : text) {
        if (c.unicode() >= 0x80 && c.unicode() <= 0x9F)
            c = ansiCharacters[c.unicode() - 0x80];
    }
    return text;
}

static std::optional<char> ansiByte(QChar c)
{
    const char16_t code = c.unicode();
    if (code < 0x80 || (code > 0x9F && code <= 0xFF))
        return char(code);
    const auto found = std::find(std::begin(ansiCharacters), std::end(ansiCharacters), code);
    if (found == std::end(ansiCharacters))
        return {};
    return char(0x80 + (found - std::begin(ansiCharacters)));
}

QByteArray toAnsi(QStringView text)
{
    QByteArray bytes(text.size(), Qt::Uninitialized);
    std::transform(text.begin(), text.end(), bytes.begin(), [](QChar c) { return ansiByte(c).value_or('?'); });
    return bytes;
}

bool fitsAnsi(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) { return ansiByte(c).has_value(); });
}

void clsFileWriter::FileOpen(const QString &path, bool append)
{
    m_path = path;
    m_append = append;
    m_bytes.clear();
}

void clsFileWriter::FilePrint(QStringView line)
{
    m_bytes += line.toUtf8() + "\r\n";
}

bool clsFileWriter::FileClose()
{
    if (m_append) {
        const std::optional<QByteArray> before = readFile(m_path);
        if (!before)
            return false;
        m_bytes.prepend(*before);
    }
    const bool written = writeFile(m_path, m_bytes);
    m_bytes.clear();
    return written;
}
