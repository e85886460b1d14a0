#pragma once

#include "keyedlist.h"

#include <QString>

class ModifierHolder;

/// One category of traits, read from a category header of a data file.
struct clsCategory
{
    QString Name;
    QString Code; ///< what stands behind the ":" in the header
    int ItemType = 0;

    QString collectionKey() const { return QString::number(ItemType) + Name; }
    bool operator==(const clsCategory &) const = default;
};

/// A trait named as a member of a group or list. Without an extension it stands for every extension.
struct clsRefItem
{
    QString Name;
    QString NameExt;
    int ItemType = 0;
    QString Group;

    QString collectionKey() const { return Group + QString::number(ItemType) + Name + NameExt; }
    bool operator==(const clsRefItem &) const = default;
};

/// A template package: its lines stay as they stand in the data file.
struct clsPackage
{
    KeyedList<QString> PackageItems;
    QString Name;
    int IDKey = 0;
    QString Comment;
    QString Group;
};

/// A tag change made by a directive, kept so that it can be undone.
struct clsChangeItem
{
    static constexpr int CharacterItself = -1;

    QString Op; ///< "insert" or "replace"
    int Target = 0; ///< IDKey of the changed trait, or CharacterItself
    int Source = 0; ///< IDKey of the trait whose directive made the change
    QString Tag;
    QString OldValue;
    QString NewValue;
};

/// Something that a trait or modifier forbids beside itself.
struct clsTaboo
{
    ModifierHolder *Owner = nullptr;
    QString TabooItem;
};
