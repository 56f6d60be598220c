// Reads the marks on plates, and tests how one plate rests on another.
#include "weld/kinds/joint/classify.h"
#include "host/geometry/curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "weld/kinds/joint/contacts.h"
#include "weld/kinds/joint/path.h"
#include "weld/kinds/joint/plates.h"

namespace KYR::Weld::Joints {
Marks Marks::OfSite() {
    return {PMAN_ask_string("Weld_JointAttribTitleOrientationFace"),
            PMAN_ask_string("Weld_JointAttribStringOrientationFace"),
            STR_split(PMAN_ask_string("Weld_JointAttribStringFillet"), ';'),
            PMAN_ask_string("Weld_JointAttribTitleEdge")};
}
bool Marks::IsMold(const Piece& face) const { return HasAttributeValue(face.entity, mold_title, mold_value); }
bool Marks::GetsJoint(const Piece& face) const {
    return IsMold(face) || std::ranges::any_of(fillet_values, [&](const std::string& value) {
               return HasAttributeValue(face.entity, mold_title, value);
           });
}
bool Marks::IsAnyOn(const Piece& body) const {
    return std::ranges::any_of(FacesOf(body), [this](const Piece& face) { return GetsJoint(face); });
}
bool Marks::NeedsMarkedEdges(const Piece& body) const {
    return !STR_trim(edge_title).empty() &&
           TextOf(body.entity, "SAW_TYPE_ALIAS").find("StandardPart") != std::string::npos;
}
bool Marks::IsMarked(const Piece& edge) const { return Attr::HasUserAttribute(edge.entity, edge_title); }

// ---- mold faces -----------------------------------------------------------------------------------------------------

void FlushFaces::Add(const FlushFaces& more) {
    AddOnce(first, more.first);
    AddOnce(second, more.second);
    step = std::max(step, more.step);
}

// A side of a plate beside one of its narrow ends. It may consist of several faces, all marked or none.
struct Flank {
    Pieces faces, edges;                        // the edges are those that it shares with the end
    double area = 0, length = 0, thickness = 0; // the last of the plate, at its end
    bool is_mold = false;
};
// What lies beside the end, across one of its edges.
struct Beside {
    Piece edge, face;
};
static std::vector<Beside> faces_beside(const Piece& end) {
    std::vector<Beside> all;
    for (const Piece& edge : EdgesOf(end))
        for (const Piece& face : AdjacentFaces({edge}, {end})) all.push_back({edge, face});
    return all;
}
// Where a plate is bevelled from both sides, or its edges are broken, its own sides lie beyond the bevels.
static std::vector<Beside> faces_beyond_bevels(Scene& scene, const Piece& end) {
    const auto is_bevel = [&](const Beside& b) {
        return !IsSmooth(b.edge) && dot(scene.Normal(b.face), scene.Normal(end)) > 0.1;
    };
    std::vector<Beside> all;
    for (const Beside& bevel : faces_beside(end))
        for (const Beside& beyond : is_bevel(bevel) ? faces_beside(bevel.face) : std::vector<Beside>{})
            if (beyond.face != end && std::abs(LengthOf(beyond.edge) - LengthOf(bevel.edge)) < fine &&
                AreaOf({beyond.face}) > AreaOf({bevel.face}))
                all.push_back(beyond);
    return all;
}
// Marked ones, or those of a plate: the end of a profile has several walls, and that of a short block no broad side. A
// disc is four times as broad as its area is by the length of its border.
static std::vector<Flank> flanks_of(const Piece& end, const std::vector<Beside>& faces, const Marks& marks) {
    constexpr double walls = 1.25, broad = 1.5;
    std::vector<Flank> flanks;
    for (const auto& [edge, face] : faces) {
        const bool is_mold = marks.IsMold(face) || HasAttributeValue(face.entity, "MK_PLATE_CHAMFER", "PlateChamfer");
        Flank flank{{face}, {edge}, AreaOf({face}), LengthOf(edge), 0, is_mold};
        const Pieces borders = Those(EdgesOf(face), [&](const Piece& e) { return e != edge && IsSmooth(e); });
        std::erase_if(flanks, [&](const Flank& other) {
            const bool is_same = Has(other.faces, face);
            if (other.is_mold != is_mold || (!is_same && !ShareOne(borders, EdgesOf(other.faces)))) return false;
            AddOnce(flank.faces, other.faces);
            AddOnce(flank.edges, other.edges);
            flank.area = other.area + (is_same ? 0 : flank.area);
            flank.length += other.length;
            return true;
        });
        flanks.push_back(std::move(flank));
    }
    const double area = AreaOf({end});
    for (Flank& f : flanks) f.thickness = area / f.length;
    double round = 0;
    for (const Piece& edge : EdgesOf(end)) round += IsSeam(edge) ? 0 : LengthOf(edge);
    std::erase_if(flanks, [&](const Flank& f) {
        const bool is_disc = CurveEvaluator(PX_ask_ptag_of_ky_eid(f.edges[0].entity)).closed(fine);
        return !f.is_mold && (f.area * (is_disc ? 4 : 1) < broad * area || f.thickness > walls * f.length ||
                              round > walls * 2 * (f.length + f.thickness));
    });
    return flanks;
}
// The rings of mitred tubes look the same way above and below their corner, and apart beside it.
static bool go_on_all_along(Scene& scene, const Flank& a, const Flank& b, double same_way, double reach) {
    return std::ranges::all_of(a.edges, [&](const Piece& edge) {
        const CurveEvaluator curve(scene(edge));
        return std::ranges::all_of(std::array{0.2, 0.5, 0.8}, [&](double share) {
            const Point3 p = curve.at(curve.parameter_at(share * curve.length())).point;
            const BV_range_r there = BV_range(scene(b.edges), p, {reach});
            return !there || dot(scene.Nearest(a.faces, p)->normal, scene.Nearest(b.faces, there.a.point)->normal) >
                                 same_way - 1e-9;
        });
    });
}
static constexpr Vector3 upwards{0.01, 0.1, 1}; // of two sides of a wall one is a little higher, too
// Of the sides that look the same way all that are marked on both, then those that are flush, or lie at most half a
// plate apart; of several the largest, and of equal ones those below, so that all bevels of a deck open upwards.
static FlushFaces flush_flanks(Scene& scene, const std::vector<Flank>& firsts, const std::vector<Flank>& seconds,
                               const Point3& near) {
    std::array<double, 4> best{};
    FlushFaces found;
    for (const Flank& a : firsts)
        for (const Flank& b : seconds) {
            const BV_range_r here = BV_range(scene(a.edges), near), there = BV_range(scene(b.edges), near);
            const Vector3 normal = scene.Nearest(a.faces, here.a.point)->normal;
            const double step = std::abs(dot(normal, there.a.point - here.a.point));
            const int molds = a.is_mold + b.is_mold;
            const double same_way = molds > 0 ? std::cos(45 * degrees) : 1 - 1e-9;
            if (dot(normal, scene.Nearest(b.faces, there.a.point)->normal) < same_way ||
                step > std::min(a.thickness, b.thickness) / 2 - fine ||
                !go_on_all_along(scene, a, b, same_way, distance(here.a.point, there.a.point) + fine))
                continue;
            const std::array ranks{double(molds), -std::round(step / fine), std::round((a.area + b.area) / fine),
                                   -dot(normal, upwards)};
            if (found && molds == 2 && best[0] == 2) {
                found.Add({a.faces, b.faces, step});
                continue;
            }
            if (found && ranks <= best) continue;
            best = ranks;
            found = {a.faces, b.faces, step};
        }
    return found;
}
static FlushFaces flush_sides(Scene& scene, const Marks& marks, const Pieces& firsts, const Pieces& seconds, double gap,
                              Sides sides) {
    const auto flanks = [&](const Piece& end, const std::vector<Beside>& beyond) {
        std::vector<Beside> faces = faces_beside(end);
        std::ranges::copy(beyond, std::back_inserter(faces));
        return flanks_of(end, faces, marks);
    };
    const auto beyond_bevels = [&](const Piece& end) {
        return sides == Sides::beyond_bevels ? faces_beyond_bevels(scene, end) : std::vector<Beside>{};
    };
    FlushFaces flush;
    for (const Piece& first : firsts)
        for (const Piece& second : seconds) {
            const std::vector<Beside> a = beyond_bevels(first), b = beyond_bevels(second);
            if (sides == Sides::beyond_bevels && a.empty() && b.empty()) continue; // most ends have no bevels
            if (const BV_range_r meeting = scene.Range(first, second, gap))
                flush.Add(flush_flanks(scene, flanks(first, a), flanks(second, b), meeting.a.point));
        }
    return flush;
}
FlushFaces FindFlushFaces(Scene& scene, const Marks& marks, const BodyPair& bodies, const Feet& feet, Sides sides) {
    FlushFaces flush;
    for (const auto& [first, second] : feet)
        flush.Add(
            Guarded([&] { return flush_sides(scene, marks, first.faces, second.faces, bodies.gap + hair, sides); }));
    return flush;
}
static bool opens_behind(const Pieces& edges, const Pieces& side) {
    const Pieces ends = AdjacentFaces(edges, side);
    const auto is_bevel = [&](const Piece& face) { return SideBeyondBevel(face, ends) != face; };
    return std::ranges::any_of(EdgesOf(ends), [&](const Piece& e) { return !Those(FacesOf(e), is_bevel).empty(); });
}
static bool is_freer_behind(const Picks& butt, const std::array<Pieces, 2>& behind) {
    Scene scene;
    const TubeSide tube = TubeSideOf(scene, butt);
    const auto path = CreateOverlapCurve(scene, butt);
    if (!path || tube == TubeSide::outside) return false;
    const Point3 p = Middle(*path).point;
    const auto here = scene.Nearest(butt[primary_face], p), first = scene.Nearest(behind[0], p),
               second = scene.Nearest(behind[1], p);
    if (!here || !first || !second) return false;
    const double step = std::abs(dot(first->point - second->point, here->normal));
    if (tube == TubeSide::inside) return step < std::min(first->distance, second->distance) / 2;
    return step < fine && BVP_FACE_is_planar(scene(butt[primary_face][0])) && dot(here->normal, upwards) < 0;
}
std::array<Pieces, 2> GroovedSides(const Picks& butt) {
    const auto sides_along = [&](Input edge, Input side) { // the plates may meet in other places, too
        return Those(butt[side], [&](const Piece& face) { return ShareOne(EdgesOf(face), butt[edge]); });
    };
    const std::array sides{sides_along(primary_edge, primary_face), sides_along(secondary_edge, secondary_face)};
    std::array behind = sides;
    for (Pieces& side : behind) std::ranges::transform(side, side.begin(), OpposingFace);
    const bool is_behind = opens_behind(butt[primary_edge], butt[primary_face]) ||
                           opens_behind(butt[secondary_edge], butt[secondary_face]) || is_freer_behind(butt, behind);
    return is_behind ? behind : sides;
}
bool AreMoldFacesTouching(Scene& scene, const Marks& marks, const Piece& body1, const Piece& body2, const Point3& p,
                          double gap) {
    const auto is_mold = [&](const Piece& face) { return marks.IsMold(face); };
    const Pieces a = Those(FacesOf(body1), is_mold), b = Those(FacesOf(body2), is_mold);
    return !a.empty() && !b.empty() && AreRoughlyParallel(scene.Normal(a[0], p), scene.Normal(b[0], p)) &&
           DoFacesOverlap(scene, a[0], b[0], gap);
}

// ---- corners --------------------------------------------------------------------------------------------------------

// The master edges, and the edges across the placement faces from them.
static Pieces long_edges(Scene& scene, const Picks& picks, const Pieces& all_masters) {
    const Pieces outline = EdgesOf(picks[placement_face]);
    const Pieces own = Those(outline, [&](const Piece& e) { return Has(picks[master_edge], e); });
    Pieces edges = own;
    AddOnce(edges, Those(outline, [&](const Piece& e) {
                return !Has(all_masters, e) && std::ranges::none_of(own, [&](const Piece& master) {
                    return bool(scene.Range(e, master, fine));
                });
            }));
    return edges;
}
std::optional<Pieces> FindCorner(Scene& scene, const Picks& picks, const Pieces& all_masters) {
    const Pieces candidates = long_edges(scene, picks, all_masters);
    const double reach = std::max(GapOf(scene, picks), fine);
    Pieces outer;
    double along_border = 0;
    bool both_lie_flat = false; // plates that lie on each other with their ends in line make no corner
    const auto is_target = [&](const Piece& face) { return Has(picks[target_face], face); };
    for (const Piece& target : picks[target_face])
        for (const Piece& border : EdgesOf(target)) {
            if (std::ranges::all_of(FacesOf(border), is_target)) continue; // the wall of a tube goes on in its rounding
            for (const Piece& edge : candidates) {
                const double overlap = IsSeam(border) ? 0 : OverlapOfEdges(scene, border, edge, reach + hair);
                if (overlap <= 0) continue;
                along_border += overlap;
                if (outer.empty()) {
                    const Pieces on = Those(FacesOf(edge), [&](auto& f) { return Has(picks[placement_face], f); });
                    both_lie_flat = IsLess(AreaOf(AdjacentFaces({border}, {target})), AreaOf({target})) &&
                                    IsLess(AreaOf(AdjacentFaces({edge}, on)), AreaOf(on));
                }
                AddOnce(outer, edge);
            }
        }
    if (outer.empty() || both_lie_flat) return std::nullopt;
    // A girder may pass along the rim of an opening, and stands on the plate all the same.
    const auto path = CreateOverlapCurve(scene, picks);
    if (path && along_border < path->length() / 2) return std::nullopt;
    return scene.Chains(outer, fine).size() == 1 ? outer : picks[master_edge];
}

// ---- laps -----------------------------------------------------------------------------------------------------------

static Pieces with_tangent_ones(Pieces faces) {
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (const Piece& edge : EdgesOf(faces[i]))
            if (IsSmooth(edge)) AddOnce(faces, FacesOf(edge));
    return faces;
}
static bool sticks_out(Scene& scene, const Pieces& faces, const Pieces& targets) {
    const BV_list placed = scene(targets);
    if (placed.empty()) return false;
    const FaceFinder target{BV_span(placed)};
    return std::ranges::any_of(EdgesOf(faces), [&](const Piece& edge) {
        const CurveEnds ends = CurveEvaluator(scene(edge)).ends();
        return std::ranges::any_of(std::array{ends.start, ends.end, scene.MidPoint(edge)}, [&](const Point3& p) {
            const auto hit = target.nearest(p);
            return hit && length(cross(p - hit->point, hit->normal)) > fine;
        });
    });
}
bool IsLapJoint(Scene& scene, const Picks& picks, const Pieces& targets) {
    const Pieces& placement = picks[placement_face];
    if (placement.empty() || HasAttributeValue(BodyOf(placement[0]).entity, "SA_TYPE", "Profile")) return false;
    return Guarded([&] {
        return sticks_out(scene, placement, targets) &&
               !IsLess(AreaOf(with_tangent_ones(placement)), AreaOf(with_tangent_ones(picks.Faces(Side::First))));
    });
}
} // namespace KYR::Weld::Joints
