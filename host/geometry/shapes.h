// From tags to the shapes and curves behind them, in place. For the sources of this folder only.
#pragma once
#include "host/geometry/objects.h"
#include "host/kernel/occ.h"
#include "host/part/part.h"

gp_Trsf placement_of(tag_t);      // prototype → root, in metres; the identity for what is no occurrence
gp_Trsf placement_in_work(tag_t); // the same on into the work part, for what is copied there

BoundedCurve curve_of(tag_t curve_or_edge); // in metres and in place; 670156 for something else
std::vector<BoundedCurve> curves_of(tag_span);
std::vector<BoundedCurve> curves_of(BV_span);
// A curve that was found beside this entity, as the work part sees it: new curves belong there.
BoundedCurve into_work(BoundedCurve, tag_t beside);
inline BoundedCurve curve_in_work(tag_t t) { return into_work(curve_of(t), t); }
TopoDS_Shape shape_of(tag_t); // of a point, curve, edge, face or body; in metres and in place
BoundedCurve curve_moved(tag_t, const Matrix4& place, double to_kernel); // `place` leads to the units of that scale

KYR::CURVE& new_curve(BoundedCurve, tag_t part = 0); // in metres; part 0: the work part
BoundedCurve to_geometry(const KYR::CURVE::Shape&);
KYR::CURVE::Shape to_shape(BoundedCurve);
KYR::CURVE& ask_curve(tag_t); // 670156 for something else
