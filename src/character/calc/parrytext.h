#pragma once

#include <QString>

/// The letters behind a parry: "0F" for a fencing weapon, "-1U" for an unbalanced one.
struct ParryMarks
{
    bool unbalanced = false;
    bool fencing = false;

    QString text() const { return (unbalanced ? u"U"_qs : QString()) + (fencing ? u"F"_qs : QString()); }
};

/// Takes the letters off, in whatever order they stand.
inline ParryMarks takeParryMarks(QString &parry)
{
    ParryMarks marks;
    for (;;) {
        if (!marks.unbalanced && parry.endsWith(u'U', Qt::CaseInsensitive))
            marks.unbalanced = true;
        else if (!marks.fencing && parry.endsWith(u'F', Qt::CaseInsensitive))
            marks.fencing = true;
        else
            return marks;
        parry.chop(1);
    }
}
