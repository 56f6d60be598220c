// From a point to the face that carries it, and from a normal to axes.
#include "weld/kinds/mark/orientation.h"
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "host/kernel/topology.h"
#include "weld/base/plates/nearest.h"
#include "weld/base/plates/pile.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

namespace KYR::Weld {
// Finds the face under a point and makes the axes of a mark from its normal. Callers speak in the
// space of the work part; searches among components run in that of the displayed assembly, and
// their results are brought back. For an existing point the face comes from what the point was
// built on, and for a point without such a face from a search through the assembly.
static Point3 in_assembly(const Point3& p) { return CONTEXT_adjust_point(CONTEXT_WORK_PART, p, CONTEXT_ABSOLUTE); }
Point3 InWorkPart(const Point3& p) { return CONTEXT_adjust_point(CONTEXT_ABSOLUTE, p, CONTEXT_WORK_PART); }
Vector3 InWorkPart(const Vector3& v) { return CONTEXT_adjust_direction(CONTEXT_ABSOLUTE, v, CONTEXT_WORK_PART); }

std::optional<Join::RangeHit> NearestFace(const Point3& p, tag_span faces) {
    // Without occurrences the faces share the space of the point, and no conversion is needed.
    if (std::ranges::none_of(faces, OCC_is_occurrence)) return Join::RangeArrayOccurrences(p, faces);
    auto hit = Join::RangeArrayOccurrences(in_assembly(p), DIEDES_UTILS_OCC_convert_tags(faces));
    if (!hit) return {};
    hit->point = CONTEXT_adjust_point(CONTEXT_ABSOLUTE, hit->point, CONTEXT_WORK_PART);
    // The distance is measured anew between the points in the work part, since the search measured
    // it in the assembly. The point has to be brought back first.
    return Join::RangeHit{distance(p, hit->point), hit->entity, InWorkPart(hit->normal), hit->point};
}
template <class Place> static Point3 place_at_hole(int kind, tag_span faces, const Point3& p, const Place& place) {
    // A kind that does not sit over a hole keeps its point, and so does one for which no face is
    // found.
    const auto hit = Is(kind, Trait::over_hole) ? NearestFace(p, faces) : std::nullopt;
    return hit ? InWorkPart(place(DIEDES_UTILS_OCC_ask_occ_of_tag(hit->entity), in_assembly(p))) : p;
}
Point3 PlaceOnSheet(int kind, tag_span faces, const Point3& p) {
    return place_at_hole(kind, faces, p, [&](tag_t face, const Point3& at) { return PlaceOnSheet(kind, face, at); });
}
Point3 PlaceOverHole(int kind, tag_span faces, const Point3& p, const IsFreeHole& is_free) {
    return place_at_hole(kind, faces, p,
                         [&](tag_t face, const Point3& at) { return PlaceOverHole(kind, face, at, is_free); });
}
Seat SeatOn(int kind, std::span<const tag_list> panels, const Point3& p) {
    std::vector<Point3> beside_holes;
    for (const tag_list& panel : panels)
        if (const Point3 beside = PlaceOnSheet(kind, panel, p); distance(beside, p) > 0) beside_holes.push_back(beside);
    const auto is_touched = [](const Point3& at, const tag_list& panel) {
        const auto hit = NearestFace(at, panel);
        // The first face of the panel gives the scale for the tolerance, and is read only after a
        // hit.
        return hit && hit->distance <= fine * scale_of(panel[0]).to_part;
    };
    const Point3 place = PlaceOnMost(p, beside_holes, [&](const Point3& at) {
        return std::ranges::count_if(panels, [&](const tag_list& panel) { return is_touched(at, panel); });
    });
    return {place, static_cast<int>(beside_holes.size())};
}
std::optional<PanelHit> NearestPanel(const Point3& p, std::span<const tag_list> face_sets, double tolerance) {
    std::optional<PanelHit> best;
    double least = HUGE_VAL;
    // The search ends at the first set nearer than the tolerance, and a later set must win by more
    // than the tolerance. With 0.1 and distances 5, 4.95, 3, 0.05 and 0 the best is in turn 0, 2
    // and 3: 4.95 gains too little, and the last is not looked at.
    for (std::size_t i = 0; i < face_sets.size() && least >= tolerance; ++i)
        if (const auto hit = NearestFace(p, face_sets[i]); hit && hit->distance < least - tolerance) {
            least = hit->distance;
            best = {static_cast<int>(i), hit->normal};
        }
    return best;
}
Matrix3 FrameFromNormal(const Vector3& normal, std::optional<Vector3> y_hint) {
    // A hint along the normal leaves no direction for Y. The tolerance is in degrees and is
    // compared as a sine.
    const bool usable = y_hint && !VEC3_is_parallel(normal, *y_hint, std::sin(TOLER_ask_angular_tol() * degrees));
    return usable ? MTX3_init_y_z(*y_hint, normal) : MTX3_init_z(normal);
}
std::optional<Vector3> DirectionOf(tag_t direction) {
    return OM::find(direction) ? std::optional(DIRR_ask_direction(direction)) : std::nullopt;
}
Matrix3 TurnedAboutZ(const Matrix3& m, double angle) {
    // No turn returns the very same axes, without rounding.
    if (angle == 0) return m;
    const Matrix3 r = MTX3_rot_about_axis(m.z, angle * degrees);
    return {turn(r, m.x), turn(r, m.y), m.z};
}

// ---- the face that carries a point --------------------------------------------------------------------------------

namespace {
struct Carrier {
    tag_t face = 0;
    std::optional<Vector3> edge_plane{}; // of a flat edge, such as that of a hole, in the part of the face
};

// Of the faces beside a flat edge the one that lies most nearly in its plane.
Carrier beside(tag_t edge) {
    const auto plane = CurveEvaluator(edge).plane_normal(scale_of(edge).tol());
    // An edge that is not flat names no face, and the point then counts as having no carrier.
    if (!plane) return {};
    Carrier best{0, plane};
    double least = 360;
    for (const BV_ENTITY_t f : BV_EDGE_ask_faces(PX_ask_ptag_of_ky_eid(edge)))
        if (const double a = DFM_abs_angle_between_vecs(PX_face_ask_normal_at_midpoint(pxlook(f)).normal, *plane);
            a < least) {
            least = a;
            best.face = pxlook(f);
        }
    return best;
}

Carrier carrier_of(tag_t point) {
    tag_t parent = point;
    // Climbs from the point towards the body it rests on: a smart object leads to its first
    // parent, a linked one to its source. A linked smart point on a face thus takes two steps.
    // Four steps bound the climb, and a parent of 0 ends it.
    for (int steps = 0; steps < 4 && parent && !OM::find_as<BODY_PIECE>(parent); ++steps) {
        const FEATURE_RECORD* maker = SO_is_so(parent) ? nullptr : MOD_UI_ask_frec_of_disp_entity(parent);
        const tag_list parents = SO_ask_parents(parent);
        parent = DIEDES_UTILS_OCC_ask_prototype_of_tag(maker             ? VEXIL_map_link_geom_to_source(*maker, parent)
                                                       : parents.empty() ? 0
                                                                         : parents[0]);
    }
    // What was reached may have no counterpart in the kernel, and then carries nothing.
    if (PX_ask_ptag_of_ky_eid(parent) == BV_ENTITY_null) return {};
    return ES_solid_is_a_face(parent) ? Carrier{parent} : OM::find_as<EREF>(parent) ? beside(parent) : Carrier{};
}
} // namespace

std::optional<AxesOnFace> GetWeldPointMatrixForExistingPoint(tag_t point, tag_t y_direction) {
    const Point3 at = ES_ask_coordinates_of_point(point);
    const Carrier carrier = carrier_of(point);
    if (!carrier.face) return {};
    tag_list places{carrier.face}; // a face of another part counts where it is nearest
    if (!IsAtHome(carrier.face)) places = OCC_ask_occurrences_of_entity(carrier.face);
    const auto hit = NearestFace(at, places);
    if (!hit) return {};
    Vector3 normal = hit->normal;
    if (carrier.edge_plane) {
        // The plane was taken in the part of the face, so for a component it goes through the
        // occurrence into the assembly, and from there into the work part.
        normal = OCC_is_occurrence(hit->entity) ? InWorkPart(OCC_transform_direction(hit->entity, *carrier.edge_plane))
                                                : *carrier.edge_plane;
        // The plane of an edge may point to either side; the face decides. With (0,0,-1) for the
        // edge and (0,0,1) for the face it is reversed.
        if (dot(normal, hit->normal) < 0) normal = -normal;
    }
    return AxesOnFace{FrameFromNormal(normal, DirectionOf(y_direction)), hit->entity};
}

std::vector<std::optional<AxesOnFace>> GetWeldPointMatrixForExistingPoints(tag_span points, tag_t y_direction) {
    const Candidates assembly;
    const PlateSearch plates(assembly, above_face);
    std::vector<std::optional<AxesOnFace>> out;
    for (const tag_t point : points) {
        // The entry is added first, found or not, so the answers stay in step with the points.
        if (out.emplace_back(GetWeldPointMatrixForExistingPoint(point, y_direction))) continue;
        const Point3 at = ES_ask_coordinates_of_point(point);
        const auto hit = plates.NearestFace(OCC_is_occurrence(point) ? at : in_assembly(at));
        // A face that is too far away leaves the entry empty.
        if (hit && IsWithinFindingTolerance(*hit))
            out.back() = {FrameFromNormal(InWorkPart(hit->normal), DirectionOf(y_direction)), hit->face};
    }
    return out;
}
} // namespace KYR::Weld
