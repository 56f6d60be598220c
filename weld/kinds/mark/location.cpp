// Images of marks, places on a sheet, and symbols in their place.
#include "weld/kinds/mark/location.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/mark/orientation.h"

namespace KYR::Weld {
// Works out where a mark and its symbol go: the image of a source mark, its projection onto faces,
// its final axes and the placed curve. ImageOf joins the way of the source with the change and
// sends both the point and the axes through the result. Axes come from the coordinate system that
// the user gave, if that method is set and the system exists, else from the input axes.
std::optional<PointAndFrame> ImageOf(const SourceMark& source, const Matrix4& change) {
    if (!source || !source.element->GetPoint()) return {};
    const JointmarkElementParms& from = *source.element;
    const Matrix4 way = concat_matrices(change, source.way);
    const bool by_user = from.GetOrientationMethod() == MarkOrientation::coordinate_system && from.GetCsys();
    const Matrix3 axes = by_user ? ES_ask_matrix_values_of_entity(from.GetCsys()) : from.AskInputAxes();
    return PointAndFrame{Math::apply(way, ES_ask_coordinates_of_point(from.GetPoint())),
                         MTX3_init_y_z(Math::apply(way, axes.y), Math::apply(way, axes.z))};
}

MarkProjection PrincipalAxisOf(const Vector3& normal) {
    using enum MarkProjection;
    return std::array{x, y, z}[ClosestPrincipalAxis(normal)];
}

std::optional<Point3> ProjectedLocation(const Point3& p, MarkProjection how, tag_span faces, double tolerance) {
    using enum MarkProjection;
    // Relies on the order of the enumeration: a value after z asks for no projection. Without
    // faces the point is also returned as it came.
    if (how == none || how > z || faces.empty()) return p;
    const auto nearest = NearestFace(p, faces);
    if (!nearest) return {};
    // Tested before the method is looked at, so a point already on the faces does not creep from
    // one update to the next.
    if (nearest->distance <= tolerance) return p;
    if (how == along_face_normal) return nearest->point;
    if (how == principal_axis) how = PrincipalAxisOf(nearest->normal);

    const Matrix3 part;
    BV_list shapes = each(faces, PX_ask_ptag_of_ky_eid);
    // The ray is cast in kernel units: point and tolerance are scaled on the way in, the hit on
    // the way out. The scale of the first face serves for all.
    const PART_scale scale = scale_of(faces[0]);
    const auto hit = ProjectAlong(p * scale.to_kernel,
                                  how == x   ? part.x
                                  : how == y ? part.y
                                             : part.z,
                                  shapes, tolerance * scale.to_kernel);
    return hit ? std::optional(hit->point * scale.to_part) : std::nullopt;
}

// The angle counts about the Z axis of the input, so the turning over has to come last.
Matrix3 FinishedAxes(const Matrix3& input, double angle, bool reverse) {
    const Matrix3 turned = TurnedAboutZ(input, angle);
    return reverse ? TurnedOver(turned) : turned;
}

tag_t PlacedSymbol(tag_t definition, const Point3& at, const Matrix3& axes) {
    const auto* original = OM::find_as<CURVE>(definition);
    if (!original) return 0;
    auto* copy = OM::create<CURVE>(PartAtWork());
    copy->set_shape(original->shape());
    OPTCRV_transform_curve_tag_ky(MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, at, axes.x, axes.y), copy->ask_tag());
    return copy->ask_tag();
}
} // namespace KYR::Weld
