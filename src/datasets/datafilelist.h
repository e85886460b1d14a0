#pragma once

#include <QList>
#include <QString>
#include <QStringList>

/// A data file that can be chosen or is part of a set, or a folder with such files.
struct DataFileEntry
{
    QString name;
    QString path;
    QString reference{}; ///< as a data set names it: "%user%\house rules.qdf"
    bool isFolder = false;
    bool isUsers = false; ///< from the user's side, not the program's
    bool isMissing = false;

    bool operator==(const DataFileEntry &) const = default;
};

/// The data files of two folders, one of the program's and one of the user's. The folders in them can be opened.
class AvailableDataFiles
{
public:
    AvailableDataFiles();

    /// The program's folders and files, then the user's.
    QList<DataFileEntry> entries() const;
    void openFolder(const DataFileEntry &folder);

    const QString &userFolder() const { return m_userFolder; }
    void setUserFolder(const QString &folder);

private:
    QString m_systemFolder;
    QString m_userFolder;
};

/// The files of a set in load order. Those that moved are shown where they are now.
QList<DataFileEntry> includedDataFiles(const QStringList &references);
QStringList referencesTo(const QList<DataFileEntry> &files);
