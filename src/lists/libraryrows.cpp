#include "libraryrows.h"

#include "categoryfilter.h"
#include "itemtypes.h"
#include "kivsystem.h"
#include "numbers.h"

#include <QRegularExpression>

QString withoutVariables(QString name)
{
    static const QRegularExpression variable(u"%\\w+%"_qs);
    return name.contains(u'%') ? name.replace(variable, u"..."_qs) : name;
}

namespace {

TraitRow libraryRow(const clsSystemItem &item, const QString &texts)
{
    QStringList cells = texts.split(u'\t').sliced(1);
    if (!cells.isEmpty())
        cells[0] = withoutVariables(cells[0]);
    for (qsizetype i = 1; i < cells.size(); ++i)
        cells[i] = regionalText(cells[i]);
    return {cells, item.BuildIcon() ? u"sysflag_wrench"_qs : QString()};
}

class LibraryRows : public TraitRows
{
public:
    LibraryRows(std::shared_ptr<const KIVSystem> library, int list, const QString &filterText, const IsReachable &isReachable)
        : m_library(std::move(library)), m_isReachable(list == ItemTypes::Spell ? isReachable : IsReachable())
    {
        columns = libraryColumns(list);
        const CategoryFilter filter(filterText);
        for (const clsSystemItem *item : m_library->ItemsByType(list)) {
            if (filter.passesAll() || filter.passes(item->Category()))
                m_items.push_back(item);
        }
    }

    int count() const override { return int(m_items.size()); }
    QString keyAt(int row) const override { return item(row).collectionKey(); }
    QString nameAt(int row) const override { return item(row).FullName(); }
    TraitRow row(int row) const override
    {
        TraitRow made = libraryRow(item(row), item(row).DisplayString());
        made.looks.isOutOfReach = m_isReachable && !m_isReachable(item(row));
        return made;
    }

private:
    const clsSystemItem &item(int row) const { return *m_items[size_t(row)]; }

    std::shared_ptr<const KIVSystem> m_library;
    IsReachable m_isReachable;
    std::vector<const clsSystemItem *> m_items;
};

class AllLibraryRows : public TraitRows
{
public:
    AllLibraryRows(std::shared_ptr<const KIVSystem> library, const QStringList &columnHeadings) : m_library(std::move(library))
    {
        columns = {{u"%standard", columnHeadings.value(0), 60}, {u"costprog", columnHeadings.value(1), 20}};
        isTree = true;
        startsFolded = true;
        using enum ItemTypes::Type;
        for (const auto &[type, name] : {std::pair{Advantage, u"Advantages"_qs},
                                         {Perk, u"Perks"_qs},
                                         {Disadvantage, u"Disadvantages"_qs},
                                         {Quirk, u"Quirks"_qs},
                                         {Skill, u"Skills"_qs},
                                         {Spell, u"Spells"_qs},
                                         {Equipment, u"Equipment"_qs},
                                         {Template, u"Templates"_qs}}) {
            m_rows.push_back({nullptr, type, name});
            for (const clsSystemItem *item : m_library->ItemsByType(type))
                m_rows.push_back({item, type, {}});
        }
    }

    int count() const override { return int(m_rows.size()); }
    QString keyAt(int row) const override
    {
        const Row &wanted = m_rows[size_t(row)];
        return wanted.item ? wanted.item->collectionKey() : QString::number(wanted.type);
    }
    int depthAt(int row) const override { return isHeading(row) ? 0 : 1; }
    bool isHeading(int row) const override { return !m_rows[size_t(row)].item; }
    QString nameAt(int row) const override
    {
        const Row &wanted = m_rows[size_t(row)];
        return wanted.item ? wanted.item->FullName() : wanted.heading;
    }
    TraitRow row(int row) const override
    {
        const Row &wanted = m_rows[size_t(row)];
        return wanted.item ? libraryRow(*wanted.item, wanted.item->DisplayStringShort())
                           : TraitRow{{wanted.heading}, {}, {.isHeading = true}};
    }

private:
    struct Row
    {
        const clsSystemItem *item; ///< null for a heading
        int type;
        QString heading;
    };

    std::shared_ptr<const KIVSystem> m_library;
    std::vector<Row> m_rows;
};

} // namespace

std::shared_ptr<const TraitRows> libraryRows(std::shared_ptr<const KIVSystem> library, int list, const QString &filter,
                                             const IsReachable &isReachable)
{
    return std::make_shared<LibraryRows>(std::move(library), list, filter, isReachable);
}

std::shared_ptr<const TraitRows> allLibraryRows(std::shared_ptr<const KIVSystem> library, const QStringList &columnHeadings)
{
    return std::make_shared<AllLibraryRows>(std::move(library), columnHeadings);
}
