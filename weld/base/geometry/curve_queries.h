// Curves that welds are laid out with: chains of edges, sections of bodies, cuts with planes, shadows on bodies.
//
// Functions on kernel entities speak metres.
#pragma once
#include "host/geometry/join.h"
#include "host/kernel/spline.h"
#include "weld/base/geometry/owned.h"

namespace KYR::Weld {
struct EdgeChain {
    BV_list edges; // one behind the other
    bool closed;
};
std::optional<EdgeChain> OrderEdges(BV_span edges, double tol);          // nothing when they are not one chain
BV_list NearestChain(const std::vector<BV_list>& chains, const Point3&); // the first of those equally near

OwnedList Backwards(BV_span chain); // the same curves, from its end to its start

// Where the plane cuts the bodies, as curves in a row; of several outlines the one nearest to the point. Pieces that
// are not longer than `min_length` are left out.
OwnedList SectionOfBody(BV_span bodies, const Point3&, const Vector3& normal, double min_length, double tol);
Box3 SectionBox(BV_ENTITY_t body, const Point3&, const Vector3& normal, double tol); // of the body when it is not cut
// What the curve throws on the body when it is moved up to `reach` along the direction and against it.
OwnedList ShadowOnBody(BV_ENTITY_t curve, BV_ENTITY_t body, const Vector3& direction, double reach, double tol);
// The unit normal of the plane that fits them best, though they need not lie in it; nothing when they lie in one line.
std::optional<Vector3> ComputeCurvesPlane(tag_span curves);
std::optional<Vector3> ComputeCurvesPlane(BV_span curves);
ScratchCurve ScratchLine(const Point3& from, const Point3& to); // in the work part
} // namespace KYR::Weld

// A new kernel curve of the same course, whose knots run from 0 to 1 unless it is periodic.
BV_ENTITY_t WeldFillet_normalize_bcurve_knots(BV_ENTITY_t bcurve);
// Every cut, curve after curve, with the curve's derivatives there; in units of the part.
std::vector<CurvePoint> FILLWELD_intersect_curves_with_plane(const Point3&, const Vector3& normal, tag_span curves,
                                                             double tol);
