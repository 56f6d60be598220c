// Calls into the libraries of the welding dialogs. The module does not link to them: what nobody has published is not
// called.
#pragma once
#include "host/feature/record.h"

namespace KYR::Automotive {
struct ISeamappAutomotiveUtils {
    virtual ~ISeamappAutomotiveUtils() = default;
    virtual void TakeFaceSets(const std::vector<std::vector<tag_t>>& faces, tag_t parent_point, int option) = 0;
};
} // namespace KYR::Automotive

namespace KYR::Weld {
struct ISeamappWeldUtils {
    virtual ~ISeamappWeldUtils() = default;
    virtual void Notify(tag_t, tag_t) = 0;
};
struct ISeamappintWeldUtils {
    virtual ~ISeamappintWeldUtils() = default;
    virtual void RunFaceFinder(std::span<FEATURE_RECORD* const>) = 0;
};

void NotifyWeldDialogLibrary(tag_t, tag_t); // of welds that were built
// For a weld point that was made from another point. False: nobody is there to take them.
bool ForwardFaceSetsToDialogLibrary(const std::vector<std::vector<tag_t>>& faces, tag_t parent_point, int option);
} // namespace KYR::Weld

extern "C" void REG_WELD_RunFaceFinder(int count, FEATURE_RECORD* const* welds); // for the host's other libraries
