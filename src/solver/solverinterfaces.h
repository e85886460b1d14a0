#pragma once

#include "tokencollection.h"

#include <QString>
#include <QStringView>

class SolverCharacter;

/// What formulas see of the thing they are solved for: a trait, a modifier, a bonus, a library item.
/// A formula may read any of these through names, so the look-ups below run very often. Return shared
/// texts, build nothing that is already there.
///
/// Names that scripts and data files know keep their spelling; the record's own getters implement them.
class SolverItem
{
public:
    virtual ~SolverItem() = default;

    /// The value of a tag, empty when there is none. The name comes in any letter case. Names that end
    /// in "$" or "#" give their solved value, so this may call the solver again.
    virtual QString TagItem(QStringView tag) const = 0;

    /// The leading number of a tag, 0 when there is none. Override it where typed fields hold the
    /// number ("level", "score", "points"): the solver asks only here when it wants a number.
    virtual double tagNumber(QStringView tag) const;

    /// The character's key of a trait or modifier; 0 for things that have none.
    virtual int IDKey() const { return 0; }
    /// 1 attribute to 9 template (itemtypes.h), 0 for everything else.
    virtual int ItemType() const { return 0; }
    /// Name, blank and extension in parentheses, as "Guns (Pistol)".
    virtual QString FullName() const = 0;
    virtual QString LCaseName() const { return {}; }
    virtual QString LCaseNameExt() const { return {}; }
    /// The stored result of the last needs check.
    virtual bool NeedsCheck() const { return true; }

    /// What holds this: the character for a trait, the trait or modifier for a modifier. May be null.
    virtual const SolverItem *Owner() const { return nullptr; }
    /// The character at the end of the owners. Null for a thing of no character: every look-up then
    /// fails. For a library item it is the current character, when needs are filtered by it.
    virtual const SolverCharacter *ownerCharacter() const { return nullptr; }

    virtual int modCount() const { return 0; }
    /// \a index runs from 0. Never null within modCount().
    virtual const SolverItem *mod(int /*index*/) const { return nullptr; }
};

/// What formulas and needs see of a character. Positions run from 0, and -1 means none.
/// It is a SolverItem because "owner::race" in a trait's formula reads the character's tags.
class SolverCharacter : public SolverItem
{
public:
    struct GroupMember
    {
        QString group;
        QString name;
        QString nameExt; ///< empty: any extension
        int itemType = 0;
    };
    struct Category
    {
        QString name;
        QString code;
    };
    struct DamageRow
    {
        int ST = 0;
        QString thrustDice;
        QString swingDice;
    };

    const SolverCharacter *ownerCharacter() const override { return this; }

    /// Traits in the order of lower-cased name, extension, type.
    virtual int itemCount() const = 0;
    virtual const SolverItem *item(int position) const = 0;
    /// Null when no trait has the key.
    virtual const SolverItem *itemByKey(int key) const = 0;
    /// The first trait at or after \a from with this name and extension ("Guns (Pistol)") in any letter
    /// case. \a itemType 0 finds any type. Must not walk all traits: every formula asks this.
    virtual int itemByNameAndExt(QStringView nameAndExt, int itemType, int from = 0) const = 0;
    /// The same, but whatever the trait's extension; one in \a nameAndExt is ignored.
    virtual int itemByNameOnly(QStringView nameAndExt, int itemType, int from = 0) const = 0;
    /// The first trait of exactly this type whose "symbol" tag equals \a symbol in any letter case.
    virtual int itemBySymbol(QStringView symbol, int itemType, int from = 0) const = 0;

    virtual int groupMemberCount() const { return 0; }
    virtual GroupMember groupMember(int /*index*/) const { return {}; }
    virtual int categoryCount() const { return 0; }
    virtual Category category(int /*index*/) const { return {}; }
    virtual int damageRowCount() const { return 0; }
    virtual DamageRow damageRow(int /*index*/) const { return {}; }

    /// The limit on what a default counts for, 0 for none.
    virtual int RuleOf() const { return 0; }
    /// True when the limit holds for every default and not only for those from attributes.
    virtual bool GlobalRuleOf() const { return false; }

    /// Results of solved formulas. Whoever changes a trait drops what depended on it:
    /// CachedTokens.ClearTokensForItem(trait).
    mutable clsTokenCollection CachedTokens;
};
