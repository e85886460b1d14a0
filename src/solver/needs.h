#pragma once

#include <QString>
#include <QStringList>
#include <QStringView>

class SolverItem;

/// What a need asks for when it names a trait only: this tag must be at least this value.
struct NeedsDefaults
{
    struct Default
    {
        double value = 1;
        QString tag;
    };

    Default stats{1, QStringLiteral("score")};
    Default ads{1, QStringLiteral("level")};
    Default skills{1, QStringLiteral("points")};
    Default spells{1, QStringLiteral("points")};
    Default equipment{1, QStringLiteral("count")};
};

/// How a need compares: the have side against the needed value.
enum class NeedOperator { AtLeast = 1, AtMost, Differs, Equal, Above, Below, None };

/// Checks a needs list: "ST=12, SK:Broadsword | 3 quirks". "|" separates alternatives and binds looser
/// than ",".
///
/// When it isn't met, \a unmet holds one entry for each complete way to meet it, such as
/// "ST>=12, SK:Broadsword>=1". The missing traits are added from these texts, so their form is fixed.
/// An alternative that is met may leave the entries of those before it.
bool NeedsCheckORItems(const SolverItem &owner, QStringView needs, QStringList &unmet,
                       const NeedsDefaults &defaults);

/// True when none of the taboos applies. Otherwise \a found lists those that do, joined by ", ".
/// Traits whose "mitigated" tag takes them out of taboo checks don't count.
bool TabooCheckItems(const SolverItem &owner, QStringView taboos, QString &found,
                     const NeedsDefaults &defaults);

struct Comparison
{
    QString left;
    QString right;
    NeedOperator op = NeedOperator::None;
};

/// Splits "ST >= 12". A single "=" means at least in a list of needs...
Comparison GetComparisonValues(QStringView text);
/// ... and exactly equal where library items are picked by a tag.
Comparison GetAbsoluteComparisonValues(QStringView text);
QString ComparisonOperatorText(NeedOperator op);
/// Compares with four decimals.
bool CompareNeedValues(double needed, double have, NeedOperator op);
