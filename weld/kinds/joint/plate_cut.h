// What a joint knows of the bevels in its plates. Their features are made on a higher floor.
#pragma once
#include "weld/kinds/joint/joint.h"

namespace KYR::Weld::Joints {
struct CutsPlate {
    virtual tag_t AskPlate() const = 0;               // that it cuts a copy of
    virtual std::vector<double> AskShape() const = 0; // the same for cuts that coincide; empty: it keeps none
    virtual OwnedList AskCutters() const = 0;         // in metres, as that plate lies
    virtual bool IsJointUnloaded() const = 0;         // its assembly is not open, and perhaps gone
    // Or for a joint that this one is a copy of, with the same values.
    virtual bool IsCutFor(const Joint&, Side) const = 0;

  protected:
    ~CutsPlate() = default;
};
// A plate that is used several times, or by several assemblies, is cut for all of them.
struct FartherCuts {
    bool are_there = false;
    tag_list of_closed_assemblies{}; // the features that cut for these
};
FartherCuts FindFartherCuts(const Joint& segment);
} // namespace KYR::Weld::Joints
