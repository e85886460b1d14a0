// Range, reach, protection and the smaller values of attack modes.

#include "arithmetic.h"
#include "calcnumbers.h"
#include "calculationflags.h"
#include "operands.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <algorithm>

namespace {

const Money one = Money::fromWhole(1);

/// " (+1, x2)": shown behind texts that cannot be calculated with.
QString noteOf(const TraitCalculation::TagBonuses &bonuses)
{
    QStringList notes;
    if (bonuses.add != Money())
        notes += signedText(bonuses.add);
    if (bonuses.multiply != one)
        notes += u'x' + bonuses.multiply.toText();
    return notes.isEmpty() ? QString() : u" ("_qs + notes.join(u", "_qs) + u')';
}

/// "10 km" is a number and a unit.
QString takeUnit(QString &range)
{
    QString unit;
    for (const QStringView known : {u" miles", u"miles", u" mi.", u" km", u"mi.", u"km"}) {
        if (!range.endsWith(known, Qt::CaseInsensitive))
            continue;
        unit = range.last(known.size());
        range.chop(known.size());
    }
    return unit;
}

/// Ranges are rounded up from .49.
Money roundedRange(Money range)
{
    const Money whole = floorOf(range);
    return range - whole >= Money::fromUnits(4'900) ? whole + one : whole;
}

/// A reach such as "C,1" for somebody whose arms are longer by \a size.
QString adjustedReach(const QString &written, Money size)
{
    if (written.isEmpty() || size == Money())
        return written;
    if (size == Money::fromUnits(5'000))
        return written == u"C" ? u"C,1"_qs : written;

    QString reach = StripWhitespace(written);
    const bool hasStar = reach.endsWith(u'*');
    if (hasStar)
        reach.chop(1);
    const auto larger = [size](QStringView number) { return checked(size + leadingMoney(number)).toText(); };
    const auto isNumber = [](QStringView text) { return readLeadingNumber(text).length > 0; };

    struct Special
    {
        QStringView reach;
        qsizetype kept; ///< characters that stay in front
        QStringView join;
        QStringView number;
    };
    static constexpr Special specials[] = {
        {u"C,1", 3, u"-", u"1"},  {u"C,1-1", 4, u"", u"1"}, {u"C,1-2", 4, u"", u"2"},
        {u"C,1-3", 4, u"", u"3"}, {u"1,2", 0, u"1-", u"2"}, {u"2,3", 0, u"2-", u"3"},
    };
    const QString upper = reach.toUpper();
    const auto special = std::ranges::find(specials, upper, &Special::reach);
    const qsizetype dash = reach.indexOf(u'-');
    const qsizetype comma = reach.lastIndexOf(u',');
    if (upper == u"C") {
        reach += size == one ? u",1"_qs : u",1-"_qs + size.toText();
    } else if (special != std::end(specials)) {
        reach = reach.first(special->kept) + special->join.toString() + larger(special->number);
    } else if (upper == u"ERROR" || upper == u"FOL-UP") {
        // no distance at all
    } else if (dash >= 0) {
        if (isNumber(QStringView(reach).sliced(dash + 1)))
            reach = reach.first(dash + 1) + larger(QStringView(reach).sliced(dash + 1));
    } else if (comma >= 0) {
        const QString before = reach.first(comma);
        if (isNumber(QStringView(reach).sliced(comma + 1))) {
            reach = before + (equalsNoCase(before, u"C") ? u",1-"_qs : u"-"_qs) + larger(QStringView(reach).sliced(comma + 1));
        }
    } else {
        reach += u'-' + larger(reach);
    }
    return hasStar ? reach + u'*' : reach;
}

}

TraitCalculation::TagBonuses TraitCalculation::bonusesIfAny(QStringView targetTag)
{
    return GetBonusAffectsFlag(targetTag) ? GetApplicableTargetTagBonuses(targetTag) : TagBonuses();
}

/// Writes the tag "char" and \a name: as it stands without bonuses, else mode by mode.
void TraitCalculation::calculateModeTag(QStringView name, ModeValue calculate)
{
    const QString target = u"char"_qs + name.toString();
    const QString value = tag(name);
    if (GetBonusAffectsFlag(name) == 0) {
        setOrDeleteTag(target, value);
        return;
    }
    const TagBonuses bonuses = GetApplicableTargetTagBonuses(name);
    QStringList modes = ParseToArray(value, u"|", Nesting::Quotes);
    for (int i = 0; i < modes.size(); ++i)
        modes[i] = calculate(*this, i + 1, modes[i], bonuses);
    setOrDeleteTag(target, modes.join(u'|'));
}

void TraitCalculation::calculateRange(QStringView name)
{
    const TagBonuses bonuses = bonusesIfAny(name);
    const QString target = u"char"_qs + name.toString();
    const QString value = tag(name);
    if (value.isEmpty()) {
        m_item.DeleteTag(target);
        return;
    }
    QStringList modes = ParseToArray(value, u"|", Nesting::Quotes);
    for (int i = 0; i < modes.size(); ++i)
        modes[i] = CalcRange(modes[i], bonuses, damageBasis(i + 1));
    setTag(target, modes.join(u'|'));
}

QString TraitCalculation::CalcRange(QString &value, TagBonuses bonuses, const QString &damageBasis)
{
    const bool isRaised = GetBonusAffectsFlag(u"effectivest") != 0;
    const TagBonuses raise = bonusesIfAny(u"effectivest");
    takeNoBaseFlag(bonuses.text, value);
    if (takeNoCalcFlag(bonuses.text)) {
        value += bonuses.text;
        return value;
    }
    if (value.isEmpty() && bonuses.text.isEmpty())
        return {};
    const QString unit = takeUnit(value);

    QString strength = damageBasis.isEmpty() ? u"ST:Striking ST"_qs : u'(' + damageBasis + u')';
    if (isRaised) {
        const QString factor = raise.multiply == one ? QString() : u'*' + raise.multiply.toText();
        strength = u"(("_qs + strength + u')' + factor + u'+' + raise.add.toText() + u')';
    }
    const QString formula = withOperands(value, allNesting, [&](QStringView operand) {
        const bool isStrength = equalsNoCase(trimBlanks(unwrapped(operand)), u"ST");
        return isStrength ? strength : trimBlanks(operand).toString();
    });
    value = formula + bonuses.text;

    const Money range = roundedRange(times(checked(toMoney(solve(value)) + bonuses.add), bonuses.multiply));
    return value.isEmpty() && range == Money() ? QString() : range.toText() + unit;
}

void TraitCalculation::calculateReach()
{
    const TagBonuses bonuses = bonusesIfAny(u"reach");
    const QString value = tag(u"reach");
    if (value.isEmpty() && tag(u"reachbasedon").isEmpty() && GetBonusAffectsFlag(u"reach") == 0) {
        m_item.DeleteTag(u"charreach");
        return;
    }
    QStringList modes = ParseToArray(value, u"|", Nesting::Quotes);
    for (int i = 0; i < modes.size(); ++i)
        modes[i] = CalcReach(i + 1, modes[i], bonuses, false, m_item.DamageModeTagItem(i + 1, u"reachbasedon"));
    setTag(u"charreach", modes.join(u'|'));
}

QString TraitCalculation::CalcReach(int mode, QString &value, TagBonuses bonuses, bool force, const QString &sizeBasis)
{
    bool withoutSize = sizeBasis == u"0";
    QString note;
    if (force || bonuses != TagBonuses()) {
        takeNoBaseFlag(bonuses.text, value);
        if (takeNoCalcFlag(bonuses.text)) {
            value += bonuses.text;
            return value;
        }
        withoutSize |= takeNoSizeFlag(bonuses.text, value);
        value += bonuses.text;
        fillModePlaceholders(value, mode);
        value = solveText(value);
        note = noteOf(bonuses);
    }
    if (!withoutSize && !value.isEmpty())
        value = adjustedReach(value, toMoney(solve(sizeBasis.isEmpty() ? u"ST:Two Arm Reach"_qs : sizeBasis)));
    value += note;
    return value;
}

/// "2/1" for two kinds of damage, "3*" with a sign of its own.
void TraitCalculation::calculateDR()
{
    const TagBonuses bonuses = bonusesIfAny(u"dr");
    const QString value = tag(u"dr");
    if (GetBonusAffectsFlag(u"dr") == 0) {
        setOrDeleteTag(u"chardr", value);
        return;
    }
    QStringList parts = ParseToArray(value, u"/", Nesting::None);
    for (QString &part : parts) {
        const qsizetype end = LeadingNumberEnd(part);
        const qsizetype length = end > 0 ? end : end < 0 ? part.size() : 0;
        const Money number = leadingMoney(QStringView(part).first(length));
        part = times(checked(number + bonuses.add), bonuses.multiply).toText() + part.sliced(length);
    }
    setTag(u"chardr", parts.join(u'/'));
}

void TraitCalculation::calculateDB()
{
    QString value = tag(u"db");
    if (value.isEmpty())
        value = tag(u"pd");
    if (GetBonusAffectsFlag(u"db") != 0) {
        const Money multiplier = times(CalcApplicableTargetTagMult(u"db"), CalcApplicableTargetTagMult(u"pd"));
        const Money added = CalcApplicableTargetTagBonus(u"db") + CalcApplicableTargetTagBonus(u"pd");
        value = times(checked(leadingMoney(value) + added), multiplier).toText();
    }
    setOrDeleteTag(u"chardb", value);
}

/// Rate of fire and recoil: texts, which number bonuses are noted behind.
void TraitCalculation::calculateTextTag(QStringView name)
{
    TagBonuses bonuses;
    if (!m_item.AffectedByBonuses.isEmpty()) {
        bonuses.multiply = CalcApplicableTargetTagMult(name);
        bonuses.add = CalcApplicableTargetTagBonus(name);
        bonuses.text = CalcApplicableTargetTagBonusString(name);
    }
    const QString target = u"char"_qs + name.toString();
    const QString value = tag(name);
    if (bonuses == TagBonuses()) {
        setOrDeleteTag(target, value);
        return;
    }
    QStringList modes = ParseToArray(value, u"|", Nesting::Quotes);
    for (int i = 0; i < modes.size(); ++i)
        modes[i] = solvedModeText(i + 1, modes[i], bonuses.text) + noteOf(bonuses);
    setTag(target, modes.join(u'|'));
}

QString TraitCalculation::solvedModeText(int mode, QString base, QString bonusText) const
{
    takeNoBaseFlag(bonusText, base);
    base += bonusText;
    fillModePlaceholders(base, mode);
    return solveText(base);
}

QString TraitCalculation::CalcDamType(int mode, const QString &base, const QString &bonusText) const
{
    return base.contains(u'$') || !bonusText.isEmpty() ? solvedModeText(mode, base, bonusText) : base;
}

/// The values of a new or changed mode are stored as they are for that mode, without bonuses.
QString TraitCalculation::preparedModeValue(int mode, QStringView name, QString value, bool isNew)
{
    const TagBonuses none;
    if (name == u"armordivisor") {
        const QString divisor = CalcTagValueWithBonuses(mode, value, none, true);
        return divisor == u"1" || divisor == u"0" ? QString() : divisor;
    }
    if (name == u"radius")
        return CalcTagValueWithBonuses(mode, value, none, true);
    if (name == u"acc" || name == u"shots" || name == u"minst")
        return CalcTagValueWithBonusesKeepingSuffixText(value, none, 0, true);
    if (name == u"rangehalfdam" || name == u"rangemax")
        return CalcRange(value, none, damageBasis(mode));
    if (name == u"reach")
        return CalcReach(mode, value, none, true, u"0"_qs); // the size counts anew in each calculation
    static constexpr QStringView texts[] = {u"damtype",       u"rof",   u"skillused", u"minstbasedon",
                                            u"damagebasedon", u"parry", u"lc",        u"rcl"};
    return isNew && std::ranges::find(texts, name) != std::end(texts) ? solveText(value) : value;
}

int TraitCalculation::AddNewMode(const QString &modeData)
{
    return m_item.AddNewMode(modeData, [this](int mode, QStringView name, const QString &value, bool isNew) {
        return calculateOr(value, m_item.FullName(), [&] { return preparedModeValue(mode, name, value, isNew); });
    });
}
