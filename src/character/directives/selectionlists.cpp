#include "selectionlists.h"

#include "celltext.h"
#include "character.h"
#include "charactercells.h"
#include "config.h"
#include "kivsystem.h"
#include "selectitems.h"
#include "texts.h"
#include "textsplitter.h"

/// A selection among several types has the columns of one type under a general heading.
static QList<ListColumn> columnsOf(const ListLayout &layout, bool isMultiType, QStringView word, const QString &heading)
{
    QList<ListColumn> columns = listColumns(layout);
    for (ListColumn &column : columns) {
        if (isMultiType && column.heading.contains(word, Qt::CaseInsensitive))
            column.heading = heading;
    }
    return columns;
}

QList<ListColumn> SelectionLists::candidateColumns() const
{
    const bool several = m_selection.isMultiType;
    return columnsOf(libraryListLayout(several ? int(ItemTypes::Advantage) : m_selection.listNumber), several, u"available", u"Available Traits"_qs);
}

QList<ListColumn> SelectionLists::pickColumns() const
{
    const bool several = m_selection.isMultiType;
    return columnsOf(characterListLayout(several ? int(ItemTypes::Skill) : m_selection.listNumber), several, u"character", u"Character Traits"_qs);
}

QList<SelectionLists::Candidate> SelectionLists::candidates() const
{
    const QList<ListColumn> columns = candidateColumns();
    QList<Candidate> rows;
    for (const clsItem &item : m_selection.candidates) {
        clsSystemItem shown(item.ItemType());
        shown.setIDKey(item.IDKey());
        shown.NewTagList(item.TagListForSaving());
        Candidate row{shown.collectionKey(), {}, item.TagList().contains(u"#buildit", Qt::CaseInsensitive)};
        for (const ListColumn &column : columns)
            row.cells += BuildSystemItemDisplay(shown, column, item.ItemType());
        rows += row;
    }
    return rows;
}

QList<SelectionLists::Pick> SelectionLists::picks() const
{
    const KIVCharacter &character = m_selection.character();
    QList<clsItem *> items;
    for (clsItem &item : character.Items) {
        const bool isShown = item.TagItem(u"hide").isEmpty() || character.config().ShowHidden[m_selection.listNumber];
        if (m_selection.isPicked(item.IDKey()) && isShown && item.ParentKey.isEmpty())
            items += &item;
    }
    if (m_selection.listNumber == 0) {
        const auto place = [](const clsItem *item) { return std::max(toInt(leadingNumber(item->TagItem(u"mainwin"))), 0); };
        std::ranges::stable_sort(items, {}, place);
    }
    QList<Pick> rows;
    QSet<int> seen;
    for (clsItem *item : items)
        addPick(rows, seen, *item, 0);
    return rows;
}

void SelectionLists::addPick(QList<Pick> &picks, QSet<int> &seen, clsItem &item, int depth) const
{
    const KIVCharacter &character = m_selection.character();
    if (seen.contains(item.IDKey()))
        return; // links from files may run in a circle
    seen += item.IDKey();
    QStringList cells;
    for (const ListColumn &column : pickColumns())
        cells += CharFieldBits(m_selection.character(), item, column, item.ItemType());
    picks += Pick{item.IDKey(), cells, depth, (item.Flag & 8) != 0, !item.BonusListItems.isEmpty(),
                  trimBlanks(item.TagItem(u"owned")) == u"yes", !trimBlanks(item.TagItem(u"hide")).isEmpty()};
    if (depth == 0 && !character.config().ShowComponents[m_selection.listNumber])
        return;
    for (const QString &key : ParseToArray(item.TagItem(u"pkids"), u",", Nesting::None)) {
        if (clsItem *component = character.Items.item(u'k' + key))
            addPick(picks, seen, *component, depth + 1);
    }
    for (const QString &key : ParseToArray(item.ChildKeyList, u",", Nesting::None)) {
        if (clsItem *child = character.Items.item(key))
            addPick(picks, seen, *child, depth + 1);
    }
}

QStringList SelectionLists::categories() const
{
    QStringList names{u"All categories"_qs};
    for (const clsCategory &category : m_selection.character().Cats) {
        if (category.ItemType == m_selection.listNumber)
            names += category.Name;
    }
    return names;
}

/// "Ally (Small): (page 12) Somebody helps you."
template <class Trait>
static QString description(const Trait &trait)
{
    const QString page = trimBlanks(trait.TagItem(u"page")).toString();
    return u"{\\b "_qs + trait.FullName() + u": }"_qs + (page.isEmpty() ? QString() : u"(page "_qs + page + u") "_qs)
        + trait.TagItem(u"description");
}

static const QString emptyLine = QStringLiteral("\\par \\par ");

QString SelectionLists::describeCandidates(const QStringList &keys) const
{
    QStringList texts;
    for (const QString &key : keys) {
        // A new trait that the template brings is described by itself.
        if (const clsSystemItem *item = m_selection.character().library().Items.item(key))
            texts += description(*item);
        else if (const clsItem *candidate = m_selection.candidates.item(key))
            texts += description(*candidate);
    }
    return texts.join(emptyLine);
}

QString SelectionLists::describePicks(const QList<int> &idKeys) const
{
    QStringList texts;
    for (const int key : idKeys) {
        if (const clsItem *item = m_selection.character().itemByKey(key))
            texts += description(*item);
    }
    return texts.join(emptyLine);
}
