#include "textfile.h"

#include "folders.h"
#include "log.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <algorithm>
#include <filesystem>
#include <iterator>

#ifdef Q_OS_WIN
#include <io.h>
#else
#include <cerrno>
#include <unistd.h>
#endif

std::optional<QByteArray> readFile(const QString &path, QString *error)
{
    QFile file(realPath(path));
    // A pipe or a device may never end.
    const bool mayNeverEnd = file.exists() && !QFileInfo(file).isFile();
    if (!mayNeverEnd && file.open(QIODevice::ReadOnly)) {
        QByteArray bytes = file.readAll();
        if (file.error() == QFile::NoError)
            return bytes;
    }
    const QString problem = mayNeverEnd ? u"It is no file"_qs : file.errorString();
    LogWrite(u"Can't read '%1': %2"_qs.arg(path, problem), LogKind::Warning);
    if (error)
        *error = problem;
    return {};
}

namespace {

/// Where a link leads, so that saving doesn't replace the link itself.
QString withoutLink(const QString &path)
{
    const QFileInfo info(path);
    if (!info.isSymLink())
        return path;
    return info.exists() ? info.canonicalFilePath() : info.symLinkTarget();
}

/// Some disks, above all those of other computers, notice only now that they are full.
bool hasReachedDisk(const QFile &file)
{
#ifdef Q_OS_WIN
    return _commit(file.handle()) == 0;
#else
    return fsync(file.handle()) == 0 || errno == EINVAL || errno == ENOTSUP; // some can't say
#endif
}

/// Returns why it failed, or nothing.
QString writePlainly(const QString &path, const QByteArray &bytes)
{
    QFile file(path);
    // With a buffer, the last bytes would get lost on a full disk without an error.
    if (!file.open(QIODevice::WriteOnly | QIODevice::Truncate | QIODevice::Unbuffered))
        return file.errorString();
    for (qsizetype done = 0; done < bytes.size();) { // what is cut short tells its reason at the next try
        const qint64 written = file.write(bytes.constData() + done, bytes.size() - done);
        if (written <= 0)
            return file.errorString();
        done += written;
    }
    return hasReachedDisk(file) ? QString() : qt_error_string();
}

/// What programs left that were killed while they wrote this file.
void removeLeftovers(const QString &folder, const QString &beginning)
{
    const QDateTime longAgo = QDateTime::currentDateTime().addSecs(-3600); // others may be at work
    for (const QFileInfo &file : QDir(folder).entryInfoList(QDir::Files | QDir::Hidden)) {
        if (file.fileName().startsWith(beginning) && file.fileName().endsWith(u".tmp") && file.lastModified() < longAgo)
            QFile::remove(file.filePath());
    }
}

/// The new file grows under a name that tells whose it is, then takes the place of the old one in one step.
QString replaceFile(const QString &path, const QByteArray &bytes)
{
    const QFileInfo old(path);
    if (old.exists() && !old.isFile())
        return u"It is no file"_qs;
    if (old.exists() && !old.isWritable())
        return u"The file is protected"_qs;
    const QString beginning = u'~' + old.fileName().left(60) + u'.'; // names can't be much longer
    const QString folder = SplitPath(path).folder;
    const QString growing = folder + beginning + QString::number(QCoreApplication::applicationPid()) + u".tmp"_qs;
    if (const QString problem = writePlainly(growing, bytes); !problem.isEmpty()) {
        QFile::remove(growing);
        return problem;
    }
    if (old.exists())
        QFile::setPermissions(growing, old.permissions());
    std::error_code error;
    std::filesystem::rename(QFileInfo(growing).filesystemFilePath(), old.filesystemFilePath(), error);
    if (error) {
        QFile::remove(growing);
        return QString::fromLocal8Bit(error.message());
    }
    removeLeftovers(folder, beginning);
    return {};
}

} // namespace

bool writeFile(const QString &path, const QByteArray &bytes, QString *error)
{
    const QString problem = replaceFile(withoutLink(newFilePath(path)), bytes);
    if (problem.isEmpty())
        return true;
    LogWrite(u"Can't write '%1': %2"_qs.arg(path, problem), LogKind::Warning);
    if (error)
        *error = problem;
    return false;
}

QString adviceForText(QByteArrayView bytes)
{
    return bytes.startsWith("\xFF\xFE") || bytes.startsWith("\xFE\xFF") ? u"It is in UTF-16. Please save it as UTF-8 first."_qs
                                                                        : QString();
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
    if (bytes.size() >= marker.size() && bytes.first(marker.size()).compare(marker, Qt::CaseInsensitive) == 0) {
        bytes = bytes.sliced(marker.size());
        isUtf8 = true;
    }
    return isUtf8 || bytes.isValidUtf8() ? QString::fromUtf8(bytes) : fromAnsi(bytes);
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
    return ReadTextFileBytes(path, TextEncoding::Detect);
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

bool fitsAnsi(QStringView text) { return decodeText(toAnsi(text), TextEncoding::Detect) == text; }

QByteArray toAnsiOrUtf8(const QString &text) { return fitsAnsi(text) ? toAnsi(text) : "\xEF\xBB\xBF" + text.toUtf8(); }

void clsFileWriter::FileOpen(const QString &path, bool append)
{
    m_path = append ? realPath(path) : path;
    m_append = append;
    m_bytes.clear();
}

void clsFileWriter::FilePrint(QStringView line) { m_bytes += line.toUtf8() + "\r\n"; }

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
