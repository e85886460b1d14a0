// What a modifier is worth: first its own value, from its cost and level, then that of its modifiers on top.

#include "log.h"
#include "modifier.h"
#include "money.h"
#include "numbers.h"
#include "solver.h"
#include "texts.h"
#include "textsplitter.h"

#include <array>

/// How the values of a cost list are meant. The first entry decides for all.
enum class ValueKind { Plain, Percent, CostFactor, Multiplier };

static bool endsWithCostFactor(QStringView value) { return value.endsWith(u"CF", Qt::CaseInsensitive); }

struct ModifierCost
{
    explicit ModifierCost(QStringView cost);

    /// Beyond the list the last step goes on in a straight line.
    Money extended(int level) const;
    Money number(int level) const;
    int count() const { return int(entries.size()); }

    QList<QString> entries; ///< from level 1 on
    ValueKind kind = ValueKind::Plain;
    bool singleLevel = false;
};

ModifierCost::ModifierCost(QStringView cost)
{
    const QChar sign = cost.isEmpty() ? QChar() : cost.front();
    const TextViews parts = ParseByChars(cost, u"/", Nesting::Parens);
    for (const QStringView part : parts)
        entries += trimBlanks(part).toString();

    QString second = count() > 1 ? entries[1] : QString();
    if (sign == u'*' || sign == u'x' || sign == u'/') {
        kind = ValueKind::Multiplier;
        if (count() > 1 && !second.startsWith(u'*') && !second.startsWith(u'x')) { // "x1/2" is one entry
            entries[0] += u'/' + second;
            entries.removeAt(1);
            second.clear();
        }
    } else if (cost.isEmpty()) {
        kind = ValueKind::Multiplier;
    } else if (entries[0].endsWith(u'%')) {
        kind = ValueKind::Percent;
    } else if (endsWithCostFactor(entries[0])) {
        kind = ValueKind::CostFactor;
    }
    singleLevel = second.isEmpty();
}

Money ModifierCost::number(int level) const
{
    QStringView entry = entries[level - 1];
    if (kind == ValueKind::Multiplier)
        entry = entry.mid(1);
    else if (kind != ValueKind::Plain)
        entry.chop(std::min(entry.size(), qsizetype(kind == ValueKind::Percent ? 1 : 2)));
    return Money::fromLeadingNumber(entry);
}

Money ModifierCost::extended(int level) const
{
    const Money last = number(count());
    const Money step = count() > 1 ? last - number(count() - 1) : last;
    return last + step * (level - count());
}

static QString withSign(Money number) { return (number < Money() ? QString() : u"+"_qs) + number.toText(); }

/// The value at the present level, before modifiers of its own. Puts the level within its limits.
QString clsMod::ownValue()
{
    const ModifierCost cost(TagItem(u"cost"));
    SingleLevel = cost.singleLevel;

    const int read = toInt(leadingNumber(TagItem(u"level")));
    const int limit = SingleLevel ? 1 : toInt(Solver(TagItem(u"upto"), *this));
    const int level = std::max(limit != 0 ? std::min(read, limit) : read, 0);
    if (level != read)
        setTagItem(u"level", QString::number(level));

    const bool isMultiplier = cost.kind == ValueKind::Multiplier;
    const bool isListed = level <= cost.count() && TagItem(u"forceformula").isEmpty();
    if (isListed && isMultiplier)
        return level == 0 ? u"*1"_qs : cost.entries[level - 1];

    Money value;
    if (isListed) {
        value = level == 0 ? Money() : cost.number(level);
    } else if (QString formula = TagItem(u"formula").toLower(); !formula.isEmpty()) {
        ReplaceNoCase(formula, u"%level", QString::number(level));
        value = Money::fromDouble(Solver(formula, *this));
    } else {
        value = cost.extended(level);
    }

    switch (cost.kind) {
    case ValueKind::Multiplier: return u'*' + value.toText();
    case ValueKind::Percent: return withSign(value) + u'%';
    case ValueKind::CostFactor: return withSign(value) + u" CF"_qs;
    case ValueKind::Plain: break;
    }
    return withSign(value);
}

/// "+0.5 CF" gives "0.5".
static QStringView bareNumber(QStringView value)
{
    if (value.startsWith(u'*') || value.startsWith(u'x') || value.startsWith(u'/') || value.startsWith(u'+'))
        value = value.mid(1);
    if (value.endsWith(u'%'))
        value.chop(1);
    else if (value.endsWith(u"CF"))
        value.chop(2);
    return value;
}

void clsMod::Calculate()
{
    const QString value = ownValue();
    setTagItem(u"premodsvalue", value);
    setTagItem(u"value", value);
    CalcModifiers();
    setTagItem(u"valuenum", bareNumber(TagItem(u"value")));
    UpdateMyBonuses();
    UpdateMyConditionals();
}

/// What the modifiers of one tier do together. The texts are solved as formulas.
struct ModifierTier
{
    QString addition = u"0"_qs;
    QString multiplier = u"1"_qs;
    QString percent = u"0"_qs;
    bool roundsUp = false;

    void take(QStringView value)
    {
        const QChar sign = value.isEmpty() ? QChar() : value.front();
        if (sign == u'+' || sign == u'-') {
            if (value.endsWith(u'%'))
                percent += value.chopped(1);
            else if (value.size() > 1)
                addition += value;
        } else if (sign == u'x' || sign == u'*') {
            multiplier += u'*' + value.mid(1).toString();
        } else if (sign == u'/') {
            multiplier += value;
        }
    }
};

static Money applyPercentages(Money amount, const ModifierTier &tier, const clsMod &modifier)
{
    const ModifierRules rules = modifier.modifierRules();
    if (!rules.ModMultPercents) {
        const double percent = std::max(Money::fromDouble(Solver(tier.percent, modifier)).toDouble(),
                                        double(rules.ModMaxNegPercentLimit));
        return Money::fromDouble((percent + 100) / 100 * amount.toDouble());
    }
    QString signs;
    const TextViews parts = ParseByChars(tier.percent, u"+-", Nesting::None, signs);
    for (int i = 1; i < int(parts.size()); ++i) {
        const double percent = leadingNumber(signs[i - 1] + parts[i].toString());
        const Money factor = Money::fromDouble((percent + 100) / 100);
        amount = Money::fromDouble(amount.toDouble() * factor.toDouble());
    }
    return amount;
}

void clsMod::CalcModifiers()
{
    if (Mods.isEmpty())
        return;
    const QString before = TagItem(u"value");
    QStringView own = before;
    const bool isPercent = own.endsWith(u'%');
    const bool isFactor = endsWithCostFactor(own);
    const bool isDivisor = own.startsWith(u'/');
    const bool isMultiplier = own.startsWith(u'x') || own.startsWith(u'*');
    if (isPercent || isFactor)
        own.chop(isPercent ? 1 : 2);
    if (isMultiplier || isDivisor)
        own = own.mid(1);

    // The value itself stands in the lowest tier.
    std::array<ModifierTier, 6> tiers;
    tiers[0].addition = own.toString();
    for (clsMod &modifier : Mods) {
        modifier.Calculate();
        if (modifier.TagItem(u"value").isEmpty())
            modifier.setTagItem(u"value", u"+"); // adds nothing
        const QString tierText = modifier.TagItem(u"tier");
        const double wanted = std::floor(Solver(u"3+"_qs + (tierText.isEmpty() ? u"0"_qs : tierText), *this));
        ModifierTier &tier = tiers[int(std::clamp(wanted, 0.0, 5.0))];
        tier.take(modifier.TagItem(u"value"));
        tier.roundsUp |= modifier.TagItem(u"round").startsWith(u'u', Qt::CaseInsensitive);
    }

    const bool keepsFractions = isFactor || isDivisor || equalsNoCase(TagItem(u"roundmods"), u"no");
    Money total;
    for (const ModifierTier &tier : tiers) {
        total += Money::fromDouble(Solver(tier.addition, *this));
        total = Money::fromDouble(Solver(total.toText() + u'*' + tier.multiplier, *this));
        total = applyPercentages(total, tier, *this);
        if (!keepsFractions)
            total = Money::fromDouble(tier.roundsUp ? std::ceil(total.toDouble()) : std::floor(total.toDouble()));
    }

    if (isDivisor) {
        if (total > Money())
            setTagItem(u"value", u'/' + total.toText());
        return;
    }
    if (isMultiplier && total == Money())
        LogWrite(u"The modifiers of '%1' make it a factor of 0."_qs.arg(FullName()));
    setTagItem(u"value",
               (isMultiplier ? u'*' + total.toText() : withSign(total))
                   + (isPercent      ? u"%"_qs
                          : isFactor ? u" CF"_qs
                                     : QString()));
}
