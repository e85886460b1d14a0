#pragma once

#include "pagecontrol.h"
#include "pagefield.h"

#include <QList>
#include <QString>

#include <memory>

class Prompts;
class SheetOptionSets;
struct Config;

/// What a sheet run works with.
struct SheetSurroundings
{
    Config &config;
    Prompts &prompts;
    SheetOptionSets &optionSets;
    QList<KIVCharacter *> characters; ///< all open ones
    KIVCharacter *current = nullptr;  ///< never null during a run
    const PageControl &printer;       ///< its printer and paper are used
    bool unattended = false;          ///< recalculates where the user would be asked
};

struct SheetJob
{
    QString SheetFile; ///< "%user%\charactersheet.qcs:Travel"
    bool PrintDirect = false;
    bool NoPrintDialog = false;
    QString ExportMode; ///< "HTM", "HTML" or "RTF"; empty when nothing is exported
    QString ExportFile;
    bool isRecalculated = false; ///< by an earlier run of the same command, or the user didn't want it
    bool inQuickView = false; ///< asks nothing, reports nothing, and leaves the sheet's options open for the next run
};

struct SheetResult
{
    bool isDone = false;    ///< false after a failure, a refusal or a cancelled question
    bool isAborted = false; ///< the sheet itself asked for nothing to be shown
    QString problem;        ///< what went wrong, for the caller to tell; empty when the user cancelled
    QString sheetKey;       ///< the sheet that ran, with its profile
    std::unique_ptr<PageControl> pages; ///< to be shown when the job was neither printing nor exporting
    QList<PageField> fields; ///< what can be clicked, for the Quick View
    bool wasStopped = false; ///< the sheet ran too long, or asked too much
};

/// What each page of the Quick View begins with, whoever draws it.
PageSettings quickViewSettings();

/// Runs a character sheet or an export filter on the current character. A sheet is a VBScript file whose first
/// line says so; it draws on the objects "Preview" and "Printer".
///
/// After a failure no export file is left, and one from before is still there.
SheetResult PrintReport(const SheetSurroundings &surroundings, const SheetJob &job);
