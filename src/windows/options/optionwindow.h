#pragma once

#include "answerdialog.h"
#include "character.h"
#include "folders.h"
#include "optionfields.h"
#include "sheetchoice.h"

class QComboBox;
class QFormLayout;
class QTabWidget;
struct Desk;

/// The options of the program, what new characters start with, and what holds for each open character. OK stores them all;
/// only the data set takes effect at once.
class OptionWindow : public AnswerDialog
{
public:
    OptionWindow(Desk &desk, QWidget *parent);

private:
    bool takeOver() override;
    /// What the window shows of one open character.
    struct CharacterOptions
    {
        SheetChoice sheet;
        QStringList alternatives; ///< real paths
        SheetChoice quickView;
        RuleSwitches rules;
    };

    /// A page that scrolls when the window is too small for it.
    QFormLayout &addPage(const QString &title, const QString &name);
    void addProgramPage();
    void addDefaultsPage();
    void addCharacterPage();
    void showDefaultSheets();

    void readCharacters();
    void showCharacter(int position);
    void takeCharacter();

    /// Leads the defaults from the \a former folders to the present ones.
    void moveDefaults(const Folders &former);
    void storeDefaultSheets();
    void storeCharacters();

    Desk &m_desk;
    Folders m_folders; ///< until OK
    OptionFields m_fields;

    std::vector<CharacterOptions> m_characters;
    int m_character = -1; ///< the one that is shown
    RuleSwitches m_rules; ///< its rules
    OptionFields m_ruleFields;

    QTabWidget *m_tabs;
    SheetBox *m_defaultSheet;
    AlternativeSheets *m_defaultAlternatives;
    SheetBox *m_defaultQuickView;
    QComboBox *m_characterBox;
    SheetBox *m_characterSheet;
    AlternativeSheets *m_characterAlternatives;
    SheetBox *m_characterQuickView;
};
