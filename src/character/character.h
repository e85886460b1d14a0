#pragma once

#include "body.h"
#include "bonus.h"
#include "campaign.h"
#include "charactervalues.h"
#include "damagerows.h"
#include "item.h"
#include "keyedlist.h"
#include "savedcharacter.h"
#include "skilltypes.h"
#include "smallrecords.h"
#include "solverinterfaces.h"
#include "sortedcollections.h"

#include <QHash>
#include <QObject>
#include <QPointer>
#include <QStringList>

#include <array>
#include <memory>
#include <vector>

struct Config;
class KIVSystem;
class TraitPrompts;
class TraitDirectives;
class clsSystemItem;
struct CalculationState;

/// What a character needs from the program around it. All must outlive the character.
struct CharacterServices
{
    KIVSystem *library = nullptr;
    Config *config = nullptr;
    TraitPrompts *prompts = nullptr;
    /// Drops the formatting of a rich text.
    QString (*plainText)(QStringView rich) = nullptr;
};

/// The key of a trait or modifier in the lists of its character: "k12".
inline QString collectionKey(int idKey) { return u'k' + QString::number(idKey); }

/// "5-8" becomes the character's own tech level, or the nearer end; "5" stays.
QString fittingTechLevel(const QString &range, int techLevel);

/// What a character has beside its traits and the values that the user gives it. All of it comes back when an edit is
/// cancelled.
struct CharacterRecords
{
    LinkList<clsBonus> AffectedByBonuses; ///< bonuses that act on values of the character
    LinkList<clsBonus> AffectedByConditionals;
    clsSortedCatCollection Cats;
    clsSortedRefCollection Groups;
    std::vector<clsBasicDamage> BasicDamageList;
    std::vector<clsDamageBreak> DamageBreaks;
    KeyedList<clsSkillCosts> SkillTypes; ///< under their names
    clsCampaignInfo Campaign;
    QHash<QString, std::shared_ptr<clsBody>> formerBodies; ///< by type, without armour, for when one comes back
    int Flags = 0;
    std::vector<clsChangeItem> ChangeLog; ///< tag changes by directives, to be undone with their trait
    QStringList ResponseQueue;            ///< prepared answers to questions of directives
    QStringList answersGiven;             ///< to the questions of the directives that ran last
    QString DataSet; ///< the data set and files that the character was made with
    QStringList DataFiles;
    QString CharTagList; ///< values under names that nobody knows; not saved
    int LastKey = 0; ///< the highest that a trait or modifier was given
};

/// One open character: its traits, what they give each other, and everything known about the person.
///
/// Traits enter only through AddItemFromSystem and CreateNewItem, which bring along what belongs to them, and
/// leave through RemoveItem, which takes it away again. The character owns its traits and bonuses; all
/// pointers to them end with their removal.
class KIVCharacter : public QObject, public TraitHolder, public CharacterValues, public CharacterTotals, public CharacterRecords
{
    Q_OBJECT

public:
    explicit KIVCharacter(const CharacterServices &services);
    ~KIVCharacter() override;

    KIVSystem &library() const { return *m_services.library; }
    Config &config() const { return *m_services.config; }
    TraitPrompts &prompts() const { return *m_services.prompts; }
    const CharacterServices &services() const { return m_services; }
    /// After another data set was loaded.
    void setLibrary(KIVSystem *library) { m_services.library = library; }

    // What the character holds. Lists of traits are in the order of name, extension and type, each trait
    // under its collectionKey().
    clsSortedItemCollection Items;
    std::array<clsSortedItemCollection, ItemTypes::Count> ItemsByType; ///< entry 0 stays empty
    KeyedList<clsBonus> Bonuses;
    KeyedList<clsBonus> Conditionals;
    KeyedList<clsTaboo> Taboos; ///< for sheets; no check reads it
    std::shared_ptr<clsBody> Body; ///< never null; shared with scripts that look at it

    void PushResponse(const QString &response) { ResponseQueue += response; }
    QString PopResponse() { return ResponseQueue.isEmpty() ? QString() : ResponseQueue.takeFirst(); }
    int ResponseCount() const { return int(ResponseQueue.size()); }
    void ClearResponses() { ResponseQueue.clear(); }

    QString FileName;
    QString formerFile; ///< of a character that came back after a crash, for its next save
    std::optional<size_t> fileHash; ///< of the bytes last read from or saved to it, to notice when others change it
    QString TempBackupFileName;
    int CurPreviewPage = 0;
    bool isIncomplete = false; ///< not all of its file could be read; ask before replacing that file

    /// Back to a character without traits, tables and name.
    void Clear();
    /// Ends all traits, without the care of a removal. For a character that is about to go.
    void TerminateItems();

    // Keys of traits and modifiers, and, from a counter of their own, of bonuses.
    int NewKey();
    int NewKeyTemp() { return ++m_lastKeyTemp; }
    /// Never below a key in use, which would be given away again.
    void setLastKey(int key);

    // Changes. A mark in the refresh list says that a list has to be shown anew.
    bool Dirty() const;
    void setDirty(bool dirty);
    bool RefreshList(int type) const { return m_refreshList[type]; }
    /// What the list shows isn't up to date any more.
    void markChanged(int type);
    /// For scripts. Marks the character as changed, whatever the mark.
    void setRefreshList(int type, bool refresh);
    /// For windows that have shown the list.
    void listShown(int type) { m_refreshList[type] = false; }
    /// Lists select it when they show it next.
    void showAsNew(clsItem &item);
    /// A trait is new to the first list that shows it.
    void newItemShown(clsItem &item);
    /// While one lives, it is new to every list, such as that of a dialog and that in the window behind it.
    class ShowingAll
    {
    public:
        explicit ShowingAll(KIVCharacter *character);
        ~ShowingAll();
        Q_DISABLE_COPY_MOVE(ShowingAll)

    private:
        const QPointer<KIVCharacter> m_character;
    };

    // Values of the character by name, as formulas and sheets ask for them.
    QString TagItem(QStringView tag) const override;
    /// Returns false, and changes nothing, when the value isn't what the tag takes.
    bool setTagItem(QStringView tag, const QString &value);
    /// Whether a value under this name goes to the free tags, which no file keeps.
    static bool isFreeTag(QStringView tag);
    QString FullName() const override { return Name; }
    /// As the trait "Tech Level" says, if there is one.
    int TL() const;
    void setTL(int techLevel) { m_techLevel = techLevel; }
    bool InPlay() const { return inPlay; }
    /// Freezes the cost of attributes, or releases it.
    void setInPlay(bool play);

    // Look-up. Null when there is none.
    clsItem *itemByKey(int idKey) const override { return Items.item(collectionKey(idKey)); }
    /// "Guns (Pistol)". Type 0 finds any type. Of several the first one in Items.
    clsItem *findItem(QStringView nameAndExt, int type = 0) const;
    /// "SK:Guns (Pistol)". Without a prefix it may be of any type.
    clsItem *itemMeant(QStringView reference) const;
    /// The trait or modifier at any depth with this key.
    ModifierHolder *objectByKey(int idKey) const;
    /// Its place in Items; -1 when it isn't there.
    int positionOf(const clsItem &item) const;
    /// The place of a skill type, from 0; -1 for an empty or unknown name.
    int skillTypeIndex(QStringView name) const;
    QList<clsItem *> itemsNamed(QStringView nameAndExt, int type = 0) const;
    /// The library's definition of a character's trait, which may have got another name since; null if there is none.
    /// Says in the log when the names differ.
    const clsSystemItem *definitionOf(const clsItem &item) const;

    // Adding. The result is the new key, 0 when the user cancelled or the request was refused, or the key of
    // the trait or modifier that is there already.
    struct Adding
    {
        QString parentKey{};         ///< collection key of the trait to be its parent
        bool noBuild = false;        ///< without initial modifiers and build dialogs
        bool noAutoAddNeeds = false; ///< without looking after its prerequisites
        bool forceDupes = false;     ///< even where the options refuse a second one
        QString variantOf{};         ///< library key of a general trait that was given an extension
    };
    int AddItemFromSystem(const QString &systemItemKey, const Adding &how);
    int AddItemFromSystem(const QString &systemItemKey) { return AddItemFromSystem(systemItemKey, Adding()); }
    int CreateNewItem(int itemType, QString tags, const QString &systemItemKey, const Adding &how);
    /// Whether the library trait is just joining the character, and with it those that it brings along.
    bool isBeingAdded(const QString &systemItemKey) const { return m_itemsBeingAdded.contains(systemItemKey.toLower()); }
    int CreateNewMod(QString tags, const QString &group, ModifierHolder &owner);
    int AddModFromSystem(const QString &systemItemKey, ModifierHolder &owner);
    /// "Accurate and Reliable"
    void AddModsFromAndList(const QString &mods, ModifierHolder &owner);
    /// Adds a trait like one of this or another character, with its modifiers. A disabled one is passed over: 0.
    /// Without points it is learnt anew.
    int addCopyOf(const clsItem &original, bool withPoints = true);
    /// Adds traits of \a source, which may be this character. They keep their points even where one limits another.
    void addCopiesOf(const QList<clsItem *> &originals, const KIVCharacter &source);
    /// A template brings a trait that is there already: asks whether the old one shall go.
    void CheckDupe(clsItem &existing);
    /// Puts a trait that has its key and type into the lists. For readers of files: nothing else is done.
    bool fileItem(std::shared_ptr<clsItem> item, bool isSaved = false);

    // Removing.
    void RemoveItem(clsItem &item);
    /// Lets a trait wait for its removal, which comes with the next RemoveItem().
    void PushDeleteItem(const QString &key);
    /// The key that was pushed last; empty when none waits.
    QString PopDeleteItem() { return m_deleteStack.isEmpty() ? QString() : m_deleteStack.takeLast(); }
    void RemoveModsFromOwner(ModifierHolder &owner);
    void RemoveMod(ModifierHolder &owner, clsMod &mod);

    // Components of templates can be switched off; any trait can stop giving its bonuses. Refusals go to the log.
    void DisableItem(clsItem &item);
    void EnableItem(clsItem &item);
    void DeActivateItem(clsItem &item);
    void ReActivateItem(clsItem &item);

    void RenameItem(clsItem &item, const QString &newName, const QString &newExt, bool suppressWarning = false);

    // Grouping.
    /// Makes the selected traits children of one that the user picks.
    void MakeChild(QList<clsItem *> selected);
    void UnmakeChild(const QList<clsItem *> &selected);
    /// Files a child's key with its parent, in the order that the options ask for.
    void addChild(clsItem &parent, const QString &childKey);
    /// Puts the children of every trait into the order of the options, which has just changed.
    void orderAllChildren();
    void removeFromParent(clsItem &child);
    /// True when the candidate is the child itself or one of its descendants.
    bool DisallowParent(const clsItem &child, const clsItem &candidate) const;
    QString KeyListSortByTag(const QString &keys, QStringView tag, bool descending = false) const;
    QString KeyListSortByPoints(const QString &keys, bool descending = false, QStringView tag = u"fullname") const;
    QString KeyListGroupByType(const QString &keys) const;

    // Prerequisites and taboos.
    /// Returns whether the trait's needs are met. Unless \a checkOnly, offers to add what is missing.
    bool ItemNeedsCheck(clsItem &item, QString *stillNeeds = nullptr, bool checkOnly = false, bool logMissing = false);
    /// Returns whether a taboo is violated.
    bool ItemTabooCheck(clsItem &item);
    /// Checks all traits of a type, or all for 0, and reports what is missing.
    void NeedsCheckAll(int type = 0);
    void NeedsCheckSelected(const QList<int> &idKeys, int type);
    static QString NeedsListUserFriendly(QString needs);
    /// Adds or raises the traits of "SK:Stealth>=12, AD:Luck" for the trait of that name.
    void AddSpecifiedItems(const QString &requestor, const QString &conditions, bool noBuild);

    // Tables and attributes that a new character takes from the library.
    void InitStartupValues();
    void InitSkillTypes();
    void InitBasicDamageList();
    void InitDamageBreaks();
    void InitCats();
    void InitGroups();
    void InitStats();
    void CheckForNewCats(const QString &categories, int itemType);
    /// With the codes that \a known has for them.
    void CheckForNewCats(const QString &categories, int itemType, const clsSortedCatCollection &known);
    /// Adds a skill type that the character lacks, with its neighbours.
    void takeSkillType(const QString &name, const KeyedList<clsSkillCosts> &from);
    /// Adds the members of the groups that a trait names, and its own memberships.
    void takeGroups(const clsItem &item, const clsSortedRefCollection &from);
    void InitBodyParts();
    /// A new body for the body type, with the user's DB, DR and HP where a location is still there.
    void updateBody();

    // From here on: calculation (calc/).

    void calculate(clsItem &item);
    void calculate(clsMod &mod);
    /// Whichever of the two it is.
    void calculate(ModifierHolder &owner);

    void RecalculateAll(bool forceTrickle = false);
    void PushRecalcItems(clsItem &item);
    void TrickleRecalcItems();
    void PushTrickle(clsItem &item);
    /// After any change to a trait: finds anew what it builds on and who builds on it, calculates them all, and tells its list.
    void settle(clsItem &item);

    void CreateAffectsLinks(clsItem &item);
    /// The same for all traits, for much less than one by one.
    void linkAllItems();
    void ClearAffectsLinks(clsItem &item);
    bool ThisItemAffectsThatItem(const clsItem &thisItem, const clsItem &thatItem) const;
    bool ThisItemAffectsThatBonus(const clsItem &thisItem, const clsBonus &thatBonus) const;
    bool TrickleThruModsAffected(const ModifierHolder &owner, QStringView changedName) const;

    void AddBonusesFromOwner(ModifierHolder &owner);
    void RemoveBonusesFromOwner(ModifierHolder &owner, bool allowRecalc);
    void AddConditionalsFromOwner(ModifierHolder &owner);
    void RemoveConditionalsFromOwner(ModifierHolder &owner, bool allowRecalc);
    void AddBonusesFromOwnerAsConditionals(ModifierHolder &owner);
    void AddTaboosFromOwner(ModifierHolder &owner);
    void RemoveTaboosFromOwner(ModifierHolder &owner);
    void DisableItemBonuses(ModifierHolder &owner);
    void EnableItemBonuses(ModifierHolder &owner);
    void DisableItemTaboos(ModifierHolder &owner);
    void EnableItemTaboos(ModifierHolder &owner);
    void DeActivateItemModsBonuses(ModifierHolder &owner);
    void ReActivateItemModsBonuses(ModifierHolder &owner);
    void CreateBonusAffectsLinks(clsBonus &bonus);
    void ClearBonusAffectsLinks(clsBonus &bonus);
    void CreateConditionalAffectsLinks(clsBonus &bonus);
    void ClearConditionalAffectsLinks(clsBonus &bonus);
    void PushRecalcBonus(clsBonus &bonus);

    struct TagBonuses
    {
        Money add;
        Money multiply = Money::fromWhole(1);
        QString text;

        bool operator==(const TagBonuses &) const = default;
    };
    TagBonuses GetApplicableCharTargetTagBonuses(QStringView targetTag) const;

    Money CalcAStat(const clsItem &attribute, int levels) const;
    void SetStatToValue(const QString &attribute, const QString &value);
    void FreezeStats();
    /// The attribute that strength damage follows, whatever it is called by now. Null when there is none.
    const clsItem *damageBase() const;
    void CalcBaseDamage();
    int GetEncLevel(Money load) const;
    void CalcParryBlock();
    std::array<int, 2> defences() const { return {ParryIDKey, BlockIDKey}; }
    void CalcPointCosts();
    QString ReturnThrFromScore(double strength) const;
    QString ReturnSwFromScore(double strength) const;

    /// The recalculation queue and everything else that calculations remember.
    std::unique_ptr<CalculationState> calculation;

    // What traits need.
    void traitRenamed(clsItem &item) override;
    ModifierRules modifierRules() const override;
    void updateBonusesOf(clsMod &modifier) override;
    void updateConditionalsOf(clsMod &modifier) override;

    // What formulas see. Positions start at 0; -1 is none.
    int itemCount() const override { return Items.count(); }
    clsItem *item(int position) const override { return Items.at(position); }
    int itemByNameAndExt(QStringView nameAndExt, int itemType, int from = 0) const override;
    int itemByNameOnly(QStringView nameAndExt, int itemType, int from = 0) const override;
    int itemBySymbol(QStringView symbol, int itemType, int from = 0) const override;
    int groupMemberCount() const override { return Groups.count(); }
    GroupMember groupMember(int index) const override;
    int categoryCount() const override { return Cats.count(); }
    Category category(int index) const override;
    int damageRowCount() const override { return int(BasicDamageList.size()); }
    DamageRow damageRow(int index) const override;
    int RuleOf() const override { return Rules.RuleOf; }
    bool GlobalRuleOf() const override { return Rules.GlobalRuleOf; }

Q_SIGNALS:
    /// A list got or lost traits, or its marks in the refresh list were set.
    void listChanged(int type);
    /// A value of the character itself was set by its name.
    void valuesChanged();
    /// Long work begins or ends.
    void busyChanged(bool busy);

private:
    friend class RestorePoint;

    bool storeTagItem(QStringView tag, const QString &value);
    void linkToSources(clsItem &item);
    bool sumTraits();

    // Adding
    bool completeNewItem(clsItem &item, TraitDirectives &directives, const QString &systemItemKey, const Adding &how);
    void addInitialMods(clsItem &item);
    bool runDirectives(clsItem &item, TraitDirectives &directives, const QStringList &protectedWords);
    bool runSelections(clsItem &item, TraitDirectives &directives);
    void setStartValues(clsItem &item);
    int completeNewMod(clsMod &modifier, QString &tags, const QString &group, const ModifierHolder &owner);
    bool confirmNewMode();
    /// Takes back a trait whose creation was cancelled. What its directives did to others stays.
    void discard(clsItem &item);
    /// What is grouped under the trait stands alone from now on, and stays when the trait goes.
    void releaseChildren(clsItem &item);

    // Removing
    void removeTraits(clsItem &first, bool undoChanges);
    void removeOne(clsItem &item, bool undoChanges, QStringList &owners);
    void removeFromTemplate(const clsItem &item, QStringList &owners);
    void removeComponents(const clsItem &item);

    void orderChildren(clsItem &parent) const;
    QList<clsItem *> parentCandidates(const QList<clsItem *> &children, bool &refusedSome) const;
    void checkNeedsOf(const QList<clsItem *> &items, const QString &title, bool withPrefix);
    /// The user's choice among several ways to meet the needs; -1 for none.
    int chooseWay(const clsItem &item, const QStringList &ways);
    const clsSystemItem *chooseNeeded(const QString &requestor, const QString &name, const QList<clsSystemItem *> &candidates);

    CharacterServices m_services;
    SavedCharacter m_saved;
    bool m_dirty = false;
    std::array<bool, ItemTypes::Count> m_refreshList{};
    int m_showingAll = 0;
    QList<int> m_newItemsShown; // meanwhile; their keys
    int m_lastKeyTemp = 0;
    QStringList m_itemsBeingAdded; // library keys; adding one trait can add others
    QStringList m_deleteStack; // keys of traits waiting for their removal
    mutable int m_techLevel = 0;
};
