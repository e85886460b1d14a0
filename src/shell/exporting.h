#pragma once

#include "sheetrunner.h"

#include <QSet>
#include <QString>

#include <functional>
#include <optional>

class KIVCharacter;
class OpenCharacters;

/// Replaces what a file name can't hold: "A/B <x>" becomes "A_B [x]".
QString CleanFileName(const QString &name);
/// "Bob (Ann)", with the player in parentheses.
QString nameWithPlayer(const KIVCharacter &character);

/// What an export is named after unless the user says otherwise: the character's own file, which isn't written itself.
QString proposedExportFile(const KIVCharacter &character);

/// Everything that the user wants written in one go.
struct ExportOrder
{
    QString sheet;       ///< the filter with its folder, perhaps with a profile
    QStringList formats; ///< "TXT", "RTF", "HTM" and "HTML"
    bool isCustom = false;
    QString extension; ///< of the custom file, which is a text; empty: ".TXT"
    bool hasXml = false;

    /// Of the files it makes, without the dot or with it.
    QStringList extensions() const;
    /// Why nobody can carry it out; empty when it is sound.
    QString problem() const;
};

/// ".csv" for the filter "table {.csv}.qce", which thereby says how its files are named.
std::optional<QString> extensionInName(const QString &sheetFile);

/// Exports the current character through the chosen filter. Names are built on the file exported to last, whichever
/// character that was: "Bob.kiv4" becomes "Bob.kiv4.HTML", while "Bob.html" stays.
class Exporter
{
public:
    Exporter(OpenCharacters &characters, Config &config, Prompts &prompts, SheetOptionSets &optionSets,
             const PageControl &printer)
        : m_characters(characters), m_config(config), m_prompts(prompts), m_optionSets(optionSets), m_printer(printer)
    {
    }

    QString LastExportFile; ///< a whole path without the extension of the format
    QString ExportSheet;    ///< the filter with its folder; empty: the default character sheet
    bool unattended = false;
    /// Gives files that this exporter has written already a number instead of replacing them.
    bool keepsOwnFiles = false;

    struct Outcome
    {
        QString file;
        QString problem; ///< empty when the file was written
        bool isCancelled = false;
    };
    /// What ExportAll() would replace.
    QStringList filesInTheWay(const ExportOrder &order) const;
    /// Until the user cancels.
    QList<Outcome> ExportAll(const ExportOrder &order);
    /// "TXT", "RTF", "HTM" or "HTML", which is also the extension unless there is another.
    Outcome Export(const QString &format, const QString &extension = {});
    /// As plain text, with each paragraph on a line.
    Outcome ExportText(const QString &extension = {});
    /// The character's file in a form for other programs. Needs no filter.
    Outcome ExportXML();

private:
    QString outputFile(const QString &extension) const;
    Outcome write(const QString &extension, const std::function<Outcome(const QString &file)> &make);
    Outcome run(const QString &format, const QString &file);
    Outcome writeText(const QString &file);

    OpenCharacters &m_characters;
    Config &m_config;
    Prompts &m_prompts;
    SheetOptionSets &m_optionSets;
    const PageControl &m_printer;
    QSet<QString> m_written; ///< lower case
    bool m_isRecalculated = false; ///< by the first format of several
};
