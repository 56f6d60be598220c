// From the outline of a hole to its floor, and from the floor to the solid.
#include "weld/kinds/plugslot/body.h"
#include "host/geometry/faces.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/whole_surface.h"
#include "host/part/xform.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/drawn_solid.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/plugslot/faults.h"
#include <algorithm>
#include <set>

namespace KYR::Weld::Plug {
// ---- the floor ----------------------------------------------------------------------------------------------------

// Also beyond the plate's border, so that a hole over the edge of the plate is filled whole.
static Owned surface_beneath(const Outline& outline, const BV_list& faces) {
    if (faces.empty()) ERROR_raise(Fault::no_hole_over_plate, "The faces of the bottom plate are missing");
    const Point3 centre = outline.centre();
    const BV_ENTITY_t face = faces.size() == 1 ? faces[0] : BVP_FACE_closest_point(faces, centre).value().face;
    return Owned(BV_FACE_make_surface_sheet(face, centre));
}

// A lower edge lies on the bottom plate, or sinks into it by up to this where the two fit badly. No sheet is thinner.
constexpr double most_sunk = 0.25e-3;

// Along the hole, whose axis may lean.
static double way_up(const BV_closest& foot, const Point3& p, const Vector3& axis) {
    const double lean = dot(foot.normal, axis);
    return dot(p - foot.point, foot.normal) / std::copysign(std::max(std::abs(lean), 0.1), lean);
}
// The outline itself tells where the top plate is, unless its lower edge was picked. Below 0: against the axis.
static double rise_of(const Vector3& axis, const Point3& on_outline, BV_ENTITY_t surface, const SC_collector* top) {
    const BV_closest foot = BVP_BODY_FindClosestFaceAndParameters(surface, on_outline).value();
    double rise = way_up(foot, on_outline, axis);
    if (std::abs(rise) < most_sunk)
        if (const auto above = BVP_FACE_closest_point(PlaceFaces(top).faces(), on_outline))
            rise = way_up(foot, above->point, axis);
    return std::abs(rise) < most_sunk ? (dot(foot.normal, axis) < 0 ? -fine : fine) : rise; // else it is not known
}
// The lowest place of the rim, which goes up and down on a tube, and across a step.
static double top_above(BV_ENTITY_t surface, const Outline& outline, const Vector3& up, double rise) {
    double top = rise;
    const std::size_t step = std::max<std::size_t>(1, outline.points.size() / 8);
    for (std::size_t i = 0; i < outline.points.size(); i += step) {
        const Point3& p = outline.points[i];
        const double here = way_up(BVP_BODY_FindClosestFaceAndParameters(surface, p).value(), p, up);
        if (here < most_sunk) return top; // the lower edge
        top = std::min(top, here);
    }
    return top;
}

// How far a place lies beside the faces of the bottom plate, as seen along the hole.
static double beside(const BV_list& faces, BV_ENTITY_t surface, const Point3& p, const Vector3& up) {
    const Point3 below = p - up * way_up(BVP_BODY_FindClosestFaceAndParameters(surface, p).value(), p, up);
    return length(cross(BVP_FACE_closest_point(faces, below).value().point - below, up));
}

Floor FloorOf(const Outline& outline, const Vector3& axis, const SC_collector* top, const SC_collector* bottom) {
    const PlacedFaces plate = PlaceFaces(bottom);
    const Owned surface = surface_beneath(outline, plate.faces());
    const double way = rise_of(axis, outline.points[0], surface, top), rise = std::abs(way);
    const Vector3 up = way < 0 ? -axis : axis;
    const Owned lift(BV_TRANSF_create_translation(up * most_sunk));
    const OwnedList above(BV_GEOM_transform(outline.curves, lift, true));
    const BV_imprint_r imprint = Attempt([&] { return BV_BODY_imprint_curves_vector(surface, above, -up, {}); });

    BV_list inside = imprint.edges.empty() ? BV_list{} : BV_BODY_ask_faces(surface);
    std::erase_if(inside, [](BV_ENTITY_t face) {
        return std::ranges::any_of(BV_FACE_ask_edges(face),
                                   [](BV_ENTITY_t e) { return BV_EDGE_ask_faces(e).size() == 1; });
    });
    const Point3 centre = outline.centre();
    const auto is_over_plate = [&](const Point3& p) { return beside(plate.faces(), surface, p, up) < fine; };
    const bool rests = // not where the plate has the same hole, as for a bolt
        is_over_plate(centre) ||
        std::ranges::any_of(outline.points, [&](const Point3& p) { return is_over_plate(p + (centre - p) * 0.1); });
    if (inside.empty() || !rests) ERROR_raise(Fault::no_hole_over_plate, "The hole does not lie over the bottom plate");
    return {Owned(BV_FACE_make_sheet_body(inside)), up, rise > most_sunk ? top_above(surface, outline, up, rise) : 0,
            std::ranges::any_of(outline.points, [&](const Point3& p) { // the plate ends there, or folds
                return beside(plate.faces(), surface, p, up) > most_sunk;
            })};
}

// ---- the solid ----------------------------------------------------------------------------------------------------

static Owned column(const Floor& floor, double from, double to) {
    return Owned(BV_BODY_extrude(floor.sheet, floor.up, from, to));
}

static bool round_rim(BV_ENTITY_t solid, const Floor& floor, double level, double radius) {
    std::vector<Point3> middles;
    for (const BV_list& loop : BV_BODY_find_laminar_edges(floor.sheet))
        for (const BV_ENTITY_t edge : loop) middles.push_back(BVP_EDGE_get_mid_point(edge) + floor.up * level);
    BV_list rim = BV_BODY_ask_edges(solid);
    std::erase_if(rim, [&](BV_ENTITY_t edge) {
        const Point3 middle = BVP_EDGE_get_mid_point(edge);
        return std::ranges::none_of(middles, [&](const Point3& p) { return distance(p, middle) < 1e-7; });
    });
    return Attempt([&] { return BV_BODY_fix_blends(rim, radius).fault; }, BV_blend_failed) == BV_blend_ok;
}

static Owned crowned(const Floor& floor, const Filling& f, double rounding) {
    Owned solid = column(floor, 0, f.depth + f.height);
    return round_rim(solid, floor, f.depth + f.height, rounding) ? std::move(solid) : Owned();
}

// Where the floor leans against the wall, a rounding reaches higher up it than its radius.
static double rounding_within(const Floor& floor, double height) {
    double lean = 0; // DEGREES
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(floor.sheet))
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(face))
            for (const Point3& p : CurveEvaluator(edge).equal_points(17))
                lean = std::max(lean, DFM_abs_angle_between_vecs(BVP_FACE_evaluate_normal(face, p), floor.up));
    return 0.95 * height * std::tan((45 - lean / 2) * degrees);
}

static BV_list facing_down(BV_ENTITY_t solid, const Vector3& up) {
    BV_list faces = BV_BODY_ask_faces(solid);
    std::erase_if(faces, [&](BV_ENTITY_t face) {
        const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(face);
        return !inside || dot(inside->normal, up) > -1e-4;
    });
    return faces;
}

// The dish touches the wall all round, where a cut would be left to chance. So the wall is ended on its rim, and the
// two are sewn together.
static Owned dished(const Floor& floor, const Filling& f, double rounding) {
    constexpr double misfit = 1e-6;
    const Owned dish = column(floor, f.depth - f.height, f.depth), full = column(floor, 0, f.depth);
    if (!round_rim(dish, floor, f.depth - f.height, std::min(rounding, rounding_within(floor, f.height)))) return {};
    const Owned bowl(BV_FACE_make_sheet_body(facing_down(dish, floor.up)));
    BV_BODY_imprint_curves(full, BV_BODY_find_laminar_edges(bowl).at(0), {.tolerance = misfit});

    std::set<BV_ENTITY_t> kept;
    for (const BV_ENTITY_t bottom : facing_down(full, floor.up)) {
        kept.insert(bottom);
        for (const BV_ENTITY_t wall : BVP_FACE_FindAllAdjacentFaces(bottom)) kept.insert(wall);
    }
    Owned solid(BV_FACE_make_sheet_body(BV_list(kept.begin(), kept.end())));
    BV_BODY_sew_bodies(BV_list{solid, bowl}, misfit);
    return BV_BODY_ask_type(solid) == BV_BODY_TYPE::solid ? std::move(solid) : Owned();
}

Owned Fill(const Floor& floor, const Filling& f) {
    if (f.depth < fine) ERROR_raise(Fault::no_hole_over_plate, "A plug or slot weld needs a depth");
    const bool is_flat = (f.contour != Contour::convex && f.contour != Contour::concave) || f.height < fine;
    if (is_flat) return column(floor, 0, f.depth);

    if (f.contour == Contour::concave && f.height >= f.depth)
        ERROR_raise(Fault::plug_contour_failed, "The dish of the weld is as deep as the weld itself");
    const double rounding = 0.9 * (f.radius ? std::min(f.radius, f.height) : f.height);
    for (const double share : {1., 0.6, 0.35, 0.2, 0.1}) // a narrow hole, or one with inner corners, has room for less
        if (Owned solid = Attempt([&] {
                return f.contour == Contour::convex ? crowned(floor, f, rounding * share)
                                                    : dished(floor, f, rounding * share);
            }))
            return solid;
    ERROR_raise(Fault::plug_contour_failed);
}

// Also those behind links.
static std::vector<SC_entity> plates_of(const SC_collector* faces) {
    std::vector<SC_entity> plates;
    for (const SC_entity& picked : faces ? faces->AskEntities() : std::vector<SC_entity>{}) {
        const auto [face, xform] = BehindLink(picked);
        const SC_entity plate{ES_solid_ask_body(face), xform};
        if (BV_BODY_ask_type(PX_ask_ptag_of_ky_eid(plate.entity)) == BV_BODY_TYPE::solid &&
            !std::ranges::count(plates, plate))
            plates.push_back(plate);
    }
    return plates;
}

static void keep_out(const Owned& weld, const Floor& floor, const SC_collector* faces,
                     const std::vector<Point3>& within) {
    for (const auto& [body, xform] : plates_of(faces)) {
        const BV_ENTITY_t solid = PX_ask_ptag_of_ky_eid(body);
        const Owned move(xform ? XFORM_ask_kernel_transform(xform) : BV_ENTITY_null);
        const Matrix4 back = move ? inverse(BV_TRANSF_ask(move)) : Matrix4{};
        if (std::ranges::none_of(within, [&, solid = solid](const Point3& p) {
                return BV_BODY_contains_vector(solid, Math::apply(back, p));
            }))
            continue;
        const Owned plate(BV_ENTITY_copy(solid));
        if (move) BV_BODY_transform(plate, move);
        if (!TakeOff(weld, BV_list{plate}, {}) || !BV_range(weld.get(), floor.sheet.get(), {fine}))
            ERROR_raise(Fault::no_hole_over_plate, "The hole does not go through to the bottom plate");
    }
}
void KeepOutOfPlates(const Owned& weld, const Outline& outline, const Floor& floor, double depth,
                     const SC_collector* top, const SC_collector* bottom) {
    const Point3 centre = outline.centre();
    const auto rise = [&](const Point3& p, const Vector3& aside) { // to some heights above the floor
        const double low = way_up(BVP_BODY_FindClosestFaceAndParameters(floor.sheet, p).value(), p, floor.up);
        std::vector<Point3> places;
        for (const double share : {0.05, 0.35, 0.65, 0.95})
            places.push_back(p + floor.up * (share * depth - low) + aside);
        return places;
    };
    std::vector<Point3> within; // just within the outline
    const std::size_t step = std::max<std::size_t>(1, outline.points.size() / 4);
    for (std::size_t k = 0; k < outline.points.size(); k += step) {
        Vector3 inwards = centre - outline.points[k];
        VEC3_unitize(inwards);
        std::ranges::copy(rise(outline.points[k], inwards * (4 * fine)), std::back_inserter(within));
    }
    keep_out(weld, floor, top, within);
    keep_out(weld, floor, bottom, rise(centre, {}));
}
} // namespace KYR::Weld::Plug
