// Parrying and blocking.

#include "calcnumbers.h"
#include "parrytext.h"
#include "traitcalculation.h"

/// The level of "parryat" or "blockat" with its bonuses, and the attribute that adds to every such level.
TraitCalculation::TagBonuses TraitCalculation::calculateDefence(QStringView formulaTag, QStringView levelTag,
                                                                QStringView attributeName)
{
    QString formula = tag(formulaTag);
    if (formula.isEmpty()) {
        m_item.DeleteTag(levelTag);
        return {};
    }
    const TagBonuses bonuses = bonusesIfAny(formulaTag);
    const Money level = CalcTagItemScore(1, formula, bonuses);
    const clsItem *attribute = m_character.findItem(attributeName, ItemTypes::Attribute);
    const int general = attribute ? toWhole(attribute->Score) : 0;
    setTag(levelTag, checked(level + Money::fromWhole(general)).toText());
    return bonuses;
}

void TraitCalculation::calculateParryAt()
{
    // Weapons that are parried with by this skill read its bonuses.
    const TagBonuses bonuses = calculateDefence(u"parryat", u"parrylevel", u"Parry");
    const bool multiplies = bonuses.multiply != Money::fromWhole(1) && bonuses.multiply != Money();
    setOrDeleteTag(u"parryatbonus", bonuses.add == Money() ? QString() : bonuses.add.toText());
    setOrDeleteTag(u"parryatmult", multiplies ? bonuses.multiply.toText() : QString());
}

void TraitCalculation::calculateBlockAt() { calculateDefence(u"blockat", u"blocklevel", u"Block"); }

QString TraitCalculation::CalcParry(int mode, const QString &base, const TagBonuses &bonuses)
{
    if (bonuses == TagBonuses())
        return base;
    QString text = solvedModeText(mode, base, bonuses.text);
    if (text.startsWith(u"no", Qt::CaseInsensitive))
        return u"No"_qs;
    const ParryMarks marks = takeParryMarks(text);
    const Money parry = times(checked(toMoney(solve(text)) + bonuses.add), bonuses.multiply);
    return signedText(parry) + marks.text();
}
