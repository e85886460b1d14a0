#include "needschecker.h"

#include "numbers.h"
#include "solver.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

#include <QHash>

static bool endsWithAny(QStringView text, std::initializer_list<QStringView> ends)
{
    return std::any_of(ends.begin(), ends.end(), [&](QStringView end) { return text.endsWith(end, Qt::CaseInsensitive); });
}

std::optional<bool> NeedsChecker::checkCounted(QStringView need) const
{
    // "2 spells from 3 other colleges"
    std::optional<bool> answer;
    const auto checkSpread = [&](int itemType, bool others) {
        const TextViews words = ParseByChars(need, u" ", allNesting);
        answer = words.size() >= 4
            && hasCategories(toInt(leadingNumber(words[3])), toInt(leadingNumber(words[0])), others, itemType, need);
        return *answer;
    };
    if (need.contains(u" spells from ", Qt::CaseInsensitive)
        && checkSpread(ItemTypes::Spell, endsWithAny(need, {u"other categories", u"other colleges", u"other cats"})))
        return true;
    if (need.contains(u" skills from ", Qt::CaseInsensitive)
        && checkSpread(ItemTypes::Skill,
                       endsWithAny(need,
                                   {u"other categories", u"other classes", u"other cats", u"other skill categories",
                                    u"other skill classes", u"other skill cats"})))
        return true;

    // "3 quirks", "2 CO:Fire", "GR:Swords"
    QStringView words = trimBlanks(GetComparisonValues(need).left);
    std::optional<int> count;
    if (const qsizetype blank = words.indexOf(u' '); blank >= 0) {
        if (const double number = leadingNumber(words.first(blank)); number > 0) {
            count = toInt(number);
            words = trimBlanks(words.sliced(blank + 1));
        }
    }
    const bool isGroup = equalsNoCase(ParseItemReference(words).prefix, u"GR");
    if (!count && !isGroup)
        return answer;
    const std::optional<bool> counted = checkCountedWords(count.value_or(0), words, need);
    return counted ? counted : answer;
}

std::optional<bool> NeedsChecker::checkCountedWords(int wantedCount, QStringView words, QStringView need) const
{
    const ItemReference reference = ParseItemReference(words);
    const QStringView name = trimBlanks(reference.rest);
    if (reference.prefix.isEmpty()) {
        struct Items
        {
            QStringView name;
            int itemType;
        };
        static constexpr Items items[] = {
            {u"quirks", ItemTypes::Quirk},
            {u"perks", ItemTypes::Perk},
            {u"spells", ItemTypes::Spell},
            {u"skills", ItemTypes::Skill},
        };
        if (const Items *row = findNamed(items, name))
            return hasItems(wantedCount, need, [&](const SolverItem &item) { return item.ItemType() == row->itemType; });
        static constexpr Items categories[] = {
            {u"colleges", ItemTypes::Spell}, {u"spell cats", ItemTypes::Spell}, {u"spell categories", ItemTypes::Spell},
            {u"classes", ItemTypes::Skill},  {u"skill cats", ItemTypes::Skill}, {u"skill categories", ItemTypes::Skill},
        };
        constexpr QStringView other = u"other ";
        const bool others = name.startsWith(other, Qt::CaseInsensitive);
        if (const Items *row = findNamed(categories, others ? name.sliced(other.size()) : name))
            return hasCategories(wantedCount, 1, others, row->itemType, need);
        return hasItemsOfCategory(wantedCount, name, ItemTypes::Spell, need);
    }

    if (equalsNoCase(reference.prefix, u"GR"))
        return hasItemsOfGroup(wantedCount, name, need);
    if (equalsNoCase(reference.prefix, u"SAMECAT"))
        return hasItemsOfCategory(wantedCount, name, m_owner.ItemType(), need);
    const int itemType = typeOfCategory(reference.prefix);
    return itemType == ItemTypes::None ? std::nullopt : std::optional(hasItemsOfCategory(wantedCount, name, itemType, need));
}

/// What each of the counted traits must have. A tag behind the value is never looked at here.
NeedsChecker::Wanted NeedsChecker::wantedForCounting(QStringView need) const
{
    const Comparison comparison = GetComparisonValues(need);
    Wanted wanted{.value = {}, .tag = {}, .op = comparison.op};
    QStringView value = comparison.right;
    if (value.isEmpty())
        return wanted;
    takeTag(value);
    value = trimBlanks(value);
    wanted.tag = u"level"_qs;
    if (value.endsWith(u"pts", Qt::CaseInsensitive)) {
        value.chop(3);
        wanted.tag = u"baseapppoints"_qs;
    }
    wanted.value = neededValue(value);
    return wanted;
}

bool NeedsChecker::qualifies(const SolverItem &item, const Wanted &wanted) const
{
    return &item != &m_owner && isMetBy(item, wanted); // traits of the library have numbers of their own
}

template<typename Accepts>
bool NeedsChecker::hasItems(int wantedCount, QStringView need, Accepts accepts) const
{
    if (!m_character)
        return false;
    const Wanted wanted = wantedForCounting(need);
    int count = 0;
    for (int i = 0; i < m_character->itemCount(); ++i) {
        const SolverItem &item = *m_character->item(i);
        if (accepts(item) && qualifies(item, wanted) && ++count >= wantedCount)
            return true;
    }
    return false;
}

bool NeedsChecker::hasItemsOfCategory(int wantedCount, QStringView nameOrCode, int itemType, QStringView need) const
{
    for (int i = 0; m_character && !nameOrCode.isEmpty() && i < m_character->categoryCount(); ++i) {
        const SolverCharacter::Category category = m_character->category(i);
        if (!equalsNoCase(category.name, nameOrCode) && !equalsNoCase(category.code, nameOrCode))
            continue;
        return hasItems(wantedCount, need, [&](const SolverItem &item) {
            return item.ItemType() == itemType && IsInList(category.name, item.TagItem(u"cat"));
        });
    }
    return false;
}

bool NeedsChecker::hasItemsOfGroup(int wantedCount, QStringView group, QStringView need) const
{
    if (!m_character)
        return false;
    if (wantedCount == 0) { // all of them
        for (int i = 0; i < m_character->groupMemberCount(); ++i)
            wantedCount += equalsNoCase(m_character->groupMember(i).group, group);
    }
    const Wanted wanted = wantedForCounting(need);
    int count = 0;
    for (const SolverItem *item : groupItems(group, *m_character)) {
        if (qualifies(*item, wanted) && ++count >= wantedCount)
            return true;
    }
    return false;
}

/// Whether so many categories have so many traits each. With \a others, the owner's own categories don't
/// count.
bool NeedsChecker::hasCategories(int wantedCategories, int itemsOfEach, bool others, int itemType, QStringView need) const
{
    if (!m_character)
        return false;
    const Wanted wanted = wantedForCounting(need);
    const QString ownCategories = others ? m_owner.TagItem(u"cat") : QString();
    struct Tally
    {
        int count = 0;
        const SolverItem *last = nullptr;
    };
    QHash<QString, Tally> tallies;
    for (int i = 0; i < m_character->itemCount(); ++i) {
        const SolverItem &item = *m_character->item(i);
        if (item.ItemType() != itemType || !qualifies(item, wanted))
            continue;
        for (const QString &category : ParseToArray(item.TagItem(u"cat").toLower(), u",", allNesting)) {
            if (category.isEmpty() || (others && IsInList(category, ownCategories)))
                continue;
            Tally &tally = tallies[category];
            tally.count += tally.last != &item;
            tally.last = &item;
        }
    }
    if (tallies.size() < wantedCategories)
        return false;
    const auto full = std::count_if(tallies.cbegin(), tallies.cend(),
                                    [&](const Tally &tally) { return tally.count >= qMax(itemsOfEach, 1); });
    return full > 0 && full >= wantedCategories;
}
