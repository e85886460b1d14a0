#pragma once

#include "itemtypes.h"
#include "needs.h"
#include "reference.h"
#include "solverinterfaces.h"

#include <optional>

/// Checks the needs of one owner against its character. Lists and single needs are in needs.cpp, needs that
/// count traits ("3 quirks", "2 spells from 3 colleges") in countedneeds.cpp.
class NeedsChecker
{
public:
    enum class Purpose { Needs, Taboos };

    NeedsChecker(const SolverItem &owner, const Config &config, Purpose purpose = Purpose::Needs)
        : m_owner(owner), m_character(owner.ownerCharacter()), m_config(config), m_purpose(purpose)
    {
    }

    /// Whether one of the alternatives is met.
    bool checkList(QStringView needs, QStringList &unmet);
    /// Whether one need is met. If not, \a need becomes the text for the list of unmet needs.
    bool checkNeed(QString &need) const;

private:
    /// What a trait must have: this tag, compared with this value.
    struct Wanted
    {
        std::optional<Money> value;
        QString tag;
        NeedOperator op = NeedOperator::None;
    };

    bool checkAlternative(QStringView needs, QStringList &unmet);

    std::optional<Money> neededValue(QStringView formula) const;
    Wanted withDefaults(const Wanted &wanted, int itemType) const;
    bool isMetBy(const SolverItem &item, const Wanted &wanted) const;
    bool countsAsNeed(const SolverItem &item) const;
    bool counts(const SolverItem &item) const;
    bool checkNamedItem(const Reference &reference, const Wanted &wanted) const;
    const SolverItem *findBareName(const Reference &reference) const;

    /// Nothing when the need doesn't count traits.
    std::optional<bool> checkCounted(QStringView need) const;
    std::optional<bool> checkCountedWords(int wantedCount, QStringView words, QStringView need) const;
    Wanted wantedForCounting(QStringView need) const;
    bool qualifies(const SolverItem &item, const Wanted &wanted) const;
    template<typename Accepts>
    bool hasItems(int wantedCount, QStringView need, Accepts accepts) const;
    bool hasItemsOfCategory(int wantedCount, QStringView category, int itemType, QStringView need) const;
    bool hasItemsOfGroup(int wantedCount, QStringView group, QStringView need) const;
    bool hasCategories(int wantedCategories, int itemsOfEach, bool others, int itemType, QStringView need) const;

    const SolverItem &m_owner;
    const SolverCharacter *m_character; // null when the owner has none: no trait is found then
    const Config &m_config;
    Purpose m_purpose;
    int m_depth = 0;
};
