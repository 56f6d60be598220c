// Looks at slices of each plate along the joint.
#include "weld/kinds/joint/plate_cut.h"
#include "host/feature/record.h"
#include "host/feature/thickness.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/primitives.h"
#include "host/part/xform.h"
#include "weld/base/geometry/drawn_solid.h"
#include "weld/kinds/joint/joint_split.h"
#include <set>

namespace KYR::Weld::Joints {
// Finds out whether a plate loses material along a joint segment to cuts other than the segment's
// own. The cutters of both kinds are gathered first, the own ones before the others, because a
// common set of shapes keeps the second pass from taking the same cut again. Thin slices of the
// plate are then measured at three places of the path, first without what the own cutters remove
// and then without the rest too. All of this happens in the coordinates of the plate's part.
static BV_list near(BV_ENTITY_t slice, BV_list cutters) {
    const Box3 box = BV_TOPOL_find_box(slice);
    std::erase_if(cutters,
                  [&](BV_ENTITY_t c) { return FACETOPS_ask_are_boxes_disjoint_3d(box, BV_TOPOL_find_box(c)); });
    return cutters;
}
// The slice itself is cut, so a second call with other cutters measures what both calls leave.
static double volume_without(BV_ENTITY_t slice, const BV_list& cutters) {
    if (!cutters.empty()) TakeOff(slice, cutters, {});
    return BV_TOPOL_eval_mass_props(BV_list{slice}).amount;
}
static bool loses_more(BV_ENTITY_t plate, double thickness, const Station& at, const BV_list& own,
                       const BV_list& others) {
    // A plate of 20 mm gives a block of 60 by 60 mm across the joint and 5 mm along it, with the
    // station in the middle of its 5 mm.
    const double wide = 3 * thickness, thin = thickness / 4;
    const Owned slice(BV_BODY_create_solid_block(at.point - at.tangent * (thin / 2), at.tangent,
                                                 VEC3_ask_perpendicular(at.tangent), wide, wide, thin));
    const BV_list more = near(slice, others);
    if (more.empty()) return false;
    // The slice is cut with a copy, so the plate in its part stays as it is.
    BV_BODY_boolean_2(slice, BV_ENTITY_copy(plate), {.function = BV_intersect});
    const double told = volume_without(slice, near(slice, own));
    // A slice of 1000 cubic mm must fall below 999.9 to count, so noise in the last digits is no
    // cut.
    return volume_without(slice, more) < told * (1 - 1e-4);
}

static const CutsPlate* cut_in(const FEATURE_RECORD* f, tag_t plate) {
    const auto* cut = f && !f->IsSuppressed() ? dynamic_cast<const CutsPlate*>(f->GetParms()) : nullptr;
    return cut && cut->AskPlate() == plate ? cut : nullptr;
}
static bool is_cut_farther(const Joint& segment, Side side, const Piece& plate, const Path& path, tag_list& of_closed) {
    // The set starts with an empty shape in it, so a cut that tells no shape is passed over in
    // both loops.
    std::set<std::vector<double>> shapes{{}}; // a part that is used a hundred times has as many cuts in one place
    OwnedList own, others;
    for (const tag_t t : OM::ask_references(segment.Split()->AskFrec()->ask_tag()))
        if (const CutsPlate* cut = cut_in(OM::find_as<FEATURE_RECORD>(t), plate.entity);
            cut && cut->IsCutFor(segment, side) && shapes.insert(cut->AskShape()).second)
            own.add(cut->AskCutters().release());
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(PART_ask_part_of_object(plate.entity)))
        if (const CutsPlate* cut = cut_in(f, plate.entity); cut && shapes.insert(cut->AskShape()).second) {
            others.add(cut->AskCutters().release());
            if (cut->IsJointUnloaded()) of_closed.push_back(f->ask_tag());
        }
    if (others.get().empty()) return false;

    const Matrix4 to_plate = inverse(XFORM_ask_place(plate.xform));
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(plate.entity);
    int places = 0; // a web is cut across the joint of its flange, in one place
    // No place is an end or the exact middle of the path. Neighbouring places are 0.23 and 0.26 of
    // the length apart, so a single cut must run on for about a quarter of the joint to be met
    // twice.
    for (const double share : {0.24, 0.47, 0.73}) {
        Station at = At(path, share * path.length());
        at = {Math::apply(to_plate, at.point), Math::apply(to_plate, at.tangent)};
        const double thickness = BVP_BODY_measure_thickness(body, at.point);
        places += thickness > 0 && loses_more(body, thickness, at, own.get(), others.get());
    }
    return places > 1;
}

FartherCuts FindFartherCuts(const Joint& segment) {
    const Picks picks = segment.AskPicks();
    const bool butt = picks.type == Type::Groove;
    const Path path = PathOfCurve(segment.AskOutputCurve());
    FartherCuts found;
    for (const Side side : {Side::First, Side::Second}) {
        // The second side is looked at for butt and corner joints alone.
        if (side == Side::Second && !butt && picks.type != Type::Corner) continue;
        const Input on = side == Side::First ? butt ? primary_face : placement_face
                         : butt              ? secondary_face
                                             : target_face;
        for (const Piece& plate : BodiesOf(picks[on])) { // those of its own part have no other use
            // The list is filled before the outcome is known. Being new for each plate, it is
            // dropped when the plate turns out uncut or the test fails.
            tag_list of_closed;
            if (!plate.xform || !Guarded([&] { return is_cut_farther(segment, side, plate, path, of_closed); }))
                continue;
            found.are_there = true;
            std::ranges::copy(of_closed, std::back_inserter(found.of_closed_assemblies));
        }
    }
    return found;
}
} // namespace KYR::Weld::Joints
