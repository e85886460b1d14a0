#pragma once

#include "hostobject.h"
#include "pagefield.h"
#include "scriptcollection.h"

/// One place on a page that the user can click, and what it stands for: a value, a trait or a button. Sheets
/// fill one such record ("Field") again and again and add copies of it to "Fields".
class clsField : public HostObject<clsField>
{
public:
    static constexpr const char *scriptName = "clsField";
    static std::span<const HostMember<clsField>> members();

    struct Values
    {
        float Left = 0, Right = 0, Top = 0, Bottom = 0; ///< twips on the paper; the edges belong to the field
        Value Trait = Value::nothing(); ///< whose value it shows
        QString Tag;                    ///< "name", "score", "*skill", "ads|catany:Magic"
        int FieldType = 0; ///< 0 row or number, 1 line of text, 2 add button, 3 text, 4 number
        int Page = 0;      ///< from 1
        QString Caption;
    };
    Values values;

    void AddCopyTo(Object &collection) const;
};

/// The records that a sheet left, as the program uses them. Those that fit nothing, or whose trait is gone, are dropped
/// with a line in the log. What has no character of its own belongs to \a current.
QList<PageField> pageFields(const ScriptCollection &records, KIVCharacter &current);
