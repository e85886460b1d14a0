#pragma once

#include "backups.h"
#include "characterloader.h"
#include "commands.h"
#include "config.h"
#include "documents.h"
#include "exporting.h"
#include "informationtext.h"
#include "kivsystem.h"
#include "opencharacters.h"
#include "pagecontrol.h"
#include "refresh.h"
#include "sheetoptionsets.h"
#include "traitprompts.h"

#include <QStringList>

#include <memory>

/// How the program was called.
struct StartArguments
{
    enum class Mode { Interactive, Launch, Export };
    Mode mode = Mode::Interactive;
    QString launchTarget;
    QStringList arguments; ///< without empty ones

    static StartArguments read(const QStringList &arguments);
};

/// Everything that exists once while the program runs, without a window. Its members are made in the order in which
/// the program starts: folders, log, options, library, characters.
class Program
{
public:
    Program(const StartArguments &arguments, TraitPrompts &prompts);

    TraitPrompts &prompts() const { return m_prompts; }

    /// Puts the library in place when it is complete. False when there is none to load or the user cancelled; the old
    /// one then stays.
    bool loadDataSet(const QString &dataSet);
    /// The set that the options name, as it is stored; for a user who has none yet, the one that ships.
    QString chosenDataSet() const;
    /// Options, folders and recent files. Returns false when they can't be written.
    bool saveSettings();
    /// Finds the user's printer and its usual paper, once. The start doesn't wait for this: a print server may not answer.
    void selectPrinter();
    /// An unattended run, from the arguments to the files. Returns the exit status.
    int runExport();

private:
    void startLog();

    StartArguments m_arguments;
    TraitPrompts &m_prompts;
    bool m_isPrinterSelected = false;

public:
    Config config;
    std::shared_ptr<KIVSystem> library; ///< lists that show traits of a replaced one keep it alive
    SheetOptionSets optionSets;
    OpenCharacters characters;
    PageControl printer; ///< the printer and paper that documents are made for
    CharacterLoader loader;
    Exporter exporter;
    Refresh refresh;
    CharacterBackups backups;
    Commands commands;
    Documents documents;
    InformationText information;
    /// Copies of modifiers, to be added to other traits.
    KeyedList<clsMod> CopiedModifiers;
};

/// For runs without a person: nothing is asked, and what is reported goes to standard error, each text once.
std::unique_ptr<TraitPrompts> standardErrorPrompts();
