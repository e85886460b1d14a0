#include "costnotation.h"

#include "money.h"
#include "texts.h"
#include "textsplitter.h"

QString costInTotals(const QString &cost)
{
    if (!cost.contains(u'/'))
        return cost;
    QStringList totals;
    Money total;
    for (const QStringView step : ParseByChars(cost, u"/", Nesting::None)) {
        total += Money::fromLeadingNumber(step);
        totals += total.toText();
    }
    return totals.join(u'/');
}

QString modifierCostInTotals(const QString &cost)
{
    const QChar sign = cost.isEmpty() ? QChar() : cost.front();
    const bool isMultiplier = sign == u'*' || sign == u'x' || sign == u'/';
    const TextViews steps = ParseByChars(cost, u"/", Nesting::Parens);
    const QStringView first = trimBlanks(steps[0]);
    const QStringView second = steps.size() > 1 ? trimBlanks(steps[1]) : QStringView();
    if (second.isEmpty() || (isMultiplier && !second.startsWith(u'*') && !second.startsWith(u'x')))
        return cost; // "x1/2" is one step

    if (sign != u'+' && sign != u'-' && !sign.isDigit()) {
        const Money value = Money::fromLeadingNumber(first.mid(1));
        const Money total = value + Money::fromLeadingNumber(second.mid(1));
        return sign + value.toText() + u'/' + sign + total.toText();
    }
    const QString suffix = first.endsWith(u'%') ? u"%"_qs : QString();
    const auto step = [&](Money value) {
        return (!sign.isDigit() && value >= Money() ? u"+"_qs : QString()) + value.toText() + suffix;
    };
    const Money value = Money::fromLeadingNumber(first);
    return step(value) + u'/' + step(value + Money::fromLeadingNumber(second));
}
