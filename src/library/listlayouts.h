#pragma once

#include <QList>
#include <QString>

#include <span>

/// A column of a trait list.
struct ListColumn
{
    /// The name of a value ("points"), or several with literal text in quotes between them (points" of "max).
    QStringView field;
    QString heading = {};
    int percent = 0; ///< of the list's width
    bool isNumber = false; ///< what it is sorted by

    /// The text of one cell. \a fieldText gives that of a field by its name.
    template<typename FieldText>
    QString text(FieldText fieldText) const
    {
        QString all;
        bool isField = false;
        for (const QStringView part : field.split(u'"'))
            all += (isField = !isField) ? fieldText(part) : part.toString();
        return all;
    }
    bool operator==(const ListColumn &) const = default;
};

// The lists by number: 1 attributes to 9 templates as in itemtypes.h, and 0 for the scores in the Attributes
// window. Other numbers have no columns.

/// What can be added, from the library.
const QList<ListColumn> &libraryColumns(int list);
/// The same in the narrow lists beside other things.
const QList<ListColumn> &shortLibraryColumns(int list);
/// What the character has.
const QList<ListColumn> &characterColumns(int list);

/// What the editor of several traits shows of each.
struct EditedTag
{
    QStringView tag;
    QStringView heading = tag;
    bool isEditable = true;
};
std::span<const EditedTag> editedTags(int type);
