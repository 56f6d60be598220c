// The names by which other libraries know measures of kernel bodies, faces and edges.
#include "weld/entry/exports/geometry.h"
#include "weld/base/geometry/cut_down.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/geometry/repair/openings.h"
#include "weld/base/geometry/repair/sew.h"
#include "weld/kinds/groove/flanks.h"

// Measures, trims, sews and patches kernel bodies for callers who mostly think in units of the
// work part, while the kernel works in metres. Sizes, tolerances and many of the points are
// multiplied by to_kernel on the way in, boxes and ray distances by to_part on the way out.
// Entities pass through as they are, and so do some points and margins, so each function has its
// own contract of units. Nothing is kept between calls.
static Box3 in_part_units(const Box3& box) { return {box.lo * pxsfac().to_part, box.hi * pxsfac().to_part}; }

double FILLWELD_body_size(BV_ENTITY_t body) {
    const Box3 box = in_part_units(BV_TOPOL_find_box(body));
    return std::max({box.hi.x - box.lo.x, box.hi.y - box.lo.y, box.hi.z - box.lo.z});
}

BV_range_r FILLWELD_range_point_to_curves(BV_span curves, const Point3& p, BV_range_o options) {
    return BV_range(curves, p, options);
}
BV_ENTITY_t FILLWELD_ask_edge_nearest_edge_midpoint(BV_span entities, BV_ENTITY_t edge) {
    // Nearness is measured from the middle of the edge alone, so an entity that touches one end of
    // a long edge can lose to one beside its middle.
    return BV_range(entities, BVP_EDGE_get_mid_point(edge)).a.entity;
}
std::optional<FILLWELD_ray_hit> FILLWELD_ask_ray_hit_on_faces(const Point3& p, const Vector3& direction,
                                                              BV_span faces) {
    const FaceFinder finder(faces);
    // A start within 1e-10 part units of a face is itself the hit, at distance 0. The ray is then
    // not asked, and the point comes back as it was given, not moved onto the face.
    if (finder.nearest(p, 1e-10 * pxsfac().to_kernel)) return FILLWELD_ray_hit{p, 0};
    const std::vector<FaceHit> hits = finder.ray(p, direction);
    if (hits.empty()) return {};
    // Takes the first hit for the nearest, so it depends on the order in which the finder lists
    // them. The point stays in metres; only the distance is converted.
    return FILLWELD_ray_hit{hits[0].point, hits[0].distance * pxsfac().to_part};
}

Box3 FILLWELD_ask_section_box_of_body(BV_ENTITY_t body, const Point3& p, const Vector3& normal, double tol) {
    const double to_kernel = pxsfac().to_kernel;
    // The normal is a direction and is not scaled, unlike the point and the tolerance.
    return in_part_units(KYR::Weld::SectionBox(body, p * to_kernel, normal, tol * to_kernel));
}
Box3 FILLWELD_ask_plane_section_box(BV_ENTITY_t body, const Point3& p, const Vector3& normal, double tol) {
    return FILLWELD_ask_section_box_of_body(body, p, normal, tol);
}

BV_ENTITY_t FILLWELD_create_trimmed_bv_curve(BV_ENTITY_t edge) { return BVP_EDGE_ask_curve(edge); }
std::optional<KYR::Weld::EdgeChain> FILLWELD_order_edges_into_chain(double tol, BV_span edges) {
    return KYR::Weld::OrderEdges(edges, tol * pxsfac().to_kernel);
}
void FILLWELD_trim_to_edges_box(double margin, BV_span topologies, BV_span edges, BV_ENTITY_t sheet) {
    BV_list around(topologies.begin(), topologies.end());
    around.insert(around.end(), edges.begin(), edges.end());
    KYR::Weld::KeepInBox(sheet, around, margin);
}
void FILLWELD_trim_to_bounding_box(BV_ENTITY_t sheet, BV_span around, double margin,
                                   const std::optional<Point3>& keep) {
    // Only the point to keep is scaled here. The margin is already in metres, and scaling it too
    // would shrink or widen the box.
    KYR::Weld::KeepInBox(sheet, around, margin, keep ? std::optional(*keep * pxsfac().to_kernel) : std::nullopt);
}
void FILLWELD_trim_with_offset_edges(BV_ENTITY_t sheet, double tol, BV_span edges, double width) {
    const double to_kernel = pxsfac().to_kernel;
    KYR::Weld::KeepAlongEdges(sheet, edges, width * to_kernel, tol * to_kernel);
}

namespace KYR::Weld {
Utils::SewnBody Utils::SewBodies(int error_mode, BV_span bodies, double tol) {
    OwnedList sheets(BV_list(bodies.begin(), bodies.end()));
    const SewFault fault = SewSheets(sheets, tol * pxsfac().to_kernel);
    // The sheets are taken out of the owning list before a fault may be raised, so the list no
    // longer holds them when the exception leaves.
    const BV_list left = sheets.release();
    if (fault && error_mode == 2) ERROR_raise(fault);
    // A null body can come with code 0, when no sheet is left, so the code alone does not tell
    // that there is a body.
    return {fault, fault || left.empty() ? BV_ENTITY_null : left[0]};
}
static OpeningRule in_metres(double widest, double tol, double angle = OpeningRule{}.angle) {
    const double to_kernel = pxsfac().to_kernel;
    // Signs are dropped: with a factor of 0.001, a width of -2 gives 0.002. The angle is no length
    // and passes unscaled.
    return {std::abs(widest) * to_kernel, std::abs(tol) * to_kernel, angle};
}
int Utils::FillSheetBodyHoles(double max_size, BV_span edges, double tol, double angle, BV_ENTITY_t sheet) {
    return ERROR_as_code([&] { FillSlits(sheet, edges, in_metres(max_size, tol, angle)); });
}
int Utils::PatchSheetBodyOpenings(int flags, bool all_loops, double max_width, double tol, BV_ENTITY_t sheet) {
    // The flags are tested bit by bit: 5 sets both options, 4 only the continuing of faces, 1 only
    // the whole edges.
    const NotchOptions options{(flags & patch_by_continuing_faces) != 0, (flags & patch_whole_edges) != 0, all_loops};
    return ERROR_as_code([&] { FillNotches(sheet, in_metres(max_width, tol), options); });
}
} // namespace KYR::Weld

FILLWELD_profile_choice FILLWELD_profile_for_sample(int sample, std::span<const int> from, std::span<const int> to) {
    int passed = 0, pair = -1;
    for (std::size_t k = 0; k < std::min(from.size(), to.size()); ++k) {
        // Counts the pairs that end at or before the sample. With ends 5 and 20, sample 12 has
        // passed one.
        if (to[k] <= sample) ++passed;
        // Both bounds are strict, so a sample on an end lies in no pair. Where pairs overlap, the
        // first one wins.
        if (pair < 0 && from[k] < sample && sample < to[k]) pair = static_cast<int>(k);
    }
    // Each pair has two profiles, so the last passed pair k ends with profile 2k + 1. For the
    // pairs 0 to 5 and 10 to 20, sample 3 gives profile 0 and pair 0, sample 12 profile 1 and pair
    // 1, sample 20 profile 3 and pair -1.
    return {std::max(2 * passed - 1, 0), pair};
}

void FILLWELD_prepare_groove_sheets(const GWELD_appl_data_s& groove, KYR::Weld::Groove::Construction& sheets) {
    // The factor is that of the groove's own data, not that of the work part as elsewhere here.
    const double to_kernel = groove.scale.to_kernel, tol = groove.distance_tol * to_kernel;
    if (BV_range(sheets.side[0].sheet.get(), sheets.side[1].sheet.get(), {tol})) EndFlanksAtBottom(sheets.side, groove);
}
FILLWELD_appl_data_s FILLWELD_appl_data_from_groove(const GWELD_appl_data_s& groove) {
    const auto plate = [&](const GWELD_data_set_s& set) {
        FILLWELD_face_set_s s;
        s.seed_face = set.seed_face;
        s.seed_point = set.help_point;
        s.leg = groove.section.penetration_depth;
        return s;
    };
    FILLWELD_appl_data_s fillet(groove.scale);
    // With this on, the leg set from the penetration depth counts as the throat.
    fillet.throat_toggle = true;
    fillet.face_set1 = plate(groove.first_set);
    fillet.face_set2 = plate(groove.second_set);
    return fillet;
}
KYR::Weld::Groove::BentSheet GWELD_find_common_edges_between_two_sheets(BV_ENTITY_t sheet, const Point3& help,
                                                                        double tol) {
    const double to_kernel = pxsfac().to_kernel;
    return KYR::Weld::Groove::EdgesOfBentSheet(sheet, help * to_kernel, tol * to_kernel);
}

BV_ENTITY_t FILLWELD_ask_nearest_topology(BV_span topologies, const Point3& p) {
    return BV_range(topologies, p * pxsfac().to_kernel).a.entity;
}
tag_list FILLWELD_ask_tangent_face_chain(tag_span faces, double degrees) {
    return FILLWELD_ask_smoothly_connected_faces(faces, degrees);
}
