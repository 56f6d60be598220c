// Whether a flange has room for the weld on it, by the measure of the automatic placement.
#include "weld/kinds/autopoint/clearance.h"
#include "weld/tools/advisor/messages.h"
#include "weld/tools/advisor/scene.h"

namespace KYR::Weld::Advisor {
// Measures how much room a flange leaves for a weld and words the shortage. TellOfNarrowFlange
// finds the weld's foot on its first sheet, builds a Clearance from the sheets and the rules made
// here, and tries lines through the weld in many directions, keeping the one with the least room
// to spare.
static PlacementRules rules_for(const CheckedWeld& weld) {
    PlacementRules rules;
    rules.scale = weld.scale;
    rules.face_gap = rules.Millimetres(1.5);
    rules.thickness = rules.Millimetres(2);
    rules.bend_radius = rules.Millimetres(16);
    rules.site = {true, false, 0, weld.limits.faceRadius, weld.limits.minEdgeDistance};
    return rules;
}
std::string TellOfNarrowFlange(const CheckedWeld& weld) {
    std::vector<tag_list> flanges;
    for (std::size_t i = 0; i < weld.face_sets.size(); ++i)
        if (const tag_t face = weld.Face(i)) flanges.push_back({face});
    const Point3 at = weld.position * weld.scale.to_kernel;
    const auto foot = flanges.empty() ? std::nullopt : FaceFinder(tag_span(flanges[0])).nearest(weld.position);
    if (!foot) return {};

    const PlacementRules rules = rules_for(weld);
    // The rules hold part lengths, while the box is made in kernel units like the point it grows
    // from.
    const double reach = (rules.site.to_bend + rules.site.to_border) * weld.scale.to_kernel;
    const Clearance clearance(flanges, FACETOPS_increase_box_3d({at, at}, reach), nullptr, rules);
    constexpr int ways = 72; // over half a turn: the flange is measured where it is narrowest
    std::optional<Clearance::Width> narrowest;
    for (const Point3& end : Ring(weld.position, foot->normal, 1, 2 * ways)) {
        const Vector3 across = end - weld.position;
        // The ring point is mirrored through the weld, so the line reaches equally far to both
        // sides.
        const Rung rung{weld.position - across, end};
        const auto width = clearance.WidthAt({weld.position, cross(foot->normal, across), false, rung});
        // What counts is room to spare, not width: 14 free where 15 are needed is worse than 12
        // where 10 are.
        if (width && (!narrowest || width->free - width->needed < narrowest->free - narrowest->needed))
            narrowest = width;
    }
    return narrowest && narrowest->free < narrowest->needed - rules.Tolerance() ? narrowest->Told(rules) : "";
}
} // namespace KYR::Weld::Advisor
