// "sets({ST:Strength}=12, {SK:Sword}=8pts)", and the levels of traits that come along with others.

#include "calc/traitcalculation.h"
#include "character.h"
#include "directivearguments.h"
#include "log.h"
#include "solver.h"
#include "texts.h"
#include "traitdirectives.h"

TraitDirectives::Comparison TraitDirectives::GetCompareParts(const QString &text)
{
    // In the order of CompareType; the first that occurs at all counts.
    static constexpr QStringView operators[] = {u"<>", u">=", u"<=", u"==", u">", u"<", u"="};
    for (int i = 0; i < int(std::size(operators)); ++i) {
        const qsizetype at = InStrTopLevel(text, operators[i], allNesting);
        if (at >= 0) {
            return {trimBlanks(QStringView(text).first(at)).toString(),
                    trimBlanks(QStringView(text).sliced(at + operators[i].size())).toString(), CompareType(i + 1)};
        }
    }
    return {text};
}

static bool isPoints(const QString &tag) { return tag == u"points" || tag == u"basepoints" || tag == u"baseapppoints"; }

/// What a trait is worth now, in terms of the tag; without one, what is going to be set: its score, level or count.
static Money currentValue(const clsItem &item, const QString &tag)
{
    if (tag.isEmpty() && item.isSkillOrSpell())
        return Money::fromWhole(item.Level);
    if (tag.isEmpty() && item.ItemType() == ItemTypes::Equipment)
        return Money::fromLeadingNumber(item.TagItem(u"count"));
    const auto row = std::ranges::find(typePrefixes(), item.ItemType(), &TypePrefix::type);
    const QString value = item.TagItem(tag.isEmpty() && row != typePrefixes().end() ? row->valueTag : QStringView(tag));
    return Money::fromDouble(Solver(value, item));
}

void TraitDirectives::SetExistingItemToValue(clsItem &item, const QString &value, CompareType compareType, const QString &tag)
{
    const Money wanted = std::min(Money::fromDouble(Solver(value, item)), Money::fromWhole(2'000'000'000));
    const Money oneMore = wanted + Money::fromWhole(1);
    if (compareType == Exactly)
        setValue(item, wanted, tag);
    else if ((compareType == AtLeast || compareType == Equal) && wanted >= currentValue(item, tag))
        setValue(item, wanted, tag);
    else if (compareType == Above && oneMore > currentValue(item, tag))
        setValue(item, oneMore, tag);
}

void TraitDirectives::ForceExistingItemToValue(clsItem &item, const QString &value, const QString &tag)
{
    setValue(item, Money::fromDouble(Solver(value, item)), tag == u"points" ? tag : QString());
}

void TraitDirectives::setValue(clsItem &item, Money value, const QString &tag)
{
    TraitCalculation calculation(m_character, item);
    if (!isPoints(tag)) {
        calculation.SetScoreTo(value.toDouble());
    } else if (item.isSkillOrSpell()) {
        item.BasePoints = value;
        calculation.Calculate();
    } else if (item.ItemType() == ItemTypes::Attribute || item.ItemType() == ItemTypes::Equipment) {
        LogWrite(u"'%1' can't be set to a number of points."_qs.arg(item.FullName()), LogKind::Warning);
    } else {
        calculation.SetScoreTo(calculation.ReturnLevelForPoints(value, true).toDouble());
    }
}

void TraitDirectives::HandleSets(clsItem &owner)
{
    const QString list = owner.TagItem(u"sets");
    if (list.isEmpty())
        return;
    constexpr Nesting nesting = Nesting::Quotes | Nesting::Parens; // braces don't count here
    for (const QString &element : ParseToArray(list, u",", nesting)) {
        const QStringList itemAndMods = ParseStringToArray(element, u" with ", nesting);
        const QStringList referenceAndValue = ParseToArray(itemAndMods[0], u"=", nesting);
        clsItem *item = m_character.itemMeant(unwrapped(referenceAndValue[0]));
        if (!item)
            continue;
        if (referenceAndValue.size() > 1) {
            const QString &value = referenceAndValue[1];
            const bool isPoints = value.endsWith(u"pts");
            ForceExistingItemToValue(*item, isPoints ? value.chopped(3) : value, isPoints ? u"points"_qs : QString());
        }
        m_character.AddModsFromAndList(itemAndMods.value(1), *item);
    }
}
