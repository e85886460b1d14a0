// What a trait's level is called.

#include "traitcalculation.h"

QString TraitCalculation::LevelName() const
{
    if (const QString names = tag(u"levelnames"); !names.isEmpty())
        return nameOfLevel(names, m_item.Level, ClosingQuote::AtEnd);
    if (m_item.Level != 0 && !tag(u"cost").contains(u'/'))
        return {};
    const bool isPositive = m_item.ItemType() == ItemTypes::Advantage || m_item.ItemType() == ItemTypes::Perk;
    return (isPositive ? QString() : u"-"_qs) + QString::number(m_item.Level);
}

QString TraitCalculation::LevelCaption() const
{
    const QString names = tag(u"shortlevelnames");
    return names.isEmpty() ? LevelName() : nameOfLevel(names, m_item.Level);
}
