// Looks for modelled bevels, and for the side from which a torch gets to a butt joint.
#include "weld/kinds/joint/grooved_side.h"
#include "host/kernel/measure.h"
#include "host/kernel/surface_axis.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/kinds/joint/plates.h"
#include "weld/kinds/joint/profile.h"

namespace KYR::Weld::Joints {
// Walks the border of the end faces beside the edges, and stops at the first face that lies
// against a bevel and passes the test. A test that returns false throughout therefore gets to see
// all candidates.
template <class Test> static bool has_bevel(const Pieces& edges, const Pieces& side, const Test& counts) {
    const Pieces ends = AdjacentFaces(edges, side);
    return std::ranges::any_of(EdgesOf(ends), [&](const Piece& e) {
        // The edges share corners with themselves, so they are let through by name first.
        if (!Has(edges, e) && ShareCorner(e, edges)) return false; // beyond it lies the next end, as that of a mitre
        return std::ranges::any_of(
            FacesOf(e), [&](const Piece& face) { return SideBeyondBevel(face, ends) != face && counts(face, ends); });
    });
}
// Here a bevel of whatever size will do, while IsBevelled weighs its area against that of the
// land.
static bool opens_behind(const Pieces& edges, const Pieces& side) {
    return has_bevel(edges, side, [](const Piece&, const Pieces&) { return true; });
}
// Sums the sines by which the two ends look away from their sides, so a positive sum means that
// the gap widens towards the back. Ends at 30 degrees each give 0.5 + 0.5 = 1, above the limit of
// about 0.26; a mitre of 45 degrees gives 0.71 - 0.71 = 0. Both edge picks must hold an edge.
bool IsBevelled(const Picks& butt) {
    double lean = 0; // of both ends, or of their bevels; those of a mitre lean the same way
    for (const auto& [edge, face] : {std::pair(primary_edge, primary_face), {secondary_edge, secondary_face}}) {
        const Piece& at = butt[edge][0];
        // Taken at the middle of the seam, since the normal of a curved face differs from place to
        // place.
        const auto normal = [p = BVP_EDGE_get_mid_point(PX_ask_ptag_of_ky_eid(at.entity))](const Piece& f) {
            return BVP_FACE_evaluate_normal(PX_ask_ptag_of_ky_eid(f.entity), p);
        };
        const Pieces side = those(FacesOf(at), [&](const Piece&f) { return Has(butt[face], f); }),
                     end = AdjacentFaces({at}, side);
        if (side.empty() || end.empty()) continue;
        const auto rises = [&](const Piece& f) { return -dot(normal(f), normal(side[0])); };
        double own = rises(end[0]);
        // Called for what the test stores in own; its result is not needed. A bevel of 3 on a land
        // of 5 counts, one of 2 does not.
        has_bevel({at}, side, [&](const Piece& bevel, const Pieces& land) {
            if (2 * AreaOf({bevel}) > AreaOf(land)) own = std::max(own, rises(bevel)); // else it is a broken edge
            return false;
        });
        lean += own;
    }
    return lean > std::sin(15 * degrees); // sawn off ends lean less
}
static Pieces along(const Picks& butt, Input edge, Input side) { // the plates may meet in other places, too
    return those(butt[side], [&](const Piece& face) { return ShareOne(EdgesOf(face), butt[edge]); });
}
Facing FacingOfFlat(Scene& scene, const Piece& side, const Piece& edge, double wall) {
    const Point3 p = scene.MidPoint(edge), beside = p + IntoFace(scene(edge), scene(side), p) * (wall / 2);
    bool is_over = false, is_behind = false;
    for (const BV_pick& hit : BV_BODY_pick_faces(scene(BodyOf(side)), beside, scene.Normal(side, p))) {
        is_over |= hit.t > fine;
        is_behind |= hit.t < -1.5 * wall;
    }
    return is_over == is_behind ? Facing::neither : is_over ? Facing::in : Facing::out;
}
// One plate that faces out settles it at once; one that faces in counts only if no other faces
// out.
Facing FacingOf(Scene& scene, const Picks& picks) {
    std::vector<std::pair<Pieces, Pieces>> plates{{picks[primary_edge], picks[primary_face]},
                                                  {picks[secondary_edge], picks[secondary_face]}};
    if (StandsOnTarget(picks.type)) plates = {{picks[master_edge], picks.Faces(Side::First)}};
    Facing facing = Facing::neither;
    for (const auto& [edges, sides] : plates) {
        const Piece widest = std::ranges::max(edges, {}, LengthOf);
        const Pieces side = those(FacesOf(widest), [&](const Piece&f) { return Has(sides, f); }),
                     end = WithTangentOnes(AdjacentFaces({widest}, side));
        if (end.empty()) continue;
        const Point3 p = scene.MidPoint(widest);
        const Vector3 out = scene.Normal(side[0], p);
        const auto axis = BV_FACE_ask_axis(scene(side[0]));
        // For a tube of radius 50 with a wall of 4 this is 50 outside and -46 in the bore; for a
        // flat plate of 4 it is 2, below 0.6 * 4 = 2.4, so FacingOfFlat decides.
        const double depth = dot(p - (axis ? axis->point : BV_TOPOL_eval_mass_props(scene(end)).centre), out);
        const double wall = WallBehind(edges, sides);
        const Facing here = depth > 0.6 * wall ? Facing::out // of a flat plate the middle lies half as deep
                            : depth < -fine    ? Facing::in
                                               : FacingOfFlat(scene, side[0], widest, wall);
        if (here == Facing::out) return here;
        if (here == Facing::in) facing = here;
    }
    return facing;
}
// Empty if neither side is easier to reach.
std::optional<Position> ReachableSteps(Scene& scene, const Picks& picks, const Path& path) {
    const Facing facing = FacingOf(scene, picks);
    if (facing == Facing::neither) return {};
    if (picks.type == Type::Groove) return facing == Facing::out ? Position::Upper : Position::Lower;
    const bool leans_out = IsStanding(picks.type) && Plates(scene, picks).LeanAlong(path).same_way;
    return leans_out && facing == Facing::out ? Position::Lower : Position::Upper;
}
// Compares how far apart the plates are in front and behind, next to the middle of the seam.
static bool is_freer_behind(const Picks& butt, const std::array<Pieces, 2>& behind) {
    Scene scene;
    const Facing facing = FacingOf(scene, butt);
    const auto path = CreateOverlapCurve(scene, butt);
    if (!path || facing == Facing::out) return false;
    const Point3 p = Middle(*path).point;
    const auto here = scene.Nearest(butt[primary_face], p), there = scene.Nearest(butt[secondary_face], p),
               first = scene.Nearest(behind[0], p), second = scene.Nearest(behind[1], p);
    if (!here || !there || !first || !second) return false;
    // Behind half-lapped plates these end elsewhere, and meet along a seam of its own.
    const double farther = distance(first->point, second->point) - distance(here->point, there->point);
    // From inside, the back may be wider by less than half the way to it: with 4 to the back, a
    // gap that grows from 1 to 2.5 passes, one that grows to 3.5 does not.
    if (facing == Facing::in) return farther < std::min(first->distance, second->distance) / 2;
    // Otherwise only a flat side that looks down is given up, and only for a back that is no
    // wider.
    return farther < fine && BVP_FACE_is_planar(scene(butt[primary_face][0])) && dot(here->normal, upwards) < 0;
}
// Both plates change sides together, so the pair never mixes a front with a back.
std::array<Pieces, 2> GroovedSides(const Picks& butt) {
    const std::array sides{along(butt, primary_edge, primary_face), along(butt, secondary_edge, secondary_face)};
    std::array behind = sides;
    // Replaced in place, so each back face keeps the index of its front face.
    for (Pieces& side : behind) std::ranges::transform(side, side.begin(), OpposingFace);
    const bool is_behind = opens_behind(butt[primary_edge], butt[primary_face]) ||
                           opens_behind(butt[secondary_edge], butt[secondary_face]) || IsBevelled(butt) ||
                           is_freer_behind(butt, behind);
    return is_behind ? behind : sides;
}
double ThinnerWall(const Picks& butt) {
    return std::min(WallBehind(butt[primary_edge], butt[primary_face]),
                    WallBehind(butt[secondary_edge], butt[secondary_face]));
}
} // namespace KYR::Weld::Joints
