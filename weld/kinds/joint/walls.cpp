// Tells the walls of a member by the sides above its foot: its ends are left out, and what lies behind another side.
#include "weld/kinds/joint/walls.h"
#include "host/feature/thickness.h"
#include "weld/kinds/joint/contacts.h"
#include <numbers>
#include <ranges>

namespace KYR::Weld::Joints {
namespace {
struct Flank { // an edge of the foot with the side above it; both may be in pieces that go on flush
    Pieces edges{}, sides{};
    bool looks_out = false; // of the member, and not into a hollow
    Pieces flats{};         // between which a rounding lies

    double height() const { return AreaOf(sides) / total(edges, LengthOf); }
};

BV_ENTITY_t own(const Piece& p) { return PX_ask_ptag_of_ky_eid(p.entity); }
std::vector<Flank> flanks_of(Scene& scene, const Pieces& feet, const Pieces& edges) {
    const auto is_flat = [](const Piece& face) { return BVP_FACE_is_planar(own(face)); };
    const Point3 middle = BV_TOPOL_eval_mass_props(own(BodyOf(feet[0]))).centre;
    std::vector<Flank> flanks;
    Pieces done;
    for (const Piece& edge : edges) {
        if (Has(done, edge)) continue;
        Flank f{.edges = WholeEdge(scene, edge, edges)};
        AddOnce(done, f.edges);
        for (const Piece& face : AdjacentFaces(f.edges, feet)) AddOnce(f.sides, SideBeyondBevel(face, feet));
        if (f.sides.empty()) continue;
        const BV_point_on side = BVP_FACE_GetMidFaceNormal(own(f.sides[0]));
        f.looks_out = dot(side.normal, side.point - middle) > 0;
        for (const Piece& border : is_flat(f.sides[0]) ? Pieces{} : EdgesOf(f.sides))
            if (IsSmooth(border)) AddOnce(f.flats, those(FacesOf(border), is_flat));
        flanks.push_back(std::move(f));
    }
    return flanks;
}
} // namespace

bool IsBar(Scene& scene, const Pieces& feet) {
    const Pieces outline = OutlineOf(feet);
    const double round = total(outline, LengthOf), filled = 4 * std::numbers::pi * AreaOf(feet) / (round * round);
    const bool has_ends = std::ranges::any_of(AdjacentFaces(outline, feet), [](const Piece& f) { return IsEnd({f}); });
    const bool is_thick = has_ends ? filled > 0.8 && IsEnd(feet) : filled > 0.42; // one of five sides, and no disc
    return is_thick && scene.Chains(outline, fine).size() == 1;
}

Pieces OneSideOfEachWall(Scene& scene, const Pieces& feet, const Pieces& edges) {
    std::vector<Flank> flanks = flanks_of(scene, feet, edges);
    if (flanks.empty()) return {};
    const Pieces outline = OutlineOf(feet);
    const double round = total(outline, LengthOf), longest = LengthOf(std::ranges::max(edges, {}, LengthOf)),
                 wide = round / 2 - longest, high = std::ranges::max(flanks, {}, &Flank::height).height();
    const bool is_end = IsEnd(feet), is_closed = scene.Chains(outline, fine).size() == 1;
    if (!is_end && (edges.size() < outline.size() || IsLess(high, wide))) return {};              // it lies there
    if ((is_closed && !is_end && !IsLess(2 * wide, longest)) || IsBar(scene, feet)) return edges; // or a short bracket
    std::erase_if(flanks, [](const Flank& f) { return IsEnd(f.sides); });
    std::ranges::stable_sort(flanks, {}, [](const Flank& f) { return std::tuple(!f.flats.empty(), !f.looks_out); });
    Pieces kept, sides;
    const auto is_kept = [&](const Piece& side) { return Has(sides, side); };
    for (const Flank& f : flanks) {
        const BV_ENTITY_t far = BVP_FACE_ask_far_side(own(f.sides[0]), own(f.edges[0]));
        if (f.flats.empty() ? far != BV_ENTITY_null && is_kept({pxlook(far), f.sides[0].xform})
                            : !std::ranges::all_of(f.flats, is_kept))
            continue;
        AddOnce(kept, f.edges);
        AddOnce(sides, f.sides);
    }
    return kept;
}
} // namespace KYR::Weld::Joints
