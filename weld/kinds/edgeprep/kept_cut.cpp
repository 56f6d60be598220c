// What an edge preparation keeps of its last cut, for when its plate changes in another assembly than that of its
// joint.
#include "host/feature/bref.h"
#include "host/feature/earlier.h"
#include "host/feature/links.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/base/geometry/attempt.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/feature.h"
#include "weld/kinds/edgeprep/plate_design.h"

namespace KYR::Weld {
using namespace Joints;
using namespace Bevels;

namespace {
double volume_of(BV_ENTITY_t body) { return BV_TOPOL_eval_mass_props(BV_list{body}).amount; }
// From the plate itself, which has no bevels. While this is the same, the plate is the same there.
double volume_taken(const BREF& copy, const BV_list& cutters) {
    const BV_ENTITY_t plate = PX_ask_ptag_of_ky_eid(VEXIL_ask_link_source(*BREF_ask_all_frecs_of_bref(copy).at(0)));
    // This 0, like that of a failed subtraction, is kept as the volume by KeepCut and makes
    // RepeatCut refuse later.
    if (!BV_ENTITY_is(plate)) return 0;
    // The cut is tried on a copy, so the source plate keeps its shape.
    const Owned rest(BV_ENTITY_copy(plate));
    return TakeOff(rest, cutters, {}) ? volume_of(plate) - volume_of(rest) : 0;
}
} // namespace

double EdgePrep::AskVolumeTaken(const FEATURE_RECORD& own) const {
    BREF* body = OM::find_as<BREF>(AskTargetBody());
    if (!body) return 0;
    // The argument is not read: the temporary passed in lives until the call is over, and the body
    // is measured while it exists. The difference of the two volumes is what this feature took.
    const auto volume_after = [&](const BodiesBefore&) { return volume_of(body->ask_body()); };
    const double found = volume_after(BodiesBefore(&own));
    return found - volume_after(BodiesSeenBy(own, {body}));
}

std::vector<int> EdgePrep::LabelsOf(const BREF& body, const Pieces& faces_of_plate) {
    std::vector<int> numbers;
    for (const BV_ENTITY_t f : MapFacesByLabel(body.ask_tag(), faces_of_plate))
        numbers.push_back(FREF_ask_face_label_of_face(f).value_or(FaceLabel{}).number);
    return numbers;
}

// A plate that stands above its target is made long enough to reach its root.
void EdgePrep::Grow(const BREF& body, const Cut& cut) {
    const tag_t maker = BREF_ask_all_frecs_of_bref(body).at(0)->ask_tag();
    BV_list faces = cut.grown.empty() ? BV_list{} : BV_BODY_ask_faces(body.ask_body());
    std::erase_if(faces, [&](BV_ENTITY_t f) {
        const auto label = FREF_ask_face_label_of_face(f);
        // Numbers are told apart only within one feature, so a face counts only if the first
        // feature of the body gave it its label. This is the counterpart of LabelsOf, which drops
        // the feature.
        return !label || label->frec != maker || !std::ranges::count(cut.grown, label->number);
    });
    const std::vector distances(faces.size(), cut.by);
    if (!faces.empty() && !Attempt([&] { return BV_FACE_offset_2(faces, distances, fine) == BV_local_done; }))
        ERROR_raise(Fault::placement_not_offset);
}

bool EdgePrep::RunsAlong(const Pieces& placement_faces, const BREF& body) const {
    HeldCurve held;
    // FindJoint returns 0 when it has found the joint; the faces themselves can then be compared.
    if (!FindJoint(held))
        return ShareOne(PicksOfSide(held.Segment()->AskPicks(), m_targetSide).opposite, placement_faces);
    const auto* grown = Item<DIEDES_GENERIC_int>(grown_faces);
    // Without the joint, the labels of the last cut stand in for its faces, but only while it is
    // not loaded. Otherwise the list is empty and the answer is false.
    const std::vector<int> known = grown && IsJointUnloaded() ? grown->Ask() : std::vector<int>{};
    return std::ranges::any_of(LabelsOf(body, placement_faces), [&](int n) { return std::ranges::count(known, n); });
}

void EdgePrep::KeepCut(const BREF& body, const Cut& cut, const HeldCurve& held) {
    // RepeatCut reads this by position: the volume, the offset, then three coordinates for each
    // point. Two points make 8 numbers, with the points beginning at 2 and 5.
    std::vector<double> numbers{volume_taken(body, cut.cutters.solids.get()), cut.by};
    for (const Point3& p : cut.cutters.inside) numbers.insert(numbers.end(), {p.x, p.y, p.z});
    NeedItem<DIEDES_GENERIC_latent_body>(kept_cutters).Set(cut.cutters.solids.get());
    NeedItem<DIEDES_GENERIC_int>(grown_faces).Set(cut.grown);
    NeedItem<DIEDES_GENERIC_double>(kept_numbers).Set(numbers);
    std::vector<double> place;
    if (!cut.cutters.solids.get().empty()) {
        // Only the first cutter gives the box; without cutters the place is kept empty, which
        // clears that of an earlier cut.
        const Box3 box = BV_TOPOL_find_box(cut.cutters.solids.get()[0]);
        place = {box.lo.x, box.lo.y, box.lo.z, box.hi.x, box.hi.y, box.hi.z};
    }
    NeedItem<DIEDES_GENERIC_double>(kept_place).Set(place);
    NeedItem<DIEDES_GENERIC_double>(kept_values).Set(ValuesOf(held));
}
tag_t EdgePrep::AskPlate() const {
    const BREF* copy = OM::find_as<BREF>(AskTargetBody());
    // The first feature of the copy is the link that brought the plate in, so its source is the
    // plate itself.
    return copy ? VEXIL_ask_link_source(*BREF_ask_all_frecs_of_bref(*copy).at(0)) : 0;
}
std::vector<double> EdgePrep::AskShape() const { // without the last digits, which differ from use to use
    std::vector<double> shape;
    for (const Slot slot : {kept_values, kept_place})
        for (const double x : Item<DIEDES_GENERIC_double>(slot) ? Item<DIEDES_GENERIC_double>(slot)->Ask() : shape)
            shape.push_back(std::round(x * 1e6));
    return shape;
}
OwnedList EdgePrep::AskCutters() const {
    const auto* solids = Item<DIEDES_GENERIC_latent_body>(kept_cutters);
    return OwnedList(solids ? solids->Ask() : BV_list{});
}

int EdgePrep::RepeatCut(const BREF& body) const {
    const auto* solids = Item<DIEDES_GENERIC_latent_body>(kept_cutters);
    const auto* faces = Item<DIEDES_GENERIC_int>(grown_faces);
    const auto* numbers = Item<DIEDES_GENERIC_double>(kept_numbers);
    // The caller gets a code here, while a plate that has changed raises an error below.
    if (!solids || !faces || !numbers || numbers->size() < 2 || !BV_ENTITY_is(body.ask_body()))
        return Fault::no_joint_to_prepare;
    // This has to come before the test of the volume, which refuses 0, and no cutters take nothing
    // off.
    if (solids->size() == 0) return 0; // the joint was suppressed
    Cut cut{faces->Ask(), numbers->Ask(1), {OwnedList(solids->Ask()), {}, {}}};
    // The bound skips an incomplete point at the end; with 8 numbers i is 2 and then 5.
    for (int i = 2; i + 2 < numbers->size(); i += 3)
        cut.cutters.inside.push_back({numbers->Ask(i), numbers->Ask(i + 1), numbers->Ask(i + 2)});
    const double taken = numbers->Ask(0);
    // Both volumes are measured on the plate before any offset, so they can be compared. They may
    // differ by a millionth: for 2e-6 cubic metres, by 2e-12. The test comes before Grow and
    // Subtract, so a refused body has not been touched.
    if (taken <= 0 || std::abs(volume_taken(body, cut.cutters.solids.get()) - taken) > 1e-6 * taken)
        ERROR_raise(Fault::no_joint_to_prepare,
                    "The plate has changed along this bevel: it is cut again when the assembly with its joint is open");
    // The faces are offset first, because the cutters were laid out for a plate that reaches its
    // root.
    Grow(body, cut);
    Subtract(body.ask_body(), cut.cutters);
    return 0;
}
} // namespace KYR::Weld
