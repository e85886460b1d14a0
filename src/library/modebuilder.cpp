#include "modebuilder.h"

#include "tagtext.h"

#include <algorithm>
#include <utility>

void clsModeBuilder::AddMode(QStringView tags)
{
    const QList<Tag> mode = ReturnTagItems(tags);
    if (m_columns.isEmpty()) {
        for (const Tag &tag : mode)
            m_columns.append({tag.name, tag.value});
        return;
    }
    const qsizetype modesBefore = m_columns.front().values.count(u'|') + 1;
    for (Column &column : m_columns)
        column.values += u'|';
    for (const Tag &tag : mode) {
        const auto column = std::find_if(m_columns.begin(), m_columns.end(),
                                         [&](const Column &candidate) { return candidate.tag == tag.name; });
        if (column == m_columns.end())
            m_columns.append({tag.name, QString(modesBefore, u'|') + tag.value});
        else
            column->values += tag.value;
    }
}

QString clsModeBuilder::ModeList() const
{
    QString names;
    QString others;
    bool isNamed = false;
    for (const Column &column : m_columns) {
        if (column.tag != u"name")
            others.append(u',').append(column.tag).append(u'(').append(column.values).append(u')');
        else if (!std::exchange(isNamed, true)) // a mode's own "name(...)" would rename the trait
            names = column.values;
    }
    return u",mode("_qs + names + u')' + others;
}
