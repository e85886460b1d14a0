#pragma once

#include "bodypicture.h"
#include "hostobject.h"
#include "scriptcollection.h"

/// The colours of one hit location's box, as a sheet sets them.
class clsBodyFormatItem : public HostObject<clsBodyFormatItem>
{
public:
    static constexpr const char *scriptName = "clsBodyFormatItem";
    static std::span<const HostMember<clsBodyFormatItem>> members();

    struct Values
    {
        QString Name;
        quint32 BoxColor = 0;
        quint32 BoxShadeColor = 0xFFFFFF;
        quint32 CaptionShadeColor = 0xCCCCCC;
        quint32 CaptionColor = 0;
        quint32 TextColor = 0;
    };
    Values values;
};

/// How a sheet wants its body picture. Scripts know it as "BodyFormat"; each run has a new one.
class clsBodyFormat : public HostObject<clsBodyFormat>
{
public:
    static constexpr const char *scriptName = "clsBodyFormat";
    static std::span<const HostMember<clsBodyFormat>> members();

    clsBodyFormat() : BodyParts(makeShared<ScriptCollection>()) { }

    /// One item for each hit location, in the body's order. Scripts may put in a collection of their own.
    Value BodyParts;
    bool ShrinkToFit = true; ///< kept for scripts
    int MinShrinkSize = 4;   ///< kept for scripts
    bool DrawAreaBoxes = true;
    bool PrintDBValues = true;
    bool PrintHPValues = false;
    PictureFont font;

    void InitializeBody(Object &character);
    /// The picture of a character's body, with the colours of BodyParts by position.
    BodyPicture picture(Object &character) const;
    /// The picture of a character's shield in its own colours.
    ShieldPicture shield(Object &character) const;
};
