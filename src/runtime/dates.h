#pragma once

#include <QDate>
#include <QString>

/// Two digits mean a year from 1930 to 2029.
int fullYear(int year);

/// Reads a date as users write it: "2005-12-31", "3 March 2010", "Mar 3, 2010". Of two numbers the user's locale
/// says which is the month, unless only the other order gives a date. The years 0 to 29 lie in this century, 30 to
/// 99 in the last. A time after the date is dropped. Gives a null date for anything else.
QDate typedDate(QStringView text);

/// Turns such a date into "mm/dd/yyyy". Returns false when \a text is no date, and then leaves it, or when the year
/// lies outside 1800 to 2200.
bool FixDate(QString &text);
