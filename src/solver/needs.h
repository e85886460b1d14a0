#pragma once

#include "money.h"

#include <QString>
#include <QStringList>
#include <QStringView>

struct Config;
class SolverItem;

/// Checks a needs list for its owner: "ST=12, SK:Broadsword | 3 quirks". "|" separates alternatives and
/// binds looser than ",". \a config says what a need asks for that names a trait only.
///
/// When it isn't met, \a unmet gains one entry for each complete way to meet it, such as
/// "ST>=12, SK:Broadsword>=1::points". Missing traits are added from these texts, so their form is fixed.
/// An alternative that is met leaves the entries of those before it.
bool NeedsCheckORItems(const SolverItem &owner, QStringView needs, QStringList &unmet, const Config &config);

/// True when none of the taboos applies. Otherwise \a found lists those that do, joined by ", ".
/// Traits whose "mitigated" tag takes them out of taboo checks don't count.
bool TabooCheckItems(const SolverItem &owner, QStringView taboos, QString &found, const Config &config);

/// How a trait's value must stand to the needed one.
enum class NeedOperator { AtLeast = 1, AtMost, Differs, Equal, Above, Below, None };

/// "ST >= 12" in its parts, untrimmed. They view the text.
struct Comparison
{
    QStringView left;
    QStringView right;
    NeedOperator op = NeedOperator::None;
};

/// In needs a single "=" means at least...
Comparison GetComparisonValues(QStringView text);
/// ... and exactly equal where library items are picked by a tag.
Comparison GetAbsoluteComparisonValues(QStringView text);
QString ComparisonOperatorText(NeedOperator op);
template<typename Value>
bool CompareNeedValues(const Value &needed, const Value &have, NeedOperator op)
{
    switch (op) {
    case NeedOperator::AtMost: return have <= needed;
    case NeedOperator::Differs: return have != needed;
    case NeedOperator::Equal: return have == needed;
    case NeedOperator::Above: return have > needed;
    case NeedOperator::Below: return have < needed;
    default: return have >= needed;
    }
}
