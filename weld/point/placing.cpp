// Points along guides and on faces, and the transforms of images.
#include "weld/point/placing.h"
#include "host/feature/smart.h"
#include "host/geometry/faces.h"
#include "host/geometry/make_curve.h"

// Finds points along chains and on faces, projects curves on faces and builds transforms. A
// distance before the start, beyond the length tolerance, yields a code other than 0, yet the
// point is still evaluated.
WELDPT_section_point WELDPT_ask_section_point(const CurveEvaluator& chain, double distance) {
    constexpr int before_the_start = 3630094;
    return {distance < -EQ_ask_length_tolerance() ? before_the_start : 0, chain.at(chain.parameter_at(distance)).point};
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
    // The place is turned into surface parameters of the nearest face, so the point lies on that
    // face even if the place does not. Without a hit the answer is 0.
    return hit ? POINT_create_on_surface(0, POINT_normalize_surf_parms(faces[hit->index], place)) : 0;
}

Matrix4 WELDPT_ask_mirror_transform(tag_t plane) {
    const PlaneData mirror = ES_ask_plane_data(plane);
    return MTX4_mirror(mirror.origin, mirror.normal);
}
Matrix4 WELDPT_ask_translation_in_csys(tag_t csys, const Vector3& by) {
    const Matrix3 axes = csys ? ES_ask_matrix_values_of_entity(csys) : Matrix3{};
    // The parts of the shift run along the axes of the system: (0, 0, 5) moves by 5 along its z
    // axis.
    const Vector3 way = axes.x * by.x + axes.y * by.y + axes.z * by.z;
    return get_translation_matrix(way.x, way.y, way.z);
}
