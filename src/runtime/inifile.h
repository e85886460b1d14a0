#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <functional>
#include <optional>

struct IniEntry
{
    QString key;
    QString value;

    bool operator==(const IniEntry &) const = default;
};

/// The whole number that a value begins with, 0 when it begins with none; nothing when the number is too large.
std::optional<int> IniNumber(QStringView value);

/// A settings file with [sections] and key=value lines. Read once; changeIniFile() changes one.
/// Every line that is not changed keeps its bytes. Names match whatever their case, and the first of several
/// equal ones counts.
///
/// The file is Windows-1252, or UTF-8 if it begins with a byte-order mark, which it gets with the first value
/// that needs it.
class IniFile
{
public:
    /// A missing file is an empty one.
    explicit IniFile(const QString &path);
    /// For tests: a file that is never saved.
    static IniFile fromBytes(const QByteArray &bytes);

    bool contains(QStringView section, QStringView key) const;
    /// Without the blanks and one pair of quotes around it.
    QString text(QStringView section, QStringView key, const QString &otherwise = {}) const;
    /// See IniNumber(); \a otherwise also when the key is missing.
    int number(QStringView section, QStringView key, int otherwise = 0) const;
    QList<IniEntry> entries(QStringView section) const;
    QStringList sections() const;
    /// The section's lines as they stand, but for empty ones.
    QStringList lines(QStringView section) const;

    /// An existing key keeps its line, a new one goes to the end of its section. Line breaks become blanks, as does "="
    /// in a key, here and when it is looked up.
    void setText(QStringView section, QStringView key, const QString &value);
    void setNumber(QStringView section, QStringView key, int value);
    /// Puts the value there as it is, without quotes that would keep its outer blanks.
    void setRawText(QStringView section, QStringView key, const QString &value);
    void renameSections(const std::function<QString(const QString &name)> &newName);
    void removeSection(QStringView section);
    /// Replaces a section by these lines, at the end of the file.
    void replaceSection(QStringView section, const QStringList &lines);

    QByteArray bytes() const;

private:
    friend bool changeIniFile(const QString &, const std::function<void(IniFile &)> &);
    struct Line
    {
        QByteArray bytes; ///< with the line break
        QString name;     ///< of the section or key that it holds, if any
        bool isSection = false;
    };
    struct Range
    {
        qsizetype first = -1; ///< the line after the section's name
        qsizetype end = -1;
    };

    IniFile() = default;
    void setBytes(QByteArray bytes);
    QString textOf(const QByteArray &line) const;
    Line parsed(const QByteArray &line) const;
    QByteArray encoded(const QString &text);
    Range findSection(QStringView section) const;
    qsizetype findKey(Range section, QStringView key) const;
    void insertLine(qsizetype at, const QString &line);
    /// Writes the file if anything changed. Returns false, and leaves the old file, when that fails.
    bool save();

    QString m_path;
    QList<Line> m_lines;
    bool m_isUtf8 = false;
    bool m_isChanged = false;
    bool m_canSave = true;
};

/// Reads the file, lets \a change work on it and saves it, while no other program does the same. Returns false, and
/// leaves the old file, when it can't be written.
bool changeIniFile(const QString &path, const std::function<void(IniFile &)> &change);
