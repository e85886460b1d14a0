#include "tagcondition.h"

#include "item.h"
#include "itemtypes.h"
#include "tagtext.h"
#include "textsplitter.h"

/// The words for types that conditions know; they differ from those elsewhere.
static int typeOfWord(QStringView word)
{
    using enum ItemTypes::Type;
    // clang-format off
    static constexpr struct
    {
        QStringView word;
        int type;
    } words[] = {
        {u"stats", Attribute},      {u"attributes", Attribute}, {u"statistics", Attribute}, {u"at:", Attribute},
        {u"st:", Attribute},        {u"ads", Advantage},        {u"advantages", Advantage}, {u"ad", Advantage},
        {u"ad:", Advantage},        {u"disads", Disadvantage},  {u"disadvantages", Disadvantage},
        {u"di:", Disadvantage},     {u"quirks", Quirk},         {u"qu:", Quirk},            {u"perks", Perk},
        {u"pe:", Perk},             {u"skills", Skill},         {u"sk:", Skill},            {u"spells", Spell},
        {u"sp:", Spell},            {u"equip", Equipment},      {u"equipment", Equipment},  {u"eq:", Equipment},
        {u"packages", Template},    {u"templates", Template},   {u"te:", Template},
    };
    // clang-format on
    const auto found = std::ranges::find(words, word, [](const auto &entry) { return entry.word; });
    return found == std::end(words) ? 0 : found->type;
}

TagCondition::TagCondition(QStringView lowerText)
{
    const TextViews parts = ParseByChars(lowerText, u" ", allNesting);
    m_isWellFormed = parts.size() == 5;
    if (!m_isWellFormed)
        return;
    m_type = typeOfWord(unwrapped(parts[0]));
    m_tag = unwrapped(parts[2]);
    m_comparison = parts[3];
    m_wanted = unwrapped(parts[4]);
}

bool TagCondition::isMetBy(const clsItem &item) const
{
    if (item.ItemType() != m_type)
        return false;
    const QString value = item.TagItem(m_tag).toLower();
    if (m_comparison == u"is" || m_comparison == u"isnot")
        return (value == m_wanted) == (m_comparison == u"is");
    if (m_comparison == u"includes" || m_comparison == u"excludes")
        return value.contains(m_wanted) == (m_comparison == u"includes");
    if (m_comparison == u"listincludes" || m_comparison == u"listexcludes")
        return IsInList(m_wanted, value) == (m_comparison == u"listincludes");
    return false;
}
