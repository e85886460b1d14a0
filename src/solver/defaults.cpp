#include "solver.h"

#include "formula.h"
#include "itemtypes.h"
#include "numbers.h"
#include "solveguard.h"
#include "solverinterfaces.h"
#include "tagtext.h"
#include "texts.h"

/// What a default may count for at most; 0 for no limit.
static int defaultLimit(const SolverItem &from, QStringView tag, bool tagIsNamed, const SolverItem &calcItem)
{
    const SolverCharacter &character = *calcItem.ownerCharacter();
    const bool isGlobal = character.GlobalRuleOf() && !isTechnique(calcItem);
    const auto raisedLimit = [&] {
        const int ruleOf = character.RuleOf();
        if (ruleOf <= 0)
            return 0;
        const int raise = toInt(from.tagNumber(u"raiseruleof"));
        return from.tagNumber(tag) > ruleOf && raise > 0 ? ruleOf + raise : ruleOf;
    };
    int limit = 0;
    if (!tagIsNamed && from.ItemType() == ItemTypes::Attribute)
        limit = raisedLimit();
    if (limit == 0 && isGlobal)
        limit = raisedLimit();
    const bool applies = equalsNoCase(tag, u"score") || (equalsNoCase(tag, u"baselevel") && isGlobal);
    return applies && limit > 0 ? limit : 0;
}

/// The value of the trait that "12??level" names, as text.
static QString defaultedValue(QStringView keyAndTag, qsizetype marks, const SolverItem &calcItem, DefaultValue &result)
{
    result.defaultKey = toInt(leadingNumber(keyAndTag.first(marks)));
    const SolverCharacter *character = calcItem.ownerCharacter();
    const SolverItem *from = character ? character->itemByKey(result.defaultKey) : nullptr;
    if (!from) {
        warnAboutFormula(keyAndTag, calcItem, u"there is no trait of this key to default from");
        return u"0"_qs;
    }
    result.defaultedFrom = from->FullName();

    QStringView tag = trimBlanks(keyAndTag.sliced(marks + 2));
    const bool tagIsNamed = !tag.isEmpty();
    if (!tagIsNamed)
        tag = from->ItemType() == ItemTypes::Attribute ? u"score" : u"baselevel";
    else if (const qsizetype colons = tag.indexOf(u"::"); colons >= 0)
        tag = tag.sliced(colons + 2);

    const int limit = defaultLimit(*from, tag, tagIsNamed, calcItem);
    return limit > 0 && from->tagNumber(tag) > limit ? QString::number(limit) : from->TagItem(tag);
}

DefaultValue SolverForDefaults(QStringView expression, const SolverItem &calcItem)
{
    DefaultValue result;
    if (trimBlanks(expression).isEmpty())
        return result;
    QString text = expression.toString();
    if (text.contains(u'%'))
        SpecialCaseSubstitutions(text, calcItem);

    // Only the first operand is special; the rest is solved with it.
    const QStringView operand = splitFormula(text).parts.front();
    const QStringView first = unwrapped(operand);
    result.defaultedFrom = first.toString();
    if (const qsizetype marks = first.indexOf(u"??"); marks >= 0) {
        QString formula = defaultedValue(first, marks, calcItem, result);
        formula += QStringView(text).sliced(operand.size());
        text = formula;
    }
    result.value = Solver(text, calcItem);
    return result;
}
