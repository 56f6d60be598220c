// Follows the rim of the opening beside a point, and tells its form. The rim is looked at where its body lies, in
// metres; only the results are brought into the part of the point.
#include "weld/kinds/point/openings.h"
#include "host/feature/links.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/unit.h"
#include "host/part/context.h"
#include "host/part/xform.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/traits.h"
#include <algorithm>
#include <numbers>

using namespace KYR;
using namespace KYR::Weld;

// Made a unit vector again, because the way may scale.
static Vector3 turned(const Matrix4& way, const Vector3& direction) { return unit(Math::apply(way, direction)); }

// Searches all faces of the bodies behind the sets, not just the faces listed, and compares the
// distances in our space.
std::optional<NearestSheet> Weld::FindNearestSheet(const WELDPT_face_set_info_s& sheets, const Point3& p) {
    std::optional<NearestSheet> nearest;
    std::vector<std::pair<tag_t, Matrix4>> seen;
    for (const WELDPT_face_set_s& set : sheets.face_sets)
        for (const tag_t face : set.faces) {
            // Starts with the face's own body. If a feature of the set made that body as a link,
            // the pair is replaced by the source body and the link's transform.
            std::pair<tag_t, Matrix4> placed{ES_solid_ask_body(face), {}};
            for (const FEATURE_RECORD* link : set.features)
                if (std::ranges::count(FREC_ask_body_eids(*link), placed.first)) {
                    const tag_t source = VEXIL_ask_link_source(*link), xform = VEXIL_ask_link_xform(*link);
                    // Without a body at the source, the linked one is searched where it lies.
                    if (PX_ask_ptag_of_ky_eid(source) != BV_ENTITY_null)
                        placed = {ES_solid_ask_body(source), XFORM_ask_xform(xform)};
                    break;
                }
            // Faces of one set often share a body, which needs only one search. The same body
            // under another transform is another pair and is searched again.
            if (std::ranges::count(seen, placed)) continue;
            const auto& [body, way] = seen.emplace_back(placed);
            const tag_list faces = ES_solid_ask_faces(body);
            // The point goes into the space of the body by the inverse, and the hit comes back by
            // the way itself. Measuring after that keeps distances comparable if the ways scale
            // differently.
            const auto hit = FaceFinder(faces).nearest(Math::apply(Math::inverse(way), p));
            if (!hit) continue;
            const Point3 on = Math::apply(way, hit->point);
            if (!nearest || distance(on, p) < nearest->distance)
                nearest = {faces[hit->index], way, distance(on, p), on, turned(way, hit->normal)};
        }
    return nearest;
}

namespace {
// ---- the rim ------------------------------------------------------------------------------------------------------

bool is_closed(const BV_list& edges) {
    // One chain whose ends meet: edges that fall into several chains are not closed, even if each
    // chain is.
    const auto chains = DFM_sort_bv_edges(edges, fine);
    return chains.size() == 1 && CurveEvaluator(chains[0], fine).closed(fine);
}

// The list grows while it is walked, hence the index and the copy of the edge: a reference would
// dangle after push_back. It spreads from both ends of every edge found.
BV_list tangent_edges(BV_ENTITY_t start) {
    BV_list found{start};
    for (std::size_t i = 0; i < found.size(); ++i)
        for (const BV_ENTITY_t edge = found[i]; const BV_ENTITY_t vertex : BV_EDGE_ask_vertices(edge)) {
            const Point3 at = BVP_VERTEX_ask_coords(vertex);
            const Vector3 along = BVP_EDGE_EvalTangentAtPoint(edge, at);
            // Tangents may point either way along their edges, hence the absolute value. Up to 30
            // degrees of turn passes, a cosine of about 0.866 or more.
            for (const BV_ENTITY_t next : BVP_VERTEX_ask_edges(vertex))
                if (!std::ranges::count(found, next) &&
                    std::abs(dot(along, BVP_EDGE_EvalTangentAtPoint(next, at))) >= std::cos(30 * degrees))
                    found.push_back(next);
        }
    return found;
}

// At a corner the rim goes on along the longest sharp edge: the others run through the thickness of the sheet.
BV_list rim_on_solid(BV_ENTITY_t start) {
    constexpr std::size_t most_edges = 64;
    BV_list rim{start};
    // Walks one way only, from the second vertex, and comes back to the start if the rim is
    // closed. The size is tested before an edge is added, so a rim has at most 65 edges.
    for (BV_ENTITY_t vertex = BV_EDGE_ask_vertices(start)[1]; rim.size() <= most_edges;) {
        BV_list others = BVP_VERTEX_ask_edges(vertex);
        std::erase(others, rim.back());
        // A single way on is taken even if it is smooth; only where there is a choice are the
        // smooth edges dropped. That may leave none, which ends the walk.
        if (others.size() > 1) std::erase_if(others, [](BV_ENTITY_t e) { return BV_EDGE_is_smooth(e, 30 * degrees); });
        if (others.empty()) break;
        const BV_ENTITY_t next = std::ranges::max(others, {}, BVP_EDGE_GetLength);
        // An edge that is already in the rim means that it has come round.
        if (std::ranges::count(rim, next)) break;
        rim.push_back(next);
        vertex = BVP_VERTEX_findOppositeVertexOfEdge(vertex, next);
    }
    return rim;
}

// The smooth chain is enough for round holes and slots with round ends. At a square corner it
// stops, so a solid is followed over its corners and an open sheet gives the border that holds the
// edge. If no border does, the open chain is returned. The start edge is in every result, on which
// FindRimOfOpening relies.
BV_list rim_from(BV_ENTITY_t edge) {
    const BV_list smooth = tangent_edges(edge);
    if (is_closed(smooth)) return smooth;
    const BV_ENTITY_t body = BV_EDGE_ask_body(edge);
    if (BV_BODY_ask_type(body) == BV_BODY_TYPE::solid) return rim_on_solid(edge);
    for (const BV_list& border : BV_BODY_find_laminar_edges(body))
        if (std::ranges::count(border, edge)) return border;
    return smooth;
}

// ---- its form -----------------------------------------------------------------------------------------------------

struct RimForm {
    std::optional<CircleFit> circle;
    std::optional<PlaneFit> plane; // through the middle of a rim that is curved with its sheet
    bool closed = false;
    bool straight_span = false; // within a spline
    double length = 0, straight_length = 0;
    std::optional<Vector3> side; // the direction of the longest straight edge
};

// Looks at three neighbours at a time among 33 points, so a straight stretch of about a sixteenth
// of the edge is noticed. Other classes of curve are left to the line fit in rim_form_of.
bool has_straight_span(BV_ENTITY_t edge) {
    if (BV_ENTITY_ask_class(Owned(BVP_EDGE_ask_curve(edge))) != BV_CLASS::bcurve) return false;
    const std::vector<Point3> p = CurveEvaluator(edge).equal_points(33);
    for (std::size_t i = 0; i + 2 < p.size(); ++i)
        if (PNT3_is_colinear(p[i], p[i + 2], p[i + 1], BV_SESSION_ask_precision())) return true;
    return false;
}

// The rim bends with its sheet. What is straight or round in the plane that fits it best counts as such.
RimForm rim_form_of(const BV_list& rim) {
    RimForm form;
    form.closed = is_closed(rim);
    // The same number for each edge, so that the points of edge i start at 9 * i, where the line
    // fit below picks them up.
    constexpr int of_each = 9;
    std::vector<Point3> points;
    for (const BV_ENTITY_t edge : rim) {
        const std::vector<Point3> own = CurveEvaluator(edge).equal_points(of_each);
        points.insert(points.end(), own.begin(), own.end());
    }
    form.plane = LSFIT_plane_to_points(points);
    const double bent = form.plane ? form.plane->deviation / 4 : 0; // as far as the plane leans from the opening's axis
    // Flattens the points into the plane, so that the line and circle fits do not see the bend of
    // the sheet. The lengths below are still those of the real edges.
    if (const auto& plane = form.plane)
        for (Point3& p : points) p = p - plane->normal * dot(p - plane->origin, plane->normal);

    double longest = 0;
    for (std::size_t i = 0; i < rim.size(); ++i) {
        const double length = BVP_EDGE_GetLength(rim[i]);
        form.length += length;
        const auto line = LSFIT_line_to_points_3d(std::span(points).subspan(of_each * i, of_each));
        // `bent` widens the tolerance with the bend: a plane deviation of 0.0004 adds 0.0001. An
        // edge without a fitted line counts as curved.
        if (!line || line->deviation >= fine / 2 + bent) {
            form.straight_span = form.straight_span || has_straight_span(rim[i]);
            continue;
        }
        form.straight_length += length;
        // The margin lets the first of nearly equal sides win, so that rounding does not choose
        // the direction.
        if (length > longest + fine) longest = length, form.side = line->direction;
    }
    // An open arc may fit a circle just as well, but only a closed rim counts as round.
    if (const auto circle = LSFIT_circle_to_points_3d(points); form.closed && circle && circle->deviation < fine + bent)
        form.circle = circle;
    return form;
}

// Both ways along a line are as good. The one that goes with the axes of the part is the same for all openings.
Vector3 forwards(const Vector3& v) {
    // The component with the largest size decides the sign: (0.1, 0, -0.9) is turned round. The
    // margin gives ties to the earlier component, so (-0.7, 0.7, 0) goes by its x and becomes
    // (0.7, -0.7, 0).
    double largest = v.x;
    for (const double c : {v.y, v.z})
        if (std::abs(c) > std::abs(largest) + 1e-6) largest = c;
    return largest < 0 ? -v : v;
}
// x along its length, z through the sheet.
AlignedBox box_of(const BV_list& rim, const RimForm& form) {
    const BV_oriented_box rough = BV_TOPOL_find_nabox(rim);
    const Vector3 size = rough.high - rough.low;
    std::array<std::pair<double, Vector3>, 3> by_size{
        {{size.x, rough.axes.x}, {size.y, rough.axes.y}, {size.z, rough.axes.z}}};
    // Longest first: the last is taken as the way through the sheet when neither circle nor plane
    // was fitted, the first as the length when no edge is straight.
    std::ranges::stable_sort(by_size, std::greater{}, [](const auto& a) { return a.first; });
    const Vector3 z = forwards(form.circle ? form.circle->normal : form.plane ? form.plane->normal : by_size[2].second);
    tag_list edges = each(rim, pxlook);
    const auto along = [&](const Vector3& x) {
        return DIEDES_UTILS_ask_bounding_box_aligned(edges, MTX3_init_y_z(cross(z, x), z));
    };
    // A circle has no length to follow, so any x across its axis will do.
    const AlignedBox box = along(form.circle ? MTX3_init_z(z).x : forwards(form.side.value_or(by_size[0].second)));
    // The longest straight edge need not run along the longer side of the box. If y comes out
    // longer, as in 10 by 20, the box is made again with y as x. The margin keeps squares from
    // being turned.
    return box.lengths.y <= box.lengths.x + fine ? box : along(forwards(box.axes.y));
}

// Of the faces beside the edge, the one that the opening goes through comes first.
struct Beside {
    BV_ENTITY_t face;
    Vector3 normal;
};
// Sorted by how squarely each normal lies to the axis, whichever way it points. The border of an
// open sheet has one face only, so the second must be checked for; callers use the first
// unchecked.
std::vector<Beside> faces_beside(BV_ENTITY_t edge, const Point3& at, const Vector3& through) {
    std::vector<Beside> faces;
    for (const BV_ENTITY_t f : BV_EDGE_ask_faces(edge)) faces.push_back({f, BVP_FACE_evaluate_normal(f, at)});
    std::ranges::stable_sort(faces, std::greater{}, [&](const Beside& b) { return std::abs(dot(b.normal, through)); });
    return faces;
}

// Looks for the edge's fin in one of the loops of the face, and its sign gives the answer. An edge
// that is not on the face gives false.
bool runs_with_face(BV_ENTITY_t edge, BV_ENTITY_t face) { // which then lies on its left
    const BV_list loops = BV_FACE_ask_loops(face);
    const BV_list fins = BV_EDGE_ask_fins(edge);
    const auto own =
        std::ranges::find_if(fins, [&](BV_ENTITY_t fin) { return std::ranges::count(loops, BV_FIN_ask_loop(fin)); });
    return own != fins.end() && BV_FIN_is_positive(*own);
}

// A sheet lies within its border and round its openings: the area tells them apart that is gone round with the sheet on
// the left. What rises all along the border of a face makes that the floor of a pocket, which is an opening, too.
bool is_outline(const BV_list& rim, const Vector3& through) {
    // On a closed rim the sum does not depend on the origin; one on the rim keeps the numbers
    // small.
    const Point3 origin = CurveEvaluator(rim[0]).ends().start;
    double area = 0, rise = 0;
    for (const BV_ENTITY_t edge : rim) {
        const CurveEvaluator course(edge);
        const double middle = course.parameter_at(course.length() / 2);
        const std::vector<Beside> faces = faces_beside(edge, course.at(middle).point, through);
        const double sense = runs_with_face(edge, faces[0].face) ? 1 : -1;
        std::vector<Point3> points = course.equal_points(17);
        // A closed edge gives its start once, so it is added again for the last chord to count.
        if (course.closed(fine)) points.push_back(points[0]);
        // Sums twice the area, each chord signed by its sense and by the side to which the face
        // looks. A unit square with the sheet inside gives +2, and the same square as a hole gives
        // -2.
        for (std::size_t i = 1; i < points.size(); ++i)
            area += dot(cross(points[i - 1] - origin, points[i] - origin), through) *
                    std::copysign(sense, sense * dot(faces[0].normal, through));
        // Normal x tangent points into the face. A wall that looks the same way rises from the
        // face and adds to `rise`; the outer wall of a sheet looks away and takes from it.
        // Weighting by length lets the long edges decide.
        if (faces.size() > 1)
            rise += course.length() * sense * dot(cross(faces[0].normal, course.tangent(middle)), faces[1].normal);
    }
    return area > 0 && rise <= 0;
}

// Leaves out the edges across which the face runs on with less than a 45 degree bend, as they
// border no opening.
BV_list sharp_edges(BV_ENTITY_t face) {
    return those(BV_FACE_ask_edges(face), [](BV_ENTITY_t e) { return !BV_EDGE_is_smooth(e, 45 * degrees); });
}

std::string complaint_without_opening(int kind) {
    return kind == Kind::measurement_hole   ? "Invalid Input"
           : kind == Kind::measurement_slot ? "Invalid slot type."
                                            : "";
}
void judge(WELDPT_opening& opening, int kind, const RimForm& form, bool is_meant) {
    // Straight stretches within a spline make a slot only when a slot is being measured; for other
    // kinds it takes a whole straight edge.
    const bool by_spans = kind == Kind::measurement_slot && form.straight_span;
    opening.is_slot = by_spans || (form.side && !form.circle);
    if (kind == Kind::measurement_hole && opening.is_slot) {
        const double curved = form.length - form.straight_length;
        // With round ends of radius r and sides of length L the ratio is pi * r / L, so the limit
        // is L = 2r. For r = 5, sides of 4 give 3.9, nearly round; sides of 20 give 0.79, a slot.
        // A slot without spans has a straight edge, so the divisor is not zero here.
        const bool nearly_round = form.closed && curved / form.straight_length > std::numbers::pi / 2;
        opening.is_slot = !nearly_round;
        opening.complaint = nearly_round ? "Invalid hole type." : "Invalid Input";
    } else if (kind == Kind::measurement_slot && !opening.is_slot && is_meant)
        opening.complaint = "Invalid slot type.";
    // Whatever is no slot counts as a hole, even if no circle fits it.
    opening.is_hole = !opening.is_slot;
}
} // namespace

RimOfOpening Weld::FindRimOfOpening(BV_ENTITY_t face, const Point3& p,
                                    const std::function<bool(const RimOfOpening&)>& may_be_it) {
    // Tries the rim of the nearest sharp edge, and if that is refused, strikes out its edges and
    // goes on with the nearest one left. The rim holds the edge it started from, so the list
    // shrinks each time.
    for (BV_list edges = sharp_edges(face); !edges.empty();) {
        const BV_list rim = rim_from(BV_range(edges, p).a.entity);
        const AlignedBox box = box_of(rim, rim_form_of(rim));
        const Vector3 across = box.axes.x * box.lengths.x + box.axes.y * box.lengths.y + box.axes.z * box.lengths.z;
        const RimOfOpening found{rim, box.corner + across / 2, box.axes.z};
        // The caller's test comes last, so that it sees only closed rims of openings.
        if (is_closed(rim) && !is_outline(rim, box.axes.z) && (!may_be_it || may_be_it(found))) return found;
        std::erase_if(edges, [&](BV_ENTITY_t e) { return std::ranges::count(rim, e); });
    }
    return {};
}

// In metres and in the space of the body. Zero, meaning no move, for kinds that do not sit over a
// hole, without a face or opening, and for points too far from the axis.
Vector3 Weld::WayOntoSheet(int kind, BV_ENTITY_t face, const Point3& p) {
    if (!Is(kind, Trait::over_hole) || face == BV_ENTITY_null) return {};
    const RimOfOpening hole = FindRimOfOpening(face, p);
    if (hole.edges.empty() || InOpening(p - hole.centre, hole.axis).beside > FindingTolerance()) return {};
    constexpr double middle_of_seat = 1.5;
    // The rim point nearest to the centre gives the direction and the inner radius; what runs
    // along the axis is taken out. With a radius of 0.005 the way is 0.0075, half a radius outside
    // the rim.
    const Vector3 to_rim = BV_range(hole.edges, hole.centre).a.point - hole.centre;
    return (to_rim - hole.axis * dot(to_rim, hole.axis)) * middle_of_seat;
}
// The occurrence turns the way into the assembly, then the scale brings metres to the units of the
// root part: 0.0075 becomes 7.5 in millimetres.
static Point3 moved_beside(tag_t face, const Vector3& way, const Point3& shown) {
    return shown + Math::apply(OCC_ask_place(face), way) * scale_of(CONTEXT_ask_root_part()).to_part;
}
Point3 Weld::PlaceOnSheet(int kind, tag_t face, const Point3& shown) {
    return moved_beside(face, WayOntoSheet(kind, PX_ask_ptag_of_ky_eid(face), InSpaceOf(face, shown)), shown);
}
// Returns the place unchanged if the kind needs no hole, the face has no body or no opening
// qualifies.
Point3 Weld::PlaceOverHole(int kind, tag_t face, const Point3& shown, const IsFreeHole& is_free) {
    const BV_ENTITY_t sheet = Is(kind, Trait::over_hole) ? PX_ask_ptag_of_ky_eid(face) : BV_ENTITY_null;
    if (sheet == BV_ENTITY_null) return shown;
    const Point3 p = InSpaceOf(face, shown);
    // Moves sideways only: the height along the axis stays as it was.
    const auto place_over = [&](const RimOfOpening& hole) {
        const Vector3 way = hole.centre - p;
        return moved_beside(face, way - hole.axis * dot(way, hole.axis), shown);
    };
    const RimOfOpening hole = FindRimOfOpening(sheet, p, [&](const RimOfOpening& r) {
        if (BV_range(sheet, r.centre).distance < fine) return false; // the floor of a pocket
        // Within the inner radius the point already belongs to this hole, and `is_free` is not
        // asked. With a radius of 5, a point 3 from the axis is taken at once, one 8 away only if
        // the middle is free.
        return InOpening(p - r.centre, r.axis).beside < BV_range(r.edges, r.centre).distance || is_free(place_over(r));
    });
    return hole.edges.empty() ? shown : place_over(hole);
}

WELDPT_opening WELDPT_is_creating_on_slot_or_hole(int kind, const WELDPT_face_set_info_s& sheets, const Point3& p) {
    // Early returns hand this back with the given point as centre and neither flag set.
    WELDPT_opening opening{.centre = p};
    const auto sheet = FindNearestSheet(sheets, p);
    if (!sheet) return opening;
    const double to_part = scale_of(sheet->face).to_part;
    // From metres at the source to our units, with any scale of the way. The tolerance on
    // `sheet->distance` needs it, as that is measured in our space.
    const double to_ours = to_part * length(Math::apply(sheet->way, Vector3{1, 0, 0}));
    const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(sheet->face);

    const BV_list sharp = sharp_edges(face);
    if (sharp.empty()) return opening;
    // Back through the way first, then to metres: the way works in the units of the part, the rim
    // in metres.
    const BV_range_r edge = BV_range(sharp, Math::apply(Math::inverse(sheet->way), p) * (1 / to_part));
    const bool on_edge = edge.distance <= fine, on_face = sheet->distance <= fine * to_ours;

    const BV_list rim = rim_from(edge.a.entity);
    const RimForm form = rim_form_of(rim);
    const AlignedBox box = box_of(rim, form);
    const bool is_disc = kind == Kind::measurement_stud && form.circle; // a stud is measured round its top
    // Beside a border there is no opening. A complaint is made only if the point lies on the sheet
    // or its edge.
    if (!is_disc && is_outline(rim, box.axes.z)) {
        if (on_edge || on_face) opening.complaint = complaint_without_opening(kind);
        return opening;
    }
    const Vector3 across = box.axes.x * box.lengths.x + box.axes.y * box.lengths.y + box.axes.z * box.lengths.z;
    // The scale goes first here, in the reverse order of the way in.
    const Point3 centre = Math::apply(sheet->way, (box.corner + across / 2) * to_part);
    opening.size1 = (form.circle ? 2 * form.circle->radius : box.lengths.x) * to_ours;
    opening.size2 = (form.circle ? 2 * form.circle->radius : box.lengths.y) * to_ours;
    // A place that was picked in a hole has no face below.
    const bool is_meant = on_edge || on_face || distance(p, centre) < opening.size1 / 2;
    Matrix3 rough;
    // At an edge that counts as smooth up to 80 degrees, the axes of the box are not used and the
    // centre stays at the point.
    if (!BV_EDGE_is_smooth(edge.a.entity, 80 * degrees)) {
        rough = {turned(sheet->way, box.axes.x), turned(sheet->way, box.axes.y), turned(sheet->way, box.axes.z)};
        if (is_meant) opening.centre = centre;
    }
    // Over 60 degrees between the face's normal and the axis of the opening: the nearest face is
    // the wall, not the sheet.
    const bool on_wall = std::abs(dot(sheet->normal, turned(sheet->way, box.axes.z))) < 0.5;
    // On an edge or a wall, or off the sheet, the nearest normal may not be that of the sheet.
    // Then the face beside the edge that lies most squarely to the axis gives it.
    const Vector3 z = on_face && !on_edge && !on_wall
                          ? sheet->normal
                          : turned(sheet->way, faces_beside(edge.a.entity, edge.a.point, box.axes.z)[0].normal);
    // With z along x the cross product would vanish, so any axes round z are taken.
    opening.axes = VEC3_is_parallel(z, rough.x, 1e-6) ? MTX3_init_z(z) : MTX3_init_y_z(cross(z, rough.x), z);
    judge(opening, kind, form, is_meant);
    return opening;
}
