#pragma once

#include <QByteArray>
#include <QStringList>

#include <optional>

// Text files are read and written as a whole. All paths may have either separator. What is read may have any letter
// case, see realPath(); what is written gets exactly the name given, see newFilePath().

enum class TextEncoding {
    /// UTF-8 if the file begins with its byte-order mark or "Encoding=UTF-8", or if its bytes are valid UTF-8, which
    /// other text with accents hardly ever is. Else Windows-1252.
    Detect,
    Utf8,
};

/// The file's bytes; nothing, a log line and the reason in \a error when it can't be read. A pipe or a device, which may
/// never end, is no file.
std::optional<QByteArray> readFile(const QString &path, QString *error = nullptr);

/// Replaces the file whole or not at all: after a crash or on a full disk the old one is still there. Returns
/// false, with a log line and the reason in \a error, when that fails.
bool writeFile(const QString &path, const QByteArray &bytes, QString *error = nullptr);

/// What to do with a text file before its text can be used; empty if it is fine.
QString adviceForText(QByteArrayView bytes);

/// The byte-order mark and "Encoding=UTF-8" are left out, the line break after the latter stays.
QString decodeText(QByteArrayView bytes, TextEncoding encoding);

/// A file's text, "" when it can't be read.
QString ReadTextFileBytes(const QString &path, TextEncoding encoding);
/// For scripts and the like: detects the encoding.
QString ReadTextFile(const QString &path);
/// A file's lines, whatever their line breaks. A break at the end gives a last, empty line; an empty or missing
/// file gives none. Reads only so many characters if \a mostCharacters is above 0.
QStringList readLines(const QString &path, TextEncoding encoding, qsizetype mostCharacters = 0);

/// Windows-1252, whatever the platform.
QString fromAnsi(QByteArrayView bytes);
/// Characters that Windows-1252 lacks become "?".
QByteArray toAnsi(QStringView text);
/// Whether a file in Windows-1252 gives this text again when its encoding is detected.
bool fitsAnsi(QStringView text);
/// For other programs: Windows-1252, or marked UTF-8 when a character doesn't fit.
QByteArray toAnsiOrUtf8(const QString &text);

/// Collects lines and writes them as UTF-8 with CR LF. Nothing touches the disk before FileClose().
class clsFileWriter
{
public:
    void FileOpen(const QString &path, bool append = false);
    void FilePrint(QStringView line);
    bool FileClose();

private:
    QString m_path;
    bool m_append = false;
    QByteArray m_bytes;
};
