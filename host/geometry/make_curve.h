// Curves out of curves, edges and points: copied, ordered, joined, trimmed and fitted.
//
// A new curve is an ordinary object of the work part, in its units and seen from it. Who makes one logs it for
// deletion.
#pragma once
#include "host/geometry/curve.h"
#include "host/math/chain.h"

// ---- copies, there and back -------------------------------------------------------------------------------------

tag_t GEN_BVTPAD_curve_copy(tag_t curve_or_edge);
tag_t GEN_BVTPAD_curve_copy_asleep(tag_t curve_or_edge);
tag_t kfp_bv_edge(BV_ENTITY_t edge_or_curve);
BV_ENTITY_t pxcutc(tag_t curve_or_edge); // a kernel curve, owned by the caller

// ---- in place: the curve keeps its tag --------------------------------------------------------------------------

void CURVE_reverse(tag_t);
void OPTCRV_transform_curve_tag_ky(const Matrix4&, tag_t);
void ARC_SPLINE_convert_to_bcurve(tag_t);

// ---- chains -----------------------------------------------------------------------------------------------------

std::vector<tag_list> GEN_BVTPAD__sort_curves(tag_span, double tol);
std::vector<BV_list> DFM_sort_bv_edges(BV_span, double tol);
std::optional<ChainOrder> GEN_BVTPAD_order_curves(double tol, tag_span); // nothing when they are not one chain
// Chains of edges, cut at corners above the angle (DEGREES); a closed chain starts at a corner when it has one.
std::vector<BV_list> GEN_BVTPAD_sort_edges_into_g1_strings(BV_span, double angle, double tol);

// ---- joining and trimming ---------------------------------------------------------------------------------------

enum JoinKind { join_any = 0, join_any_too = 1, join_closed = 10, join_open = 11 }; // what the result has to be
enum JoinFault { join_not_one_chain = 240, join_not_as_asked = 241 };
struct Joined {
    int code; // 0, or a fault and no curve
    tag_t curve;
};
Joined GEN_BVTPAD_combine_curves(tag_span, JoinKind, double tol);
tag_t DIEDES_UTILS_curve_from_edges(BV_span, double tol); // one curve; 0 when they are not one chain
// From a to b along the curve; on a closed one also across its start.
tag_t DIE_ADD_trim_curve_to_pts(tag_t, const Point3& a, const Point3& b, double tol);

// What the curve throws on a face, square to it or along a direction; nothing beyond the border.
tag_list CPROJ_create_curves_face(tag_t curve, tag_t face, std::optional<Vector3> direction = {});

// ---- through points ---------------------------------------------------------------------------------------------

tag_t DIE_PUNCH__create_spline(std::span<const Point3>); // smooth; two points: a line
struct Slope {
    int point;
    Vector3 direction;
};
// Smooth; a closed one need not repeat its first point. 0 for fewer than two different points.
tag_t BCRVFIT_thru_pts_slopes(std::span<const Point3>, std::span<const Slope>, bool closed = false);
// In metres, a new kernel curve: a line, an arc or a circle when all points lie on one within `tol`, else a smooth
// curve. A closed one repeats its first point. Null for fewer than two different points.
BV_ENTITY_t CurveThrough(std::span<const Point3>, double tol = 1e-8);
