#pragma once

#include "desk.h"
#include "traitinformation.h"

/// Tells the View Info displays about selected traits, and returns what the panes below the lists say. \a find gives the trait
/// of a key, or null.
template<class Find>
QStringList tellAbout(const Desk &desk, const QStringList &keys, Find find)
{
    constexpr qsizetype most = 100; // nobody reads on
    QStringList descriptions;
    QStringList information;
    for (const QString &key : keys.first(std::min(keys.size(), most))) {
        const auto *item = find(key);
        if (!item)
            continue;
        descriptions += traitDescription(*item);
        information += ReturnViewInfoText(*item);
    }
    desk.program.information.setText(viewInfo(information));
    return descriptions;
}
