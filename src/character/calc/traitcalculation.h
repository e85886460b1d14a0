#pragma once

#include "character.h"
#include "dicetext.h"

#include <QString>
#include <QStringList>

#include <array>
#include <optional>

class CostProgression;

/// Turns the tags of one trait into its numbers. It holds none of them itself, so make one wherever it is needed:
/// TraitCalculation(character, item).Increment().
///
/// Calculate() runs everything in a fixed order, in which later steps read what earlier ones wrote. The members
/// that sum bonuses write a line for each into the trait's lists of explanations; call them only where a
/// calculation does, never to have a look. They and other members that only a calculation needs may throw a
/// CalculationError.
class TraitCalculation
{
public:
    using TagBonuses = KIVCharacter::TagBonuses;

    TraitCalculation(KIVCharacter &character, clsItem &item) : m_character(character), m_item(item) { }

    /// Calculates the trait, then whoever owns it or is its parent. What depends on it is queued, and worked off
    /// when the outermost calculation ends. Returns whether anything was queued because the trait changed.
    bool Calculate();

    /// Whoever owns a trait and its parent, as far as there are any.
    static std::array<clsItem *, 2> holdersOf(const KIVCharacter &character, const clsItem &item);

    // One step up or down, unless the trait is locked: a level, or a piece of equipment.
    void Increment();
    void Decrement();
    /// Returns -1, 0 or 1 as the trait ended below, at or above the wanted level, score or count.
    int SetScoreTo(double wanted);

    /// Marks a skill as an optional specialty, or removes the mark; its skill type moves by one.
    void SetOptionalSpecialtyStatus(bool optional);
    /// Adds an attack mode, or changes the one of that name: "Thrust, damage(thr+1), reach(1)".
    int AddNewMode(const QString &modeData);
    /// A value of a new or changed attack mode as it is stored.
    QString preparedModeValue(int mode, QStringView tag, QString value, bool isNew);

    /// What levels of an attribute cost, with \a multiplyIt as they do in play.
    Money CalcStatPoints(int levels, bool multiplyIt) const;
    /// The level that points buy; points between two levels buy the higher one if \a unevenIsUp.
    Money ReturnLevelForPoints(Money points, bool unevenIsUp) const;
    QString LevelName() const;
    QString LevelCaption() const;
    /// Null for an empty or unknown name.
    const clsSkillCosts *skillTypeNamed(QStringView name) const;

    // Whether a bonus is aimed at this trait.
    bool BonusAppliesByRef(const clsBonus &bonus) const;
    bool UnmarkedBonusAppliesByRef(const clsBonus &bonus) const;
    bool ConditionalAppliesByRef(const clsBonus &bonus) const;
    bool UnmarkedConditionalAppliesByRef(const clsBonus &bonus) const;
    /// How many bonuses act on a value of the trait's attack modes.
    int GetBonusAffectsFlag(QStringView targetTag) const;
    // Sheets may add to the number, or take from it.
    void SetBonusAffectsFlag(QStringView targetTag) { changeBonusAffectsFlag(targetTag, +1); }
    void ClearBonusAffectsFlag(QStringView targetTag) { changeBonusAffectsFlag(targetTag, -1); }

    // Sums of the bonuses that apply.
    double CalcApplicableSysBonus();
    Money CalcApplicableLevelMult();
    Money CalcApplicablePointMult();
    Money CalcApplicableSysPoints();
    Money ConditionalApplicableSysBonus();
    Money ConditionalApplicableLevelMult();
    Money ConditionalApplicablePointMult();
    Money ConditionalApplicableSysPoints();
    Money CalcApplicableTargetTagBonus(QStringView targetTag);
    Money CalcApplicableTargetTagMult(QStringView targetTag);
    QString CalcApplicableTargetTagBonusString(QStringView targetTag);
    QString CalcApplicableTargetTagMultString(QStringView targetTag);
    TagBonuses GetApplicableTargetTagBonuses(QStringView targetTag);

    // A tag's value with its bonuses: (value + bonus) times multiplier. The value is changed to the text that was
    // solved.
    QString CalcTagValueWithBonuses(int mode, QString &value, TagBonuses bonuses, bool force = false);
    /// Keeps what follows the leading number, such as a unit. \a rounding is below 0 for down, above 0 for up.
    QString CalcTagValueWithBonusesKeepingSuffixText(QString &value, TagBonuses bonuses, int rounding = 0, bool force = false);
    Money CalcTagItemScore(int mode, QString &value, TagBonuses bonuses);

    // Recalculate the bonuses that the trait gives, and queue whom they reach. True when one changed.
    bool UpdateMyBonuses();
    bool UpdateMyConditionals();

    /// The damage of a mode, or of the trait for mode 0, as plain dice and adds: "2d+1". Nothing is rounded.
    QString CalcDamage(const QString &damage, int mode, MultipliedDice multiplied = MultipliedDice::AmongDice);

private:
    enum class Rounding { Down, Up };
    int setScore(double wanted, Rounding rounding);
    int setAttributeScore(double wanted);
    int setSkillLevel(double wanted, Rounding rounding);
    int setCount(double wanted);
    int setBaseLevel(double wanted);
    void stepBaseLevel(int by);
    void stepSkill(int by);
    void stepCount(int by);
    void step(int by);
    void stepUnlocked(int by);
    void calculateAndHandOver();

    template<class Change>
    int tryChange(Change change);

    // The limits of a leveled trait, as its tags state them.
    struct LevelLimits;
    struct SkillLimits;
    struct SkillPoints;
    struct SkillDefault
    {
        int level = 0;
        QString from; ///< full name of the trait
        int key = 0;  ///< its key, 0 for none
    };
    struct DefaultCandidate
    {
        QString text; ///< "15??::baselevel-4"
        int key = 0;
    };
    struct BonusSum;

    QString tag(QStringView name) const { return m_item.TagItem(name); }
    void setTag(QStringView name, const QString &value) { m_item.setTagItem(name, value); }
    /// Stores it, or removes the tag when there is nothing to store.
    void setOrDeleteTag(QStringView name, const QString &value);
    double solve(QStringView formula) const;
    double solveTag(QStringView name) const { return solve(tag(name)); }
    /// Nothing when it names a trait that the character doesn't have, perhaps only for now: that limits nothing.
    std::optional<double> solveLimit(QStringView formula) const;
    QString solveText(const QString &text) const;

    /// Traits named by a comma list of keys ("k12" each, or bare numbers); keys that name none are passed over.
    QList<clsItem *> itemsOfKeys(QStringView keys, bool bareNumbers = false) const;
    QList<clsItem *> itemsHeld(QStringView keys, bool bareNumbers = false) const;
    Money sumOfChildren() const;
    Money sumOfOwned() const;

    // The steps of Calculate(), in their order.
    bool calculateSteps(const clsItem::Snapshot &before);
    int settleMitigation();
    void calculateType();
    void calculateValues();
    void calculateRaisedRuleOf();
    void calculateModeValues();
    void checkNeeds();
    void checkTaboo();
    void calculateHolders(bool changed);
    void renewSubstitute();
    void markForRefresh();

    void startExplanations();
    void listConditionals();
    void calculateAttribute();
    void calculateLeveledTrait();
    void calculateEquipment();
    void CalcModifiers();

    LevelLimits levelLimits(bool withDownto) const;
    std::optional<int> levelOfKeeper() const;
    Money levelCost(const CostProgression &costs, int level) const;
    int GetUserBonusLevels();
    Money GetUserBonusPoints();
    Money childPoints(Money add, Money multiply, bool byProfile);

    void calculateSkill();
    void calculateCombination();
    void settleSpecialDefault();
    SkillLimits skillLimits() const;
    const clsSkillCosts *beginSkill(const SkillLimits &limits, SkillPoints &points);
    Money usableBasePoints(const SkillLimits &limits);
    void storeSkillPoints(const SkillPoints &points);
    void storeLevels(int level, Money multiplier, int systemLevels, int extraLevels);
    void storeShownLevel(const clsSkillCosts &type, int relativeLevel);
    void finishSkill(Money ownPoints);
    const clsSkillCosts *skillTypeForLevels() const;
    const clsSkillCosts *skillTypeForSteps() const;
    Money leastPrice(const clsSkillCosts &type) const;
    Money leastPoints(const clsSkillCosts &type) const;
    Money pointMultiplier() const;
    int skillBase(const clsSkillCosts &type, int defaultLevel) const;
    Money pointsForLevel(int defaultLevel, int level) const;
    int levelForPoints(int defaultLevel, Money points) const;

    SkillDefault bestDefault() const;
    QList<DefaultCandidate> validDefaults() const;
    QList<DefaultCandidate> expandedDefaults(const QStringList &entries) const;
    void expandPrerequisites(QString &defaults) const;
    QString lowestPrerequisite(const QString &before, const QStringList &needs, const QString &after) const;
    void considerOtherTechLevels(SkillDefault &best) const;
    bool isValidDefault(int candidateKey) const;
    void queueThroughDefaults(const clsItem::Snapshot &before) const;

    void changeBonusAffectsFlag(QStringView targetTag, int by);
    bool matches(int type, QStringView lowerName, QStringView lowerExt) const;
    bool unmarkedApplies(QStringView prefix, QStringView lowerName) const;
    bool belongsToGroup(QStringView lowerGroup) const;
    bool matchesTagTest(QStringView test) const;
    bool showsBonusFrom(const clsItem *giver) const;
    double sumBonuses(const BonusSum &sum);
    template<class Counts>
    TagBonuses sumTargetBonuses(QStringView targetTag, Counts counts);
    void listTargetBonus(const clsBonus &bonus);
    bool updateGiven(bool conditionals);

    // Attack modes. Calculated values stand in tags named "char" and the base tag, one for each mode.
    using ModeValue = QString (*)(TraitCalculation &trait, int mode, QString value, const TagBonuses &bonuses);
    TagBonuses bonusesIfAny(QStringView targetTag);
    void calculateModeTag(QStringView name, ModeValue calculate);
    TagBonuses calculateDefence(QStringView formulaTag, QStringView levelTag, QStringView attributeName);
    void calculateParryAt();
    void calculateBlockAt();
    QString damageBasis(int mode) const;
    void calculateEffectiveST();
    void calculateDamage();
    void calculateDamageType();
    void calculateRange(QStringView name);
    void calculateReach();
    void calculateDR();
    void calculateDB();
    void calculateSkillUsed();
    void calculateTextTag(QStringView name);

    QString multiplyDamage(const QString &damage, int mode, Money multiplier, QString multiplierText);
    QString textDamage(const QString &damage, int mode, const QString &bonus);
    QString diceDamage(const QString &written, int mode, bool isSlam, bool withoutBase, DiceAndAdds most);
    void fillModePlaceholders(QString &text, int mode) const;
    QString withModeTags(QStringView text, int mode, QStringList &openTags) const;
    QString CalcRange(QString &value, TagBonuses bonuses, const QString &damageBasis);
    QString CalcReach(int mode, QString &value, TagBonuses bonuses, bool force, const QString &sizeBasis);
    QString solvedModeText(int mode, QString base, QString bonusText) const;
    QString CalcDamType(int mode, const QString &base, const QString &bonusText) const;
    QString CalcParry(int mode, const QString &base, const TagBonuses &bonuses);

    struct UsedSkill;
    UsedSkill bestSkill(const QString &alternatives) const;
    Money lackOfStrength(int mode) const;
    QString modeParry(int mode, const UsedSkill &used, Money skillScore, const TagBonuses &bonuses);

    KIVCharacter &m_character;
    clsItem &m_item;
    bool m_hasFailed = false; ///< the last Calculate() met a number out of range or the like
};
