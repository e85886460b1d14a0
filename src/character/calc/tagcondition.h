#pragma once

#include <QStringView>

class clsItem;

/// Picks traits by their tags: "skills where cat listincludes {melee combat}", all in lower case. It views the text.
class TagCondition
{
public:
    explicit TagCondition(QStringView lowerText);

    /// Whether the text has the five parts of a condition.
    bool isWellFormed() const { return m_isWellFormed; }
    bool isMetBy(const clsItem &item) const;

private:
    bool m_isWellFormed;
    int m_type = 0;
    QStringView m_tag;
    QStringView m_comparison;
    QStringView m_wanted;
};
