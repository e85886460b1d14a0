#include "candidaterows.h"

#include "celltext.h"
#include "character.h"
#include "characterrows.h"
#include "config.h"
#include "directives/selectitems.h"
#include "systemitem.h"

/// The columns of a list; for traits of several types those of the list that has the fitting ones.
static QList<ListColumn> columnsOf(const QList<ListColumn> &(*columns)(int), const SelectItems &selection, int listForSeveral,
                                   const QString &headingForSeveral)
{
    if (!selection.isMultiType && !columns(selection.listNumber).isEmpty())
        return columns(selection.listNumber);
    QList<ListColumn> forSeveral = columns(listForSeveral);
    forSeveral.first().heading = headingForSeveral;
    return forSeveral;
}

namespace {

/// Candidates belong to no library, but look the same.
class CandidateRows : public TraitRows
{
public:
    explicit CandidateRows(const SelectItems &selection)
    {
        columns = columnsOf(libraryColumns, selection, ItemTypes::Advantage, u"Available Traits"_qs);
        for (int i = 0; i < selection.candidates.count(); ++i) {
            const clsItem &candidate = *selection.candidates.at(i);
            clsSystemItem item(candidate.ItemType());
            item.NewTagList(candidate.TagListForSaving());
            TraitRow row{{}, item.BuildIcon() ? u"sysflag_wrench"_qs : QString()};
            for (const ListColumn &column : std::as_const(columns))
                row.cells += BuildSystemItemDisplay(item, column, item.ItemType());
            if (item.ItemType() == ItemTypes::Attribute) // the library has no list of them
                row.cells.first() = item.FullName();
            m_rows.push_back({selection.candidates.keyAt(i), item.FullName(), row});
        }
    }

    int count() const override { return int(m_rows.size()); }
    QString keyAt(int row) const override { return m_rows[size_t(row)].key; }
    QString nameAt(int row) const override { return m_rows[size_t(row)].name; }
    TraitRow row(int row) const override { return m_rows[size_t(row)].shown; }

private:
    struct Row
    {
        QString key;
        QString name;
        TraitRow shown;
    };
    std::vector<Row> m_rows;
};

} // namespace

std::shared_ptr<const TraitRows> candidateRows(const SelectItems &selection)
{
    return std::make_shared<CandidateRows>(selection);
}

std::shared_ptr<const TraitRows> pickedRows(const SelectItems &selection)
{
    KIVCharacter &character = selection.character();
    const size_t list = size_t(selection.listNumber);
    const bool showsHidden = character.config().ShowHidden[list];
    ChosenTraits chosen{{},
                        columnsOf(characterColumns, selection, ItemTypes::Skill, u"Character Traits"_qs),
                        character.config().ShowComponents[list]};
    for (clsItem &item : character.Items) {
        if (selection.isPicked(item.IDKey()) && item.ParentKey.isEmpty() && (showsHidden || item.TagItem(u"hide").isEmpty()))
            chosen.traits += &item;
    }
    return characterRows(character, chosen);
}
