#include "solverfunctions.h"

#include "formula.h"
#include "lookups.h"
#include "numbers.h"
#include "reference.h"
#include "solveguard.h"
#include "solverinterfaces.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

#include <cmath>
#include <limits>

static constexpr double noValue = std::numeric_limits<double>::quiet_NaN();

/// A function of one number, from the formula for that.
template<double (*function)(double)>
static double ofNumber(QStringView arguments, const SolverItem &calcItem)
{
    return function(Solver(arguments, calcItem));
}

static double squareRoot(double x) { return std::sqrt(x); }
static double naturalLogarithm(double x) { return x > 0 ? std::log(x) : 1; }
static double logarithm(double x) { return std::log(x) / std::log(10.0); }
static double wholeBelow(double x) { return std::floor(x); }
static double withoutFraction(double x) { return std::trunc(x); }

static double power(QStringView arguments, const SolverItem &calcItem)
{
    const TextViews parts = ParseByChars(arguments, u",", allNesting);
    if (parts.size() < 2)
        return 1;
    const double base = Solver(parts[0], calcItem);
    const double exponent = Solver(parts[1], calcItem);
    return base < 0 && exponent != std::floor(exponent) ? 1 : std::pow(base, exponent);
}

static bool fitsInt(double x) { return std::abs(roundHalfEven(x)) <= std::numeric_limits<int>::max(); }

static double isEven(double x)
{
    if (!fitsInt(x))
        return noValue;
    return x / 2 == toInt(x) / 2 ? -1 : 0;
}

template<typename Better>
static double best(QStringView arguments, const SolverItem &calcItem, Better isBetter)
{
    const TextViews parts = ParseByChars(arguments, u",", allNesting);
    double result = Solver(parts.front(), calcItem);
    for (qsizetype i = 1; i < parts.size(); ++i) {
        const double value = Solver(parts[i], calcItem);
        if (isBetter(value, result))
            result = value;
    }
    return result;
}

double SolverReturnMax(QStringView arguments, const SolverItem &calcItem) { return best(arguments, calcItem, std::greater<>()); }

double SolverReturnMin(QStringView arguments, const SolverItem &calcItem) { return best(arguments, calcItem, std::less<>()); }

static double solveStripped(QStringView part, const SolverItem &calcItem) { return Solver(unwrapped(part), calcItem); }

static double rounded(QStringView arguments, const SolverItem &calcItem)
{
    const TextViews parts = ParseByChars(arguments, u",", allNesting);
    if (parts.size() > 2)
        return 1;
    const double x = solveStripped(parts[0], calcItem);
    const double decimals = parts.size() == 2 ? solveStripped(parts[1], calcItem) : 0;
    return roundHalfEven(x, toInt(std::max(decimals, 0.0)));
}

static double modulo(QStringView arguments, const SolverItem &calcItem)
{
    const TextViews parts = ParseByChars(arguments, u",", allNesting);
    if (parts.size() != 2)
        return -1;
    const double a = solveStripped(parts[0], calcItem);
    const double b = solveStripped(parts[1], calcItem);
    return a - b * calculate(FormulaOperator::WholeQuotient, a, b);
}

static double factorial(double x)
{
    constexpr double largest = 170; // 171! is no number any more
    const double n = roundHalfEven(x);
    if (n > largest)
        return noValue;
    double result = 1;
    for (int i = 2; i <= n; ++i)
        result *= i;
    return result;
}

static double sameText(QStringView arguments, const SolverItem &)
{
    const TextViews parts = ParseByChars(arguments, u",", Nesting::Quotes | Nesting::Braces);
    return parts.size() == 2 && equalsNoCase(unwrapped(parts[0]), unwrapped(parts[1])) ? 1 : 0;
}

/// Cuts a text at the first top-level \a word: what stands before it stays, the rest is returned.
static std::optional<QStringView> cutAt(QStringView word, QStringView &text)
{
    const qsizetype at = InStrTopLevel(text, word, Nesting::Parens);
    if (at < 0)
        return {};
    const QStringView rest = trimBlanks(text.sliced(at + word.size()));
    text = trimBlanks(text.first(at));
    return rest;
}

/// "a > b then 1 elseif c then 2 else 3". Only what is needed is solved.
static QStringView chooseBranch(QStringView condition, const SolverItem &calcItem)
{
    const std::optional<QStringView> rest = cutAt(u" then ", condition);
    if (!rest)
        return {};
    QStringView thenValue = *rest;
    std::optional<QStringView> elseIfs = cutAt(u" elseif ", thenValue);
    const QStringView elseValue = cutAt(u" else ", elseIfs ? *elseIfs : thenValue).value_or(QStringView());

    if (Solver(condition, calcItem) != 0)
        return thenValue;
    if (elseIfs) {
        for (const QStringView part : ParseByString(*elseIfs, u" elseif ", Nesting::Parens)) {
            const QStringView clause = trimBlanks(part);
            constexpr QStringView then = u" then ";
            const qsizetype at = clause.indexOf(then); // here in lower case only, and wherever it stands
            if (at >= 0 && Solver(clause.first(at), calcItem) != 0)
                return clause.sliced(at + then.size());
        }
    }
    return elseValue;
}

static double modLevel(const SolverItem *holder, QStringView fullName)
{
    SolveGuard::dependsOnItem();
    const QStringView wanted = trimBlanks(unwrapped(fullName));
    for (int i = 0; holder && i < holder->modCount(); ++i) {
        if (const SolverItem *mod = holder->mod(i); equalsNoCase(mod->FullName(), wanted))
            return mod->tagNumber(u"level");
    }
    return 0;
}

static double hasMod(QStringView arguments, const SolverItem &calcItem) { return modLevel(&calcItem, arguments); }

static double ownerHasMod(QStringView arguments, const SolverItem &calcItem) { return modLevel(calcItem.Owner(), arguments); }

static double itemHasMod(QStringView arguments, const SolverItem &calcItem)
{
    SolveGuard::dependsOnItem();
    const TextViews parts = ParseByChars(arguments, u",", allNesting);
    const SolverCharacter *character = calcItem.ownerCharacter();
    if (parts.size() != 2 || !character)
        return 0;
    const Reference reference(parts[0]);
    const int position = character->itemByNameAndExt(reference.name, reference.type); // without a prefix any type
    return position < 0 ? 0 : modLevel(character->item(position), parts[1]);
}

/// The dice for a strength, by the character's table. Its last row holds for every strength above the others
/// and may name it, as "st:".
template<QString SolverCharacter::DamageRow::*dice>
static double baseDice(QStringView arguments, const SolverItem &calcItem)
{
    const SolverCharacter *character = calcItem.ownerCharacter();
    const double strength = Solver(arguments, calcItem);
    const int last = character ? character->damageRowCount() - 1 : -1;
    if (last < 0)
        return 0;
    for (int i = 0; i < last; ++i) {
        if (const SolverCharacter::DamageRow row = character->damageRow(i); row.ST >= strength)
            return std::floor(Solver(row.*dice, calcItem));
    }
    const QString text = character->damageRow(last).*dice;
    const FormulaParts split = splitFormula(text);
    QString formula;
    for (qsizetype i = 0; i < split.parts.size(); ++i) {
        if (split.parts[i].startsWith(u"st:", Qt::CaseInsensitive))
            appendValue(formula, strength);
        else
            formula += split.parts[i];
        if (i < split.signs.size())
            formula += split.signs[i];
    }
    return std::floor(Solver(formula, calcItem));
}

static constexpr SolverFunction functions[] = {
    {u"max", SolverReturnMax},
    {u"min", SolverReturnMin},
    {u"if", nullptr, chooseBranch},
    {u"int", ofNumber<wholeBelow>},
    {u"fix", ofNumber<withoutFraction>},
    {u"round", rounded},
    {u"iseven", ofNumber<isEven>},
    {u"modulo", modulo},
    {u"power", power},
    {u"sqr", ofNumber<squareRoot>},
    {u"sqrt", ofNumber<squareRoot>},
    {u"log", ofNumber<logarithm>},
    {u"logn", ofNumber<naturalLogarithm>},
    {u"nlog", ofNumber<naturalLogarithm>},
    {u"fac", ofNumber<factorial>},
    {u"factorial", ofNumber<factorial>},
    {u"sametext", sameText, nullptr, true},
    {u"indexedvalue", nullptr, findIndexedValue},
    {u"textindexedvalue", nullptr, [](QStringView arguments, const SolverItem &) { return findTextIndexedValue(arguments); }},
    {u"hasmod", hasMod, nullptr, true},
    {u"ownerhasmod", ownerHasMod, nullptr, true},
    {u"itemhasmod", itemHasMod, nullptr, true},
    {u"baseswdice", baseDice<&SolverCharacter::DamageRow::swingDice>},
    {u"basethdice", baseDice<&SolverCharacter::DamageRow::thrustDice>},
};

const SolverFunction *findSolverFunction(QStringView name) { return findNamed(functions, trimBlanks(name)); }
