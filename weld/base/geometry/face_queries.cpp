// Questions about faces.
#include "weld/base/geometry/face_queries.h"
#include "host/kernel/topology.h"
#include "host/math/angle.h"
#include "host/math/box_tree.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

using KYR::Join::RangeHit;

static tag_t as_asked(tag_t face) { // what belongs to the work part is asked in its space
    const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(face);
    return KYR::Weld::IsAtHome(own) ? own : face;
}

std::optional<RangeHit> FILLWELD_range_point_and_face_set(const Point3& p, tag_span faces, double max_distance) {
    tag_list seen(faces.size());
    std::ranges::transform(faces, seen.begin(), as_asked);
    std::optional<RangeHit> hit = KYR::Join::RangeArrayOccurrences(p, seen, max_distance);
    if (hit) hit->entity = faces[std::ranges::find(seen, hit->entity) - seen.begin()];
    return hit;
}

std::optional<FILLWELD_face_range> FILLWELD_range_point_and_face_set1(const Point3& p, tag_span faces,
                                                                      double max_distance) {
    const auto hit = FILLWELD_range_point_and_face_set(p, faces, max_distance);
    if (!hit) return {};
    const FaceHit on = MODL_ask_face_parm(as_asked(hit->entity), hit->point);
    const auto [u, v] = BV_FACE_find_uvbox(PX_ask_ptag_of_ky_eid(hit->entity));
    return FILLWELD_face_range{*hit, {(on.u - u.low) / (u.high - u.low), (on.v - v.low) / (v.high - v.low)}};
}

PointNormal FILLWELD_ask_sheet_normal_and_point(BV_ENTITY_t sheet, const Point3& p) {
    const auto hit = FaceFinder(sheet).nearest(p);
    if (!hit)
        ERROR_raise(Fault::wrong_argument,
                    ERROR_for_log("FILLWELD_ask_sheet_normal_and_point: Could not project point to face."));
    return {hit->point, hit->normal};
}

std::optional<KYR::Weld::Projection> KYR::Weld::ProjectAlong(const Point3& p, const Vector3& direction, BV_span bodies,
                                                             double max_distance) {
    if (bodies.empty()) return {};
    const FaceFinder faces(bodies);
    std::optional<FaceHit> first;
    for (const Vector3& way : {direction, -direction})
        if (const auto hits = faces.ray(p, way); !hits.empty() && (!first || hits[0].distance < first->distance))
            first = hits[0];
    if (first) return Projection{first->point, first->distance, first->normal};
    if (max_distance <= 0) return {};
    const Vector3 way = unit(direction);
    const double reach = 0.1; // to either side
    const Owned line(BVP_BCURVE_create_line_segment(p - way * reach, p + way * reach));
    const BV_range_r near = BV_range(bodies, line.get());
    if (!near || near.distance >= max_distance) return {};
    return Projection{near.a.point, near.distance, faces.nearest(near.a.point)->normal};
}

constexpr double square_on = 15; // degrees between a ray and the normal of a face through which it leaves

tag_t FILLWELD_ray_hits_facing_face(tag_t body, tag_span faces, const Point3& p, const Vector3& direction,
                                    tag_t excluded) {
    for (const RayHit& hit : INT_ray_body(p, direction, {&body, 1}))
        if (hit.face != excluded && (faces.empty() || std::ranges::count(faces, hit.face)) &&
            VEC3_angle_with_sense(hit.normal, direction) < square_on)
            return hit.face;
    return 0;
}

namespace {
constexpr double parallel_flanges = 7; // degrees

tag_t outer_face(const RangeHit& inner, tag_span faces) {
    const tag_t body = ES_solid_ask_body(inner.entity);
    if (BV_BODY_ask_type(PX_ask_ptag_of_ky_eid(body)) == BV_BODY_TYPE::sheet) return inner.entity;
    if (const tag_t outer = FILLWELD_ray_hits_facing_face(body, faces, inner.point, -inner.normal, inner.entity))
        return outer;
    // From a point on the rim the ray may pass by the other side.
    const PointNormal middle = PX_face_ask_normal_at_midpoint(inner.entity);
    if (!FILLWELD_range_array_occurrences(middle.point, {&inner.entity, 1}, scale_of(inner.entity).tol())) return 0;
    return FILLWELD_ray_hits_facing_face(body, faces, middle.point, -middle.normal, inner.entity);
}

// Two outer faces have both sheets between them, while inner ones are sunk into each other a little at most.
bool are_outer_faces(const RangeHit& a, const RangeHit& b) {
    if (dot(b.point - a.point, a.normal) > -scale_of(as_asked(a.entity)).tol()) return false;
    const tag_t other_side = outer_face(a, {});
    const auto between = other_side ? FILLWELD_range_array_occurrences(b.point, {&other_side, 1}) : std::nullopt;
    return between && between->distance < distance(a.point, b.point);
}

bool lie_on_each_other(const RangeHit& a, const RangeHit& b, const FILLWELD_facing_search& search) {
    const double angle = VEC3_angle_with_sense(a.normal, b.normal);
    if (!search.facing) return std::min(angle, 180 - angle) < parallel_flanges;
    if (180 - angle >= parallel_flanges) return false;
    const Vector3 across = b.point - a.point;
    if (length(across) > 0.75 * search.gap) return VEC3_angle_with_sense(across, a.normal) < parallel_flanges;
    return !are_outer_faces(a, b);
}

std::optional<std::array<RangeHit, 2>> inner_faces(const FILLWELD_flange& first, const FILLWELD_flange& second,
                                                   const std::array<Point3, 2>& at,
                                                   const FILLWELD_facing_search& search) {
    const std::vector<RangeHit> others = second.nearest(at[1], search.tries, 2 * search.gap);
    if (others.empty()) return {};
    for (const RangeHit& a : first.nearest(at[0], search.tries, 2 * search.gap))
        for (const RangeHit& b : others)
            if (lie_on_each_other(a, b, search)) return std::array{a, b};
    return {};
}

// 1 when the nearer wall of the block lies ahead, 0 when behind; -1 when the line does not pass through the block.
int side_of_nearer_wall(BV_ENTITY_t block, const Point3& metres, const Vector3& normal) {
    const std::vector<BV_pick> walls = BV_BODY_pick_faces(block, metres, normal);
    if (walls.size() != 2) return -1;
    return (std::abs(walls[0].t) < std::abs(walls[1].t) ? walls[0].t : walls[1].t) > 0;
}

} // namespace

FILLWELD_flange::FILLWELD_flange(tag_list faces) : m_faces(std::move(faces)) {
    for (const tag_t face : m_faces) {
        const tag_t asked = as_asked(face);
        const AlignedBox box = DIEDES_UTILS_ask_bounding_box_aligned({&asked, 1});
        const bool is_flat = BVP_FACE_is_planar(PX_ask_ptag_of_ky_eid(face));
        m_sides.push_back({FaceFinder(tag_span(&asked, 1)),
                           {box.corner, box.corner + box.lengths},
                           is_flat ? std::optional(PX_face_ask_normal_at_midpoint(asked).normal) : std::nullopt});
    }
}
FILLWELD_flange FILLWELD_flange::only(const std::function<bool(const Box3&)>& is_wanted) const {
    FILLWELD_flange some(tag_list{});
    for (std::size_t i = 0; i < m_faces.size(); ++i)
        if (is_wanted(m_sides[i].box)) {
            some.m_faces.push_back(m_faces[i]);
            some.m_sides.push_back(m_sides[i]);
        }
    return some;
}
std::vector<RangeHit> FILLWELD_flange::nearest(const Point3& p, int most, double max_distance) const {
    std::vector<RangeHit> hits;
    for (std::size_t i = 0; i < m_faces.size(); ++i)
        if (const auto hit = m_sides[i].finder.nearest(p, max_distance))
            hits.push_back({hit->distance, m_faces[i], hit->normal, hit->point});
    std::ranges::stable_sort(hits, {}, &RangeHit::distance);
    hits.resize(std::min(hits.size(), static_cast<std::size_t>(most)));
    return hits;
}
bool FILLWELD_flange::may_be_sheet_below(const Side& inner) const {
    return std::ranges::any_of(m_sides, [&](const Side& outer) {
        return !outer.plane || VEC3_angle_with_sense(*outer.plane, -*inner.plane) < square_on;
    });
}
bool FILLWELD_flange::may_lie_on(const FILLWELD_flange& other, double gap) const {
    const double near = 5 * gap + 1e-3; // each is looked for two gaps away from where they touch
    for (const Side& a : m_sides)
        for (const Side& b : other.m_sides) {
            if (squared_gap(a.box, b.box) > near * near) continue;
            if (!a.plane || !b.plane) return true;
            if (VEC3_angle_with_sense(*a.plane, -*b.plane) <= parallel_flanges &&
                (may_be_sheet_below(a) || other.may_be_sheet_below(b)))
                return true;
        }
    return false;
}

std::optional<FILLWELD_facing_pair> FILLWELD_find_facing_face_pair(const FILLWELD_flange& first,
                                                                   const FILLWELD_flange& second,
                                                                   const std::array<Point3, 2>& at,
                                                                   const FILLWELD_facing_search& search, int& side) {
    const auto inner = inner_faces(first, second, at, search);
    if (!inner || search.block == BV_ENTITY_null) return {};
    if (side == -1)
        side = side_of_nearer_wall(search.block, at[0] * scale_of(as_asked((*inner)[0].entity)).to_kernel,
                                   (*inner)[0].normal);
    const bool second_on_top = side == 1;
    const tag_t outer = outer_face((*inner)[second_on_top], second_on_top ? second.faces() : first.faces());
    if (!outer) return {};
    return FILLWELD_facing_pair{outer, (*inner)[!second_on_top].entity};
}

bool FILLWELD_is_face_radius_greater(tag_t face, double radius) {
    const BV_ENTITY_t kernel = PX_ask_ptag_of_ky_eid(face);
    if (BVP_FACE_is_planar(kernel)) return true;
    const auto [u, v] = BV_FACE_find_uvbox(kernel);
    const FaceProps middle = MODL_ask_face_props(face, u.middle(), v.middle());
    std::array<double, 2> radii = middle.radii;
    if (BV_ENTITY_ask_class(BV_FACE_ask_surf(kernel)) ==
        BV_CLASS::torus) // its own two: that of the ring, and that of the tube
        radii = {length(MODL_ask_face_props(face, u.middle(), 90 * degrees).du), length(middle.dv)};
    return std::ranges::all_of(radii, [&](double r) { return r == 0 || r > radius + EQ_ask_length_tolerance(); });
}

bool FILLWELD_is_face_on_positive_side(const Vector3& a, const Point3& p, const Vector3& b, tag_t face) {
    const Vector3 n = unit(cross(a, b));
    const double step = scale_of(as_asked(face)).mm(1);
    const auto away = [&](const Point3& from) {
        const auto hit = FILLWELD_range_point_and_face_set(from, {&face, 1});
        return hit ? hit->distance : 1e300;
    };
    return away(p - n * step) > away(p + n * step);
}

std::vector<tag_t> FILLWELD_ask_smoothly_connected_faces(tag_span faces, double angle) {
    std::vector<tag_t> region(faces.begin(), faces.end());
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

std::vector<tag_list> FILLWELD_divide_at_corners(tag_span faces) {
    constexpr double corner = 15 * degrees;
    const auto meet = [&](tag_t a, tag_t b, bool smoothly) {
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(a), other = PX_ask_ptag_of_ky_eid(b);
        return std::ranges::any_of(BV_FACE_ask_edges(face), [&](BV_ENTITY_t e) {
            return BVP_FACE_GetAdjacentFace(face, e) == other && BV_EDGE_is_smooth(e, corner) == smoothly;
        });
    };
    const auto any_meet = [&](const tag_list& some, const tag_list& others, bool smoothly) {
        return std::ranges::any_of(
            some, [&](tag_t a) { return std::ranges::any_of(others, [&](tag_t b) { return meet(a, b, smoothly); }); });
    };
    std::vector<tag_list> groups;
    for (tag_list left(faces.begin(), faces.end()); !left.empty();) {
        tag_list smooth{left[0]};
        left.erase(left.begin());
        for (std::size_t i = 0; i < smooth.size(); ++i)
            std::erase_if(left, [&, from = smooth[i]](tag_t face) {
                return meet(from, face, true) && (smooth.push_back(face), true);
            });
        auto group = std::ranges::find_if(groups, [&](const tag_list& g) { return !any_meet(smooth, g, false); });
        if (group == groups.end()) group = groups.emplace(group);
        group->insert(group->end(), smooth.begin(), smooth.end());
    }
    for (tag_list& group : groups)
        std::ranges::sort(group, {}, [&](tag_t face) { return std::ranges::find(faces, face) - faces.begin(); });
    return groups;
}

BV_oriented_box FILLWELD_ask_nabox_of_topols(tag_span entities) {
    BV_list topols, places;
    for (const tag_t t : entities) {
        topols.push_back(PX_ask_ptag_of_ky_eid(t));
        places.push_back(BV_TRANSF_create(OCC_ask_place(t)));
    }
    const BV_oriented_box box = BV_TOPOL_find_nabox(topols, places);
    BV_ENTITY_delete(places);
    return box;
}

std::optional<KYR::Join::RangeHit> FILLWELD_range_array_occurrences(const Point3& p, tag_span entities,
                                                                    double max_distance) {
    return KYR::Join::RangeArrayOccurrences(p, entities, max_distance);
}
Vector3 FILLWELD_ask_bv_face_normal(BV_ENTITY_t face, const Point3& metres) {
    return BVP_FACE_evaluate_normal(face, metres);
}
Vector3 FILLWELD_ask_face_normal_at_point(tag_t face, const Point3& p) { return MODL_ask_face_parm(face, p).normal; }

std::size_t KYR::Weld::ClosestPrincipalAxis(const Vector3& direction) {
    constexpr double alike = 0.01; // DEGREES
    const Matrix3 part;
    const double x = DFM_abs_angle_between_vecs(direction, part.x), y = DFM_abs_angle_between_vecs(direction, part.y),
                 z = DFM_abs_angle_between_vecs(direction, part.z);
    return x < y - alike && x < z - alike ? 0 : y < z - alike ? 1 : 2;
}
