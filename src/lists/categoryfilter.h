#pragma once

#include <QStringList>

struct Config;

/// Which traits a list shows, by their categories: one category ("Combat"), or several with a code before them
/// ("catany:Combat, Social"). The filters that exclude ("catxany:") pass what the same one without "x" does not.
class CategoryFilter
{
public:
    /// What the user picks to see everything; an empty filter does the same.
    static const QString all;

    CategoryFilter() = default;
    explicit CategoryFilter(QStringView text);

    bool passesAll() const { return m_test == Test::None; }
    /// \a categories is the comma list of a trait.
    bool passes(QStringView categories) const;

    /// In words: "Any of Combat, Social".
    QString caption() const;

    // The parts of a filter with a code, for the dialog that puts one together.
    enum class Match { Any, All, None };
    static QString text(Match match, bool excludes, const QStringList &categories);
    Match match() const { return m_match; }
    bool excludes() const { return m_excludes; }
    const QStringList &categories() const { return m_categories; }

private:
    enum class Test { None, One, Several };

    Test m_test = Test::None;
    Match m_match = Match::Any;
    bool m_excludes = false;
    QStringList m_categories;
};

/// The filter in effect for a list; none while the list offers no categories to choose from.
QString currentFilter(const Config &config, int list);
