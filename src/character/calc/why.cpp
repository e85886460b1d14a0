#include "why.h"

#include "character.h"
#include "numbers.h"
#include "solver.h"

#include <QSet>

namespace {

/// Tags that decide about a trait, and whether they are formulas.
constexpr struct
{
    QStringView name;
    bool isFormula;
} sources[] = {
    {u"basevalue", true},      {u"step", true},
    {u"maxscore", true},       {u"minscore", true},
    {u"type", false},          {u"stat", true},
    {u"basepoints", false},    {u"default", false},
    {u"deffrom", false},       {u"deflevel", false},
    {u"cost", false},          {u"formula", true},
    {u"upto", true},           {u"downto", true},
    {u"bonuslevels", true},    {u"basecost", true},
    {u"baseweight", true},     {u"count", false},
    {u"damage", false},        {u"chardamage", false},
    {u"charskillused", false}, {u"charskillscore", false},
    {u"needs", false},         {u"mitigated", false},
};

class Explanation
{
public:
    QString text;

    void add(const clsItem &item, int depth, int indent = 0)
    {
        addLine(indent,
                u"%1: level %2, score %3, %4 points"_qs.arg(item.FullNameTL())
                    .arg(item.Level)
                    .arg(numberText(item.Score), item.Points.toText()));
        if (m_explained.contains(&item)) {
            addLine(indent + 1, u"(see above)"_qs);
            return;
        }
        m_explained.insert(&item);

        for (const auto &source : sources) {
            const QString value = item.TagItem(source.name);
            if (value.isEmpty() || value == u"0")
                continue;
            const QString solved = source.isFormula ? numberText(Solver(value, item)) : value;
            addLine(indent + 1, source.name.toString() + u' ' + value + (solved == value ? QString() : u" = "_qs + solved));
        }
        for (const clsMod &modifier : item.Mods)
            addLine(indent + 1, u"modified by "_qs + modifier.CaptionExpanded(true));
        for (const QString &bonus : item.BonusListItems)
            addLine(indent + 1, u"bonus "_qs + bonus);
        if (depth == 0 || item.DependsOn.isEmpty())
            return;
        addLine(indent + 1, u"depends on"_qs);
        for (const clsItem *source : item.DependsOn)
            add(*source, depth - 1, indent + 2);
    }

private:
    void addLine(int indent, const QString &line) { text += QString(2 * indent, u' ') + line + u'\n'; }

    QSet<const clsItem *> m_explained;
};

}

QString whyTrait(const clsItem &item, int depth)
{
    Explanation explanation;
    explanation.add(item, depth);
    return explanation.text;
}
