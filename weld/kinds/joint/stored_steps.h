// A joint and its exit builder keep each bevel step as an object. This is the way between those and the plain values.
#pragma once
#include "host/om/object.h"
#include "weld/kinds/joint/values.h"

namespace KYR::Weld::Joints {
template <class Info> std::vector<Step> ReadSteps(const std::vector<OM::Owned<Info>>& stored) {
    std::vector<Step> steps;
    for (const Info* step : stored)
        if (step) steps.push_back({step->GetPosition(), step->GetThickness(), step->GetAngle()});
    return steps;
}
// The list for the owner to keep; the objects that it has are used again.
template <class Info> std::vector<OM::Owned<Info>> StoreSteps(std::vector<OM::Owned<Info>> stored,
                                                              const std::vector<Step>& steps, tag_t part = 0) {
    for (; stored.size() > steps.size(); stored.pop_back()) OM::destroy(stored.back());
    stored.resize(steps.size());
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (!stored[i]) stored[i] = OM::Owned<Info>(OM::create<Info>(part));
        stored[i]->SetPosition(steps[i].position);
        stored[i]->SetThickness(steps[i].thickness);
        stored[i]->SetAngle(steps[i].angle);
    }
    return stored;
}
} // namespace KYR::Weld::Joints
