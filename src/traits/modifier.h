#pragma once

#include "solverinterfaces.h"
#include "sortedcollections.h"

/// In the Flag of a trait or modifier: it was added since a window last showed it.
inline constexpr int MarkNew = 8;

class XmlText;

/// What the character says about the values of modifiers.
struct ModifierRules
{
    bool ModMultPercents = false;     ///< percentages multiply instead of adding up
    int ModMaxNegPercentLimit = -80;  ///< the lowest that they add up to
};

/// What can carry modifiers: a trait, or a modifier itself.
class ModifierHolder : public SolverItem
{
public:
    ModifierHolder() = default;
    ~ModifierHolder() override;
    Q_DISABLE_COPY_MOVE(ModifierHolder) // its modifiers point to it

    /// Another number whenever the tags of a trait or modifier or its names have changed; no two texts of a run share one.
    quint64 textsRevision() const { return m_textsRevision; }
    /// The same, but it stays when a tag that was a plain number becomes another one, as calculations do all the time.
    quint64 wordsRevision() const { return m_wordsRevision; }

protected:
    void textsChanged();
    void numberChanged();

private:
    quint64 m_textsRevision = 0;
    quint64 m_wordsRevision = 0; // beside Mods, as both are looked at for every trait when one is linked

public:
    clsSortedModCollection Mods;

    int IDKey() const override { return m_key; }
    void setIDKey(int key) { m_key = key; }

    int modCount() const override { return Mods.count(); }
    const SolverItem *mod(int index) const override;

    /// Whether a modifier can still be put here. Those of modifiers of modifiers end somewhere, as all that is done with
    /// them goes down step by step.
    bool mayHaveModifiers() const;
    /// Files the modifier under "k" and its key and becomes its owner.
    bool addModifier(std::shared_ptr<clsMod> modifier, const ModifierOrder &order = {}, bool isSaved = false);

    virtual ModifierRules modifierRules() const { return {}; }
    /// A modifier anywhere below was valued anew: whoever keeps the bonuses recomputes those that it gives.
    /// In a character each changed bonus queues what it affects; a changed conditional queues nothing.
    virtual void updateBonusesOf(clsMod & /*modifier*/) { }
    virtual void updateConditionalsOf(clsMod & /*modifier*/) { }

private:
    int m_key = 0;
};

/// Whether a name that begins with a quote ends at the next one, or counts as quoted only if one stands at its end.
enum class ClosingQuote { Next, AtEnd };

/// What "[Not at all], Minor, Major" calls a level: "Not at all" for 0, and "Major+2" for 4.
QString nameOfLevel(QStringView names, int level, ClosingQuote closing = ClosingQuote::Next);

/// An enhancement or limitation, of the library or of a trait. All it says stands in its tag text.
class clsMod : public ModifierHolder
{
public:
    int Flag = 0; ///< a mark for whoever walks modifiers
    bool SingleLevel = false; ///< its cost names one level only

    ModifierHolder *Owner() const override { return m_owner; }
    void setOwner(ModifierHolder *owner) { m_owner = owner; }
    const SolverCharacter *ownerCharacter() const override { return m_owner ? m_owner->ownerCharacter() : nullptr; }

    const QString &Name() const { return m_name; }
    const QString &NameExt() const { return m_nameExt; }
    const QString &Group() const { return m_group; }
    QString FullName() const override;
    QString LCaseName() const override { return m_name.toLower(); }
    QString LCaseNameExt() const override { return m_nameExt.toLower(); }
    /// Its key in the library: group and full name in lower case.
    QString SysCollectionKey() const;

    const QString &TagList() const { return m_tags; }
    void setTagList(const QString &tags);
    /// Takes tags in any form that ReturnTagItems() reads.
    void NewTagList(QStringView tags);
    QString TagItem(QStringView tag) const override;
    /// Refuses, with a line in the log, a value that would swallow the tags after it.
    void setTagItem(QStringView tag, QStringView value);
    /// Never removes the names.
    void DeleteTag(QStringView tag);

    QString LevelName() const;
    /// The short name of the level, if there are short ones.
    QString LevelCaption() const;
    QString Caption(bool includeValue) const;
    /// With the captions of its own modifiers.
    QString CaptionExpanded(bool includeValue) const;
    QString FullNameExpanded(bool includeValue) const;
    /// "%+", "%-", "**", "++" or "--".
    QString ValueType() const;

    void Increment() { step(+1); }
    void Decrement() { step(-1); }

    /// Works out "premodsvalue", "value" and "valuenum" of this modifier and of all below it.
    void Calculate();
    void UpdateMyBonuses();
    void UpdateMyConditionals();

    /// Writes the modifier as an element, with its own modifiers inside.
    void FileWriteXML(XmlText &xml) const;

    ModifierRules modifierRules() const override { return m_owner ? m_owner->modifierRules() : ModifierRules(); }
    void updateBonusesOf(clsMod &modifier) override;
    void updateConditionalsOf(clsMod &modifier) override;

private:
    void readNames();
    QString ownCaption() const;
    QString captionsOfMods(bool includeValue, QStringView separator) const;
    void step(int by);
    QString ownValue();
    void CalcModifiers();

    QString m_tags; // ",name(Alpha),cost(+5)"; the three names below are copies
    QString m_name;
    QString m_nameExt;
    QString m_group;
    ModifierHolder *m_owner = nullptr;
};

/// Takes all modifiers below, each before its own.
template<class Take>
void forEachModifier(const ModifierHolder &holder, const Take &take)
{
    for (clsMod &modifier : holder.Mods) {
        take(modifier);
        forEachModifier(modifier, take);
    }
}
