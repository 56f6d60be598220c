// Operations that change bodies or make new ones from what others have.
//
// A body keeps its number when it is changed, and so do its faces and edges wherever something of the old ones is left.
// A body that goes into another ("consumed") dies. An operation that fails raises an error, or answers a status, and
// leaves every body as it was. Lengths are metres, angles radians.
#pragma once
#include "host/kernel/curve.h"
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"

// ---- sheets from faces ------------------------------------------------------------------------------------------
// Copies, which carry the attributes of their faces. They stay sheets even when they are closed.

BV_list BV_FACE_make_sheet_bodies(BV_span faces, std::vector<BV_track>* = nullptr); // one for each connected group
BV_ENTITY_t BV_FACE_make_sheet_body(BV_span faces);                                 // raises when that is not one body
BV_ENTITY_t BV_SURF_make_sheet_body(BV_ENTITY_t surf, const BV_interval_uv&);

// ---- booleans ---------------------------------------------------------------------------------------------------

enum class BV_side : int { front = 22831, none = 22832, behind = 22833 }; // of the other sheet's normals
enum BV_FUNCTION : int { BV_subtract = 15902, BV_unite = 15903, BV_intersect = 15904 };
enum BV_BOOLEAN_STATUS : int {
    BV_boolean_apart = 1067,     // the sheets do not meet
    BV_boolean_undivided = 1068, // the tool runs into a face without dividing it
    BV_boolean_done = 21650,
    BV_boolean_nothing_left = 21652, // of the target
};
// Without bodies nothing was changed.
struct BV_boolean_r {
    int status = BV_boolean_done;
    BV_list bodies; // the target first
    std::vector<BV_track> track;
};

// Two sheets cut each other. The target keeps what lies on side `tool` of the tool; a union adds what the tool has on
// side `target` of the target. Where a cut ends inside a face it is continued to the border. A result without open
// edges becomes a solid. The whole bodies of the faces take part, and the tool is consumed.
struct BV_face_boolean_o {
    int function = BV_unite; // or BV_subtract
    BV_side tool = BV_side::front;
    BV_side target = BV_side::front;
    double tolerance = 1e-7;
    bool separate_lumps = false; // bodies of their own instead of one body
};
BV_boolean_r BV_FACE_boolean_2(BV_span target_faces, BV_span tool_faces, const BV_face_boolean_o&);

// Solids and sheets against solids; the tools are consumed. With `keep`, an open sheet cuts the target, which keeps
// that side of it. Sheets united without sides become one body of all their pieces.
struct BV_boolean_o {
    int function = BV_unite;
    double tolerance = 1e-7;
    std::optional<BV_side> keep{};
    bool separate_lumps = false;
};
BV_boolean_r BV_BODY_boolean_2(BV_ENTITY_t target, BV_span tools, const BV_boolean_o&);

// ---- imprints ---------------------------------------------------------------------------------------------------
// They divide faces along lines and take nothing away.

struct BV_imprint_r {
    BV_list edges; // of the target: all that lie on the lines, also those that were there before
    std::vector<BV_track> track;
};
struct BV_imprint_o {
    double tolerance = 1e-7;
    bool to_border = false; // a line that ends inside a face is continued until it divides the sheet
};
BV_imprint_r BV_BODY_imprint_body(BV_ENTITY_t target, BV_ENTITY_t tool, const BV_imprint_o&); // changes both
BV_imprint_r BV_BODY_imprint_faces(BV_ENTITY_t target, BV_span faces, const BV_imprint_o&);   // changes the target only
BV_imprint_r BV_BODY_imprint_plane(BV_ENTITY_t target, BV_ENTITY_t plane, const BV_imprint_o&);
// Curves, or edges of other bodies, that lie on the faces already.
BV_imprint_r BV_BODY_imprint_curves(BV_ENTITY_t target, BV_span curves, const BV_imprint_o& = {});
// Curves, or edges of other bodies, projected on the nearest place of the body or along a direction. Along a direction
// only the hits nearest to the curve count.
BV_imprint_r BV_BODY_imprint_cus_normal(BV_ENTITY_t target, BV_span curves, std::span<const BV_interval>,
                                        const BV_imprint_o&);
BV_imprint_r BV_BODY_imprint_cus_vector(BV_ENTITY_t target, BV_span curves, std::span<const BV_interval>,
                                        const Vector3& direction, const BV_imprint_o&);
inline BV_imprint_r BV_BODY_imprint_curves_normal(BV_ENTITY_t target, BV_span curves, const BV_imprint_o& o) {
    return BV_BODY_imprint_cus_normal(target, curves, {}, o);
}
inline BV_imprint_r BV_BODY_imprint_curves_vector(BV_ENTITY_t target, BV_span curves, const Vector3& d,
                                                  const BV_imprint_o& o) {
    return BV_BODY_imprint_cus_vector(target, curves, {}, d, o);
}
// Draws the curve on one face alone; its neighbours get no line.
BV_imprint_r BV_FACE_imprint_curve(BV_ENTITY_t face, BV_ENTITY_t curve_on_face, BV_interval, const BV_imprint_o& = {});
BV_imprint_r BV_FACE_imprint_cus_normal(BV_ENTITY_t face, BV_span curves, std::span<const BV_interval>,
                                        const BV_imprint_o&);
BV_imprint_r BV_FACE_imprint_cus_vec(BV_ENTITY_t face, BV_span curves, std::span<const BV_interval>,
                                     const Vector3& direction, const BV_imprint_o&);
// What a viewer sees who looks along `direction`: divides faces where others begin to hide them, and answers the
// faces in sight.
BV_list BV_BODY_imprint_cus_shadow(BV_ENTITY_t body, const Vector3& direction, double tolerance);

// A curve projected on faces, square to them or along a direction: new curves, owned by the caller.
BV_list BV_CURVE_project(BV_ENTITY_t curve, BV_interval, BV_span faces, double tolerance,
                         const std::optional<Vector3>& direction = {});

// ---- trims, and what takes faces away ---------------------------------------------------------------------------

void BV_BODY_trim(BV_ENTITY_t sheet, BV_span edges,
                  BV_ENTITY_t face);                      // keeps the region of `face` that the edges bound
void BV_BODY_keep_faces(BV_ENTITY_t body, BV_span faces); // becomes a sheet of these, with all their holes
// Of a solid the neighbours close the gap; a sheet loses the faces, and holes that only they filled.
void BV_FACE_delete_2(BV_span faces);
void BV_LOOP_delete_from_sheet_body(BV_span loops); // fills the holes of these loops
BV_list BV_BODY_fill_hole(BV_ENTITY_t sheet, BV_span boundary,
                          double tolerance); // the new faces, smooth with their neighbours
void BV_BODY_reverse_orientation(BV_ENTITY_t sheet);
// Joins faces that lie on one surface, and edges on one curve.
void BV_BODY_simplify_geom(BV_ENTITY_t body, std::vector<BV_track>* = nullptr);
void BV_REGION_make_void(BV_ENTITY_t region);                   // a solid becomes a closed sheet
void BV_REGION_make_solid(BV_ENTITY_t region);                  // and back
BV_ENTITY_t BV_EDGE_split_at_param(BV_ENTITY_t edge, double t); // the new edge, from t on; null at the edge's ends

// ---- sewing -----------------------------------------------------------------------------------------------------

enum BV_SEW : int { BV_sew_to_sheet = 18071, BV_sew_to_solid = 18073 }; // what a closed result becomes
struct BV_sew_r {
    BV_ENTITY_t body; // the first one given
    BV_list unsewn;   // unchanged
};
BV_sew_r BV_BODY_sew_bodies(BV_span bodies, double tolerance, int option = BV_sew_to_solid);

// ---- extension --------------------------------------------------------------------------------------------------

// Grows the faces at these boundary edges; surfaces and neighbouring edges go on in their natural way.
void BV_BODY_extend(BV_span edges, double distance, int shape = 22750);
// How far the edges must be extended to reach the faces, or each other. Below 0: they never do.
// Nobody looks farther than `at_most`: each try grows the whole faces.
double BVP_CalcExtensionDistToTarget_2(BV_span edges, BV_span faces, double at_most = 2);
std::pair<double, double> BVP_CalcExtensionDistToMakeCorner_2(BV_span edges1, BV_span edges2, double at_most = 2);

// ---- wires, sweeps and lofts ------------------------------------------------------------------------------------

// The curves need not come in order. Raises when they do not hang together within the tolerance.
BV_ENTITY_t BV_CURVE_make_wire_body_2(BV_span curves, std::span<const BV_interval>, double tolerance);
inline BV_ENTITY_t BV_CURVE_make_wire_body(BV_span curves, double tolerance = 1e-7) {
    return BV_CURVE_make_wire_body_2(curves, {}, tolerance);
}
void BV_EDGE_propagate_orientation(BV_ENTITY_t edge); // all edges of its wire run the way this one does

// The body itself becomes its sweep: a wire a sheet, a sheet a solid. `laterals` are the faces that the boundary edges
// draw, and `bases` these edges, one for each.
enum BV_CHECK_STATUS : int { BV_sweep_sound = 18101, BV_sweep_not_sound = 18103 };
struct BV_sweep_r {
    int status; // sound too when it was not checked
    BV_list laterals, bases;
};
BV_sweep_r BV_BODY_sweep(BV_ENTITY_t body, const Vector3& path, bool check);
BV_ENTITY_t BV_BODY_extrude(BV_ENTITY_t sheet_or_wire, const Vector3& direction, double from, double to); // a new body
BV_ENTITY_t BV_BODY_create_solid_prism(const Point3& base_centre, const Vector3& axis, const Vector3& ref,
                                       double radius, double height, int sides);

// Closed profiles give solids, open ones sheets.
struct BV_sweep_o {
    double tolerance = 1e-5;
    std::optional<Vector3> up{}; // kept upright, such as the normal of the plate that the path lies on
};
enum BV_SWEEP_STATUS : int { BV_sweep_done = 21580, BV_sweep_failed = 21581 };
struct BV_swept_r {
    int status = BV_sweep_failed;
    BV_ENTITY_t body{};
};
BV_swept_r BV_BODY_make_swept_body(BV_ENTITY_t profile, BV_ENTITY_t path, const BV_sweep_o& = {});
// One profile for each of the path's vertices given.
BV_swept_r BV_BODY_make_swept_body_2(BV_span profiles, BV_ENTITY_t path, BV_span vertices, const BV_sweep_o& = {});
struct BV_loft_o {
    double tolerance = 1e-5;
    bool closed = false; // from the last profile back to the first
    bool ruled = false;  // straight between the profiles, else smooth
};
BV_ENTITY_t BV_BODY_make_lofted_body(BV_span profiles, const BV_loft_o& = {});

// ---- thickness, offsets, tapers, blends -------------------------------------------------------------------------

enum BV_LOCAL_STATUS : int { BV_local_done = 21450, BV_local_failed = 21452 };
void BV_BODY_thicken_3(BV_ENTITY_t sheet, double front, double behind, double tolerance);
inline void BV_BODY_thicken(BV_ENTITY_t sheet, double front, double behind, double tolerance) {
    BV_BODY_thicken_3(sheet, front, behind, tolerance);
}
int BV_FACE_offset_2(BV_span faces, std::span<const double> distances, double tolerance); // along the face normals
// Each face turns about its reference edge, towards `draw` (positive angles take material away).
int BV_FACE_taper(BV_span faces, BV_span references, const Vector3& draw, double angle, double tolerance);

enum BV_BLEND_FAULT : int { BV_blend_ok = 18391, BV_blend_too_large = 16062, BV_blend_failed = 16061 };
struct BV_blend_r {
    int fault = BV_blend_ok;
    BV_list faces; // the new ones
};
BV_blend_r BV_BODY_fix_blends(BV_span edges, double radius, double tolerance = 1e-5); // rounds the edges of one body
// A rounding between two sheets that need not touch, near a point; a new sheet. Null when there is none.
BV_ENTITY_t BV_FACE_make_blend(BV_span faces1, BV_span faces2, double radius, const Point3& near, double tolerance);
