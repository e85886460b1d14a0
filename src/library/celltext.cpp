#include "celltext.h"

#include "itemtypes.h"
#include "systemitem.h"
#include "texts.h"

using namespace ItemTypes;

QString CostProgressionText(const QString &cost, Money upto)
{
    const qsizetype steps = cost.count(u'/') + 1;
    const bool endsHere = upto != Money() && upto <= Money::fromWhole(steps);
    return steps == 1 || endsHere ? cost : cost + u"/+"_qs;
}

static QString firstFilled(const clsSystemItem &item, std::initializer_list<QStringView> tags)
{
    for (const QStringView tag : tags) {
        if (const QString value = item.TagItem(tag); !value.isEmpty())
            return value;
    }
    return {};
}

/// The first of these tags that says something, or else all steps of the cost.
static QString shownCost(const clsSystemItem &item, std::initializer_list<QStringView> tags)
{
    const QString shown = firstFilled(item, tags);
    return shown.isEmpty() ? CostProgressionText(item.TagItem(u"cost"), Money::fromLeadingNumber(item.TagItem(u"upto"))) : shown;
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
    {u"costprog", [](const clsSystemItem &item, int) { return shownCost(item, {u"displaycost"}); }},
    {u"pointsorcost", [](const clsSystemItem &item, int) { return shownCost(item, {u"displaycost", u"points"}); }},
    {u"key", [](const clsSystemItem &item, int) { return QString::number(item.IDKey()); }},
    {u"nameandext", [](const clsSystemItem &item, int) { return item.FullName(); }},
    {u"fullnametl", [](const clsSystemItem &item, int) { return nameWithTL(item); }},
};

static QString fieldText(const clsSystemItem &item, QStringView field, int list)
{
    const LibraryField *known = findNamed(libraryFields, field);
    return known ? known->text(item, list) : item.TagItem(field);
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
