#include "solver.h"

#include "formula.h"
#include "numbers.h"
#include "solveguard.h"
#include "solverinterfaces.h"
#include "tagtext.h"
#include "textfunctions.h"
#include "texts.h"
#include "textsplitter.h"

#include <cmath>

/// Formulas with one of these, wherever it stands, have a value for one item only.
static constexpr QStringView itemWords[] = {
    u"me::",   u"char::", u"owner::", u"@hasmod",     u"@ownerhasmod", u"@itemhasmod",
    u"%level", u"%count", u"prereq",  u"$textvalue(", u"default",
};

static bool mentionsItem(QStringView formula)
{
    const auto mayBegin = [](QChar c) {
        switch (c.unicode() | 0x20) { // lower case; the signs have that bit
        case u'm':
        case u'c':
        case u'o':
        case u'p':
        case u'd':
        case u'%':
        case u'$':
        case u'@' | 0x20: return true;
        }
        return false;
    };
    for (qsizetype i = 0; i < formula.size(); ++i) {
        if (!mayBegin(formula[i]))
            continue;
        const QStringView rest = formula.sliced(i);
        for (const QStringView word : itemWords) {
            if (rest.startsWith(word, Qt::CaseInsensitive))
                return true;
        }
    }
    return false;
}

static std::optional<double> plainNumber(QStringView text)
{
    const QStringView number = trimBlanks(text);
    const QChar first = number.front();
    if (first.isLetter() || first == u'@' || first == u'%' || first == u'(')
        return {};
    const LeadingNumber read = readLeadingNumber(number);
    return read.length == number.size() && std::isfinite(read.value) ? std::optional(read.value) : std::nullopt;
}

/// Puts values in the place of "@" calls, from the left. Nothing when a call fails.
static std::optional<QString> replaceCalls(QStringView text, const SolverItem &calcItem)
{
    QString replaced;
    for (;;) {
        const qsizetype at = text.indexOf(u'@');
        const qsizetype open = at < 0 ? -1 : text.indexOf(u'(', at);
        if (open < 0)
            break; // an "@" without a call is ordinary text
        const QStringView arguments = text.sliced(open + 1);
        const qsizetype close = MatchingParen(arguments);
        if (close < 0)
            return {};
        const SolverFunction *function = findSolverFunction(text.sliced(at + 1, open - at - 1));
        if (!function)
            warnAboutFormula(text, calcItem, u"it calls an unknown function");
        const double value = function ? function->solve(trimBlanks(arguments.first(close)), calcItem) : 0;
        if (!std::isfinite(value))
            return {};
        replaced += text.first(at);
        if (value >= 0)
            replaced += u' ';
        appendValue(replaced, value);
        text = arguments.sliced(close + 1);
    }
    replaced += text;
    return replaced;
}

/// Replaces everything by text, step by step: right for every formula, however odd.
static double solveAsText(QStringView text, const SolverItem &calcItem)
{
    const std::optional<QString> formula = replaceCalls(text, calcItem);
    if (!formula)
        return std::numeric_limits<double>::quiet_NaN();
    const FormulaParts split = splitFormula(*formula);
    QString arithmetic;
    for (qsizetype i = 0; i < split.parts.size(); ++i) {
        const QStringView operand = trimBlanks(unwrapped(split.parts[i]));
        if (operand.isEmpty())
            arithmetic += trimBlanks(split.parts[i]);
        else
            appendValue(arithmetic, GetItemVal(operand, calcItem));
        if (i < split.signs.size())
            arithmetic += split.signs[i];
    }
    return Evaluate(arithmetic).value_or(std::numeric_limits<double>::quiet_NaN());
}

static double solveUncached(QStringView expression, const SolverItem &calcItem)
{
    QString text;
    if (expression.contains(u'%')) {
        text = expression.toString();
        SpecialCaseSubstitutions(text, calcItem);
        expression = text;
    }
    if (expression.contains(u'$')) {
        text = TextFunctions(expression, calcItem);
        expression = text;
    }
    Formula formula;
    return formula.parse(expression) ? formula.solve(calcItem) : solveAsText(expression, calcItem);
}

double Solver(QStringView expression, const SolverItem &calcItem)
{
    if (trimBlanks(expression).isEmpty())
        return 0;
    if (const std::optional<double> number = plainNumber(expression))
        return *number;

    const SolverCharacter *character = calcItem.ownerCharacter();
    if (character) {
        if (const clsToken *token = character->CachedTokens.Item(expression))
            return token->Value;
    }

    const SolveGuard guard(expression, calcItem);
    if (!guard.mayGoOn())
        return 0;
    double value = solveUncached(expression, calcItem);
    if (!guard.mayGoOn())
        return 0;
    if (!std::isfinite(value)) {
        warnAboutFormula(expression, calcItem, u"it has no value");
        value = 0;
    }
    if (character && guard.mayKeepResult() && !mentionsItem(expression))
        character->CachedTokens.Add(expression, value);
    return value;
}

void SpecialCaseSubstitutions(QString &expression, const SolverItem &calcItem)
{
    for (const QStringView word : {u"%level", u"%count"}) {
        if (!expression.contains(word, Qt::CaseInsensitive))
            continue;
        SolveGuard::dependsOnItem();
        const double value = roundHalfEven(calcItem.tagNumber(word.sliced(1)), 4);
        ReplaceNoCase(expression, word, formulaTextWithSign(value));
    }

    constexpr QStringView call = u"$textvalue(";
    constexpr int mostReplacements = 1000;
    constexpr qsizetype longestText = 1 << 20;
    int replacements = 0;
    for (qsizetype at = expression.indexOf(call, 0, Qt::CaseInsensitive); at >= 0;
         at = expression.indexOf(call, at + 1, Qt::CaseInsensitive)) {
        SolveGuard::dependsOnItem();
        const QStringView reference = QStringView(expression).sliced(at + call.size());
        const qsizetype close = MatchingParen(reference);
        if (close < 0)
            continue;
        if (++replacements > mostReplacements || expression.size() > longestText) {
            warnAboutFormula(expression, calcItem, u"its $textvalue() gives ever more of them");
            return;
        }
        const QString value = GetItemTextVal(reference.first(close), calcItem);
        expression.replace(at, call.size() + close + 1, value);
    }
}
