#pragma once

#include <QList>
#include <QString>

#include <optional>

class KIVCharacter;
class Prompts;

/// A line of a report that the user reads in a window of its own.
struct ReportLine
{
    enum Color { Black, Red, Blue };
    QString text;
    Color color = Black;

    bool operator==(const ReportLine &) const = default;
};
using Report = QList<ReportLine>;

/// Compares the traits and modifiers of a character with the loaded library, and lists everything that can't have come
/// from there. \a firstLine is a warning above it all.
Report ValidateCurrent(const KIVCharacter &character, const QString &firstLine = {});

/// The data file that ships for checking, alone in a data set of its own.
struct ReferenceDataSet
{
    QString path;
    QString warning; ///< for the first line of the report, when the file has been changed
};
/// Writes that data set. Nothing when the file is missing, which the user is told.
std::optional<ReferenceDataSet> referenceDataSet(Prompts &prompts);
