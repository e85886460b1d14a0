#pragma once

#include "listlayouts.h"

#include <QPointer>
#include <QStringList>

/// What a row says by its colours and font.
struct RowLooks
{
    bool isHeading = false;     ///< names a group of rows
    bool isHighlighted = false; ///< the user marked the trait
    bool isOwned = false;       ///< part of a template or another trait
    bool isInactive = false;    ///< gives no bonuses
    bool isHidden = false;
    bool hasBonuses = false;    ///< others change its value
    bool isOutOfReach = false;  ///< the character doesn't meet its needs

    bool operator==(const RowLooks &) const = default;
};

struct TraitRow
{
    QStringList cells; ///< one for each column
    QString picture{}; ///< name of the one that shows the trait's state; empty for none
    RowLooks looks{};
    QStringView typedField{}; ///< the field whose cell takes a value; empty for none
};

/// The rows of a trait list, as they are shown: headings of columns, texts, order and depth. They don't change; a list
/// that is out of date gets new ones.
class TraitRows
{
public:
    virtual ~TraitRows() = default;

    QList<ListColumn> columns;
    int nameColumn = 0; ///< the one that the tree branches in, and that typing searches
    bool isTree = false; ///< some rows stand below others
    bool startsFolded = false;
    bool hasPictures = true;
    QPointer<const QObject> owner{}; ///< the character whose traits these are; null for the library's

    virtual int count() const = 0;
    /// The trait's key in its collection: "k12" in a character, "6Broadsword" in the library. A heading has a key too,
    /// which names no trait.
    virtual QString keyAt(int row) const = 0;
    virtual int depthAt(int /*row*/) const { return 0; }
    virtual bool isHeading(int /*row*/) const { return false; }
    /// Was added to the character since the last rows were made.
    virtual bool isNew(int /*row*/) const { return false; }
    virtual QString nameAt(int row) const = 0;
    /// "Weapon Bond (%weapon%)" for a trait whose name holds the user's choice, else its name.
    virtual QString nameBeforeChoiceAt(int row) const { return nameAt(row); }
    virtual TraitRow row(int row) const = 0;
};

// Sorting. A list's order is a text like "points-#,fullname+$": fields, each with its direction, and "#" for numbers.

/// The order after a click on the heading of a column: by its field, and by name among equals. A second click turns
/// the direction.
QString orderBy(const ListColumn &column, const QString &formerOrder);

struct ShownOrder
{
    int column = -1; ///< none of them
    bool ascending = true;
};
ShownOrder shownOrder(const QList<ListColumn> &columns, const QString &order);
