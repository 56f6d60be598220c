// Points along guides and on faces, and the transforms of images.
#include "weld/base/sheet/placing.h"
#include "host/feature/smart.h"
#include "host/kernel/modify.h"
#include "host/part/body.h"
#include "host/ui/messages.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/base/geometry/repair/openings.h"
#include "weld/base/sheet/faults.h"
#include <fmt/format.h>

namespace KYR::Weld {
// In the sense of the section, which stays the same when the edges are rebuilt.
static OwnedList curves_of(const SC_section* section) {
    OwnedList curves;
    for (const SC_loop& loop : section ? section->AskLoops().all : std::vector<SC_loop>{})
        if (!loop.IsPoint()) curves.add(loop.AskCourse().curves(loop.AskCourse().first(), loop.AskCourse().last()));
    return curves;
}

// A cut does not tell from which end the row starts.
static OwnedList turned_like(const OwnedList& before, OwnedList path, double tol) {
    const CurveEvaluator was(before, tol), now(path, tol);
    const double middle = was.parameter_at(was.length() / 2);
    return dot(now.closest(was.at(middle).point).tangent, was.tangent(middle)) < 0 ? Backwards(path) : std::move(path);
}

Owned SheetWithoutOpenings(tag_t face, double tol) {
    Owned sheet(BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(ES_solid_ask_body(face))));
    RemoveHoles(sheet, tol);
    return sheet;
}

namespace {
struct Ground {
    Owned sheet;
    BV_list faces;
};
} // namespace
// Single faces of a body are taken as they are.
static Ground ground_of(const GuideDefinition& d, const OwnedList& guide, tag_span faces, double tol) {
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(ES_solid_ask_body(faces[0]));
    bool as_it_is = BV_BODY_ask_faces(body).size() != faces.size();
    if (!as_it_is && d.location == WeldJA::WeldPointLocation::AlongGuideEdge) {
        const BV_list rims = HoleEdges(body); // a guide beside the edge of an opening runs round that
        const Point3 middle = DIE_ADD_interior_sample_bv_edge(guide.get()[0], 1).at(0);
        as_it_is = !rims.empty() && BV_range(rims, middle, {tol});
    }
    Ground ground;
    if (as_it_is)
        for (const tag_t face : faces) ground.faces.push_back(PX_ask_ptag_of_ky_eid(face));
    else {
        ground.sheet = SheetWithoutOpenings(faces[0], tol);
        ground.faces = BV_BODY_ask_faces(ground.sheet);
    }
    return ground;
}

std::optional<CurveEvaluator> GuideOnFaces(const GuideDefinition& d, tag_span faces_of_sheet) {
    const OwnedList guide = curves_of(d.first);
    if (faces_of_sheet.empty() || guide.get().empty()) return {};
    const double to_kernel = scale_of(d.first->ask_part()).to_kernel, tol = d.tolerance * to_kernel;
    const Ground ground = ground_of(d, guide, faces_of_sheet, tol);
    const BV_list& faces = ground.faces;
    OwnedList path;
    switch (d.location) {
    case WeldJA::WeldPointLocation::AlongGuideCurve:
        for (const BV_ENTITY_t c : guide.get()) path.add(BV_CURVE_project(c, BV_CURVE_ask_interval(c), faces, tol));
        break;
    case WeldJA::WeldPointLocation::AlongGuideEdge:
        for (const auto& offset : Join::OffsetEdgesInSheet(faces, guide, d.offset * to_kernel, d.extend, 1.5 * tol))
            path.add(offset.curve);
        break;
    case WeldJA::WeldPointLocation::AlongCenterLine:
        if (const BV_ENTITY_t middle = Join::CenterLine(guide, curves_of(d.second), faces, tol);
            middle != BV_ENTITY_null)
            path.add(middle);
        break;
    case WeldJA::WeldPointLocation::SectionPlane:
        if (!OM::find(d.plane)) break;
        const auto [origin, normal] = ES_ask_plane_data(d.plane);
        path = SectionOfBody(BV_FACE_ask_body(faces[0]), origin * to_kernel, normal, tol, tol);
        if (!path.get().empty()) path = turned_like(guide, std::move(path), tol);
    }
    if (path.get().empty()) return {};
    return CurveEvaluator(DFM_sort_bv_edges(path, tol)[0], tol);
}

std::vector<int> PlacesOnMetal(std::span<const Point3> places, tag_span faces) {
    if (faces.empty()) return {};
    const FaceFinder metal(faces);
    const PART_scale scale = scale_of(faces[0]);
    const double beside = scale.tol(), above = scale.mm(1); // on a bent sheet
    std::vector<int> found;
    for (int i = 0; i < std::ssize(places); ++i) {
        const auto is_below = [&](const FaceHit& foot) { return foot.distance < above; };
        if (metal.nearest(places[i], beside) || std::ranges::any_of(metal.feet(places[i]), is_below))
            found.push_back(i);
    }
    return found;
}
bool HasLeft(const Point3& p, const Join::RangeHit& nearest_of_sheet, const PART_scale& scale) {
    const double aside = length(cross(nearest_of_sheet.point - p, nearest_of_sheet.normal));
    return aside > scale.mm(0.01) || nearest_of_sheet.distance > scale.mm(20);
}
void TellOfOpenings(std::size_t places, std::size_t on_metal) {
    if (places > on_metal)
        mtStatusAreaImmediate(
            fmt::format("{} of {} places lie over an opening and get no weld", places - on_metal, places));
}

std::vector<Point3> EdgeMiddles(const SC_base* section) {
    std::vector<Point3> middles;
    for (const SC_entity& e : section ? section->AskEntities() : std::vector<SC_entity>{}) {
        if (!OM::find_as<EREF>(e.entity)) continue;
        const auto inside = DIE_ADD_interior_sample_bv_edge(PX_ask_ptag_of_ky_eid(e.entity), 1);
        if (inside.empty())
            ERROR_raise(Fault::guide_edge_not_sampled,
                        ERROR_for_log("WELDPT__update_edge_midpts: Could not sample an edge."));
        middles.push_back(inside[0] * scale_of(section->ask_part()).to_part);
    }
    return middles;
}
} // namespace KYR::Weld

WELDPT_section_point WELDPT_ask_section_point(const CurveEvaluator& chain, double distance) {
    return {distance < -EQ_ask_length_tolerance() ? Fault::before_the_guide : 0,
            chain.at(chain.parameter_at(distance)).point};
}

tag_list WELDPT_check_curve_projected_in_face(tag_span faces, tag_span curves) {
    tag_list all;
    for (const tag_t face : faces)
        for (const tag_t curve : curves)
            for (const tag_t projected : CPROJ_create_curves_face(curve, face)) all.push_back(projected);
    return all;
}

tag_t WELDPT_create_point_on_face(const Point3& place, tag_span faces) {
    const auto hit = FaceFinder(faces).nearest(place);
    return hit ? POINT_create_on_surface(0, POINT_normalize_surf_parms(faces[hit->index], place)) : 0;
}

Matrix4 WELDPT_ask_mirror_transform(tag_t plane) {
    const PlaneData mirror = ES_ask_plane_data(plane);
    return MTX4_mirror(mirror.origin, mirror.normal);
}
Matrix4 WELDPT_ask_translation_in_csys(tag_t csys, const Vector3& by) {
    const Matrix3 axes = csys ? ES_ask_matrix_values_of_entity(csys) : Matrix3{};
    const Vector3 way = axes.x * by.x + axes.y * by.y + axes.z * by.z;
    return get_translation_matrix(way.x, way.y, way.z);
}
