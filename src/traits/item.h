#pragma once

#include "freetags.h"
#include "linklist.h"
#include "modifier.h"
#include "money.h"

#include <QHash>
#include <QString>
#include <QStringList>

#include <functional>

struct clsBonus;
struct Tag;
class XmlText;
class clsItem;

/// What a trait needs from the character that holds it.
class TraitHolder : public SolverCharacter
{
public:
    /// The lists are in the order of names, so a renamed trait has to change its place at once.
    virtual void traitRenamed(clsItem &item) = 0;
    virtual ModifierRules modifierRules() const = 0;
    /// A modifier of one of the traits was valued anew. See ModifierHolder.
    virtual void updateBonusesOf(clsMod &modifier) = 0;
    virtual void updateConditionalsOf(clsMod &modifier) = 0;
};

/// The tags of a trait that calculations read and write most, as plain values.
struct TraitValues
{
    QString ParentKey;    ///< "k12", or empty
    QString ChildKeyList; ///< "k12,k5"
    QString SkillType;    ///< tag "type", such as "IQ/H"
    Money BasePoints;     ///< points spent
    Money Points;         ///< what the trait costs
    int BaseLevel = 0;    ///< level bought
    int Level = 0;
    double Score = 0;
    Money MultPoints;
    Money DefaultPoints; ///< tag "defpoints"
    Money BonusPoints;
    Money SystemBonusPoints; ///< tag "syspoints"
    Money ExtraPoints;
    Money ApplicablePoints;     ///< tag "apppoints"
    Money BaseApplicablePoints; ///< tag "baseapppoints"
    Money PreModsPoints;
    int needsMet = 0;    ///< tag "needscheck"; -1 true, 0 false
    int tabooFailed = 0; ///< tag "taboofailed"
    QString adds;
    QString creates;
    QString description;
    QString notes;

    bool operator==(const TraitValues &) const = default;
};

/// What a trait has beside its tags while it belongs to a character. It is never saved.
struct TraitState
{
    // Links to what depends on the trait, and to the bonuses that act on it. They are made when the trait
    // joins a character.
    LinkList<clsItem> Affects;
    LinkList<clsItem> DependsOn; ///< the other side of Affects
    LinkList<clsBonus> AffectsBonuses;
    LinkList<clsBonus> AffectsConditionals;
    LinkList<clsBonus> AffectedByBonuses;
    LinkList<clsBonus> AffectedByConditionals;
    bool AffectedByChar = false; ///< its tags refer to values of the character

    /// One line for each bonus that counted in the last calculation, and for each that might.
    QStringList BonusListItems;
    QStringList ConditionalListItems;

    int Flag = 0;         ///< a mark for whoever walks traits
    QHash<QString, int> bonusCountChanges; ///< by which sheets changed the counts of bonuses on a value
    int Maneuver = 0;     ///< 0 ordinary skill, 1 "%default", 2 "%combo"
    bool leaving = false; ///< being removed: no longer calculated, nor queued for it
    bool isEndless = false; ///< its formulas would change it without end, so they count for nothing; see CalculationState
};

/// One trait of one character: attribute, advantage, skill, spell, piece of equipment, template ...
///
/// A trait is made from a tag text like ",name(Broadsword),type(DX/A),cat(Melee)". The tags of TraitValues
/// are fields, all others stay free tags. It calculates nothing: see TraitCalculation.
class clsItem : public ModifierHolder, public TraitValues, public TraitState
{
public:
    const QString &Name() const { return m_name; }
    const QString &NameExt() const { return m_nameExt; }
    void setName(const QString &name) { setNames(name, m_nameExt); }
    void setNameExt(const QString &nameExt) { setNames(m_name, nameExt); }
    /// Both at once, so that a filed trait changes its place only once.
    void setNames(const QString &name, const QString &nameExt);
    QString LCaseName() const override { return m_lowerName; }
    QString LCaseNameExt() const override { return m_lowerNameExt; }
    /// Without copying, for look-ups.
    const QString &lowerName() const { return m_lowerName; }
    const QString &lowerNameExt() const { return m_lowerNameExt; }

    TraitHolder *Owner() const override { return m_owner; }
    const SolverCharacter *ownerCharacter() const override { return m_owner; }
    void setOwner(TraitHolder *owner) { m_owner = owner; }
    ModifierRules modifierRules() const override;
    void updateBonusesOf(clsMod &modifier) override;
    void updateConditionalsOf(clsMod &modifier) override;

    int ItemType() const override { return m_itemType; }
    void setItemType(int type) { m_itemType = type; }
    bool isSkillOrSpell() const { return m_itemType == ItemTypes::Skill || m_itemType == ItemTypes::Spell; }

    QString FullName() const override; ///< "Guns (Pistol)"
    QString FullNameTL() const;        ///< "Guns/TL7 (Pistol)"
    QString FullNameExpanded(bool includeValue = false) const;
    QString FullNameTLExpanded(bool includeValue = false) const;
    QString ExpandedModCaptions(bool includeValue = false) const;

    bool NeedsCheck() const override { return needsMet != 0; }
    void setNeedsCheck(bool met) { needsMet = met ? -1 : 0; }
    bool TabooFailed() const { return tabooFailed != 0; }
    void setTabooFailed(bool failed) { tabooFailed = failed ? -1 : 0; }

    /// The value of a tag, whatever the letter case of its name; empty when there is none. Tags whose names
    /// end in "$" or "#" hold formulas and give their results.
    QString TagItem(QStringView tag) const override;
    /// The same, but a formula as it is written.
    QString rawTagItem(QStringView tag) const;
    /// See FreeTags. For names that are no fields.
    bool mayHaveAnyTag(const FreeTags::Names &names) const { return m_free.mayHaveAny(names); }
    double tagNumber(QStringView tag) const override;
    /// Returns false, with a line in the log and the old value kept, when the value can't be stored: text for
    /// a number, or parentheses that don't match.
    bool setTagItem(QStringView tag, const QString &value);
    void DeleteTag(QStringView tag);
    /// An empty value deletes the tag.
    void setOrDeleteTag(QStringView tag, const QString &value);

    /// Whether a tag is one of TraitValues.
    static bool isField(QStringView tag);

    /// The whole tag text, fields included.
    QString TagList() const;
    /// The same for a character file.
    QString TagListForSaving() const;
    /// The free tags alone.
    const QString &TagListNoFill() const { return m_free.text(); }
    const QString &lowerFreeTags() const { return m_free.lowerText(); }
    /// Reads a whole tag text. Fields that it doesn't name keep their values; free tags are replaced.
    void NewTagList(QStringView tags);
    void AppendToTagList(QStringView tags);
    /// Gives the trait further tags. One that is there but empty would hide another of its name, so it is filled.
    void addTags(QStringView tags);
    /// Sets the tags of "points(3),cat(Social)"; \a oldSegment becomes the same with the former values. Names
    /// are refused, and the result is then false.
    bool TagListSegmentReplace(QStringView segment, QString &oldSegment);
    /// The same, but each value is added to the list that the tag holds.
    bool TagListSegmentInsert(QStringView segment, QString &oldSegment);

    /// All that tags can say, empty fields too. For taking back an edit.
    struct Snapshot
    {
        QString name;
        QString nameExt;
        TraitValues values;
        FreeTags free;
        bool operator==(const Snapshot &) const = default;
    };
    Snapshot snapshot() const { return {m_name, m_nameExt, *this, m_free}; }
    void restore(const Snapshot &snapshot);
    /// Whether the trait says the same now.
    bool hasTagsOf(const Snapshot &snapshot) const;

    // Children, as their collection keys. KIVCharacter::addChild keeps them in the order of the options.
    bool addChildKey(const QString &childKey);
    void RemoveChild(QStringView childKey);

    /// Back to a new record, except for the skill type.
    void Clear();

    /// Writes the trait as an element, with its modifiers inside.
    void FileWriteXML(XmlText &xml) const;

    // Attack modes: several values in one tag, separated by "|". Modes are counted from 1.
    int DamageModesCount() const;
    QString DamageModeName(int mode) const;
    QString DamageModeDamage(int mode) const;
    QString DamageModeType(int mode) const;
    QString DamageModeTagItem(int mode, QStringView tag) const;
    int DamageModeTagItemCount(QStringView tag) const;
    int DamageModeTagItemAt(QStringView tag, int startMode = 0) const;
    void DamageModeTagItemSet(int mode, QStringView tag, const QString &value);
    /// Gives a value of a new or changed mode the form in which it is stored.
    using PrepareModeValue = std::function<QString(int mode, QStringView tag, const QString &value, bool isNew)>;
    /// The new mode's number, -1 when an existing one was changed, 0 when the text is malformed. For characters:
    /// TraitCalculation::AddNewMode.
    int AddNewMode(const QString &modeData, const PrepareModeValue &prepare);

    /// Its calculation has begun and not ended. No part of TraitState, as that may be restored later.
    bool isRunning = false;

private:
    bool changeTags(QStringView segment, QString &oldSegment, bool insert);
    QString allTags(bool forSaving) const;
    void addModeValue(QStringView tag, int modeCount, const QList<Tag> &data, const PrepareModeValue &prepare);
    void updateMode(int mode, const QList<Tag> &data, const PrepareModeValue &prepare);

    TraitHolder *m_owner = nullptr;
    int m_itemType = 0;
    QString m_name;
    QString m_nameExt;
    QString m_lowerName;
    QString m_lowerNameExt;
    FreeTags m_free;
};
