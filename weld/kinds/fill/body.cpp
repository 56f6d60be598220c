// A fill is the patch that its outline cuts out of the placement faces, raised by its height.
#include "weld/kinds/fill/body.h"
#include "host/feature/bref.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/kinds/fill/faults.h"
#include "weld/kinds/fill/outline.h"
#include "weld/kinds/fill/patch.h"
#include <algorithm>

namespace KYR::Weld::Layer {
namespace {
constexpr double smooth = 45; // DEGREES; over such an edge a seed face brings its neighbour

// The outline starts below the lowest face and its walls rise past the highest one. With faces
// from 0.100 to 0.130 along up, room is 0.062, so the fence runs from 0.038 to 0.162. The fixed
// 0.002 gives it some height over flat faces, where high equals low. The record's tolerance is in
// part units and has to be scaled here.
Fence fence_around(const Weld_Fill_s& d, const PlacedFaces& placement) {
    const FillFrame frame = FrameOfFill(d.orientation, d.width_along);
    const Span span = SpanAlong(placement.sheets, frame.up);
    const double room = 2 * (span.high - span.low) + 0.002; // ramps reach below the lowest face
    return FenceOf(OutlineOf(d, frame, Point3{} + frame.up * (span.low - room)), frame, 2 * room,
                   d.distance_tol * d.scale.to_kernel);
}

// One point for each loop, in kernel units: the loop's own point, or where its curves start.
// Without an inner boundary the list is empty.
std::vector<Point3> points_on_inner_boundary(const Weld_Fill_s& d) {
    std::vector<Point3> points;
    if (d.inner_boundary)
        for (const SC_loop& loop : d.inner_boundary->AskLoops().all)
            points.push_back((loop.IsPoint() ? loop.AskPoint() : loop.AskCourse().ends().start) * d.scale.to_kernel);
    return points;
}

// Sheets that hang together become one; the others stay as they are.
OwnedList sewn(OwnedList pieces, double tol) {
    // Each round sews what it can into one body and leaves the remainder to the next. If A and B
    // touch and C lies apart, the first round gives AB and the second passes C on as it is, since
    // a single sheet needs no sewing.
    OwnedList whole;
    for (BV_list rest = pieces.get(); !rest.empty();) {
        const BV_sew_r r =
            rest.size() == 1 ? BV_sew_r{rest.front(), {}} : BV_BODY_sew_bodies(rest, tol, BV_sew_to_sheet);
        whole.add(r.body);
        rest = r.unsewn;
    }
    // The bodies belong to the new list now; without the release both lists would own them.
    pieces.release();
    return whole;
}

// Which ways the normals of some faces look, measured against a direction. The flags add up over
// all places asked, so a curved face can set several. With no faces none is set, and one_way() is
// false.
struct Facing {
    bool up = false, down = false, upright = false;
    bool one_way() const { return !upright && up != down; } // then a layer cannot run into itself
};
// A plane has the same normal everywhere, so one place is enough. Other surfaces are asked at more
// places and also at the middle of each edge, where a bend may first turn over. With unit vectors,
// a level within 0.02 means that the face stands within little more than one degree of upright.
Facing facing_of(BV_span faces, const Vector3& up) {
    constexpr double steep = 0.02;
    Facing facing;
    for (const BV_ENTITY_t face : faces) {
        const int n = BV_ENTITY_ask_class(BV_FACE_ask_surf(face)) == BV_CLASS::plane ? 1 : 5;
        const auto add = [&](const Vector3& normal) {
            const double level = dot(normal, up);
            (level > steep ? facing.up : level < -steep ? facing.down : facing.upright) = true;
        };
        for (const PointNormal& place : PlacesOver(face, n)) add(place.normal);
        for (const BV_ENTITY_t edge : n > 1 ? BV_FACE_ask_edges(face) : BV_list{})
            add(BVP_EDGE_getMidEdgeNormal(edge, face));
    }
    return facing;
}

// An outline over a pipe cuts a piece out of its far side too, whose layer would lie within the pipe.
OwnedList without_far_side(OwnedList pieces, const Vector3& up, double tol) {
    // Pieces that do not look both ways have no far side and go back untouched. Otherwise the
    // faces seen from the up side are kept, provided that the hidden ones do not themselves look
    // both ways. On a pipe the near half looks up and the hidden half down, so the near half
    // stays.
    BV_list faces;
    for (const BV_ENTITY_t piece : pieces.get()) std::ranges::copy(BV_BODY_ask_faces(piece), std::back_inserter(faces));
    if (const Facing all = facing_of(faces, up); !all.up || !all.down) return pieces;

    // Joining and imprinting change the bodies, so they work on copies: the pieces must still be
    // whole if they are returned after all.
    OwnedList copies;
    for (const BV_ENTITY_t piece : pieces.get()) copies.add(BV_ENTITY_copy(piece));
    const BV_ENTITY_t whole = copies.get().front();
    if (copies.get().size() > 1) BV_BODY_boolean_2(whole, std::span(copies.get()).subspan(1), {});
    const BV_list seen = Attempt([&] { return BV_BODY_imprint_cus_shadow(whole, -up, tol); });
    BV_list hidden = those(BV_BODY_ask_faces(whole), [&](BV_ENTITY_t f) { return !std::ranges::count(seen, f); });
    const Facing far = facing_of(hidden, up);
    if (seen.empty() || (far.up && far.down)) return pieces; // under a fold the panel comes back
    return OwnedList(BV_FACE_make_sheet_bodies(seen));
}

// The placement may have grown over smooth edges, so the faces that were picked are found again
// without that growth, and both go into the trimming. Faces of several bodies are blended into
// each other; those of one body are trimmed sheet by sheet. An empty result raises an error here,
// before the sewing.
OwnedList patch_of(const Weld_Fill_s& d, const PlacedFaces& placement, const Fence& fence) {
    OwnedList pieces;
    const PlacedFaces picked = PlaceFaces(d.placement);
    if (placement.bodies > 1)
        pieces = BlendPlacementPieces(placement.sheets, picked.faces(), points_on_inner_boundary(d), fence);
    else {
        for (const BV_ENTITY_t sheet : placement.sheets.get())
            pieces.add(PatchOfSheet(sheet, picked.faces(), fence).release());
        // The sign of the height decides which side counts as near: at a height of -3 the layer
        // grows against up, so the faces that look that way are kept.
        pieces = without_far_side(std::move(pieces), fence.frame.up * std::copysign(1., d.extrude_height), fence.tol);
    }
    if (pieces.get().empty())
        ERROR_raise(Fault::fill_not_on_its_faces, ERROR_for_log("Trim of placement faces produced no results."));
    return sewn(std::move(pieces), fence.tol);
}

// Cuts the patch with a square sheet centred on the strip, and joins the curves of the single
// faces. The record must have a strip. For a box with a diagonal of 0.5 whose middle is 0.1 from
// the centre, the square is 1.2 wide: it reaches 0.6 to each side, while the patch ends within
// 0.35.
ScratchCurve centre_line(const OwnedList& patch, const Weld_Fill_s& d, const Fence& fence) {
    const Point3 centre = d.strip->center * d.scale.to_kernel;
    const Box3 box = BV_TOPOL_find_box(patch);
    const double size = 2 * (diagonal(box) + distance(centre, middle(box.lo, box.hi)));
    const Owned plane(BV_BODY_create_sheet_rectangle(centre, fence.frame.width, fence.frame.length, size, size));
    OwnedList curves;
    for (const BV_ENTITY_t sheet : patch.get())
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(sheet))
            curves.add(BV_FACE_intersect_face(face, BV_BODY_ask_faces(plane).front()));
    return CombineSectionCurves(curves, d.distance_tol, d.scale.to_kernel);
}

// For a sheet that turns upright or over: the layers of its faces, of which upright ones have none.
OwnedList layers_of_faces(BV_ENTITY_t sheet, const Vector3& way) {
    // Each face gets a sheet and a sweep of its own. One sweep that fails gives up all of them,
    // and the caller takes the empty list as failure, so that no layer is made with a hole in it.
    OwnedList layers;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(sheet)) {
        const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(face);
        if (!inside || VEC3_is_perpendicular(inside->normal, way, 1e-6)) continue;
        layers.add(BV_FACE_make_sheet_body(face));
        if (BV_BODY_sweep(layers.get().back(), way, true).status != BV_sweep_sound) return {};
    }
    return layers;
}

// A plate that stands on the panel takes its own place. What lies beyond one that covers the layer would hang in the
// air.
void end_at_plates(Owned& layer, const OwnedList& patch, const SC_collector* panel) {
    // The box is taken in by a little, so that a plate which merely touches its border is not cut
    // away. The panel itself is left out of the search.
    const OwnedList plates = FurtherPlates({panel}, FACETOPS_increase_box_3d(BV_TOPOL_find_box(layer.get()), -fine));
    if (plates.get().empty()) return;
    const BV_boolean_r cut =
        BV_BODY_boolean_2(layer.get(), plates.get(), {.function = BV_subtract, .separate_lumps = true});
    // The cut hands the layer back among its bodies, which the next list owns. Without the release
    // it would have two owners.
    if (!cut.bodies.empty()) layer.release();
    const OwnedList left(cut.bodies);
    OwnedList on_panel;
    // A plate that crosses the layer at half its height leaves a lower and an upper lump. The
    // lower one touches the patch and stays; the upper one is dropped. The lumps that stay are
    // copied, as the list of the cut still owns its own.
    for (const BV_ENTITY_t lump : left.get())
        if (BV_range(patch.get(), lump, {fine})) on_panel.add(BV_ENTITY_copy(lump));
    if (on_panel.get().empty()) ERROR_raise(Fault::fill_not_thickened, "A plate takes up the whole place of the fill");
    // The layer is held as one body, so lumps left on both sides of a plate are put together
    // again.
    if (on_panel.get().size() > 1) BV_BODY_boolean_2(on_panel.get().front(), std::span(on_panel.get()).subspan(1), {});
    layer = Owned(on_panel.release().front());
}

// Sweeps a copy of each sheet, because the patch is needed again for the plates and for the second
// way below. The check is asked for unless the faces all look one way. The result is null when a
// sheet can be raised neither whole nor face by face, or when the layers do not unite.
Owned raised(const OwnedList& patch, const Vector3& up, double height) {
    OwnedList layers;
    for (const BV_ENTITY_t sheet : patch.get()) {
        Owned layer(BV_ENTITY_copy(sheet));
        const bool check = !facing_of(BV_BODY_ask_faces(sheet), up).one_way();
        if (Attempt([&] { return BV_BODY_sweep(layer, up * height, check).status == BV_sweep_sound; })) {
            layers.add(layer.release());
            continue;
        }
        // The sheet itself was not touched by the failed sweep, so its faces can still be raised
        // one by one.
        OwnedList repaired = layers_of_faces(sheet, up * height);
        if (repaired.get().empty()) return {};
        layers.add(repaired.release());
    }
    const BV_list& all = layers.get();
    if (all.size() > 1 && BV_BODY_boolean_2(all.front(), std::span(all).subspan(1), {}).bodies.empty()) return {};
    return Owned(layers.release().front());
}
// The layer goes into a plate when the faces look against its way and none looks along it, and at
// least one of the bodies that they come from is solid. A sheet body has no inside to lie in.
bool leads_into_plate(const PlacedFaces& placement, const Vector3& way) {
    const Facing facing = facing_of(placement.faces(), way);
    return facing.down && !facing.up && std::ranges::any_of(placement.origin, [](const SC_entity& body) {
               return BV_BODY_ask_type(PX_ask_ptag_of_ky_eid(body.entity)) == BV_BODY_TYPE::solid;
           });
}
} // namespace

// Faces, fence, patch, layer and the cut at plates follow in this order, as each needs the one
// before. The kernel's units hold for the geometry, while the record stays in those of the part.
Built Build(const Weld_Fill_s& d) {
    const PlacedFaces placement = PlaceFaces(d.placement, d.use_seed_face ? std::optional(smooth) : std::nullopt);
    if (placement.sheets.get().empty())
        ERROR_raise(Fault::no_placement_faces, ERROR_for_log("No valid faces to process."));
    Fence fence = fence_around(d, placement);
    // Both sides are in part units. An infinite height would pass the first test, hence the
    // second.
    const bool has_height = std::abs(d.extrude_height) > d.distance_tol && std::isfinite(d.extrude_height);

    Built built;
    OwnedList patch;
    Error::Cause failure;
    // Now and then the kernel loses a cut between the ramps of several panels, which it finds when they lean otherwise.
    for (const double steeper : {0., 1.7, 4.3}) {
        // Only the lean of the fence changes between the rounds; the patch is made anew each time.
        fence.steeper = steeper;
        try {
            patch = patch_of(d, placement, fence);
            if (d.strip) built.centre_line = centre_line(patch, d, fence);
            if (has_height)
                built.body =
                    Attempt([&] { return raised(patch, fence.frame.up, d.extrude_height * d.scale.to_kernel); });
        } catch (const Error::Exception&) { failure = Error::InFlight(); }
        // Another lean is tried only for a fill with a height on several bodies. As the loop ends
        // with the first body made, the patch used below is the one which that body was raised
        // from.
        if (built.body || !has_height || placement.bodies < 2) break;
    }
    // An error caught on the way says more than the general one below, so it goes first. A fill
    // without a height has made its patch but no body, and ends at the general one.
    if (!built.body && failure.code) failure.raise();
    if (!built.body) ERROR_raise(Fault::fill_not_thickened, ERROR_for_log("Sheet body sweep failed."));
    end_at_plates(built.body, patch, d.placement);
    built.lies_in_plate = leads_into_plate(placement, fence.frame.up * d.extrude_height);
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(built.body))
        FREF_del_face_labels_of_face(face); // those of the plates
    return built;
}
} // namespace KYR::Weld::Layer
