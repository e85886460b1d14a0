#pragma once

#include "item.h"
#include "sortedcollections.h"

#include <QStringList>

#include <vector>

/// The traits of a character as its file has them, to tell whether anybody has changed one since.
class SavedTraits
{
public:
    void remember(const clsSortedItemCollection &items);
    bool areStill(const clsSortedItemCollection &items) const;

private:
    struct Saved
    {
        int key;
        quint64 textsRevision; ///< of the names and tags
        QString name;
        QString nameExt;
        QString tags;
        TraitValues values;
        QStringList modifiers; ///< keys and tags, each before its own modifiers
    };
    static bool isStill(const Saved &saved, const clsItem &item);

    std::vector<Saved> m_traits;
};
