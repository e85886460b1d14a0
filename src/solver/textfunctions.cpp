#include "textfunctions.h"

#include "lookups.h"
#include "numbers.h"
#include "solveguard.h"
#include "solver.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

static QString chooseText(QStringView arguments, const SolverItem &calcItem)
{
    const QString text = TextFunctions(arguments, calcItem);
    const TextViews parts = ParseByString(text, u" then ", allNesting);
    const TextViews texts = ParseByString(parts.size() > 1 ? parts[1] : QStringView(), u" else ", allNesting);
    if (parts.size() > 2 || texts.size() > 2)
        return {};
    const bool holds = Solver(parts.front(), calcItem) != 0;
    const QStringView chosen = holds ? texts[0] : texts.size() > 1 ? texts[1] : QStringView();
    return unwrapped(chosen).toString();
}

static QString indexedText(QStringView arguments, const SolverItem &calcItem)
{
    const QString text = TextFunctions(arguments, calcItem);
    return unwrapped(findIndexedValue(text, calcItem)).toString();
}

static QString textIndexedText(QStringView arguments, const SolverItem &calcItem)
{
    return findTextIndexedValue(TextFunctions(arguments, calcItem)).toString();
}

static QString solvedText(QStringView arguments, const SolverItem &calcItem) { return numberText(Solver(arguments, calcItem)); }

struct TextFunction
{
    QStringView name;
    QString (*apply)(QStringView arguments, const SolverItem &calcItem);
};

static constexpr TextFunction functions[] = {
    {u"if", chooseText},     {u"indexedvalue", indexedText}, {u"textindexedvalue", textIndexedText},
    {u"solver", solvedText}, {u"evaluate", solvedText},      {u"eval", solvedText},
};

QString TextFunctions(QStringView expression, const SolverItem &calcItem)
{
    if (trimBlanks(expression).isEmpty())
        return {};
    if (!expression.contains(u'$'))
        return expression.toString();
    const SolveGuard guard(expression, calcItem);
    if (!guard.mayGoOn())
        return expression.toString();

    QString solved;
    QStringView rest = expression;
    QString inserted; // holds the rest while that begins with a result
    qsizetype from = 0;
    for (qsizetype at; (at = rest.indexOf(u'$', from)) >= 0;) {
        from = at + 1;
        const qsizetype open = rest.indexOf(u'(', at);
        if (open < 0)
            break;
        const TextFunction *function = findNamed(functions, trimBlanks(rest.sliced(at + 1, open - at - 1)));
        if (!function)
            continue;
        const QStringView arguments = rest.sliced(open + 1);
        const qsizetype close = MatchingParen(arguments);
        if (close < 0) {
            warnAboutFormula(expression, calcItem, u"a parenthesis is never closed");
            continue;
        }
        QString result = function->apply(trimBlanks(arguments.first(close)), calcItem);
        solved += rest.first(at);
        rest = arguments.sliced(close + 1);
        from = 0;
        if (result.indexOf(u'$', 1) < 0) {
            solved += result;
        } else { // the result is searched too, from its second character on
            result += rest;
            inserted = result;
            rest = inserted;
            from = 1;
        }
    }
    solved += rest;
    return solved;
}

QString TextFunctionSolver(QStringView expression, const SolverItem &calcItem)
{
    if (trimBlanks(expression).isEmpty())
        return {};
    const SolveGuard guard(expression, calcItem);
    if (!guard.mayGoOn())
        return expression.toString();
    QString text = expression.toString();
    if (text.contains(u'%'))
        SpecialCaseSubstitutions(text, calcItem);
    return TextFunctions(text, calcItem);
}
