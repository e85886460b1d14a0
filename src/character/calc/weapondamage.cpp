// The damage of attack modes, and the strength it needs.

#include "calcnumbers.h"
#include "calculationflags.h"
#include "solver.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <algorithm>

namespace {

/// The damage text for a number of dice, of which each fraction is worth some adds.
QString multipliedDamage(Money dice)
{
    struct Row
    {
        int most; ///< hundredths of a die
        QStringView text;
    };
    static constexpr Row belowOne[] = {{0, u"0d"},    {32, u"1d-5"}, {42, u"1d-4"}, {56, u"1d-3"},
                                       {75, u"1d-2"}, {95, u"1d-1"}, {99, u"1d"}};
    static constexpr Row fractions[] = {{14, u""}, {42, u"+1"}, {64, u"+2"}, {85, u"+1d-1"}, {99, u"+1d"}};
    const auto textOf = [](const auto &rows, int hundredths) {
        return std::ranges::lower_bound(rows, hundredths, {}, &Row::most)->text.toString();
    };

    const int hundredths = toWhole(dice * 100);
    if (hundredths < 100)
        return textOf(belowOne, hundredths);
    if (hundredths <= 1200)
        return QString::number(hundredths / 100) + u'd' + textOf(fractions, hundredths % 100);
    return u"6d*"_qs + QString::number(toWhole(hundredths / 600.0));
}

/// What "slam" or "~" in front of a damage says about it; it goes back in front of the result.
QString takeMarker(QString &damage)
{
    QString marker;
    if (damage.startsWith(u"slam", Qt::CaseInsensitive)) {
        marker = u"slam"_qs;
        damage.remove(0, 4);
    }
    if (damage.startsWith(u'~')) {
        marker = u"~"_qs;
        damage.remove(0, 1);
    }
    return marker;
}

QString withMarker(const QString &marker, const QString &damage)
{
    if (marker.isEmpty() || (!damage.isEmpty() && damage.first(1) == marker))
        return damage;
    const bool needsSign = marker == u"slam" && !damage.startsWith(u'-') && !damage.startsWith(u'+');
    return marker + (needsSign ? u"+"_qs : QString()) + damage;
}

/// What a damage is made of: "thr", "sw", or its number of dice.
QString basisOf(const QString &damage, const SolveFormula &solve)
{
    if (damage.contains(u"th"))
        return u"thr"_qs;
    if (damage.contains(u"sw"))
        return u"sw"_qs;
    const qsizetype d = damage.indexOf(u'd', 0, Qt::CaseInsensitive);
    if (d < 1)
        return u" "_qs;
    const double dice = solve(QStringView(damage).first(d));
    const QStringView rest = QStringView(damage).sliced(d + 1);
    if (!rest.startsWith(u'x', Qt::CaseInsensitive))
        return NumToText4(dice);
    qsizetype digits = 1;
    while (digits < rest.size() && rest[digits] >= u'0' && rest[digits] <= u'9')
        ++digits;
    return NumToText4(solve(NumToText4(dice) + u'*' + rest.sliced(1, digits - 1).toString()));
}

/// "6d" or "3d+2". Without a "d" it is a number of dice.
void readCap(const QString &text, DiceAndAdds &most, const SolveFormula &solve)
{
    if (text.isEmpty() || text[0] < u'1' || text[0] > u'9')
        return;
    most = text.contains(u'd') ? readDice(text, solve) : DiceAndAdds{toWhole(solve(text)), 0};
}

DiceAndAdds capped(DiceAndAdds damage, DiceAndAdds most)
{
    if (most.dice > 0 && damage.dice > most.dice)
        return most;
    if (most.dice > 0 && damage.dice == most.dice)
        damage.adds = std::min(damage.adds, most.adds);
    return damage;
}

/// A list that an empty first value does not begin.
void appendToList(QString &list, const QString &value) { list += list.isEmpty() ? value : u'|' + value; }

}

void TraitCalculation::fillModePlaceholders(QString &text, int mode) const
{
    ReplaceNoCase(text, u"%curmode", QString::number(mode));
    QStringList openTags;
    text = withModeTags(text, mode, openTags);
}

/// Puts values in the place of "$modetag(acc)", also within those values. A tag that names itself stays as written there.
QString TraitCalculation::withModeTags(QStringView text, int mode, QStringList &openTags) const
{
    constexpr QStringView call = u"$modetag(";
    constexpr qsizetype longest = 100'000; // tags that name each other several times grow without end
    QString result;
    for (qsizetype at = 0; (at = text.indexOf(call, 0, Qt::CaseInsensitive)) >= 0;) {
        const QStringView rest = text.sliced(at + call.size());
        const qsizetype close = MatchingParen(rest);
        const QString tag = trimBlanks(rest.first(std::max<qsizetype>(close, 0))).toString().toLower();
        const bool staysAsWritten = close < 0 || openTags.contains(tag) || result.size() > longest;
        const qsizetype end = at + call.size() + (close < 0 ? 0 : close + 1);
        result += text.first(staysAsWritten ? end : at);
        if (!staysAsWritten) {
            openTags += tag;
            result += withModeTags(m_item.DamageModeTagItem(mode, tag), mode, openTags);
            openTags.removeLast();
        }
        text = text.sliced(end);
    }
    result += text;
    return result;
}

/// The strength behind a mode's damage if it isn't the usual one; mode 0 is the trait itself.
QString TraitCalculation::damageBasis(int mode) const
{
    const QString basis = mode == 0 ? tag(u"damagebasedon") : m_item.DamageModeTagItem(mode, u"damagebasedon");
    return namesMissingTrait(basis, m_item) ? QString() : basis;
}

void TraitCalculation::calculateEffectiveST()
{
    const TagBonuses bonuses = bonusesIfAny(u"effectivest");
    if (tag(u"damage").isEmpty() && tag(u"rangemax").isEmpty() && tag(u"damagebasedon").isEmpty()) {
        m_item.DeleteTag(u"chareffectivest");
        return;
    }
    QStringList strengths;
    for (int mode = 1; mode <= m_item.DamageModesCount(); ++mode) {
        QString basis = damageBasis(mode);
        if (basis.isEmpty())
            basis = u"ST:Striking ST"_qs;
        QString text = bonuses.text;
        takeNoBaseFlag(text, basis);
        if (takeNoCalcFlag(text)) {
            strengths += basis + text;
            continue;
        }
        const Money strength = toMoney(bonuses.multiply.toDouble() * solve(basis + text));
        strengths += checked(strength + bonuses.add).toText();
    }
    setTag(u"chareffectivest", strengths.join(u'|'));
}

void TraitCalculation::calculateDamageType()
{
    const QString types = tag(u"damtype");
    const QString bonusText = GetBonusAffectsFlag(u"damtype") ? CalcApplicableTargetTagBonusString(u"damtype") : QString();
    if (!types.contains(u'$') && bonusText.isEmpty()) {
        setOrDeleteTag(u"chardamtype", types);
        return;
    }
    QStringList results = ParseToArray(types, u"|", Nesting::Quotes);
    for (int i = 0; i < results.size(); ++i)
        results[i] = CalcDamType(i + 1, results[i], bonusText);
    setTag(u"chardamtype", results.join(u'|'));
}

/// The damage that a multiplier makes of another, as a text again.
QString TraitCalculation::multiplyDamage(const QString &damage, int mode, Money multiplier, QString multiplierText)
{
    const SolveFormula solver = [this](QStringView formula) { return solve(formula); };
    const DiceAndAdds before = readDice(CalcDamage(damage, mode, MultipliedDice::Always), solver);
    Money dice = times(toMoney((before.dice * 3.5 + before.adds) / 3.5), multiplier);
    if (!multiplierText.isEmpty()) {
        fillModePlaceholders(multiplierText, mode);
        dice = toMoney(dice.toDouble() * solve(multiplierText));
    }
    dice = toMoney(roundHalfEven(dice.units() / 100.0) / 100);
    return dice < Money() ? damage : multipliedDamage(dice);
}

/// A damage that is a text of its own, such as "special", with what bonuses add to it.
QString TraitCalculation::textDamage(const QString &damage, int mode, const QString &bonus)
{
    QString added = CalcDamage(bonus, mode);
    if (added.startsWith(u"0d"))
        added.remove(0, 2);
    if (added.isEmpty())
        return damage;
    const bool hasSign = added.startsWith(u'+') || added.startsWith(u'-');
    return damage + (hasSign ? QString() : u"+"_qs) + added;
}

/// A damage in dice. One without dice is shown as it is written.
QString TraitCalculation::diceDamage(const QString &written, int mode, bool isSlam, bool withoutBase, DiceAndAdds most)
{
    QString damage = CalcDamage(written, mode);
    if (damage.startsWith(u"0d")) {
        if (isSlam || withoutBase)
            damage.remove(0, 2);
        else if (!written.isEmpty())
            return written;
        if (damage.isEmpty() && !isSlam)
            return u"0"_qs;
    }
    if (!damage.contains(u'd'))
        return damage;
    DiceAndAdds dice = readDice(damage, [this](QStringView formula) { return solve(formula); });
    if (m_character.Rules.UseDiceAddsConversion)
        dice = convertAddsToDice(dice, m_character.DamageBreaks);
    return diceText(capped(dice, most));
}

void TraitCalculation::calculateDamage()
{
    const QString damages = tag(u"damage");
    const bool hasBonuses = GetBonusAffectsFlag(u"damage") != 0;
    if (damages.isEmpty() && !hasBonuses) {
        m_item.DeleteTag(u"chardamage");
        m_item.DeleteTag(u"dmg");
        return;
    }
    const Money multiplier = hasBonuses ? CalcApplicableTargetTagMult(u"damage") : Money::fromWhole(1);
    const QString multiplierText = hasBonuses ? CalcApplicableTargetTagMultString(u"damage") : QString();
    const Money added = hasBonuses ? CalcApplicableTargetTagBonus(u"damage") : Money();
    const QString addedText = hasBonuses ? CalcApplicableTargetTagBonusString(u"damage") : QString();
    const QString addedNumber = added == Money() ? QString() : signedText(added);

    const SolveFormula solver = [this](QStringView formula) { return solve(formula); };
    const QStringList modes = ParseToArray(damages, u"|", Nesting::None);
    const QStringList caps = ParseToArray(tag(u"maxdam").toLower(), u"|", Nesting::None);
    DiceAndAdds most; // holds on until another mode states its own
    QString basis;    // likewise
    QString allDamages;
    QString allBases;
    for (int mode = 1; mode <= modes.size(); ++mode) {
        QString damage = modes[mode - 1];
        const QString marker = takeMarker(damage);
        const bool isText = !m_item.DamageModeTagItem(mode, u"damageistext").isEmpty();
        if (!isText) {
            readCap(caps[std::min<qsizetype>(mode, caps.size()) - 1], most, solver);
            basis = basisOf(damage, solver);
            if (multiplier != Money::fromWhole(1) || !multiplierText.isEmpty())
                damage = multiplyDamage(damage, mode, multiplier, multiplierText);
        }

        QString bonus = addedText;
        const bool withoutBase = takeNoBaseFlag(bonus, damage);
        const bool asItStands = takeNoCalcFlag(bonus);
        bonus.prepend(addedNumber);
        if (isText) {
            damage = textDamage(damage, mode, bonus);
        } else {
            damage += bonus;
            fillModePlaceholders(damage, mode);
            damage = solveText(damage);
            if (!asItStands)
                damage = diceDamage(damage, mode, marker == u"slam", withoutBase, most);
        }
        appendToList(allDamages, withMarker(marker, damage));
        appendToList(allBases, basis);
    }
    setTag(u"chardamage", allDamages);
    setTag(u"dmg", allBases);
}
