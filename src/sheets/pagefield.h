#pragma once

#include "character.h"
#include "texts.h"

#include <QPointer>
#include <QRectF>

/// One place on a page that the user can click, and what it stands for: a value, a trait or a button. It names its
/// trait by the key, so it outlives the trait.
struct PageField
{
    /// As scripts number them.
    enum Type {
        Row = 0,       ///< a trait with its bar, or a number; the tag tells them apart
        Line = 1,      ///< one line of text
        AddButton = 2, ///< its tag names the list: "skills|catany:Magic"
        Text = 3,
        Number = 4,
    };

    int type = Row;
    int page = 1;
    QRectF box; ///< twips on the paper; the edges belong to it
    QPointer<KIVCharacter> character;
    int traitKey = 0; ///< 0: the character itself
    QString tag;      ///< "name", "score", "*skill"
    QString caption;

    /// Shows the score or level of a trait, and takes a new one.
    bool isNumber() const { return type != Line && type != Text && (equalsNoCase(tag, u"score") || equalsNoCase(tag, u"level")); }
    /// Null for the character, and when the trait is gone.
    clsItem *trait() const { return character && traitKey ? character->itemByKey(traitKey) : nullptr; }
    bool contains(QPointF point) const
    {
        return point.x() >= box.left() && point.x() <= box.right() && point.y() >= box.top() && point.y() <= box.bottom();
    }
};
