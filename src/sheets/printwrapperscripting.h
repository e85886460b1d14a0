#pragma once

#include "bodyformat.h"
#include "pagescripting.h"
#include "printwrapper.h"

/// The sheet printer object as scripts see it, under the name "Preview". Most members pass on to the page control,
/// with lengths in the unit that the sheet has chosen.
class PrintWrapperObject : public DrawingObject<PrintWrapperObject>
{
public:
    static constexpr const char *scriptName = "clsPrintWrapper";
    static std::span<const HostMember<PrintWrapperObject>> members();

    explicit PrintWrapperObject(Prompts &prompts) : wrapper(prompts) { }

    clsPrintWrapper wrapper;
    Shared<clsBodyFormat> bodyFormat; ///< how body and shield pictures look

    /// Throws when none is set.
    clsBodyFormat &format() const;
};

inline PageControl &pageOf(PrintWrapperObject &object) { return object.wrapper.control(); }
