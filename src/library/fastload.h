#pragma once

#include <QString>

#include <vector>

class KIVSystem;
struct DataFile;

/// Keeps a loaded library, so that the next load of the same files reads no data file. It is three files in the
/// folder for that: the tags of all items (.fst), everything else (.fstndx), and the checksums of both and of the data
/// files (.fstcrc).
///
/// It is never trusted when any of these has changed or another program version wrote it.
class FastLoad
{
public:
    explicit FastLoad(const QString &dataSet);

    /// What tells a changed data file.
    struct FileCheck
    {
        qint64 size = -1;
        QString crc;
        bool operator==(const FileCheck &) const = default;
    };
    static FileCheck check(QByteArrayView bytes);

    /// Fills a new library. Returns false when the data files have to be read, with the reason in the log; the
    /// library is then of no use.
    bool read(KIVSystem &library, const std::vector<DataFile> &dataFiles) const;
    /// \a dataFiles belong to the files that the library was read from.
    bool write(const KIVSystem &library, const std::vector<FileCheck> &dataFiles) const;
    void remove() const;

    /// Everything but the items' tags as lines, and back. For read() and write().
    static QString indexOf(const KIVSystem &library, QByteArray &tags);
    static bool readIndex(KIVSystem &library, QStringView index, QByteArrayView tags);

private:
    QString m_tagsFile;
    QString m_indexFile;
    QString m_checksFile;
};
