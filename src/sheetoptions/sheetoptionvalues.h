#pragma once

#include "sheetoption.h"

class IniFile;

// How the values of sheet options are stored: "Yes", "Large", "16711680", "1|0|1". Scripts count the elements
// of an array option from 1 and leave the first place alone.

/// The whole number that a text begins with, "&HFF" and "&O17" included; 0 when there is none.
int leadingWhole(const QString &text);
/// Whether scripts would find the value equal to True: True itself or -1, but not 1.
bool equalsTrue(const Value &value);

/// "1|0|1" for False, True, False, True.
QString ReturnStringFromTrueFalseArray(const Value &array);
Value ReturnTrueFalseArrayFromString(QStringView text);
/// The default of an array option with one Boolean for each of \a count items; whatever isn't 0, False or
/// empty is True. The place before the first item stays as it is.
Value trueFalseArray(const Value &defaultValue, int count);
int listItemCount(QStringView list);
/// The last position of an array with one dimension; -1 for anything else.
int lastIndex(const Value &array);

/// The value under \a name, or what stands for \a defaultValue when there is none.
Value readOptionValue(const IniFile &file, const QString &section, const QString &name, SheetOptionType type,
                      const Value &defaultValue);
/// Throws ScriptError, and changes nothing, when the value can't be one of that type.
void writeOptionValue(IniFile &file, const QString &section, const QString &name, SheetOptionType type, const Value &value);
