#pragma once

#include "value.h"

#include <QString>

/// What kind of value an option of a sheet has. The numbers are those that sheets write.
enum class SheetOptionType {
    YesNo = 0,
    TrueFalse = 1,
    List = 2,
    ListNumber = 3,
    ListFlag = 4,
    Color = 5,
    Font = 6,
    Text = 7,
    ListOrdered = 8,
    Caption = 9,
    ListArray = 10,
    Spacer = -1,
    Variable = -99, ///< the script's own, never shown to the user
};

/// One option that a sheet declares, with its present value.
struct clsCharacterSheetOption
{
    QString OptionName = u"default"_qs; ///< also its key in the file
    int OptionType = 0;                 ///< a SheetOptionType; sheets may store other numbers
    QString OptionList;                 ///< "Small|Medium|Large"
    Value OptionDefault = false;
    Value OptionSelectedValue;
    QString UserPrompt = u"Select an option"_qs;
    QString DisplayFormat;

    SheetOptionType type() const { return SheetOptionType(OptionType); }
};
