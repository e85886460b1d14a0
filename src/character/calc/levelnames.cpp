// What a trait's level is called.

#include "calcnumbers.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

/// Short names are closed by the next quote, whatever follows it.
static QStringView withoutQuotes(QStringView name, bool shortName)
{
    name = trimBlanks(name);
    if (!shortName)
        return StripQuotes(name);
    return name.startsWith(u'"') ? trimBlanks(ParseByChars(name, u"\"", Nesting::Parens)[1]) : name;
}

/// "[Not at all], Minor, Major" has the name of level 0 in brackets.
QString TraitCalculation::nameOfLevel(QStringView names, bool shortNames) const
{
    constexpr Nesting nesting = Nesting::Quotes | Nesting::Parens;
    QStringView none = u"none";
    if (names.startsWith(u'[')) {
        const qsizetype end = ParseByChars(names, u",", nesting)[0].size(); // a name in quotes may hold a comma
        const TextViews parts = ParseByChars(names.first(end), u"[]", nesting);
        none = withoutQuotes(parts.size() > 1 ? parts[1] : QStringView(), shortNames);
        names = trimBlanks(names.mid(end + 1));
    }
    if (m_item.Level <= 0)
        return none.toString();
    const TextViews parts = ParseByChars(names, u",", nesting);
    const int count = int(parts.size());
    const QString name = withoutQuotes(parts[std::min(m_item.Level, count) - 1], shortNames).toString();
    return m_item.Level <= count ? name : name + u'+' + QString::number(m_item.Level - count);
}

QString TraitCalculation::LevelName() const
{
    if (const QString names = tag(u"levelnames"); !names.isEmpty())
        return nameOfLevel(names, false);
    if (m_item.Level != 0 && !tag(u"cost").contains(u'/'))
        return {};
    const bool isPositive = m_item.ItemType() == ItemTypes::Advantage || m_item.ItemType() == ItemTypes::Perk;
    return (isPositive ? QString() : u"-"_qs) + QString::number(m_item.Level);
}

QString TraitCalculation::LevelCaption() const
{
    const QString names = tag(u"shortlevelnames");
    return names.isEmpty() ? LevelName() : nameOfLevel(names, true);
}
