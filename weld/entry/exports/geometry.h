// The fillet weld's geometry under the names by which other libraries know it.
// Kernel entities and their points are in metres; sizes, boxes and tolerances in units of the work part.
#pragma once
#include "host/kernel/measure.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/fillet/record.h"
#include "weld/kinds/groove/sides.h"

double FILLWELD_body_size(BV_ENTITY_t body); // the longest side of its box

BV_range_r FILLWELD_range_point_to_curves(BV_span curves, const Point3&, BV_range_o = {});
BV_ENTITY_t FILLWELD_ask_edge_nearest_edge_midpoint(BV_span entities, BV_ENTITY_t edge); // null: there is none

struct FILLWELD_ray_hit {
    Point3 point;
    double distance; // in units of the part
};
// The nearest that lies ahead, or at the point itself.
std::optional<FILLWELD_ray_hit> FILLWELD_ask_ray_hit_on_faces(const Point3&, const Vector3& direction, BV_span faces);

// Around the section through a point in units of the part; around the whole body when the plane misses it.
Box3 FILLWELD_ask_section_box_of_body(BV_ENTITY_t body, const Point3&, const Vector3& normal, double tol);
Box3 FILLWELD_ask_plane_section_box(BV_ENTITY_t body, const Point3&, const Vector3& normal, double tol);

BV_ENTITY_t FILLWELD_ask_nearest_topology(BV_span, const Point3&);        // the point in units of the part; null: none
tag_list FILLWELD_ask_tangent_face_chain(tag_span faces, double degrees); // with those that they reach smoothly

BV_ENTITY_t FILLWELD_create_trimmed_bv_curve(BV_ENTITY_t edge); // new; the caller's
std::optional<KYR::Weld::EdgeChain> FILLWELD_order_edges_into_chain(double tol, BV_span edges);
// Cuts the sheet down to the box of both lists, larger by the margin (in metres) on every side.
void FILLWELD_trim_to_edges_box(double margin, BV_span topologies, BV_span edges, BV_ENTITY_t sheet);
// The same, where only the lump nearest to a point in units of the part is to stay.
void FILLWELD_trim_to_bounding_box(BV_ENTITY_t sheet, BV_span around, double margin,
                                   const std::optional<Point3>& keep = {});
// To the band of that width along the edges. Raises 3630014.
void FILLWELD_trim_with_offset_edges(BV_ENTITY_t sheet, double tol, BV_span edges, double width);

namespace KYR::Weld::Utils { // lengths in units of the work part
struct SewnBody {
    int code = 0;
    BV_ENTITY_t body = BV_ENTITY_null; // the others are gone
};
SewnBody SewBodies(int error_mode, BV_span bodies, double tol); // with error mode 2 a fault is raised

// They answer 0 or the code of an error. What no patch fits into stays open.
int FillSheetBodyHoles(double max_size, BV_span edges, double tol, double angle, BV_ENTITY_t sheet);
enum PatchFlags { patch_whole_edges = 1, patch_by_continuing_faces = 4 };
int PatchSheetBodyOpenings(int flags, bool all_loops, double max_width, double tol, BV_ENTITY_t sheet);
} // namespace KYR::Weld::Utils

// Of the profiles along a path, each pair of which spans the samples from `from` to `to`: the one in force at a sample,
// and the pair within which that lies, or -1.
struct FILLWELD_profile_choice {
    int profile, pair;
};
FILLWELD_profile_choice FILLWELD_profile_for_sample(int sample, std::span<const int> from, std::span<const int> to);

// Flanks of a flared groove that touch are cut off where they do.
void FILLWELD_prepare_groove_sheets(const GWELD_appl_data_s&, KYR::Weld::Groove::Construction&);
// The fillet that such a groove is filled like: its throat is the depth, and it is picked where the groove was.
FILLWELD_appl_data_s FILLWELD_appl_data_from_groove(const GWELD_appl_data_s&);
// The edges on either side of the gap of a sheet that is bent into a groove.
KYR::Weld::Groove::BentSheet GWELD_find_common_edges_between_two_sheets(BV_ENTITY_t sheet, const Point3& help,
                                                                        double tol);
