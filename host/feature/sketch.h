// Sketches: a feature with a frame and curves that lie in its plane. They know no constraints.
#pragma once
#include "host/feature/modelling.h"

namespace KYR {
class SKETCH_parms : public FEATURE_PARMS {
    OM_BEGIN(SKETCH_parms, FEATURE_PARMS)
    OM_JOURNAL_CLASS("QVOpen.Sketch")
    OM_ATTRIBUTE(1, Point3, Origin, m_origin)
    OM_ATTRIBUTE(2, Matrix3, Axes, m_axes)
    OM_ATTRIBUTE(3, bool, OnPath, m_onPath) // it was drawn across a path, where its curves are meant to lie
    OM_ATTRIBUTE(4, MadeObjects, Curves, m_curves)
    OM_PUBLIC
    std::string GetName() override { return "SKETCH"; }
    bool IsWithoutBody() override { return true; }
};
} // namespace KYR

// Raises 670156 for axes that span no plane.
FEATURE_RECORD& SKET_create(tag_t part, const Point3& origin, const Vector3& x, const Vector3& y, bool on_path);
bool SKET_is_a_sketch_frec(const FEATURE_RECORD*);
bool SKET_is_sop(const FEATURE_RECORD*); // a sketch on a path
PointAndFrame SKET_ask_sketch_matrix(const FEATURE_RECORD&);

// After each of these, what uses the sketch is out of date.
void SKET_add_new_curve(FEATURE_RECORD&, tag_t curve); // a free curve of its part that lies in its plane, else 670156
void SKET_reattach(FEATURE_RECORD&, const Point3& origin, const Vector3& x, const Vector3& y); // with its curves
