#pragma once

#include <QStringView>

class SolverItem;

/// Stands on the stack while a formula or text is solved. Solving is recursive, through arguments and through
/// tags that hold formulas again, and users write circles: guards count the depth and the work, and stop all
/// of it when it is too much.
class SolveGuard
{
public:
    SolveGuard(QStringView text, const SolverItem &calcItem);
    ~SolveGuard();
    SolveGuard(const SolveGuard &) = delete;
    SolveGuard &operator=(const SolveGuard &) = delete;

    /// False when this is too deep, or when everything is being given up already.
    bool mayGoOn() const { return !s_stopped; }
    /// The same for whoever has no guard at hand.
    static bool isGivingUp() { return s_stopped; }
    /// False when the result holds only for this item, or isn't complete.
    bool mayKeepResult() const { return !s_dependsOnItem && !s_stopped; }

    /// Says that the result of what is being solved, and of all that it is solved for, belongs to one item.
    static void dependsOnItem() { s_dependsOnItem = true; }

private:
    static int s_depth;
    static int s_work;
    static bool s_stopped;
    static bool s_dependsOnItem;

    bool m_outerDependsOnItem;
};

/// One line in the log about a formula of an item. The same line comes once only.
void warnAboutFormula(QStringView text, const SolverItem &calcItem, const char16_t *problem);
