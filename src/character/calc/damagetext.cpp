// Damage texts such as "thr+1", "2d-1" or "@sw(ST:DX)+2", worked out to dice and adds.

#include "calcnumbers.h"
#include "dicetext.h"
#include "operands.h"
#include "texts.h"
#include "textsplitter.h"
#include "traitcalculation.h"

#include <functional>

namespace {

/// The two kinds of damage that follow from strength, and the words for them.
struct StrengthDamage
{
    QStringView word;
    QStringView function;
    QString (KIVCharacter::*ofStrength)(double) const;
    QString CharacterTotals::*own;
};

// "thr" comes first, since "th" is a part of it.
constexpr StrengthDamage strengthDamages[] = {
    {u"thr", u"@thr(", &KIVCharacter::ReturnThrFromScore, &CharacterTotals::BaseTH},
    {u"th", u"@th(", &KIVCharacter::ReturnThrFromScore, &CharacterTotals::BaseTH},
    {u"sw", u"@sw(", &KIVCharacter::ReturnSwFromScore, &CharacterTotals::BaseSW},
};

/// Puts "@thr(strength)" for the word "thr", and so on, where it is an operand of its own.
QString withStrength(const QString &text, const QString &strength, Nesting nesting)
{
    return withOperands(text, nesting, [&](QStringView operand) {
        const auto damage = std::ranges::find(strengthDamages, trimBlanks(operand), &StrengthDamage::word);
        return damage == std::end(strengthDamages) ? operand.toString() : damage->function.toString() + strength + u')';
    });
}

QString raised(const QString &strength, const TraitCalculation::TagBonuses &bonuses)
{
    if (bonuses.multiply == Money::fromWhole(1))
        return u'(' + strength + u'+' + bonuses.add.toText() + u')';
    return u'(' + strength + u'*' + bonuses.multiply.toText() + u'+' + bonuses.add.toText() + u')';
}

/// Replaces every call of a function by what \a damageOf gives for its argument.
void replaceCalls(QString &text, QStringView function, const std::function<QString(QStringView)> &damageOf)
{
    for (qsizetype at = 0; (at = text.indexOf(function, at)) >= 0;) {
        const QStringView rest = QStringView(text).sliced(at + function.size());
        const qsizetype close = MatchingParen(rest);
        if (close < 0)
            return;
        const QString damage = damageOf(rest.first(close));
        text.replace(at, function.size() + close + 1, damage);
        at += damage.size();
    }
}

}

QString TraitCalculation::CalcDamage(const QString &damage, int mode, MultipliedDice multiplied)
{
    const auto modeTag = [&](QStringView name) { return mode == 0 ? tag(name) : m_item.DamageModeTagItem(mode, name); };
    QString text = damage.toLower();

    // A weapon of reach makes use of three times its minimum strength at most.
    const double most = modeTag(u"charreach").isEmpty() ? 0 : 3 * leadingNumber(modeTag(u"charminst"));
    const auto limited = [most](double strength) { return most > 0 ? std::min(strength, most) : strength; };

    const QString basis = damageBasis(mode);
    const bool isRaised = GetBonusAffectsFlag(u"effectivest") > 0;
    if (!basis.isEmpty()) {
        const QString strength = u'(' + basis + u')';
        text = withStrength(text, isRaised ? raised(strength, GetApplicableTargetTagBonuses(u"effectivest")) : basis,
                            Nesting::None);
    } else if (isRaised) {
        text = withStrength(text, raised(u"ST:Striking ST"_qs, GetApplicableTargetTagBonuses(u"effectivest")), allNesting);
    }

    replaceCalls(text, u"@thrx(", [&](QStringView x) { return m_character.ReturnThrFromScore(solve(x)); });
    replaceCalls(text, u"@swx(", [&](QStringView x) { return m_character.ReturnSwFromScore(solve(x)); });
    for (const StrengthDamage &kind : strengthDamages) {
        replaceCalls(text, kind.function, [&](QStringView x) { return (m_character.*kind.ofStrength)(limited(solve(x))); });
    }
    for (const StrengthDamage &kind : strengthDamages) {
        for (qsizetype at = 0; (at = InStrTopLevel(text, kind.word, allNesting, at)) >= 0;) {
            const clsItem *base = m_character.damageBase();
            const double strength = base ? base->Score : 0;
            const QString own = limited(strength) < strength ? (m_character.*kind.ofStrength)(most)
                                                             : (m_character.*kind.own).toLower();
            text.replace(at, kind.word.size(), own);
            at += own.size();
        }
    }
    return sumOfDamage(text, multiplied, [this](QStringView formula) { return solve(formula); });
}
