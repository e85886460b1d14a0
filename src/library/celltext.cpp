#include "celltext.h"

#include "itemtypes.h"
#include "systemitem.h"

#include <algorithm>

using namespace ItemTypes;

QString CostProgressionText(const QString &cost, Money upto)
{
    const qsizetype steps = cost.count(u'/') + 1;
    const bool endsHere = upto != Money() && upto <= Money::fromWhole(steps);
    return steps == 1 || endsHere ? cost : cost + u"/+"_qs;
}

static QString costProgression(const clsSystemItem &item)
{
    return CostProgressionText(item.TagItem(u"cost"), Money::fromLeadingNumber(item.TagItem(u"upto")));
}

static QString firstFilled(const clsSystemItem &item, std::initializer_list<QStringView> tags)
{
    for (const QStringView tag : tags) {
        if (const QString value = item.TagItem(tag); !value.isEmpty())
            return value;
    }
    return {};
}

/// A skill that depends on the technology level has a bare "/TL" here: only a character has a level.
static QString nameWithTL(const clsSystemItem &item)
{
    return withExtension(item.TagItem(u"tl").isEmpty() ? item.Name() : item.Name() + u"/TL"_qs, item.NameExt());
}

static QString standardName(const clsSystemItem &item, int list)
{
    if (list < Advantage || list > Template)
        return {};
    QString name = list == Skill ? nameWithTL(item) : item.FullName();
    if (list == Skill || list == Spell) {
        if (const QString type = item.TagItem(u"type"); !type.isEmpty())
            name += u", "_qs + type;
    }
    return name;
}

struct LibraryField
{
    QStringView name;
    QString (*text)(const clsSystemItem &item, int list);
};

static constexpr LibraryField libraryFields[] = {
    {u"%num", [](const clsSystemItem &item, int) { return item.collectionKey(); }},
    {u"%standard", standardName},
    {u"equipcost", [](const clsSystemItem &item, int) { return firstFilled(item, {u"displaycost", u"basecost"}); }},
    {u"equipweight", [](const clsSystemItem &item, int) { return firstFilled(item, {u"displayweight", u"baseweight"}); }},
    {u"costprog",
     [](const clsSystemItem &item, int) {
         const QString cost = firstFilled(item, {u"displaycost"});
         return cost.isEmpty() ? costProgression(item) : cost;
     }},
    {u"pointsorcost",
     [](const clsSystemItem &item, int) {
         const QString points = firstFilled(item, {u"displaycost", u"points"});
         return points.isEmpty() ? costProgression(item) : points;
     }},
    {u"key", [](const clsSystemItem &item, int) { return QString::number(item.IDKey()); }},
    {u"nameandext", [](const clsSystemItem &item, int) { return item.FullName(); }},
    {u"fullnametl", [](const clsSystemItem &item, int) { return nameWithTL(item); }},
};

static QString fieldText(const clsSystemItem &item, QStringView field, int list)
{
    const auto known = std::ranges::find_if(libraryFields, [field](const LibraryField &candidate) {
        return candidate.name.compare(field, Qt::CaseInsensitive) == 0;
    });
    return known == std::end(libraryFields) ? item.TagItem(field) : known->text(item, list);
}

QString BuildSystemItemDisplay(const clsSystemItem &item, const ListColumn &column, int list)
{
    return column.text([&](QStringView field) { return fieldText(item, field, list); });
}

QString displayRow(const clsSystemItem &item, const QList<ListColumn> &columns)
{
    QStringList cells;
    for (const ListColumn &column : columns)
        cells += BuildSystemItemDisplay(item, column, item.ItemType());
    return u'\t' + cells.join(u'\t');
}
