// Questions about faces.
#include "weld/geometry/face_queries.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include <algorithm>

using KYR::Join::RangeHit;

// Answers questions about distance, curvature, neighbours and extent of faces and bodies. The
// range query works on tags and the side test builds on it; the others go to the kernel, which has
// its own units, so the projection scales its lengths on the way in and out. The sheet query and
// the box stay in kernel units.
std::optional<RangeHit> FILLWELD_range_point_and_face_set(const Point3& p, tag_span faces, double max_distance) {
    std::vector<tag_t> seen(faces.begin(), faces.end());
    for (tag_t& f : seen) // what belongs to the work part is asked in its space
        if (const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(f);
            PART_ask_part_of_object(own) == CONTEXT_ask_work_part())
            f = own;
    std::optional<RangeHit> hit = KYR::Join::RangeArrayOccurrences(p, seen, max_distance);
    // The hit names an entry of `seen`, which may be a prototype. Both lists run in step, so its
    // index finds the tag the caller gave.
    if (hit) hit->entity = faces[std::ranges::find(seen, hit->entity) - seen.begin()];
    return hit;
}

PointNormal FILLWELD_ask_sheet_normal_and_point(BV_ENTITY_t sheet, const Point3& p) {
    const auto hit = FaceFinder(sheet).nearest(p);
    if (!hit) ERROR_raise(670156, "FILLWELD_ask_sheet_normal_and_point: Could not project point to face.");
    return {hit->point, hit->normal};
}

std::optional<FILLWELD_projection> FILLWELD_project_point_along_direction(const Point3& p, const Vector3& direction,
                                                                          BV_span bodies, double max_distance) {
    if (bodies.empty()) return {};
    const PART_scale scale = pxsfac();
    const Point3 from = p * scale.to_kernel;
    const FaceFinder faces(bodies);
    if (const auto hits = faces.ray(from, direction); !hits.empty())
        return FILLWELD_projection{hits[0].point * scale.to_part, hits[0].distance * scale.to_part, hits[0].normal};
    // The second attempt measures from a short segment through the point, so `distance` is then
    // the gap between segment and body, not a way along the direction. A gap equal to
    // `max_distance` no longer counts.
    if (max_distance <= 0) return {};
    Vector3 way = direction;
    VEC3_unitize(way);
    const double reach = 0.1; // to either side
    const BV_ENTITY_t line = BVP_BCURVE_create_line_segment(from - way * reach, from + way * reach);
    const BV_range_r near = BV_range(bodies, line);
    BV_ENTITY_delete(line);
    if (!near || near.distance * scale.to_part >= max_distance) return {};
    return FILLWELD_projection{near.a.point * scale.to_part, near.distance * scale.to_part,
                               faces.nearest(near.a.point)->normal};
}

bool FILLWELD_is_face_radius_greater(tag_t face, double radius) {
    const BV_ENTITY_t kernel = PX_ask_ptag_of_ky_eid(face);
    if (BVP_FACE_is_planar(kernel)) return true;
    const auto [u, v] = BV_FACE_find_uvbox(kernel);
    const auto radii = MODL_ask_face_props(face, u.middle(), v.middle()).radii;
    // A radius of 0 counts as flat, and the sign does not matter. Radii of 5 and 0 pass a limit of
    // 3 but not one of 5.
    return std::ranges::all_of(radii, [&](double r) { return r == 0 || std::abs(r) > radius; });
}

bool FILLWELD_is_face_on_positive_side(const Vector3& a, const Point3& p, const Vector3& b, tag_t face) {
    Vector3 n = cross(a, b);
    VEC3_unitize(n);
    const double step = 1e-3 * pxsfac().to_part;
    const auto away = [&](const Point3& from) {
        const auto hit = FILLWELD_range_point_and_face_set(from, {&face, 1});
        return hit ? hit->distance : 1e300;
    };
    // A face 2 units off on the positive side is nearer from p + n * step than from p - n * step.
    // Equal distances, as when neither point gets a hit, give false.
    return away(p - n * step) > away(p + n * step);
}

std::vector<tag_t> FILLWELD_ask_smoothly_connected_faces(tag_span faces, double angle) {
    std::vector<tag_t> region(faces.begin(), faces.end());
    // The list grows while it is walked, so neighbours of neighbours are reached too. An index
    // survives that growth, an iterator might not. Leaving out known faces is what ends the walk.
    for (std::size_t i = 0; i < region.size(); ++i) {
        const BV_ENTITY_t f = PX_ask_ptag_of_ky_eid(region[i]);
        for (const BV_ENTITY_t e : BV_FACE_ask_edges(f)) {
            const BV_ENTITY_t next = BVP_FACE_GetAdjacentFace(f, e);
            if (next == BV_ENTITY_null || !BV_EDGE_is_smooth(e, angle * degrees)) continue;
            if (const tag_t t = pxlook(next); !std::ranges::count(region, t)) region.push_back(t);
        }
    }
    return region;
}

// Where the assembly shows it, in metres.
static Matrix4 placement(tag_t occurrence) {
    if (!OCC_is_occurrence(occurrence)) return {};
    Matrix4 m = OCC_ask_transform_of_occurrence(occurrence);
    const double part =
                     PART_ask_bv_scale_factors(PART_ask_part_of_object(OCC_ask_prototype_of_occ(occurrence))).to_kernel,
                 root = PART_ask_bv_scale_factors(PART_ask_part_of_object(occurrence)).to_kernel;
    // The kernel's coordinates are scaled already, so the rotation needs root / part, but the
    // translation, at every fourth place, root alone. For an inch part in a millimetre assembly, a
    // factor of 25.4 in the matrix times 0.001 / 0.0254 becomes 1.
    for (int i = 0; i < 12; ++i) m.m[i] *= i % 4 == 3 ? root : root / part;
    return m;
}
BV_oriented_box FILLWELD_ask_nabox_of_topols(tag_span entities) {
    BV_list topols, places;
    for (const tag_t t : entities) {
        topols.push_back(PX_ask_ptag_of_ky_eid(t));
        places.push_back(BV_TRANSF_create(placement(t)));
    }
    const BV_oriented_box box = BV_TOPOL_find_nabox(topols, places);
    // The transforms were made here and have to go; the topology belongs to the parts and stays.
    BV_ENTITY_delete(places);
    return box;
}
