// What the library of the welding dialogs is told of welds that were built.
// The module does not link to it: what nobody has published is not called.
#pragma once
#include "host/system/tag.h"

namespace KYR::Weld {
struct ISeamappWeldUtils {
    virtual ~ISeamappWeldUtils() = default;
    virtual void Notify(tag_t, tag_t) = 0;
};
void NotifyWeldDialogLibrary(tag_t, tag_t);
} // namespace KYR::Weld
