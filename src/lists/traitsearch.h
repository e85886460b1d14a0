#pragma once

#include <QList>
#include <QString>

class KIVSystem;
class clsSystemItem;

/// What the user looks for in the library.
struct TraitSearch
{
    QString pattern;             ///< a text or a regular expression, in any letter case
    int type = 0;                ///< 0 for traits of all types
    bool inDescriptions = false; ///< besides names

    struct Result
    {
        QList<const clsSystemItem *> items;
        QString problem; ///< what is wrong with an expression that stands nowhere as a text
    };
    Result run(const KIVSystem &library) const;
};
