// Looks at a slice of each plate in the middle of the joint.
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
static double volume_without(BV_ENTITY_t slice, BV_list cutters) {
    const Box3 box = BV_TOPOL_find_box(slice);
    std::erase_if(cutters,
                  [&](BV_ENTITY_t c) { return FACETOPS_ask_are_boxes_disjoint_3d(box, BV_TOPOL_find_box(c)); });
    if (!cutters.empty()) TakeOff(slice, cutters, {});
    return BV_TOPOL_eval_mass_props(BV_list{slice}).amount;
}
static const CutsPlate* cut_in(const FEATURE_RECORD* f, tag_t plate) {
    const auto* cut = f && !f->IsSuppressed() ? dynamic_cast<const CutsPlate*>(f->GetParms()) : nullptr;
    return cut && cut->AskPlate() == plate ? cut : nullptr;
}
static bool is_cut_farther(const Joint& segment, const Piece& plate, const Station& middle) {
    std::set<std::vector<double>> shapes{{}}; // a part that is used a hundred times has as many cuts in one place
    OwnedList own, others;
    for (const tag_t t : OM::ask_references(segment.Split()->AskFrec()->ask_tag()))
        if (const CutsPlate* cut = cut_in(OM::find_as<FEATURE_RECORD>(t), plate.entity);
            cut && cut->IsCutFor(segment) && shapes.insert(cut->AskShape()).second)
            own.add(cut->AskCutters().release());
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(PART_ask_part_of_object(plate.entity)))
        if (const CutsPlate* cut = cut_in(f, plate.entity); cut && shapes.insert(cut->AskShape()).second)
            others.add(cut->AskCutters().release());
    if (others.get().empty()) return false;

    const Matrix4 to_plate = inverse(BV_TRANSF_ask(Owned(XFORM_ask_kernel_transform(plate.xform))));
    const Point3 p = Math::apply(to_plate, middle.point);
    const Vector3 along = Math::apply(to_plate, middle.tangent);
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(plate.entity);
    const double thickness = BVP_BODY_measure_thickness(body, p), wide = 3 * thickness, thin = thickness / 4;
    if (thickness <= 0) return false;
    const Owned slice(
        BV_BODY_create_solid_block(p - along * (thin / 2), along, VEC3_ask_perpendicular(along), wide, wide, thin));
    BV_BODY_boolean_2(slice, BV_ENTITY_copy(body), {.function = BV_intersect});
    const double told = volume_without(slice, own.get());
    return volume_without(slice, others.get()) < told * (1 - 1e-4);
}

bool IsPlateCutFarther(const Joint& segment) {
    const Picks picks = segment.AskPicks();
    Pieces plates = BodiesOf(picks[picks.type == Type::Groove ? primary_face : placement_face]);
    if (picks.type == Type::Groove || picks.type == Type::Corner)
        AddOnce(plates, BodiesOf(picks[picks.type == Type::Groove ? secondary_face : target_face]));
    const Station middle = Middle(PathOfCurve(segment.AskOutputCurve()));
    return std::ranges::any_of(plates, [&](const Piece& plate) { // those of its own part have no other use
        return plate.xform && Guarded([&] { return is_cut_farther(segment, plate, middle); });
    });
}
} // namespace KYR::Weld::Joints
