// Walking along the border of a sheet.
#include "host/geometry/border.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include <algorithm>

namespace KYR::Join {
// Turns each laminar loop of a sheet into directed steps, from which places, frames and rims are
// worked out. The search for holes builds on this: faces that go on smoothly into others are
// copied as sheets, the borders that is_hole accepts are taken, and their edges are led back to
// the body. A face alone is answered from its own loops. HolesIn then removes what rises from the
// faces.
std::vector<Border> Border::Of(BV_ENTITY_t sheet) {
    std::vector<Border> borders;
    for (BV_list& loop : BV_BODY_find_laminar_edges(sheet)) borders.push_back(Border(std::move(loop)));
    return borders;
}

Border::Border(BV_list edges) : m_edges(std::move(edges)) {
    for (const BV_ENTITY_t e : m_edges) {
        auto [from, to] = BV_CURVE_ask_interval(e);
        // From here on, from > to marks an edge walked against its curve. With the interval 0 to 5
        // turned round, a share of 0.2 lies at 5 + (0 - 5) * 0.2 = 4.
        if (!BV_FIN_is_positive(BV_EDGE_ask_first_fin(e))) std::swap(from, to);
        m_steps.push_back({{e, from, to}, BV_EDGE_ask_faces(e).at(0)});
    }
}

BV_ENTITY_t Border::start_vertex(int edge) const {
    const Step& s = step(edge);
    // The comparison serves as index: an edge walked backwards starts at its second vertex.
    return BV_EDGE_ask_vertices(s.edge)[s.from > s.to];
}

Border::Frame Border::at(Place p) const {
    const Step& s = step(p.edge);
    const BV_point_on on = BV_CURVE_eval_with_tangent(s.edge, s.parameter(p.share));
    // The tangent is turned with the walk, otherwise outward() would point into the sheet on such
    // edges.
    return {on.point, s.from < s.to ? on.tangent : -on.tangent, BVP_FACE_evaluate_normal(s.face, on.point)};
}

std::vector<Border::Place> Border::places(double longest_step) const {
    constexpr double most_steps = 64, steps_of_a_bend = 16;
    std::vector<Place> all;
    for (int i = 0; i < size(); ++i) {
        const Step& s = step(i);
        const double length = BVP_EDGE_GetLength(s.edge);
        const double chord = Math::length(BV_CURVE_eval(s.edge, s.from, 0)[0] - BV_CURVE_eval(s.edge, s.to, 0)[0]);
        // An edge nearly as long as its chord counts as straight. At length 0.1 and step 0.03,
        // ceil gives 4: a straight edge keeps 4, a bent one gets 16. A closed edge has no chord
        // and so counts as bent.
        const double fewest = chord > 0.9999 * length ? 2 : steps_of_a_bend;
        const int n = static_cast<int>(std::clamp(std::ceil(length / longest_step), fewest, most_steps));
        for (int k = 0; k <= n; ++k) all.push_back({i, static_cast<double>(k) / n});
    }
    return all;
}

Rim Border::rim(Place from, Place to) const {
    Rim rim;
    for (int i = from.edge; i <= to.edge; ++i) {
        const double a = i == from.edge ? from.share : 0, b = i == to.edge ? to.share : 1;
        // Leaves out pieces without length: from share 1 of edge 0 to share 0.5 of edge 1, only
        // the first half of edge 1 remains.
        if (a < b) rim.push_back({step(i).edge, step(i).parameter(a), step(i).parameter(b)});
    }
    return rim;
}

BV_ENTITY_t Border::first_loop() const { return BV_FIN_ask_loop(BV_EDGE_ask_first_fin(m_edges[0])); }
BV_ENTITY_t Border::whole_loop() const {
    // Compares without regard to order, since the two lists may start at different edges.
    return std::ranges::is_permutation(BV_LOOP_ask_edges(first_loop()), m_edges) ? first_loop() : BV_ENTITY_null;
}

// Round a hole the way off the sheet leads towards the middle. Summed up along the border, that gives twice the area
// within it for a flat hole, as much below zero for a flat outline, and nothing at the end of a tube.
bool Border::is_hole() const {
    const BV_ENTITY_t loop = whole_loop();
    if (loop != BV_ENTITY_null) return BV_LOOP_ask_type(loop) == BV_LOOP_TYPE::inner;
    if (BV_LOOP_ask_type(first_loop()) == BV_LOOP_TYPE::winding) return false;
    std::vector<Frame> frames;
    // So long a step leaves the fewest places: 2 steps for a straight edge, 16 for a bent one.
    for (const Place& p : places(1e300)) frames.push_back(at(p));
    Vector3 moment;
    double around = 0;
    // The centre is weighted by length, so closely set places do not draw it to them. A corner
    // stands twice, and its second place adds a step of zero.
    for (std::size_t i = 1; i < frames.size(); ++i) {
        const double step = distance(frames[i - 1].point, frames[i].point);
        moment = moment + (middle(frames[i - 1].point, frames[i].point) - Point3{}) * step;
        around += step;
    }
    const Point3 centre = Point3{} + moment / around;
    Vector3 area;
    double inward = 0;
    for (std::size_t i = 1; i < frames.size(); ++i) {
        const Frame &a = frames[i - 1], &b = frames[i];
        const Vector3 swept = cross(centre - a.point, b.point - a.point);
        area = area + swept;
        inward += dot(swept, a.normal + b.normal) / 2;
    }
    // For a flat hole of area 1 both sums are 2, and 2 > 0.5 holds; a flat outline gives -2 and
    // the end of a tube about 0, which both fail.
    return inward > length(area) / 4;
}

// ---- holes --------------------------------------------------------------------------------------------------------

// Through smooth edges, but not over the rounded rims of holes.
static BV_list with_neighbours_alike(BV_list faces) {
    const auto form = [](BV_ENTITY_t face) { return BV_ENTITY_ask_class(BV_FACE_ask_surf(face)); };
    // Goes by index because the list grows meanwhile; neighbours of neighbours are thus reached
    // too.
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(faces[i])) {
            const BV_ENTITY_t next = BVP_FACE_GetAdjacentFace(faces[i], edge);
            if (next != BV_ENTITY_null && form(next) == form(faces[i]) && !std::ranges::count(faces, next) &&
                BV_EDGE_is_smooth(edge, 0.5 * degrees))
                faces.push_back(next);
        }
    return faces;
}
// The wall of a hole goes down from the face, also behind a rounded rim.
static bool rises_from(const BV_list& faces, const BV_list& loop) {
    for (const BV_ENTITY_t edge : loop) {
        const BV_list beside = BV_EDGE_ask_faces(edge);
        const auto own = std::ranges::find_if(beside, [&](BV_ENTITY_t f) { return std::ranges::count(faces, f) > 0; });
        const auto wall = std::ranges::find_if(beside, [&](BV_ENTITY_t f) { return !std::ranges::count(faces, f); });
        const auto inside =
            own == beside.end() || wall == beside.end() ? std::nullopt : GEN_BVTPAD_GetPointAndNormalOnFace(*wall);
        // An edge that lacks a face on either side, or a point inside the wall, tells nothing; the
        // first that has them all decides.
        if (!inside) continue;
        const Point3 foot = BV_range(edge, inside->point).a.point;
        // Positive when the point inside the wall lies above the face at the foot of the wall, as
        // on a boss; below zero in a hole.
        return dot(inside->point - foot, BVP_FACE_evaluate_normal(*own, foot)) > 0;
    }
    return false; // of a sheet
}
std::vector<BV_list> HolesIn(const BV_list& faces) {
    // Takes feet as well at first; the wider set of faces for sorting them out is built only if
    // something was found.
    std::vector<BV_list> holes = HolesAndFeetIn(faces);
    if (!holes.empty())
        std::erase_if(holes, [whole = with_neighbours_alike(faces)](const BV_list& h) { return rises_from(whole, h); });
    return holes;
}
std::vector<BV_list> HolesAndFeetIn(const BV_list& faces) {
    const BV_list whole = with_neighbours_alike(faces);
    std::vector<BV_list> holes;
    if (whole.size() == 1) {
        for (const BV_ENTITY_t loop : BV_FACE_ask_loops(whole[0]))
            if (BV_LOOP_ask_type(loop) == BV_LOOP_TYPE::inner) holes.push_back(BV_LOOP_ask_edges(loop));
        return holes;
    }
    std::vector<BV_track> copied;
    const BV_list sheets = BV_FACE_make_sheet_bodies(whole, &copied);
    // Leads each copied entity back to its original, so the answer holds edges of the body and
    // outlasts the deletion of the sheets.
    std::map<BV_ENTITY_t, BV_ENTITY_t> source;
    for (const BV_track& t : copied)
        for (const BV_ENTITY_t copy : t.to) source[copy] = t.from.at(0);
    BV_list own;
    for (const BV_ENTITY_t face : faces) std::ranges::copy(BV_FACE_ask_edges(face), std::back_inserter(own));
    for (const BV_ENTITY_t sheet : sheets)
        for (const Border& border : Border::Of(sheet)) {
            if (!border.is_hole()) continue;
            BV_list edges;
            for (const BV_ENTITY_t copy : border.edges()) edges.push_back(source.at(copy));
            // A hole that lies wholly in the added neighbours, and touches no edge of the faces
            // asked about, is left out.
            if (std::ranges::find_first_of(edges, own) != edges.end()) holes.push_back(edges);
        }
    BV_ENTITY_delete(sheets);
    return holes;
}
} // namespace KYR::Join
