#include "categoryfilter.h"

#include "config.h"
#include "tagtext.h"
#include "texts.h"
#include "textsplitter.h"

const QString CategoryFilter::all = QStringLiteral("All categories");

namespace {

struct FilterCode
{
    QStringView code;
    CategoryFilter::Match match;
    bool excludes;
};

constexpr FilterCode filterCodes[] = {
    {u"catany:", CategoryFilter::Match::Any, false},   {u"catall:", CategoryFilter::Match::All, false},
    {u"catnone:", CategoryFilter::Match::None, false}, {u"catxany:", CategoryFilter::Match::Any, true},
    {u"catxall:", CategoryFilter::Match::All, true},   {u"catxnone:", CategoryFilter::Match::None, true},
};

} // namespace

CategoryFilter::CategoryFilter(QStringView text)
{
    if (text.isEmpty() || equalsNoCase(text, all))
        return;
    for (const FilterCode &known : filterCodes) {
        if (text.startsWith(known.code, Qt::CaseInsensitive)) {
            m_test = Test::Several;
            m_match = known.match;
            m_excludes = known.excludes;
            m_categories = ParseToArray(text.sliced(known.code.size()), u",", Nesting::None);
            return;
        }
    }
    m_test = Test::One;
    m_categories = {text.toString()};
}

bool CategoryFilter::passes(QStringView categories) const
{
    if (passesAll())
        return true;
    const auto isAmong = [categories](const QString &category) { return IsInList(category, categories); };
    switch (m_match) {
    case Match::Any: return std::ranges::any_of(m_categories, isAmong) != m_excludes;
    case Match::All: return std::ranges::all_of(m_categories, isAmong) != m_excludes;
    case Match::None: return std::ranges::none_of(m_categories, isAmong) != m_excludes;
    }
    return true;
}

QString CategoryFilter::caption() const
{
    static const QString matches[] = {u"any of "_qs, u"all of "_qs, u"none of "_qs};
    switch (m_test) {
    case Test::None: return all;
    case Test::One: return m_categories.first();
    case Test::Several: break;
    }
    return (m_excludes ? u"Not "_qs : u"With "_qs) + matches[int(m_match)] + m_categories.join(u", ");
}

QString CategoryFilter::text(Match match, bool excludes, const QStringList &categories)
{
    const auto known = std::ranges::find_if(filterCodes, [&](const FilterCode &code) {
        return code.match == match && code.excludes == excludes;
    });
    return known->code.toString() + categories.join(u',');
}

QString currentFilter(const Config &config, int list) { return config.Combo[list] ? config.CatFilter[list] : QString(); }
