// The axes of a weld point: z square to its sheet and y along its guide; pins and measurements have rules of their own.
// In units of the part that holds the faces.
#pragma once
#include "weld/kinds/point/openings.h"
#include "weld/kinds/point/record.h"

namespace KYR::Weld {
struct PointToOrient {
    int kind;
    const WELDPT_face_set_info_s& sheets;
    WeldJA::WeldSpacingCalcMethod method{}; // this and the plane matter for hems only
    tag_t plane = 0;
};
// `faces`: of which the nearest is the one under the point. The axes of the part when none follow from what is given.
Matrix3 Orient(const PointToOrient&, const Point3&, tag_span faces, const std::optional<Vector3>& guide);
Matrix3 LeantTo(const Matrix3&, const Vector3& z); // turned as little as brings its z there
Matrix3 TurnedAlong(const Matrix3& axes, const Matrix3& from, const Matrix3& to); // as one frame turned to the other
} // namespace KYR::Weld

// Axes of a point, with the tangent of the nearest of the guide curves.
Matrix3 WELDPT_ask_point_matrix(int kind, const WELDPT_face_set_info_s&, KYR::WeldJA::WeldSpacingCalcMethod,
                                tag_t plane, const Point3&, tag_span faces = {}, tag_span curves = {});
// The axis of the part that the vector is nearest to; of two equally near the earlier.
KYR::WeldJA::WeldDatumControlDirection WELDPT_calculate_datum_direction(const Vector3&);
