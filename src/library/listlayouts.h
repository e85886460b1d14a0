#pragma once

#include <QList>
#include <QStringList>

/// The columns of a trait list, as four "|" lists.
///
/// A field is the name of a value ("points"), or several with literal text in quotes between them
/// (points" of "max). A width is a share of the list ("60%") or a number of twips.
struct ListLayout
{
    QStringView fields;
    QStringView widths = {};
    QStringView headings = {};
    QStringView alignments = {}; ///< "<" left, "^" centred, ">" right
};

// The lists by number: 1 attributes to 9 templates as in itemtypes.h, and 0 for the scores in the Attributes
// window. Other numbers have no columns.

/// What can be added, from the library.
const ListLayout &libraryListLayout(int list);
/// The same in the narrow lists beside other things.
QStringView shortListFields(int list);
/// What the character has.
const ListLayout &characterListLayout(int list);
/// One column for each tag.
const ListLayout &editListLayout(int list);
/// Whether the user may change a column of the edit list. \a field is its field, not its heading; in any letter case.
bool isEditableTag(QStringView field, int list);

enum class ColumnAlignment { Unchanged, Left, Centred, Right };

struct ListColumn
{
    QStringList parts; ///< the 1st, 3rd and so on are fields, the others literal text
    QString width;
    QString heading;
    ColumnAlignment alignment = ColumnAlignment::Unchanged;

    /// The text of one cell. \a fieldText gives that of a field by its name.
    template<typename FieldText>
    QString text(FieldText fieldText) const
    {
        QString all;
        for (qsizetype i = 0; i < parts.size(); ++i)
            all += i % 2 == 0 ? fieldText(parts[i]) : parts[i];
        return all;
    }
    /// In twips, for a list that has \a usableWidth for its columns.
    int widthIn(int usableWidth) const;
};

QList<ListColumn> listColumns(const ListLayout &layout);
