#include "traitrows.h"

#include "texts.h"

/// What a column is sorted by.
static QString sortTag(const ListColumn &column)
{
    return column.field == u"%standard" ? u"fullname"_qs : column.field.toString();
}

QString orderBy(const ListColumn &column, const QString &formerOrder)
{
    const QString tag = sortTag(column);
    const ShownOrder former = shownOrder({column}, formerOrder);
    const QString direction = former.column == 0 && former.ascending ? u"-"_qs : u"+"_qs;
    const QString order = tag + direction + (column.isNumber ? u'#' : u'$');
    return tag == u"fullname" ? order : order + u",fullname+$"_qs;
}

ShownOrder shownOrder(const QList<ListColumn> &columns, const QString &order)
{
    const QString first = order.isEmpty() ? u"fullname"_qs : order.section(u',', 0, 0).trimmed();
    for (int i = 0; i < columns.size(); ++i) {
        const QString tag = sortTag(columns[i]);
        const QStringView marks = QStringView(first).mid(tag.size());
        const bool isTag = first.startsWith(tag, Qt::CaseInsensitive)
            && std::ranges::all_of(marks, [](QChar mark) { return u"+-$#"_qs.contains(mark); });
        if (isTag)
            return {i, !marks.contains(u'-')};
    }
    return {};
}
