// Legs of a weld that is sized by its throat.
#include "weld/fillet/construction.h"
#include "weld/fillet/plate_section.h"

namespace KYR::Weld::Fillet {

// The weld's face is a straight line across the joint, one throat away from the root and square to the way there.
static std::optional<std::array<double, 2>> legs_for(double throat, const Joint& joint, const Point3& root,
                                                     const Vector3& across) {
    const std::array<PlateSection, 2> plate = cut_plates(joint.faces, root, across);
    const auto a = plate[0].at_distance(throat), b = plate[1].at_distance(throat);
    if (!a || !b) return {};
    Vector3 out = middle(*a, *b) - root;
    if (VEC3_unitize(out, 1e-12) <= 1e-12) return {};
    std::array<double, 2> legs;
    for (const int k : {0, 1}) {
        const auto toe = plate[k].meet_line(root + out * throat, cross(across, out), k ? *b : *a);
        if (!toe) return {};
        legs[k] = CurveEvaluator(plate[k].curve_to(*toe).get()).length();
    }
    return legs;
}

void take_legs_from_throat(const Task& task, const Joint& joint, const Path& path) {
    const double throat = task.leg(0);
    if (throat <= 0)
        ERROR_raise(3630029, "FILLWELD__create_fillet_weld: Could not compute offset values from throat thickness.");
    std::optional<std::array<double, 2>> legs;
    for (const Rail& edge : path.edges)
        for (const double share : {0.25, 0.5, 0.75}) {
            const double t = edge.parameter(share);
            if (!legs) legs = legs_for(throat, joint, edge.line().at(t).point, edge.line().tangent(t));
        }
    // Where the plates end before the weld's face does, it is sized as between plates at a right angle.
    if (!legs) legs = {throat * std::sqrt(2), throat * std::sqrt(2)};
    task.record.face_set1.leg.value = (*legs)[0] / task.to_kernel;
    task.record.face_set2.leg.value = (*legs)[1] / task.to_kernel;
}
} // namespace KYR::Weld::Fillet
