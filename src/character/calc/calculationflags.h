#pragma once

#include "texts.h"

// Words that data files write into a value to change how it is calculated. They are taken out of the text, in any
// letter case and wherever they stand, and the result says whether they were there.

inline bool takeFlag(QString &value, QStringView flag)
{
    if (!value.contains(flag, Qt::CaseInsensitive))
        return false;
    for (qsizetype at = 0; (at = value.indexOf(flag, at, Qt::CaseInsensitive)) >= 0;)
        value.remove(at, flag.size());
    return true;
}

/// The value is shown as it stands.
inline bool takeNoCalcFlag(QString &value) { return takeFlag(value, u"nocalc"); }

/// Takes the flag with or without a "+" before it, and then the base text too.
inline bool takeFlagAndBase(QString &value, QStringView flag, QString &base)
{
    const bool withSign = takeFlag(value, u'+' + flag.toString());
    const bool found = takeFlag(value, flag) || withSign;
    if (found)
        base.clear();
    return found;
}

/// The bonus text stands for the base text instead of adding to it.
inline bool takeNoBaseFlag(QString &value, QString &base) { return takeFlagAndBase(value, u"nobase", base); }

/// As above, and the character's size changes nothing.
inline bool takeNoSizeFlag(QString &value, QString &base) { return takeFlagAndBase(value, u"nosize", base); }
