// Stations, distances and cuts of chains; projections onto faces; sections as lists of curves.
#include "weld/kinds/point/chains.h"
#include "host/om/update.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/base/terms/work_place.h"
#include <algorithm>

using namespace KYR;

// ---- along curves -------------------------------------------------------------------------------------------------

int WELDPT_check_point_on_objects(const Point3& p, double tol, tag_span objects) {
    // Returns the first match in list order, which need not be the nearest object. The limit is
    // narrowed by the length tolerance, so a `tol` no larger than that matches nothing, not even
    // at distance 0.
    for (int i = 0; i < std::ssize(objects); ++i)
        if (const auto near = MIN_point_object(p, objects[i]); near && near->distance < tol - EQ_ask_length_tolerance())
            return i;
    return -1;
}

std::optional<double> WELDPT_ask_point_dist_on_section(const CurveEvaluator& chain, const Point3& p, double tol) {
    // Works through the closest point on the chain: its distance decides whether the point counts
    // as lying on it, and its parameter ends the measured length. A distance of exactly `tol` is
    // already too far.
    const CurveHit near = chain.closest(p);
    if (near.distance >= tol) return {};
    return chain.length(chain.first(), near.parameter);
}
std::optional<double> WELDPT_ask_point_dist_on_sc_section(tag_t section, const Point3& p) {
    const auto chain = WELDPT_ask_section_course(section);
    return chain ? WELDPT_ask_point_dist_on_section(*chain, p, scale_of(section).tol()) : std::nullopt;
}
WELDPT_section_point WELDPT_ask_sc_section_point(tag_t section, double distance) {
    const auto chain = WELDPT_ask_section_course(section);
    return chain ? WELDPT_ask_section_point(*chain, distance) : WELDPT_section_point{};
}

std::optional<LengthPoint> WELDPT_ask_curve_point_by_index(tag_t curve, int n, int i) {
    // Stations count from 0. On a curve 100 long with n = 5, station 2 lies at 2 * 100 / 4 = 50
    // and station 4 at the end. A single station is the start, which also avoids dividing by n - 1
    // = 0.
    if (!curve || i < 0 || i >= n) return {};
    return DIE_ADD_eval_at_arc_length(curve, n == 1 ? 0 : i * DIE_ADD_ask_arc_length(curve) / (n - 1));
}

std::vector<CurvePoint> WELDPT_intersect_curves_by_axis_planes(int axis, tag_span curves, bool first_plane_only,
                                                               double pitch, const Point3& first, const Point3& last) {
    if (axis < 1 || axis > 3 || curves.empty()) return {};
    const Matrix3 part;
    // A default Matrix3 supplies the axes of the part, and axis 1 to 3 picks one of them.
    const Vector3 normal = std::array{part.x, part.y, part.z}[axis - 1];
    // `way` is the signed distance from first to last along the normal, and the planes step in its
    // direction. The added tolerance makes a distance of about zero count as forward.
    const double way = dot(last - first, normal), step = way + EQ_ask_length_tolerance() > 0 ? pitch : -pitch;
    // A pitch near zero also falls back to one plane, as it would otherwise divide the distance
    // below.
    const bool only_one = first_plane_only || pitch < EQ_ask_length_tolerance();
    // For a distance of 9.5 against the normal and a pitch of 4, this is trunc(10 / 4) + 1 = 3
    // planes, at 0, -4 and -8. Rounding up to a whole unit first keeps the last plane when the
    // distance falls just short of a multiple of the pitch.
    const double planes = only_one ? 1 : std::trunc(std::ceil(std::abs(way)) / pitch) + 1;
    std::vector<CurvePoint> cuts;
    for (int i = 0; i < planes; ++i)
        for (const CurvePoint& cut : FILLWELD_intersect_curves_with_plane(first + normal * (i * step), normal, curves,
                                                                          scale_of(curves[0]).tol()))
            cuts.push_back(cut);
    return cuts;
}

double WELDPT_round_to_nice_value(double value, double tol) {
    const auto fits = [&](double candidate) { return std::abs(value - candidate) <= tol; };
    // `next` is the whole number reached once the tolerance is added. For 2.99 within 0.02,
    // `whole` is 2 and none of its quarters fit, but `next` is 3 and does.
    const double whole = std::trunc(value), next = std::trunc(std::trunc((value + tol) * 10) / 10);
    for (const double part : {0., 0.25, 0.5, 0.75})
        if (fits(whole + part)) return whole + part;
    // Order is preference: quarters are tried before tenths, and the first fit wins even if a
    // later one is nearer. 7.22 within 0.05 becomes 7.25, not 7.2.
    for (const double part : {0., 0.25, 0.5, 0.75, 0.1, 0.2, 0.3, 0.4, 0.6, 0.7, 0.8, 0.9})
        if (fits(next + part)) return next + part;
    return value;
}

// ---- on faces -----------------------------------------------------------------------------------------------------

bool WELDPT__check_curve_in_face(double tol, tag_t curve, tag_t face) {
    constexpr int stations = 11, enough = 2;
    int on_face = 0;
    // The end stations are left out, so a curve that merely touches the face with its ends does
    // not count. Null tags are tested here because a null curve yields no station to dereference.
    // The loop stops at the second hit.
    for (int i = 1; curve && face && i < stations - 1 && on_face < enough; ++i)
        if (WELDPT_check_point_on_objects(WELDPT_ask_curve_point_by_index(curve, stations, i)->point, tol,
                                          {&face, 1}) >= 0)
            ++on_face;
    return on_face == enough;
}

bool WELDPT_ask_offset_face_flip_flag(tag_span faces, const Point3& p, Vector3 direction) {
    // Also guards faces[0], which supplies the tolerance below.
    if (faces.empty()) return false;
    VEC3_unitize(direction);
    // Looks from 100 tolerances ahead of the point and as far behind it, which is 1 unit at a
    // tolerance of 0.01. Feet on both sides or on neither give false.
    const Vector3 step = direction * (100 * scale_of(faces[0]).tol());
    const FaceFinder finder(faces);
    return finder.feet(p + step).empty() && !finder.feet(p - step).empty();
}

std::optional<Point3> WELDPT__project_point(const Point3& p, WeldJA::WeldProjectionMethod method,
                                            const Vector3& direction, tag_t target) {
    using enum WeldJA::WeldProjectionMethod;
    const tag_t body = ES_solid_ask_body(target);
    const bool is_face = ES_solid_is_a_face(target);
    // Accepts a face or a body itself. An edge, for instance, has a body but is neither, and gives
    // nothing.
    if (!body || (!is_face && body != target)) return {};
    // Stays zero unless the method supplies a direction, and the length test below then returns
    // nothing. That covers other methods as well as the normal of a target that is a body.
    Vector3 way = method == AlongVector ? direction : Vector3{};
    if (const auto near = method == FaceNormal && is_face ? FaceFinder({&target, 1}).nearest(p) : std::nullopt)
        way = -near->normal;
    if (VEC3_unitize(way) <= EQ_ask_length_tolerance()) return {};
    // The ray is shot at the whole body even when the target is a face, so the hit may lie on
    // another of its faces.
    const auto hits = INT_ray_body(p, way, {&body, 1}, 1);
    return hits.empty() ? std::nullopt : std::optional(hits[0].point);
}

// ---- sections -----------------------------------------------------------------------------------------------------

std::optional<CurveEvaluator> WELDPT_ask_section_course(tag_t t) {
    // Loops that are mere points are passed over, so the course is that of the first loop with
    // curves.
    if (const auto* section = OM::find_as<SC_section>(t))
        for (const SC_loop& loop : section->AskLoops().all)
            if (!loop.IsPoint()) return loop.AskCourse();
    return {};
}
tag_list WELDPT_ask_sc_tag_entities(tag_t t) {
    const auto* picks = OM::find_as<SC_base>(t);
    return picks ? picks->AskKyEids() : tag_list{};
}
tag_t WELDPT_create_section(tag_span curves) {
    if (curves.empty()) return 0;
    std::vector<SC_rule> rules;
    for (const tag_t& curve : curves) {
        // The prototype is looked up just to tell edges from curves. The rule gets the tag as it
        // was passed in, so the section refers to the occurrence.
        const bool is_edge = OM::find_as<EREF>(DIEDES_UTILS_OCC_ask_prototype_of_tag(curve));
        rules.push_back(is_edge ? SC_edge_rule({&curve, 1}) : SC_curve_rule({&curve, 1}));
    }
    SC_section* section = SC_sectionFactory::object(Weld::PartAtWork());
    section->ReplaceRules(rules);
    return section->ask_tag();
}
tag_t WELDPT_copy_section(tag_t t) {
    const auto* picks = OM::find_as<SC_base>(t);
    // Empty picks are turned away before copying, so no empty section is left in the work part.
    return picks && !picks->AskEntities().empty() ? picks->Copy(Weld::PartAtWork())->ask_tag() : 0;
}

WELDPT_offset_curves WELDPT__offset_sections_to_curves(const OCF_data& data) {
    WELDPT_offset_curves made;
    // Sections and single offsets can each be left out. Every remaining curve becomes a new
    // object, which the caller has to use or delete.
    for (const OCF_section& s : data.sections) {
        if (s.kind == OCF_kind::left_out) continue;
        made.closed = s.section && OCF_section_is_closed(*s.section);
        for (const OCF_offset& offset : s.offsets)
            for (const BV_ENTITY_t curve : offset.curves)
                if (offset.kind != OCF_kind::left_out && curve != BV_ENTITY_null)
                    made.curves.push_back(kfp_bv_edge(curve));
    }
    return made;
}
tag_t WELDPT_section_of_offset_curves_in_faces(const OCF_data* data) {
    if (!data) return 0;
    // Without faces no curve can lie in one, so all the new curves are logged for deletion and the
    // result is 0.
    const tag_list faces = data->faces ? data->faces->AskKyEids() : tag_list{};
    tag_list inside;
    // Each new curve ends up either in the section or logged for deletion, so none is left behind
    // unused. Lying in any one of the faces is enough.
    for (const tag_t curve : WELDPT__offset_sections_to_curves(*data).curves) {
        const auto holds_it = [&](tag_t face) { return WELDPT__check_curve_in_face(data->tolerance, curve, face); };
        if (std::ranges::any_of(faces, holds_it))
            inside.push_back(curve);
        else
            UPDATE_log_object_to_delete(curve);
    }
    return WELDPT_create_section(inside);
}
