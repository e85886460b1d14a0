#include "dicetext.h"

#include "calcnumbers.h"
#include "texts.h"
#include "textsplitter.h"

#include <algorithm>
#include <optional>

QString diceText(DiceAndAdds damage)
{
    return QString::number(damage.dice) + u'd' + (damage.adds == 0 ? QString() : signedText(damage.adds));
}

DiceAndAdds readDice(QStringView text, const SolveFormula &solve)
{
    const qsizetype d = text.indexOf(u'd');
    if (d < 0)
        return {0, toWhole(solve(text))};
    return {toWhole(solve(text.first(d))), toWhole(solve(text.sliced(d + 1)))};
}

namespace {

bool isDiceTerm(QStringView term) { return term.size() > 1 && term.endsWith(u'd', Qt::CaseInsensitive); }

/// The dice of "6dx3" or "6d*3"; nothing for other terms.
std::optional<double> multipliedDice(QStringView term, const SolveFormula &solve)
{
    const qsizetype d = std::max(term.lastIndexOf(u"dx", -1, Qt::CaseInsensitive),
                                 term.lastIndexOf(u"d*", -1, Qt::CaseInsensitive));
    if (d < 1)
        return {};
    const QStringView factor = trimBlanks(term.sliced(d + 2));
    const QChar before = term[d - 1];
    const bool isCount = (before >= u'0' && before <= u'9') || before == u')';
    if (!isCount || factor.isEmpty() || LeadingNumberEnd(factor) >= 0)
        return {};
    return solve(term.first(d)) * solve(factor);
}

}

QString sumOfDamage(QStringView text, MultipliedDice multiplied, const SolveFormula &solve)
{
    QString signs;
    const TextViews parts = ParseByChars(text, u"+-", Nesting::Parens, signs);
    QStringList terms{trimBlanks(parts[0]).toString()};
    for (qsizetype i = 1; i < parts.size(); ++i)
        terms += signs[i - 1] + trimBlanks(parts[i]).toString();

    const auto isDice = [&](const QString &term) { return isDiceTerm(term) || multipliedDice(term, solve); };
    const bool countsMultiplied = multiplied == MultipliedDice::Always || std::ranges::count_if(terms, isDice) > 1;
    double dice = 0;
    double adds = 0;
    for (const QString &term : terms) {
        if (isDiceTerm(term))
            dice += solve(QStringView(term).chopped(1));
        else if (const auto count = countsMultiplied ? multipliedDice(term, solve) : std::nullopt)
            dice += *count;
        else
            adds += solve(term);
    }
    // Numbers are written with 15 digits, so that 0.1 and 0.2 make 0.3.
    const QString addsText = numberText(adds);
    return numberText(dice) + u'd' + (addsText == u"0" ? QString() : (adds > 0 ? u"+"_qs : QString()) + addsText);
}
