// Moves the inputs of a weld, and finds the plates at their new place.
#include "weld/base/reconnect/carry.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/math/unit.h"
#include "host/part/xform.h"
#include "weld/base/commit/placement.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/reconnect/take_faces.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
// ---- plates -------------------------------------------------------------------------------------------------------

// A plate is larger than its weld, so its image may also cover plates that the weld has nothing to do with.
static void keep_touched_plates(tag_list& faces, const Box3& weld) {
    // Bodies are collected here, not faces: one face whose box meets that of the weld keeps the
    // other faces of its body too.
    OM::Set touched;
    for (const tag_t face : faces)
        if (const auto box = BoxInAssembly(face); box && !FACETOPS_ask_are_boxes_disjoint_3d(*box, weld))
            touched.insert(ES_solid_ask_body(face));
    // When nothing touches the weld, the set stays whole, so this choice never turns a found set
    // into an empty one.
    if (!touched.empty()) std::erase_if(faces, [&](tag_t face) { return !touched.contains(ES_solid_ask_body(face)); });
}

// The face's counterpart in another use of the part that shows it. What that does not show stays as it is.
static tag_t seen_in(tag_t use, tag_t face) {
    tag_t seen = 0;
    if (OCC_is_occurrence(face))
        seen = OCC_remap_occurrence_to_use(face, use);
    else if (PART_ask_part_of_object(face) == OCC_ask_prototype_of_occ(use))
        seen = OCC_establish_occurrence(use, face);
    return seen ? seen : face;
}
std::vector<Utils::ConnectionFinderResult> FindMovedFaces(const std::vector<tag_list>& sets, const MovedSearch& asked,
                                                          const Candidates& candidates) {
    using Geometry = Utils::ConnectionFinderOptions::Geometry;
    // A given weld body is what the finder searches with; without one the moved faces themselves
    // are.
    const bool by_body = asked.weld != BV_ENTITY_null;
    const Owned move(BV_TRANSF_create(asked.move));
    std::vector<tag_list> moved = sets;
    for (tag_list& set : moved)
        for (tag_t& face : set) face = seen_in(asked.use, face);
    // Empty sets are searched as well, since callers match results to their sets by position.
    const Utils::ConnectionFinderSearch search{
        .options = {.searchEmptyFaceSets = true,
                    .weldGeometryKind = by_body ? Geometry::bodies : Geometry::search_faces},
        .faceSets = std::move(moved),
        .weldGeometry = by_body ? BV_list{asked.weld} : BV_list{},
        .searchDistance = asked.tolerance,
        .extraTransform = move};
    std::vector<Utils::ConnectionFinderResult> found = Utils::ConnectionFinderFindConnectedFaces(search, candidates);
    for (Utils::ConnectionFinderResult& r : found) {
        if (r.faces.empty() && r.code) ERROR_raise(r.code); // that a search failed does not mean that there are none
        // A single face is kept even if it does not touch. The weld's box lies in the space of the
        // work part, so it is moved into the assembly before it is compared with the boxes of the
        // faces.
        if (by_body && r.faces.size() > 1)
            keep_touched_plates(
                r.faces, FACETOPS_increase_box_3d(MovedBox(BV_TOPOL_find_box(asked.weld), OCC_ask_place(UseAtWork())),
                                                  asked.tolerance));
    }
    return found;
}

// The result keeps the order of the sets, and a set without an image stays in it as an empty list.
std::vector<tag_list> Carry::FindFaces(const std::vector<tag_list>& sets) const {
    std::vector<tag_list> faces;
    for (Utils::ConnectionFinderResult& r : FindMovedFaces(sets, m_search, m_candidates))
        faces.push_back(std::move(r.faces));
    return faces;
}
SC_collector* Carry::Collector(tag_span faces, Utils::LinkMethod method) const {
    // This comes before the collector is made, so a failure leaves no empty one in the part.
    if (faces.empty()) ERROR_raise(Fault::no_connected_faces);
    SC_collector* collector = SC_collectorFactory::object(m_copy.ask_part());
    // The copy is both the limit and the place for links: a later one is not used again, and new
    // ones go in front of it.
    Utils::ConnectionFinderUpdateCollectorFromFaces(
        faces, {.method = method, .before = &m_copy, .reuse = true, .latest = &m_copy}, collector);
    return collector;
}

tag_list Carry::Edges(std::span<const SC_entity> edges, tag_span bodies) const {
    constexpr double shares[] = {0.11, 0.37, 0.63, 0.89}; // the image of an edge may be divided in another way
    // The tolerance is in metres but the distances below are in units of the part: 0.001 becomes 1
    // in a millimetre part.
    const double reach = m_search.tolerance * scale_of(m_copy.ask_part()).to_part;
    tag_list faces;
    for (const tag_t body : bodies) std::ranges::copy(ES_solid_ask_faces(body), std::back_inserter(faces));
    OM::Set found;
    for (const auto& [edge, xform] : edges) {
        const CurveEvaluator old(edge);
        for (const double share : shares) {
            const Point3 own = old.at_share(share).point;
            // An edge with an xform is first brought into the part of the original, because Place
            // expects points there.
            const Point3 now = Place(xform ? apply(XFORM_ask_xform(xform), own) : own);
            // Each sample is asked alone, so one that has no edge within reach does not spoil the
            // others. The set then takes an edge once, however many samples hit it.
            const WELD_nearest_edges near = WELDPT_ask_edges_nearest_points({&now, 1}, faces);
            if (!near.edges.empty() && near.distance <= reach) found.insert(near.edges.front());
        }
    }
    return {found.begin(), found.end()};
}
// Only edges of the bodies behind the new faces are candidates. If none lies there, the answer is
// a section without rules, which differs from the null for no old section.
SC_section* Carry::Edges(const SC_section* old, const SC_collector& faces) const {
    if (!old) return nullptr;
    OM::Set bodies;
    for (const SC_entity& face : faces.AskEntities()) bodies.insert(ES_solid_ask_body(face.entity));
    SC_section* section = SC_sectionFactory::object(m_copy.ask_part());
    if (const tag_list edges = Edges(old->AskEntities(), bodies.tags()); !edges.empty())
        section->AddRule(SC_edge_rule(edges));
    return section;
}

// ---- places and sizes ---------------------------------------------------------------------------------------------

static Matrix4 scaling(double s) { return {{s, 0, 0, 0, 0, s, 0, 0, 0, 0, s, 0, 0, 0, 0, 1}}; }

// The matrices apply from right to left: units of the old part to metres, the move, metres to
// units of the copy's part. One inch becomes 0.0254 and then 25.4 in a millimetre part. The record
// and the candidates are held by reference and must outlive this object.
Carry::Carry(FEATURE_RECORD& copy, tag_t from_part, const Matrix4& move, const MovedSearch& search,
             const Candidates& candidates)
    : m_copy(copy), m_fromPart(from_part), m_inMetres(move),
      m_inUnits(concat_matrices(scaling(scale_of(copy.ask_part()).to_part),
                                concat_matrices(move, scaling(scale_of(from_part).to_kernel)))),
      m_search(search), m_candidates(candidates), m_values(from_part) {}

// The moved axes stay right-handed under a translation and turn left-handed under a mirror.
// Mirrored at x = 0, X becomes (-1, 0, 0), its cross product with Y is (0, 0, -1), and the dot
// product with Z is -1.
bool Carry::Mirrors() const { return dot(cross(Direction({1, 0, 0}), Direction({0, 1, 0})), Direction({0, 0, 1})) < 0; }
Point3 Carry::Place(const Point3& p) const { return apply(m_inUnits, p); }
Vector3 Carry::Direction(const Vector3& v) const { return unit(apply(m_inMetres, v)); }
// The move changes no length, only the units do: 2 inches are 2 * 0.0254 * 1000 = 50.8 in a
// millimetre part.
double Carry::Length(double l) const {
    return l * scale_of(m_fromPart).to_kernel * scale_of(m_copy.ask_part()).to_part;
}

tag_t MovedCopy(tag_t object, const Matrix4& move) {
    if (OM::find_as<POINT>(object)) {
        // The move is in metres, so the coordinates leave the units of the point's part before it
        // and enter those of the work part after it.
        const Point3 own = ES_ask_coordinates_of_point(object) * scale_of(object).to_kernel;
        return ES_create_point(apply(move, own) * scale_of(PartAtWork()).to_part);
    }
    const Owned curve(pxcutc(object)), transform(BV_TRANSF_create(move));
    const OwnedList moved(BV_GEOM_transform_2(BV_list{curve}, transform, true));
    return kfp_bv_edge(moved.get().front());
}
static tag_t condemned(tag_t t) {
    ES__geom_set_condemned(t);
    return t;
}
tag_t Carry::Point(tag_t point) const {
    return OM::find(point) ? ES_create_point_condemned(Place(ES_ask_coordinates_of_point(point))) : 0;
}
tag_t Carry::Curve(tag_t curve) const { return condemned(MovedCopy(curve, m_inMetres)); }
SC_section* Carry::Curves(const SC_section* old) const {
    if (!old) return nullptr;
    std::vector<SC_rule> rules;
    for (const auto& [object, xform] : old->AskEntities()) {
        // The object's own xform acts first, then the move. Both are joined in metres, as
        // MovedCopy needs them.
        const Matrix4 way = concat_matrices(m_inMetres, XFORM_ask_place(xform));
        // One rule for each object keeps their order and number.
        rules.push_back(SC_curve_rule(std::array{condemned(MovedCopy(object, way))}));
    }
    SC_section* section = SC_sectionFactory::object(m_copy.ask_part());
    section->ReplaceRules(rules);
    return section;
}

// ---- limits -------------------------------------------------------------------------------------------------------

PathCurves::PathCurves(tag_span curves, bool is_closed, double tolerance)
    : course(curves, tolerance), closed(is_closed), tol(tolerance) {
    // The curves may go only now, after the course has been built from them.
    for (const tag_t t : curves) OM::destroy(OM::find(t));
}

WeldedStretch::WeldedStretch(const PathCurves& path, const PathLimits& limits) {
    const CurveEvaluator& c = path.course;
    const double length = c.length();
    const bool across = path.closed && limits.across;
    // On a closed path of length 100 with start 10 and end 20, a stretch across the closing point
    // runs from 80 to 110; otherwise it runs from 10 to 80.
    const double first = across ? length - limits.end : limits.start,
                 last = across ? length + limits.start : length - limits.end;
    // Distances beyond the closing point wrap round: 110 on a length of 100 is the place at 10.
    const auto parameter = [&](double s) { return c.parameter_at(s > length ? s - length : s); };
    const double inside = parameter(std::lerp(first, last, 0.47)); // the very middle is often a corner
    from = c.at(parameter(first)).point;
    to = c.at(parameter(last)).point;
    middle = c.at(inside).point;
    direction = c.tangent(inside);
    // Here both ends are the same point, so OnPath could not tell a full round from an empty
    // stretch without this flag.
    all_round = path.closed && std::max(limits.start, limits.end) <= 1e-10;
}

Carry::Limits Carry::OnPath(const WeldedStretch& old, const PathCurves& now) const {
    const CurveEvaluator& c = now.course;
    // The curves may run either way at the new place, so the moved tangent is compared with the
    // one at the nearest point of the new path.
    const bool reversed = dot(c.closest(Place(old.middle)).tangent, Direction(old.direction)) < 0;
    if (old.all_round && now.closed) return {{}, reversed};
    const auto along = [&](const Point3& p) { return c.length(c.first(), c.closest(Place(p)).parameter); };
    // What lies within the tolerance of an end, or beyond it, counts as nothing kept free; the
    // rest loses its noise behind the seventh decimal.
    const auto tidy = [&](double d) { return d <= now.tol ? 0 : std::round(d * 1e7) / 1e7; };
    const double length = c.length();
    // On a reversed path the old end comes first, so the two change places.
    double first = along(reversed ? old.to : old.from), last = along(reversed ? old.from : old.to);
    // The closing point is both 0 and the full length, and the nearest point may answer either. A
    // start there has to be 0 and an end there the length, or the stretch would seem to cross it.
    if (now.closed && first >= length - now.tol) first = 0;
    if (now.closed && last <= now.tol) last = length;
    // An end before the start means that the stretch crosses the closing point. With length 100,
    // first 80 and last 10 this gives start 10 and end 20, which WeldedStretch turns back into 80
    // to 110.
    if (now.closed && last < first) return {{tidy(last), tidy(length - first), true}, reversed};
    return {{tidy(first), tidy(length - last)}, reversed};
}
} // namespace KYR::Weld
