// Looks up what lies beside plates, each thing once.
#include "host/kernel/near.h"
#include "host/math/unit.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/needed/runs.h"
#include <algorithm>

namespace KYR::Weld::Needed {
// Answers what the search asks about plates at many places, and keeps the answers on joined
// plates, touching pairs and torch access for next time. The constructor enters the access among
// all the given plates under an empty list, and narrower ones are cut from that entry on demand. A
// test before others are put on first picks the plates that count beside the run, then looks for
// the torch's way among those alone.
PlateSearch::PlateSearch(const tag_list& tags, double leg)
    : to_kernel(scale_of(PartAtWork()).to_kernel), fit{std::min(leg * to_kernel, 0.03)}, m_torch{
                                                                                             {{},
                                                                                              {tags, Tool::torch}}} {}

// The try spans the whole body, so a piece that can't be placed yields an empty skin and the
// search goes on.
Skin PlateSearch::skin(const Neighbour& n) try {
    return Skin(joints.scene(Joints::PieceOf(n.shown)));
} catch (const std::exception&) {
    ERROR_acknowledge();
    return Skin();
}
const tag_list& PlateSearch::joined_by(const Neighbour& weld) {
    const auto [known, is_new] = m_joined.try_emplace(weld.shown);
    if (is_new) known->second = PlatesJoinedBy(weld);
    return known->second;
}
bool PlateSearch::are_met(tag_t plate, tag_t other) {
    // Sorted, so that (7, 3) and (3, 7) share one entry.
    const auto [known, is_new] = m_met.try_emplace(std::minmax(plate, other));
    if (is_new)
        known->second = BV_TOPOL_are_near(joints.scene(Joints::PieceOf(plate)), joints.scene(Joints::PieceOf(other)),
                                          fit.play() + Joints::hair);
    return known->second;
}

bool PlateSearch::is_open_at(const Spot& s, const tag_list& among) {
    auto access = m_torch.find(among);
    // This needs the entry of the empty list, which the constructor made; an empty `among` finds
    // it above and skips this.
    if (access == m_torch.end()) access = m_torch.emplace(among, m_torch.at({}).Among(among)).first;
    return access->second.IsOpenTo(s.tip() * (1 / to_kernel), s.out(), s.along);
}
bool PlateSearch::is_in_reach(const Plates& joined, const Run& r, bool before_others) {
    const tag_list among = before_others ? first_plates(joined, r) : tag_list{};
    // With steps of 10 mm, ends 10 mm apart close a ring, and ends 20 mm apart don't.
    const bool is_ring = distance(r.places.front().at, r.places.back().at) < 1.5 * r.places.front().length;
    return is_mostly(is_ring, [&](double share) { return is_open_at(r.place(share), among); });
}
tag_list PlateSearch::first_plates(const Plates& joined, const Run& r) {
    const double close = 3 * fit.leg;
    const std::array places{r.place(0.25).tip(), r.place(0.5).tip(), r.place(0.75).tip()};
    tag_list first = {joined[0]->tag, joined[1]->tag};
    // What passes must be near all three places, so a box round the first finds each candidate.
    // For a leg of 0.01 it grows by 0.03.
    for (const Neighbour& n : BodiesNear(FACETOPS_increase_box_3d({places[0], places[0]}, close)))
        if (!std::ranges::count(joined, n.shown, &Plate::tag) && IsPlate(n.shown) &&
            std::ranges::all_of(places, [&](const Point3& p) { return skin(n).is_near(p, close); }) &&
            std::ranges::all_of(joined, [&](const Plate* plate) { return are_met(n.shown, plate->tag); }))
            first.push_back(n.shown);
    return first;
}
} // namespace KYR::Weld::Needed
