// Looks up what lies beside plates, each thing once.
#include "weld/kinds/needed/plate_search.h"
#include "host/kernel/near.h"
#include "host/math/unit.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace KYR::Weld::Needed {
PlateSearch::PlateSearch(const tag_list& tags, double leg)
    : to_kernel(scale_of(PartAtWork()).to_kernel), fit{std::min(leg * to_kernel, 0.03)}, m_torch{
                                                                                             {{},
                                                                                              {tags, Tool::torch}}} {}

const tag_list& PlateSearch::joined_by(const Neighbour& weld) {
    const auto [known, is_new] = m_joined.try_emplace(weld.shown);
    if (is_new) known->second = PlatesJoinedBy(weld);
    return known->second;
}
bool PlateSearch::are_met(tag_t plate, tag_t other) {
    const auto [known, is_new] = m_met.try_emplace(std::minmax(plate, other));
    if (is_new)
        known->second = BV_TOPOL_are_near(joints.scene(Joints::PieceOf(plate)), joints.scene(Joints::PieceOf(other)),
                                          fit.play() + Joints::hair);
    return known->second;
}

bool PlateSearch::is_open_to(const Point3& p, const Vector3& up, const Vector3& along, const tag_list& among) {
    auto access = m_torch.find(among);
    if (access == m_torch.end()) access = m_torch.emplace(among, m_torch.at({}).Among(among)).first;
    return access->second.IsOpenTo(p * (1 / to_kernel), up, along);
}
tag_list PlateSearch::first_plates(const Plates& joined, std::span<const Point3> places) {
    const double close = 3 * fit.leg;
    tag_list first = {joined[0]->tag, joined[1]->tag};
    for (const Neighbour& n : BodiesNear(FACETOPS_increase_box_3d({places[0], places[0]}, close)))
        if (!std::ranges::count(joined, n.shown, &Plate::tag) && IsPlate(n.shown) &&
            std::ranges::all_of(places, [&](const Point3& p) { return skin(n).is_near(p, close); }) &&
            std::ranges::all_of(joined, [&](const Plate* plate) { return are_met(n.shown, plate->tag); }))
            first.push_back(n.shown);
    return first;
}
} // namespace KYR::Weld::Needed
