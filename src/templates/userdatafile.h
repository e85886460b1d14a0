#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <optional>

class Prompts;

/// A data file of the user that gets something more. Every byte that is there stays as it is; only old 8-bit text becomes
/// UTF-8.
class UserDataFile
{
public:
    /// A new file begins with our header. Tells the user why there is nothing when the file can't be read.
    static std::optional<UserDataFile> open(const QString &path, Prompts &prompts);

    bool hasOldCosts() const; ///< is of before version 3

    void append(const QStringList &lines);
    /// A template goes behind the last one of the file, or into a section of its own.
    void insertTemplate(const QString &entry);
    /// Replaces the file when all of it is written. Before that, what was added is read as the library would: it must give
    /// the \a traits, such as "6Broadsword", and nothing else. Tells the user what went wrong.
    bool save(const QStringList &traits, Prompts &prompts) const;

private:
    /// \a section is the one that the lines go into, if they don't begin with their own.
    void insert(qsizetype place, const QString &lines, const QString &section = {});
    /// Whether a line of its own begins with what was added, and another one behind it.
    bool standsAlone() const;
    /// The first trait that what was added doesn't give, or gives too many.
    QString misread(const QStringList &traits) const;

    QString m_path;
    QByteArray m_bytes;
    qsizetype m_place = 0; ///< of what was added
    QString m_added;
    QString m_section;
};

/// "My Traits" becomes "My Traits.qdf".
QString withDataFileExtension(const QString &path);
/// Whether the file may get something more: asks before a new one is made, and before one is changed that isn't a data file.
bool mayWriteDataFile(const QString &path, Prompts &prompts,
                      const QString &newFileQuestion = QStringLiteral("%1\nThe file '%1' does not exist. Create it?"));
/// Asks for a data file of the user, which may be a new one. Empty when there is none.
QString pickDataFile(Prompts &prompts, const QString &proposed = {});
/// The same, and makes sure of it.
QString SaveItemsGetFilename(Prompts &prompts);
