#pragma once

#include "body.h"
#include "damagerows.h"
#include "modifier.h"
#include "skilltypes.h"
#include "sortedcollections.h"
#include "systemitems.h"

#include <QStringList>

#include <array>
#include <deque>
#include <vector>

struct Config;

/// One data file of the loaded set.
struct DataFile
{
    QString folder; ///< with its last separator; both are empty for a file that was withdrawn
    QString fileName;

    QString path() const { return folder + fileName; }
    bool operator==(const DataFile &) const = default;
};

/// The game data library: everything that the loaded data set says. It is filled once, by LoadDataSet(), and then
/// read by everybody. To load another set, make a new one and let it take this one's place.
///
/// Collection keys: items "6Broadsword", categories "6Combat", modifiers group and full name, groups and lists
/// what names the entry, run together; none distinguishes letter case.
class KIVSystem
{
public:
    KIVSystem() = default;
    Q_DISABLE_COPY_MOVE(KIVSystem) // its items point to it

    clsSortedSystemItemCollection Items;
    clsSortedCatCollection Cats;
    clsSortedRefCollection Groups;
    clsSortedModCollection Mods;
    clsSortedPackageCollection SysPackages;
    clsSortedRefCollection Lists;
    KeyedList<clsBodyItem> BodyParts;
    clsSortedStringCollection BodyTypes;
    KeyedList<clsSkillCosts> SkillTypes;
    KeyedList<clsBasicDamage> BasicDamageList;
    KeyedList<clsDamageBreak> DamageBreaks;
    /// The tags that the user is offered when adding one by hand.
    static const QStringList &FullTagList();

    QString DataSet = QStringLiteral("default.qds");
    QString DataSetPath;
    std::vector<DataFile> dataFiles; ///< in load order
    /// The lines of all [SETTINGS] sections. They change options, see applySettings().
    QStringList settings;

    int NewKey() { return ++m_lastKey; }
    int lastKey() const { return m_lastKey; }
    void setLastKey(int key) { m_lastKey = key; }

    /// Makes an item and gives it a key. It lives as long as the library, in Items or not.
    clsSystemItem &newItem(int itemType);
    void DeleteItem(clsSystemItem &item) { Items.remove(&item); }

    /// The items of one type, in the order of Items.
    const std::vector<clsSystemItem *> &ItemsByType(int itemType) const;
    int Count(int itemType) const { return int(ItemsByType(itemType).size()); }

    // Look-ups by "Guns (Pistol)", in any letter case. They give positions in Items from 0, or -1. Type 0 stands for
    // any: then the name alone counts, and of several equal ones the search takes the one it meets.
    int ItemPositionByNameAndExt(QStringView nameAndExt, int itemType) const;
    /// Whatever the item's extension; one in \a nameAndExt is ignored.
    int ItemPositionByNameOnly(QStringView nameAndExt, int itemType, int from = 0) const;
    /// All items of that name, with any extension.
    QList<clsSystemItem *> GetAllItems(QStringView name, int itemType) const;

    /// Whether the needs of an item are met by needsCharacter().
    bool ItemNeedsCheck(const clsSystemItem &item, const Config &config) const;
    const SolverCharacter *needsCharacter() const { return m_needsCharacter; }
    /// The current character, while the spells are filtered by what it can learn; else null.
    void setNeedsCharacter(const SolverCharacter *character) { m_needsCharacter = character; }

    /// From then on the items are read-only.
    void setComplete();
    bool isComplete() const { return m_isComplete; }

private:
    std::deque<clsSystemItem> m_items;
    std::array<std::vector<clsSystemItem *>, ItemTypes::Count> m_itemsByType;
    const SolverCharacter *m_needsCharacter = nullptr;
    int m_lastKey = 0;
    bool m_isComplete = false;
};

/// Changes the options that the data files set.
void applySettings(const QStringList &lines, Config &config);
