#include "traitrows.h"

#include "texts.h"

/// What a column is sorted by.
struct SortField
{
    QString tag;
    bool isNumber;
};

static SortField sortField(const ListColumn &column)
{
    static constexpr QStringView numbers[] = {u"points", u"level", u"score", u"count", u"cost", u"weight"};
    const QString tag = column.parts.value(0).toLower();
    if (tag == u"%standard")
        return {u"fullname"_qs, false};
    return {tag, std::ranges::find(numbers, tag) != std::end(numbers)};
}

QString orderBy(const ListColumn &column, const QString &formerOrder)
{
    const SortField field = sortField(column);
    const ShownOrder former = shownOrder({column}, formerOrder);
    const QString direction = former.column == 0 && former.ascending ? u"-"_qs : u"+"_qs;
    const QString order = field.tag + direction + (field.isNumber ? u'#' : u'$');
    return field.tag == u"fullname" ? order : order + u",fullname+$"_qs;
}

ShownOrder shownOrder(const QList<ListColumn> &columns, const QString &order)
{
    const QString first = order.isEmpty() ? u"fullname"_qs : order.section(u',', 0, 0).trimmed();
    for (int i = 0; i < columns.size(); ++i) {
        const QString tag = sortField(columns[i]).tag;
        const QStringView marks = QStringView(first).mid(tag.size());
        const bool isTag = first.startsWith(tag, Qt::CaseInsensitive)
            && std::ranges::all_of(marks, [](QChar mark) { return u"+-$#"_qs.contains(mark); });
        if (isTag)
            return {i, !marks.contains(u'-')};
    }
    return {};
}
