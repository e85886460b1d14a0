#pragma once

#include "traitrows.h"

#include <memory>

class KIVCharacter;
class clsItem;

/// The traits of a type as the user wants to see them: sorted, filtered, hidden ones or not, components below whom they
/// belong to. List 0 has the attributes that stand out, in the order of their "mainwin".
///
/// The order of \a shown is kept while the same traits are listed, so that a trait stays where it is when its value
/// changes. \a filter takes the place of the list's own.
std::shared_ptr<const TraitRows> characterRows(KIVCharacter &character, int list, const TraitRows *shown = nullptr,
                                               const std::optional<QString> &filter = {});

/// Chosen traits in the order given, with the columns of a list.
struct ChosenTraits
{
    QList<clsItem *> traits;
    QList<ListColumn> columns;
    bool withComponents = false;
};
std::shared_ptr<const TraitRows> characterRows(KIVCharacter &character, const ChosenTraits &chosen);

/// The picture that shows at a glance what is the matter with a trait; empty when nothing is.
QString rowPicture(const clsItem &item);
/// The same in words.
QString pictureText(QStringView picture);
RowLooks rowLooks(const clsItem &item);
