#include "bonustext.h"

#include "bonus.h"
#include "calcnumbers.h"
#include "character.h"
#include "itemtypes.h"
#include "log.h"
#include "reference.h"
#include "solver.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

#include <cmath>

namespace {

/// Cuts off what follows a keyword like " upto ".
QStringView takeClause(QStringView &target, QStringView keyword)
{
    const qsizetype found = InStrTopLevel(target, keyword, Nesting::Quotes | Nesting::Braces);
    if (found < 0)
        return {};
    const QStringView clause = trimBlanks(target.sliced(found + keyword.size()));
    target = trimBlanks(target.first(found));
    return clause;
}

bool isMultiplySign(QChar c) { return c == u'*' || c == u'/' || c == u'x' || c == u'X'; }

/// "+2" stays whole, "x2", "=2" and "=x2" lose their operators.
int takeOperator(QStringView &value)
{
    const QChar first = value.isEmpty() ? QChar() : value.front();
    if (first == u'+' || first == u'-')
        return clsBonus::Add;
    value = value.mid(1);
    if (isMultiplySign(first))
        return clsBonus::Multiply;
    if (first == u'=' && !value.isEmpty() && isMultiplySign(value.front())) {
        value = value.mid(1);
        return clsBonus::MultiplyFixed;
    }
    return clsBonus::AddFixed;
}

/// A text bonus keeps its sign and loses its quotes.
QString bareText(QStringView value)
{
    if (value.startsWith(u'+') || value.startsWith(u'-'))
        return value.first(1).toString() + StripQuotes(value.mid(1)).toString();
    return StripQuotes(value).toString();
}

int targetTypeOf(const KIVCharacter &character, const Reference &target, QStringView lowerName)
{
    if (target.hasPrefix())
        return target.type; // none for a category, even if an attribute has its name
    if (lowerName == u"owner")
        return clsBonus::TargetOwner;
    if (lowerName == u"me")
        return clsBonus::TargetMe;
    return character.findItem(target.name, ItemTypes::Attribute) ? int(ItemTypes::Attribute) : int(clsBonus::TargetOther);
}

void setBonusAffects(clsBonus &bonus)
{
    bonus.Affects = u"level"_qs;
    if (bonus.TargetPrefix.isEmpty()) {
        if (isPointsTarget(bonus.TargetName))
            bonus.Affects = u"points"_qs;
    } else if (bonus.Bonus.endsWith(u"pts", Qt::CaseInsensitive)) {
        bonus.Bonus = trimBlanks(QStringView(bonus.Bonus).chopped(3)).toString();
        bonus.Affects = u"points"_qs;
    }
    if (bonus.TargetTag.isEmpty())
        return;
    if (!bonus.StringValueText.isEmpty())
        bonus.Affects = u"otherstring"_qs;
    else if (bonus.TargetTag == u"level" || bonus.TargetTag == u"points")
        bonus.Affects = bonus.TargetTag;
    else
        bonus.Affects = u"other"_qs;
}

/// How many times the giver has what gives the bonus.
double quantityOf(const ModifierHolder &owner)
{
    switch (owner.ItemType()) {
    case ItemTypes::Attribute: return owner.tagNumber(u"score");
    case ItemTypes::Equipment: return owner.tagNumber(u"count");
    default: return owner.tagNumber(u"level");
    }
}

} // namespace

clsItem *rootOwnerItem(ModifierHolder *owner)
{
    while (auto *modifier = dynamic_cast<clsMod *>(owner))
        owner = modifier->Owner();
    return dynamic_cast<clsItem *>(owner);
}

clsItem *rootOwnerItem(const clsBonus &bonus) { return rootOwnerItem(bonus.Owner); }

bool CreateBonusFromText(KIVCharacter &character, clsBonus &bonus, const QString &text)
{
    QStringView value;
    QStringView target;
    if (const qsizetype to = InStrTopLevel(text, u" to ", Nesting::Quotes | Nesting::Braces); to >= 0) {
        value = trimBlanks(QStringView(text).first(to));
        target = trimBlanks(QStringView(text).sliced(to + 4));
    } else if (const qsizetype blank = text.indexOf(u' '); blank >= 0) {
        value = trimBlanks(QStringView(text).first(blank));
        target = trimBlanks(QStringView(text).sliced(blank + 1));
    } else {
        LogWrite(bonus.Owner->FullName() + u": Bad gives() item: "_qs + text);
        return false;
    }

    bonus.ListAs = StripQuotes(takeClause(target, u" listas ")).toString();
    bonus.Notes = StripQuotes(takeClause(target, u" when ")).toString();
    bonus.Upto = takeClause(target, u" upto ").toString();

    if (!value.isEmpty() && !isMultiplySign(value.front()) && !QStringView(u"+-=").contains(value.front()))
        LogWrite(bonus.Owner->FullName() + u": The value has no operator and loses its first character: "_qs + text);
    bonus.BonusType = takeOperator(value);

    const Reference reference(target);
    QString tag = reference.tag.toString().toLower();
    bonus.StringValueText.clear();
    if (tag.endsWith(u'$')) {
        tag.chop(1);
        bonus.StringValueText = bareText(value);
    }

    const NameAndExt parts = ParseNameAndExt(reference.name);
    const bool isList = parts.name.isEmpty() && !parts.ext.isEmpty(); // "(SK:Knife, SK:Axe)"
    bonus.IDKey = character.NewKeyTemp();
    bonus.FullBonusText = text;
    bonus.TargetPrefix = reference.prefix.toString().toUpper();
    bonus.TargetName = (isList ? u'(' + parts.ext.toString() + u')' : parts.name.toString()).toLower();
    bonus.TargetExt = isList ? QString() : parts.ext.toString().toLower();
    bonus.TargetTag = tag;
    bonus.TargetType = targetTypeOf(character, reference, bonus.TargetName);
    bonus.Bonus = value.toString();
    setBonusAffects(bonus);
    updateBonus(bonus);
    return true;
}

bool updateBonus(clsBonus &bonus)
{
    return calculateOr(false, bonus.Owner->FullName(), [&] { return calculateBonus(bonus); });
}

bool calculateBonus(clsBonus &bonus)
{
    const double valueBefore = bonus.Value;
    const QString textBefore = bonus.StringValue;
    const ModifierHolder &owner = *bonus.Owner;
    const bool isText = !bonus.StringValueText.isEmpty();
    double value = isText ? 1 : Solver(bonus.Bonus, owner);

    const double quantity = quantityOf(owner);
    if (quantity == 0 || bonus.isEndless)
        value = 0;
    else if (bonus.BonusType == clsBonus::Add)
        value *= quantity;
    else if (bonus.BonusType == clsBonus::Multiply)
        value = std::pow(value, quantity);
    if (!std::isfinite(value))
        throw CalculationError("a number is out of range");

    if (const double limit = Solver(bonus.Upto, owner); limit != 0 && value > limit)
        value = limit;

    bonus.StringValue.clear();
    if (isText) {
        if (value == 0)
            value = 1;
        bonus.StringValue = TextFunctionSolver(bonus.StringValueText, owner);
        ReplaceNoCase(bonus.StringValue, u"$/", u"$");
    }
    bonus.Value = value;
    return value != valueBefore || bonus.StringValue != textBefore;
}

QString BonusListAsSpecialCaseSubs(QString text, const clsBonus &bonus)
{
    if (!text.contains(u'%'))
        return text;
    const clsItem *giver = rootOwnerItem(bonus);
    ReplaceNoCase(text, u"%value%", numberText(bonus.Value));
    ReplaceNoCase(text, u"%stringvalue%", trimBlanks(bonus.StringValue).toString());
    ReplaceNoCase(text, u"%name%", giver ? giver->FullName() : QString());
    ReplaceNoCase(text, u"%targetname%", trimBlanks(bonus.TargetName).toString());
    ReplaceNoCase(text, u"%targettag%", trimBlanks(bonus.TargetTag).toString());
    return text;
}
