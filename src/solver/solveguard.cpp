#include "solveguard.h"

#include "arithmetic.h"
#include "log.h"
#include "solverinterfaces.h"

#include <QSet>

int SolveGuard::s_depth = 0;
int SolveGuard::s_work = 0;
bool SolveGuard::s_stopped = false;
bool SolveGuard::s_dependsOnItem = false;

// Circles that branch reach no depth but never end.
static constexpr int mostWork = 50'000;

static bool nestsTooDeeply(QStringView text)
{
    if (text.size() <= maxNesting)
        return false;
    int depth = 0;
    for (QChar c : text) {
        depth += c == u'(' ? 1 : c == u')' ? -1 : 0;
        if (depth > maxNesting)
            return true;
    }
    return false;
}

SolveGuard::SolveGuard(QStringView text, const SolverItem &calcItem) : m_outerDependsOnItem(s_dependsOnItem)
{
    s_dependsOnItem = false;
    ++s_depth;
    ++s_work;
    if (!s_stopped && (s_depth > maxNesting || s_work > mostWork || nestsTooDeeply(text))) {
        s_stopped = true;
        warnAboutFormula(text, calcItem, u"it refers to itself or nests too deeply");
    }
}

SolveGuard::~SolveGuard()
{
    s_dependsOnItem |= m_outerDependsOnItem;
    if (--s_depth > 0)
        return;
    s_work = 0;
    s_stopped = false;
    s_dependsOnItem = false;
}

void warnAboutFormula(QStringView text, const SolverItem &calcItem, const char16_t *problem)
{
    constexpr int longest = 200;
    constexpr int mostRemembered = 1000;
    static QSet<QString> written;

    QString shown = text.first(qMin(text.size(), qsizetype(longest))).toString();
    if (text.size() > longest)
        shown += u"...";
    const QString line = u"Formula '%1' of '%2': %3."_qs.arg(shown, calcItem.FullName(), QString::fromUtf16(problem));
    if (written.contains(line))
        return;
    if (written.size() == mostRemembered)
        written.clear();
    written.insert(line);
    LogWrite(line, LogKind::Warning);
}
