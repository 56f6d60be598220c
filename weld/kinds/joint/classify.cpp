// Reads the marks on plates, and tests how one plate rests on another.
#include "weld/kinds/joint/classify.h"
#include "host/feature/thickness.h"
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

// At the place where the two are nearest: 1 when they look the same way, -1 towards each other, 0 neither.
static int common_way(Scene& scene, const Piece& a, const Piece& b, const BV_range_r& r) {
    const Vector3 first = scene.Normal(a, r.a.point), second = scene.Normal(b, r.b.point);
    return !AreRoughlyParallel(first, second) ? 0 : dot(first, second) > 0 ? 1 : -1;
}
static bool are_flush(Scene& scene, const Piece& a, const Piece& b, double gap) {
    const BV_range_r r = scene.Range(a, b, gap);
    return r && common_way(scene, a, b, r) == 1;
}
// Plates of unlike thickness often share a middle plane: they are butted end to end with their mold faces out of line.
// A step of half the thinner plate or more has room for a fillet, and is a T-joint.
static bool find_step(Scene& scene, const Piece& a, const Piece& b, double gap, FlushFaces& flush) {
    const auto is_flat = [&](const Piece& face) { return BVP_FACE_is_planar(scene(face)); };
    if (is_flat(a) && is_flat(b) && !AreRoughlyParallel(scene.Normal(a), scene.Normal(b))) return false;
    for (const Piece& edge : EdgesOf(a))
        for (const Piece& other : EdgesOf(b)) {
            Pieces ends = AdjacentFaces({edge}, {a});
            AddOnce(ends, AdjacentFaces({other}, {b}));
            if (ends.size() != 2 || !scene.MayBeWithin(ends[0], ends[1], gap)) continue;
            const double thinner = std::min(AreaOf({ends[0]}) / LengthOf(edge), AreaOf({ends[1]}) / LengthOf(other));
            const BV_range_r r = scene.Range(edge, other, thinner / 2 + gap);
            if (!r || common_way(scene, a, b, r) != 1 || common_way(scene, ends[0], ends[1], r) != -1 ||
                std::abs(dot(r.b.point - r.a.point, scene.Normal(a, r.a.point))) > thinner / 2 - fine ||
                !scene.Range(ends[0], ends[1], gap))
                continue;
            flush = {{a}, {b}, r.distance};
            return true;
        }
    return false;
}
static FlushFaces flush_mold_faces(Scene& scene, const Marks& marks, const Piece& body1, const Piece& body2,
                                   double gap) {
    const auto counts = [&](const Piece& face) {
        return marks.IsMold(face) || HasAttributeValue(face.entity, "MK_PLATE_CHAMFER", "PlateChamfer");
    };
    FlushFaces flush;
    const Pieces firsts = Those(FacesOf(body1), counts), seconds = Those(FacesOf(body2), counts);
    for (const Piece& a : firsts)
        for (const Piece& b : seconds)
            if (Guarded([&] { return are_flush(scene, a, b, gap); })) {
                AddOnce(flush.first, a);
                AddOnce(flush.second, b);
            }
    // Neighbours may have their mold faces on either side of them.
    const auto is_stepped = [&](const Piece& a, const Piece& b) {
        return a.entity && b.entity && Guarded([&] { return find_step(scene, a, b, gap, flush); });
    };
    for (const Piece& a : flush ? Pieces{} : firsts)
        for (const Piece& b : seconds)
            if (is_stepped(a, b) || is_stepped(a, OpposingFace(b)) || is_stepped(OpposingFace(a), b)) return flush;
    return flush;
}

// ---- without marks --------------------------------------------------------------------------------------------------

// A side of a plate beside one of its narrow ends. It may consist of several faces.
struct Flank {
    Pieces faces, edges; // the edges are those that it shares with the end
    double area = 0, length = 0;
};
// Of a plate alone: the end of a profile has several walls, and that of a short block no broad side. A disc is four
// times as broad as its area is by the length of its border.
static std::vector<Flank> flanks_of(const Piece& end) {
    constexpr double smooth = 0.01, walls = 1.25, broad = 1.5;
    std::vector<Flank> flanks;
    for (const Piece& edge : EdgesOf(end))
        for (const Piece& face : AdjacentFaces({edge}, {end})) {
            Flank flank{{face}, {edge}, AreaOf({face}), LengthOf(edge)};
            const Pieces borders = Those(EdgesOf(face), [&](const Piece& e) {
                return e != edge && BV_EDGE_is_smooth(PX_ask_ptag_of_ky_eid(e.entity), smooth);
            });
            std::erase_if(flanks, [&](const Flank& other) {
                const bool is_same = Has(other.faces, face);
                if (!is_same && !ShareOne(borders, EdgesOf(other.faces))) return false;
                AddOnce(flank.faces, other.faces);
                AddOnce(flank.edges, other.edges);
                flank.area = other.area + (is_same ? 0 : flank.area);
                flank.length += other.length;
                return true;
            });
            flanks.push_back(std::move(flank));
        }
    const double area = AreaOf({end});
    std::erase_if(flanks, [&](const Flank& f) {
        const tag_t edge = f.edges[0].entity;
        const bool is_disc = CurveEvaluator(PX_ask_ptag_of_ky_eid(edge)).closed(fine);
        return f.area * (is_disc ? 4 : 1) < broad * area ||
               area > walls * PLATE_ask_thickness(edge) * scale_of(edge).to_kernel * f.length;
    });
    return flanks;
}
// Of the sides that look the same way those that are flush, or lie at most half a plate apart; of several the largest,
// and of equal ones those below, so that all bevels of a deck open upwards.
static FlushFaces flush_sides(Scene& scene, const Pieces& firsts, const Pieces& seconds, double gap) {
    constexpr double same_way = 1 - 1e-9;
    const Vector3 upwards{0.01, 0.1, 1};
    FlushFaces flush;
    for (const Piece& first : firsts)
        for (const Piece& second : seconds) {
            const BV_range_r meeting = scene.Range(first, second, gap);
            if (!meeting) continue;
            std::array<double, 3> best{};
            std::optional<FlushFaces> found;
            const std::vector<Flank> others = flanks_of(second);
            for (const Flank& a : others.empty() ? std::vector<Flank>{} : flanks_of(first))
                for (const Flank& b : others) {
                    const Point3& near = meeting.a.point;
                    const BV_range_r here = BV_range(scene(a.edges), near), there = BV_range(scene(b.edges), near);
                    const Vector3 normal = scene.Nearest(a.faces, here.a.point)->normal;
                    const double step = std::abs(dot(normal, there.a.point - here.a.point));
                    const double thinner = std::min(AreaOf({first}) / a.length, AreaOf({second}) / b.length);
                    if (dot(normal, scene.Nearest(b.faces, there.a.point)->normal) < same_way ||
                        step > thinner / 2 - fine)
                        continue;
                    const std::array ranks{-std::round(step / fine), std::round((a.area + b.area) / fine),
                                           -dot(normal, upwards)};
                    if (found && ranks <= best) continue;
                    best = ranks;
                    found = {a.faces, b.faces, step};
                }
            if (!found) continue;
            AddOnce(flush.first, found->first);
            AddOnce(flush.second, found->second);
            flush.step = std::max(flush.step, found->step);
        }
    return flush;
}
FlushFaces FindFlushFaces(Scene& scene, const Marks& marks, const BodyPair& bodies, const Feet& feet) {
    const auto& [body1, body2, reach] = bodies;
    const double gap = reach + hair;
    if (marks.IsAnyOn(body1) && marks.IsAnyOn(body2)) return flush_mold_faces(scene, marks, body1, body2, gap);
    FlushFaces flush;
    for (const auto& [first, second] : feet) {
        const FlushFaces here = Guarded([&] { return flush_sides(scene, first.faces, second.faces, gap); });
        AddOnce(flush.first, here.first);
        AddOnce(flush.second, here.second);
        flush.step = std::max(flush.step, here.step);
    }
    return flush;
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

Pieces FindTangentFaces(Pieces faces, double radians) {
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (const Piece& edge : EdgesOf(faces[i]))
            if (BV_EDGE_is_smooth(PX_ask_ptag_of_ky_eid(edge.entity), radians)) AddOnce(faces, FacesOf(edge));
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
    constexpr double smooth = 0.01;
    const Pieces& placement = picks[placement_face];
    if (placement.empty() || HasAttributeValue(BodyOf(placement[0]).entity, "SA_TYPE", "Profile")) return false;
    return Guarded([&] {
        return sticks_out(scene, placement, targets) &&
               !IsLess(AreaOf(FindTangentFaces(placement, smooth)),
                       AreaOf(FindTangentFaces(AdjacentFaces(picks[master_edge], placement), smooth)));
    });
}
} // namespace KYR::Weld::Joints
