#pragma once

#include "linelog.h"

#include <QString>

#include <functional>

class KIVSystem;
struct clsPackage;

/// Reads data files into a library, one after the other. What a later file says changes what is there.
class DataFileReader
{
public:
    /// \a goOn is asked from time to time, with how much of the file is done from 0 to 1; false stops the reading.
    explicit DataFileReader(KIVSystem &library, std::function<bool(double)> goOn = {});

    struct Result
    {
        bool isComplete = true; ///< false when it was stopped
        QString targetedProgramVersion; ///< the program that the file asks for, if it says so
        QStringList problems; ///< the first that the log says about its lines
    };
    /// \a fileName is for the log.
    Result read(QString text, const QString &fileName);

    /// Whether a line is one such as "[SKILLS]".
    static bool isSectionHeader(QStringView line);

private:
    struct Section;
    struct Header;
    static const Section sections[];

    static const Section *sectionOf(QStringView line);

    void readLine(QStringView line);
    void checkHead(QStringView line);
    bool isAuthor() const;
    bool readHeaderKey(QStringView line);
    void enterSection(QStringView line);
    bool hasPairedParens(QStringView line);
    void readRecord(QStringView line);
    void readCategoryHeader(QStringView line);
    void readPackageHeader(QStringView line);
    void readPackageLine(QStringView line);
    void addReference(QStringView line);

    KIVSystem &m_library;
    std::function<bool(double)> m_goOn;
    LineLog m_log;
    const Section *m_section = nullptr; ///< null before the first header and in unknown sections
    bool m_isHead = true; ///< no section has come yet
    int m_fileVersion = 0;
    QString m_category; ///< of the last <...> header; it outlives its section
    clsPackage *m_package = nullptr;
    QString m_targetedProgramVersion;
};
