#pragma once

#include "linklist.h"

#include <QString>

class clsItem;
class ModifierHolder;

/// What one element of a "gives" or "conditional" tag says, such as "+2 to SK:Stealth upto 4". Reading the
/// element and working out the value is the calculation's business; this is the plain record.
struct clsBonus
{
    /// How the value is applied. The fixed forms don't grow with the giver's level.
    enum Type { Add = 1, Multiply = 2, AddFixed = 3, MultiplyFixed = 4 };
    /// Values of TargetType besides the trait types 1 to 9.
    enum Target { TargetOther = 0, TargetOwner = -1, TargetMe = -2 };

    LinkList<clsItem> ItemsIAffect;
    LinkList<clsItem> ItemsAffectingMe; ///< the traits that the text names

    int IDKey = 0; ///< from KIVCharacter::NewKeyTemp, never saved
    ModifierHolder *Owner = nullptr; ///< the trait or modifier that gives it; null once that has gone
    QString FullBonusText; ///< the element as written
    mutable QString lowerText; ///< the same in lower case, once dependencies were looked for in it
    QString Bonus;
    int BonusType = Add;
    double Value = 0;
    QString StringValueText; ///< the value of a text bonus as written, without its quotes
    QString StringValue;
    QString TargetPrefix; ///< upper case, without the colon
    int TargetType = TargetOther;
    QString TargetName; ///< lower case, as are the extension and the tag
    QString TargetExt;
    QString TargetTag; ///< empty when the bonus changes level or points
    QString Affects; ///< "level", "points", "other" or "otherstring"
    QString Upto;
    QString Notes; ///< the condition, for the reader only
    QString ListAs;
    bool isEndless = false; ///< it would change itself without end, so it counts for nothing; see CalculationState

    /// For a bonus that its character drops.
    void leave()
    {
        ItemsIAffect.clear();
        ItemsAffectingMe.clear();
        Owner = nullptr;
    }
    bool isMultiplier() const { return BonusType == Multiply || BonusType == MultiplyFixed; }
};
