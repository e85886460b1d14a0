#include "commands.h"

#include "backups.h"
#include "opencharacters.h"

#include <QScopedValueRollback>

/// A line in the menu sets this command off from those above it.
static constexpr Command newGroup(Command command)
{
    command.beginsGroup = true;
    return command;
}

static constexpr Command table[] = {
    // File
    {u"NEW", u"mnuFileNew", u"New", u"new", u"Ctrl+N"},
    {u"OPEN", u"mnuFileOpen", u"&Open", u"open", u"Ctrl+O"},
    {u"CLOSE", u"mnuFileClose", u"&Close", u"close", u"", Command::Character},
    {u"CLOSEALL", u"mnuFileCloseAll", u"Close All", u"", u"", Command::Character},
    newGroup({u"SAVE", u"mnuFileSave", u"&Save", u"save", u"Ctrl+S", Command::Character}),
    {u"SAVEAS", u"mnuFileSaveAs", u"Save &As...", u"", u"", Command::Character},
    {u"SAVEALL", u"mnuFileSaveAll", u"Save All", u"saveall", u"", Command::Character},
    newGroup({u"PRINT", u"mnuFilePrint", u"&Print...", u"print", u"Ctrl+P", Command::Character}),
    {u"PREVIEW", u"mnuFilePrintPreview", u"Print Pre&view", u"preview", u"", Command::Character},
    {u"PRINTSETUP", u"mnuFilePrintSetup", u"Print Se&tup...", u"", u"", Command::CharacterInMenu},
    newGroup({u"PRINTUSING", u"mnuFilePrintUsing", u"Print Using...", u"", u"", Command::Character}),
    {u"PREVIEWUSING", u"mnuFilePrintPreviewUsing", u"Print Preview &Using...", u"", u"", Command::Character},
    newGroup({u"EXPORT", u"mnuFileExport", u"&Export...", u"", u"", Command::Character}),
    newGroup({u"EXIT", u"mnuFileExit", u"E&xit"}),
    // View
    {u"VIEWTOOLBAR", u"mnuViewToolbar", u"T&oolbar", u"", u"", Command::Nothing, true},
    {u"VIEWCHARACTERTABS", u"mnuViewCharacterTabs", u"Character &Tabs", u"", u"", Command::Nothing, true},
    {u"VIEWWINDOWTABS", u"mnuViewWindowTabs", u"Trait Ta&bs", u"", u"", Command::Nothing, true},
    newGroup({u"SWITCHLOG", u"mnuViewLoggingWindow", u"Lo&gging Window", u"", u"", Command::Nothing, true}),
    {u"SWITCHINFO", u"mnuViewViewInfoWindow", u"&View Info Window", u"", u"", Command::Nothing, true},
    newGroup({u"VIEWAPPEARANCE", u"mnuViewAppearance", u"&Appearance", u"idcard", u"", Command::Character}),
    {u"CAMPAIGNLOG", u"mnuViewCampaignLog", u"&Campaign Log", u"calendar", u"", Command::Character},
    {u"CAMPAIGNSETTINGS", u"mnuViewCampaignSettings", u"Campaign &Settings", u"globe", u"", Command::Character},
    {u"VIEWDESC", u"mnuViewDescription", u"&Description", u"editnote", u"", Command::Character},
    {u"VIEWLOAD", u"mnuViewLoadoutManager", u"&Load-Out Manager", u"box", u"", Command::Equipment},
    {u"VIEWNOTES", u"mnuViewNotes", u"&Notes", u"editnote", u"", Command::Character},
    {u"VIEWPICTURE", u"mnuViewPortrait", u"&Portrait", u"image", u"", Command::Character},
    {u"VIEWPROTECTION", u"mnuViewProtection", u"Prot&ection", u"shield", u"", Command::Character},
    // Needs
    {u"NEEDSCHECKALL", u"mnuNeedsCheckAll", u"&Check All", u"", u"", Command::Character},
    {u"NEEDSCHECKALL(2)", u"mnuNeedsAdsCheckAll", u"&Check All", u"", u"", Command::Character},
    {u"NEEDSCHECKMARKED(2)", u"mnuNeedsAdsCheckMarked", u"Check &Marked", u"", u"", Command::Character},
    {u"NEEDSCHECKALL(3)", u"mnuNeedsDisadsCheckAll", u"&Check All", u"", u"", Command::Character},
    {u"NEEDSCHECKMARKED(3)", u"mnuNeedsDisadsCheckMarked", u"Check &Marked", u"", u"", Command::Character},
    {u"NEEDSCHECKALL(6)", u"mnuNeedsSkillsCheckAll", u"&Check All", u"", u"", Command::Character},
    {u"NEEDSCHECKMARKED(6)", u"mnuNeedsSkillsCheckMarked", u"Check &Marked", u"", u"", Command::Character},
    {u"NEEDSCHECKALL(7)", u"mnuNeedsSpellsCheckAll", u"&Check All", u"", u"", Command::Character},
    {u"NEEDSCHECKMARKED(7)", u"mnuNeedsSpellsCheckMarked", u"Check &Marked", u"", u"", Command::Character},
    {u"NEEDSCHECKALL(9)", u"mnuNeedsTemplatesCheckAll", u"&Check All", u"", u"", Command::Character},
    {u"NEEDSCHECKMARKED(9)", u"mnuNeedsTemplatesCheckMarked", u"Check &Marked", u"", u"", Command::Character},
    // Tools
    {u"RECALCALL", u"mnuToolsRecalcAll", u"Re&calculate Everything", u"recalculate", u"F5", Command::Character},
    {u"RESYNC", u"mnuToolsResync", u"&Resynchronize...", u"resync", u"", Command::Character},
    newGroup({u"VALIDATE4TH", u"mnuToolsValidate4th", u"Validate &4th Edition Compliance", u"", u"", Command::Character}),
    {u"VALIDATECURRENT", u"mnuToolsValidateCurrent", u"&Validate Against Current Files", u"", u"", Command::Character},
    newGroup({u"FIND", u"mnuToolsFindTrait", u"&Find Traits...", u"find", u"", Command::Character}),
    newGroup({u"BUILDERTEMPLATE", u"mnuToolsTemplateBuilder", u"Template &Builder...", u"template"}),
    newGroup({u"SHEETOPTIONS", u"mnuToolsSheetOptions", u"Character &Sheet Options...", u"properties"}),
    {u"PREFERENCES", u"mnuToolsOptions", u"&Options...", u"options"},
    // Party
    {u"SAVEPARTY", u"mnuPartySaveList", u"&Save Party List...", u"party", u"", Command::Character},
    {u"PARTYLOG", u"mnuPartyLogEntry", u"&Party Log Entry...", u"", u"", Command::Character},
    // Help
    {u"HELPREFERENCE", u"mnuHelpReference", u"&Reference..."},
    {u"HELPTUTORIAL", u"mnuHelpTutorial", u"&Tutorial..."},
    newGroup({u"SHOWABOUT", u"mnuHelpAbout", u"&About KIV..."}),
    {u"SHOWCREDITS", u"mnuHelpCredits", u"&Credits..."},
    // Without a menu entry
    {u"PRINTFAST", u"", u"Print", u"print", u"", Command::Character},
    {u"EXPORTHTM", u"", u"", u"", u"", Command::Character},
    {u"EXPORTHTML", u"", u"", u"", u"", Command::Character},
    {u"EXPORTRTF", u"", u"", u"", u"", Command::Character},
    {u"EXPORTTXT", u"", u"", u"", u"", Command::Character},
    {u"VIEWINFO", u"", u""},
    {u"VIEWLOG", u"", u""},
};

std::span<const Command> commandTable() { return table; }

/// Other words for the same.
static QString mainWord(const QString &word)
{
    static const QHash<QString, QString> others{
        {u"LOAD"_qs, u"OPEN"_qs},
        {u"QUIT"_qs, u"EXIT"_qs},
        {u"OPTIONS"_qs, u"PREFERENCES"_qs},
        {u"VIEWPORTRAIT"_qs, u"VIEWPICTURE"_qs},
        {u"VIEWDESCRIPTION"_qs, u"VIEWDESC"_qs},
        {u"VIEWMISC"_qs, u"VIEWPROTECTION"_qs},
    };
    return others.value(word, word);
}

struct Commands::Entry
{
    const Command *command = nullptr; ///< null for words outside the table
    QAction *action = nullptr;
    Run run;
    std::function<bool()> condition;
    std::function<bool()> isOn;
};

Commands::Commands(OpenCharacters &characters, CharacterBackups &backups) : m_characters(characters), m_backups(backups)
{
    for (const Command &command : table) {
        const QString word = command.word.toString();
        Entry &added = entry(word);
        added.command = &command;
        QAction *action = added.action = new QAction(command.text.toString(), this);
        action->setObjectName(command.name.toString());
        action->setShortcut(QKeySequence(command.shortcut.toString()));
        action->setCheckable(command.isSwitch);
        connect(action, &QAction::triggered, this, [this, word] { DoCommand(word); });
    }
    connect(&characters, &OpenCharacters::currentChanged, this, &Commands::refresh);
    refresh();
}

Commands::~Commands() = default;

Commands::Entry &Commands::entry(const QString &word)
{
    std::shared_ptr<Entry> &found = m_entries[mainWord(word)];
    if (!found)
        found = std::make_shared<Entry>();
    return *found;
}

void Commands::on(QStringView word, Run run)
{
    entry(word.toString()).run = std::move(run);
    refresh();
}

void Commands::enableWhen(QStringView word, std::function<bool()> condition)
{
    entry(word.toString()).condition = std::move(condition);
    refresh();
}

void Commands::checkWhen(QStringView word, std::function<bool()> isOn)
{
    entry(word.toString()).isOn = std::move(isOn);
    refresh();
}

bool Commands::isPossible(const Entry &entry) const
{
    const KIVCharacter *character = m_characters.current();
    const Command::Needs needs = entry.command ? entry.command->needs : Command::Nothing;
    if (!entry.run || (needs >= Command::Character && !character))
        return false;
    if (needs == Command::Equipment && character->Count[ItemTypes::Equipment] <= 0)
        return false;
    return !entry.condition || entry.condition();
}

void Commands::refresh()
{
    for (const auto &entry : std::as_const(m_entries)) {
        if (!entry->action)
            continue;
        const bool isOffered = entry->command->needs == Command::Nothing || m_characters.current();
        entry->action->setEnabled(isOffered && isPossible(*entry));
        if (entry->isOn)
            entry->action->setChecked(entry->isOn());
    }
}

void Commands::DoCommand(const QString &command, const QString &parameter)
{
    const QScopedValueRollback running(m_running, m_running + 1);
    storeTyped();
    m_backups.SaveBackupCharacters();
    QString word = command.trimmed().toUpper();
    if (!m_entries.contains(word))
        word = mainWord(word.section(u'(', 0, 0).trimmed());
    const std::shared_ptr<Entry> entry = m_entries.value(word); // shared, as it may end the program
    if (entry && isPossible(*entry))
        entry->run(parameter);
    m_backups.expectChanges(); // a command may change other characters than the one that is shown
    refresh();
}

QAction *Commands::action(QStringView word) const
{
    const std::shared_ptr<Entry> entry = m_entries.value(mainWord(word.toString()));
    return entry ? entry->action : nullptr;
}
