// The entries to the construction, and the sizes that a build leaves with its feature.
#include "weld/kinds/groove/create.h"
#include "host/feature/earlier.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/measure.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/links.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/drawn_solid.h"
#include "weld/base/geometry/section.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/terms/place_text.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/groove/body.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/fill_in.h"
#include "weld/kinds/groove/flare_section.h"
#include "weld/kinds/groove/notes.h"
#include "weld/kinds/groove/open_flare.h"
#include "weld/kinds/groove/taken_off.h"
#include "weld/kinds/groove/terms.h"
#include <fmt/format.h>
#include <set>

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::Groove;

// ---- the weld -----------------------------------------------------------------------------------------------------

namespace {
using Groove::Joint;
// A section that is not open has walls that meet at the root, hence no width there.
double root_width(const Section& s) { return s.open ? distance(s.wall[0].root(), s.wall[1].root()) : 0; }

// A new weld between faces that have nothing to do with each other would hang in the air.
void refuse_far_faces(const GWELD_appl_data_s& groove) {
    // A feature that has a body was accepted once and is not measured again, nor is a weld with
    // one set of faces or a flared shape.
    const bool is_new = !groove.frec || !FREC_ask_body_eid(*groove.frec);
    const bool is_tapered = groove.section.chamfer_angle > 0; // down to the other plate, however thick this one is
    if (!is_new || is_tapered || groove.number_of_face_sets == 1 || IsFlared(groove.section.groove_shape)) return;
    const auto faces_of = [](const GWELD_data_set_s& set) { return PlaceFaces(OM::find_as<SC_collector>(set.faces)); };
    const PlacedFaces first = faces_of(groove.first_set), second = faces_of(groove.second_set);
    Sizes z(groove.section, groove.scale);
    z.prepared = false; // else it cuts nothing, and would have no width
    // Sizes are in units of the kernel and the opening of the record in those of the part, so only
    // the former are scaled. The opening counts only while it is not taken over from the plates.
    const double depth = std::max(z.depth[0], z.depth[1]), to_part = groove.scale.to_part,
                 opening = groove.root_update == GWELD_root_update::none ? groove.section.root_opening.value : 0,
                 apart = BV_range(first.faces(), second.faces()).distance * to_part;
    // With a depth of 10, a top width of 14 and an opening of 2, faces up to 10 + 14 + 2 = 26
    // apart are accepted; with a top width of 6 the depth counts twice and the limit is 22.
    if (apart > (depth + std::max(depth, TopWidth(z))) * to_part + opening)
        ERROR_raise(Fault::no_groove_edges, fmt::format("The faces lie {:.4g} apart, too far for a groove {:.4g} deep",
                                                        apart, depth * to_part));
}

// The cheap refusals come first, so that a depth of zero or a pair of distant faces is reported as
// such and not as some failure of the construction.
Joint joint_of(GWELD_appl_data_s& groove) {
    CheckDepths(groove);
    refuse_far_faces(groove);
    GWELD_evaluate_help_points(groove);
    return Joint(groove);
}

// Prepared plates set the opening themselves: the width at the narrowest place is written into the
// record, where the checks and later the attributes find it. Flared shapes are left to CheckSizes,
// which takes their measured gap.
void check_sizes(const Joint& joint, GWELD_appl_data_s& groove) {
    if (joint.sizes().prepared && !IsFlared(groove.section.groove_shape))
        groove.section.root_opening.value = root_width(joint.section(joint.narrowest())) * groove.scale.to_part;
    CheckSizes(groove);
}

// The whole row is laid out anew on each build and the segment picked by its number, counted from
// zero. If the joint has become shorter and only five segments fit, the one with number 5 fails
// here.
Limits limits_of_segment(const Joint& joint, GWELD_appl_data_s& groove) {
    const std::vector<SkipSegment> row = LayOutSegments(groove, joint.length() * groove.scale.to_part, joint.closed());
    if (groove.sequence_number < 0 || groove.sequence_number >= std::ssize(row))
        ERROR_raise(Fault::no_room_for_segment);
    const SkipSegment& own = row[groove.sequence_number];
    return LimitsOf(joint, groove, own.start, own.end);
}

// Every size that does not apply is deleted, since the feature may carry it from an earlier build
// with another shape or method. The record has to have its feature.
void write_sizes(const GWELD_appl_data_s& groove, const Joint& joint, double length) {
    const GWELD_section_parms_s& s = groove.section;
    const tag_t feature = groove.frec->ask_tag();
    const auto number = [&](const char* title, bool present, double value) {
        present ? SetLocked(feature, title, value, UNIT_get_default_unit_type(groove.frec->ask_part()))
                : WELD_delete_attribute(feature, title);
    };
    const auto text = [&](const char* title, bool present, double value) {
        if (present)
            SetFormattedNumber(feature, title, value);
        else
            WELD_delete_attribute(feature, title);
    };
    const bool skips = groove.skip_method == GWELD_method::skip;
    number(Title::contour_height, !IsStraight(s.contour_shape), s.contour_height.value);
    text("Groove Angle", s.groove_shape >= GWELD_shape::v && s.groove_shape <= GWELD_shape::j, s.groove_angle.value);
    const double depth =
        std::max(s.penetration_depth.value, s.no_second_penetration ? 0 : s.second_penetration_depth.value);
    text("Penetration Depth", true, DepthReached(joint, depth, groove.scale.to_part));
    text("Groove Radius", s.groove_shape == GWELD_shape::u, s.groove_radius.value);
    number("Spacing", skips, groove.spacing.value);
    if (!skips) WELD_delete_attribute(feature, Title::number_of_welds);
    number(Title::segment_length, true, length);
    // The pitch runs from the start of one segment to the start of the next: a length of 50 and a
    // spacing of 100 give 150.
    number(Title::pitch, skips, groove.segment_length.value + groove.spacing.value);
    text("Root Opening", GWELD_has_root_opening(groove) && s.root_opening.value > 1e-10, s.root_opening.value);
}

// Leaves with the feature what others ask of it later. It has to run after the earlier welds are
// taken out of the body, because the volume, and for a parted weld the length, are measured on the
// metal that remains.
void keep(const GWELD_appl_data_s& groove, const Joint& joint, const Limits& limits, BV_ENTITY_t body, bool is_parted) {
    auto& parms = *parms_of<WeldGrooveBCParms>(groove.frec);
    const double to_part = groove.scale.to_part;
    // A weld without ends has no limit points to set.
    if (limits.ends) {
        parms.SetFirstLimitPoint(joint.rims((*limits.ends)[0].place).rim[0].edge * to_part);
        parms.SetLastLimitPoint(joint.rims((*limits.ends)[1].place).rim[0].edge * to_part);
    }
    parms.KeepCentreLine(CentreLine(joint, limits, groove));
    KeepOwnPlaces(groove, joint);
    const double length = is_parted ? LengthOfMetal(body, joint, limits.stretch) : limits.stretch.length();
    write_sizes(groove, joint, length * to_part);
    SetWeldVolume(groove.frec->ask_tag(), body);
}
} // namespace

// Builds the joint, checks it, makes the body and leaves the cuts with the feature;
// GWELD_apply_feature makes them in the plates afterwards. Without a feature in the record only
// the body results, with no attributes, notes or cuts.
BodyResult GWELD_create_feature_body(GWELD_appl_data_s& groove) {
    PlatesToPrepare(groove); // refuses sheets before anything else is looked at
    const auto joint = joint_of(groove);
    RefuseWithinPlate(joint, groove);
    // Needs the joint, as the opening of prepared plates is measured on it, and must come before
    // the limits, which are worked out with the sizes in the record.
    check_sizes(joint, groove);
    joint.check_walls(groove.distance_tol * groove.scale.to_kernel);
    // The body fills only its own stretch, while the cuts in the plates may have to serve the
    // whole row, so both limits are kept.
    const Limits whole = LimitsOf(joint, groove, groove.start_distance.value, groove.end_distance.value);
    const Limits own = groove.skip_method == GWELD_method::skip ? limits_of_segment(joint, groove) : whole;
    auto of_joint = groove.frec ? CutsOfJoint(joint, groove, own.stretch) : std::nullopt;
    Owned body = WeldBody(joint, own, of_joint, OM_ask_object_tag(groove.frec));
    if (groove.frec) {
        // Welds that were there before keep their metal, and this one gives way to them. Their
        // tags stay with the feature.
        const tag_list earlier = LeaveOutWelds(body, *groove.frec);
        parms_of<WeldGrooveBCParms>(groove.frec)->KeepEarlier(earlier);
        keep(groove, joint, own, body, !earlier.empty());
        LeaveNotes(groove, joint);
        const Stretch cut =
            groove.prepare_edges == GWELD_preparation::weld_limits ? whole.stretch : Stretch{0, joint.length()};
        // The cutters made for the body reach only as far as the segment. If it covers 50 of a
        // weld of 400 and the plates are cut along the weld, new ones are made for the full 400.
        if (own.stretch.length() < cut.length() - fine) of_joint = CutsOfJoint(joint, groove, cut);
        parms_of<WeldGrooveBCParms>(groove.frec)->LeaveCuts(CutsInPlates(joint, whole, of_joint, groove));
    }
    // The body passes to the caller here; until then it belongs to the local owner.
    return {0, body.release()};
}

// Reports by code and does not raise on a failed cut. It stops at the first plate that cannot be
// cut, when those before it have been cut already.
int GWELD_apply_feature(FEATURE_RECORD* f) {
    auto* parms = parms_of<WeldGrooveBCParms>(f);
    if (!parms) return Fault::groove_not_read;
    for (const Cut& cut : parms->TakeCuts())
        if (!TakeOff(cut.plate, cut.cutters, cut.in_groove, cut.beside)) return Fault::plate_not_prepared;
    return 0;
}

// Taken for a butt joint, a T-joint fails in whatever way the far edges of its floor suggest.
static void refuse_mistaken_tee(GWELD_appl_data_s& groove) {
    // Returns quietly if neither plate stands on the other, so that RaiseWithAdvice can go on to
    // the next explanation.
    const GWELD_shape shape = groove.section.groove_shape;
    if (groove.number_of_face_sets == 1 || IsFlared(shape)) return;
    const BodiesBefore uncut(CuttingSegment(groove.frec));
    GWELD_evaluate_help_points(groove);
    const bool web_first = StandsOn(groove.first_set, groove.second_set, groove);
    // The shape is judged before the order of the plates: a V on a T-joint is wrong whichever
    // plate was picked first.
    if (!FitsTee(shape) && (web_first || StandsOn(groove.second_set, groove.first_set, groove)))
        ERROR_raise(Fault::no_groove_edges, "One plate stands on the other; choose a square, bevel or J groove");
    if (web_first)
        ERROR_raise(Fault::no_groove_edges,
                    "The first plate stands on the second; pick the floor first, then the plate that stands on it");
}

// The opening counts from the gap in the middle of the joint. Where that is narrower at one end it has to be wider.
static void tell_least_opening(GWELD_appl_data_s groove) {
    // Widened by twice the depth, so that the joint can be built at all and its lean measured. The
    // record is a copy and the caller keeps the old opening.
    groove.section.root_opening.value += 2 * groove.section.penetration_depth.value;
    const BodiesBefore uncut(CuttingSegment(groove.frec));
    // The lean is the change of the gap over 0.96 of the length, and from the middle to one end
    // only half of the full change counts. A lean of 4.8 is 5 over the whole joint and asks for
    // 2.5, to which the message adds a little more than the tolerance.
    const double told = 0.96, // of the joint's length
        least = std::abs(joint_of(groove).lean()) / told / 2 * groove.scale.to_part;
    // Below the tolerance the lean is not to blame, and the first error stands.
    if (least > groove.distance_tol)
        ERROR_raise(Fault::groove_without_width,
                    fmt::format("The groove has no width where its gap is narrowest; make the root opening {:.4g} "
                                "at least",
                                least + 1.1 * groove.distance_tol));
}

// Goes through the likelier causes behind a code and raises the first that fits; if none does, it
// returns and the caller has to raise its own error. The order matters, as a T-joint can end in
// nearly any of these codes and has to be ruled out first.
void Groove::RaiseWithAdvice(int code, GWELD_appl_data_s groove) {
    if (code == Fault::groove_without_width || code == Fault::groove_tops_opposed || code == Fault::no_groove_edges ||
        code == Fault::groove_edges_unlike || code == Fault::groove_off_plate || code == Fault::groove_walls ||
        code == walls_cross)
        refuse_mistaken_tee(groove);
    // Tries smaller depths on the real joint, so the advice is given only if one of them works and
    // is less than what was asked for.
    if (code == walls_cross || code == Fault::groove_walls)
        if (const double most = GWELD_ask_deepest(groove); most > 0 && most < groove.section.penetration_depth.value)
            ERROR_raise(code, "The walls of the groove run into each other where the joint bends; make it " +
                                  TextOfMost(most, most / 100) + " deep");
    // Normals more than 120 degrees apart belong to faces that look at each other.
    if (code == Fault::groove_without_width && dot(groove.first_set.normal, groove.second_set.normal) < -0.5)
        ERROR_raise(Fault::groove_tops_opposed); // the walls of the joint were picked
    if (code == Fault::groove_without_width && groove.section.has_root_opening) tell_least_opening(groove);
    // Here the faces stand more or less at right angles, between 60 and 120 degrees.
    if (code == Fault::groove_tops_opposed && std::abs(dot(groove.first_set.normal, groove.second_set.normal)) < 0.5)
        ERROR_raise(code,
                    "The first plate ends before it reaches the top of the second, so that no groove fits between "
                    "them; move one of them, or pick other faces");
}

// ---- previews -----------------------------------------------------------------------------------------------------

static GWELD_preview_data_s preview_of(GWELD_appl_data_s& groove) {
    // Holds the plates as they were before the cutting segment for as long as the joint is looked
    // at; the object has to outlive the joint.
    const BodiesBefore uncut(CuttingSegment(groove.frec));
    const auto joint = joint_of(groove);
    const double to_part = groove.scale.to_part;
    GWELD_preview_data_s preview;
    preview.path_length = joint.length() * to_part;
    preview.closed = joint.closed();
    // The path is put together run by run, each guide trimmed to the stretch that both sides
    // share.
    for (const Run& run : joint.runs()) {
        const CurveEvaluator& line = run.guide();
        const OwnedList curves(line.curves(line.parameter_at(run.shared.from), line.parameter_at(run.shared.to)));
        for (const BV_ENTITY_t c : curves.get()) preview.curves.push_back(kfp_bv_edge(c));
    }
    // Points, normals and tangent come from the narrowest place of the joint.
    const Section s = joint.rims(joint.narrowest());
    preview.point = {s.rim[0].above_root() * to_part, s.rim[1].above_root() * to_part};
    preview.normal = {s.rim[0].up, s.rim[1].up};
    preview.tangent.fill(s.tangent);
    if (IsFlared(groove.section.groove_shape)) {
        const auto [flanks, direction] = FILLWELD_ask_groove_fillin_preview(groove, joint.sides());
        // These curves are objects of their own. A caller with no use for them has to destroy
        // them, as path_of does.
        preview.flank_curves = flanks;
        preview.plane_vector = direction;
    }
    return preview;
}

// Gives a code where GWELD_check_preview lets the error through with its text, which is why
// path_of calls that one after a failure. The preview is emptied first and stays so if nothing can
// be built.
int GWELD_ask_preview_info(GWELD_appl_data_s& groove, GWELD_preview_data_s& preview) {
    preview = {};
    return UNDO_protect("preview", [&] {
        preview = preview_of(groove);
        return 0;
    });
}

namespace {
struct ModelledBevels {         // that the plates have already
    std::array<double, 2> lean; // in radians
    double apart;               // their tops, in units of the part
    bool reach_root;            // else square ends go on below them
};
} // namespace
// Flat bevels leave the tops far apart. Where there are none, it is that which is wrong.
static std::optional<ModelledBevels> measured_bevels(GWELD_appl_data_s& groove) try {
    // The joint is built as if the plates needed no cutting, which bevels_of_plates has set in the
    // record, and the lean of the walls is then read from it.
    GWELD_evaluate_help_points(groove);
    const Groove::Joint joint(groove);
    if (!joint.is_bevelled()) return {};
    return ModelledBevels{joint.bevels(), groove.section.measured_root_opening,
                          joint.sizes().penetration <= Sizes(groove.section, groove.scale).penetration};
} catch (const Error::Exception&) {
    // If the plates are merely too far apart this raises a plainer error in place of the one
    // caught; otherwise that one goes on.
    refuse_far_faces(groove);
    throw;
}
// Asks what the plates look like, whatever shape the record names. It works on a copy, and the
// undo scope takes back what is made on the way.
static std::optional<ModelledBevels> bevels_of_plates(GWELD_appl_data_s groove) {
    if (IsFlared(groove.section.groove_shape) || groove.number_of_face_sets != 2) return {};
    const UNDO_scope only_looking("preview");
    const BodiesBefore uncut(CuttingSegment(groove.frec));
    groove.section.groove_type = GWELD_edges::prepared;
    groove.section.groove_shape = GWELD_shape::bevel; // which a T-joint may have, too
    return Attempt([&] { return measured_bevels(groove); });
}
bool GWELD_are_edges_bevelled(GWELD_appl_data_s groove, bool down_to_root) {
    const auto there = bevels_of_plates(groove);
    if (!there || (down_to_root && !there->reach_root)) return false;
    // What the tops are apart beyond the width of the groove is opening that exists already. Tops
    // 14 apart and a groove 11 wide leave 3, so an opening of 2 is there and one of 5 is not. A
    // negative rest counts as none.
    const double left = there->apart - TopWidth(Sizes(groove.section, groove.scale)) * groove.scale.to_part;
    return groove.section.root_opening.value <= std::max(left, 0.) + groove.distance_tol; // a wider one has to be cut
}

constexpr double square = 15 * degrees; // ends that are sawn off lean less
GWELD_bevels GWELD_ask_bevels(GWELD_appl_data_s groove) {
    const auto there = bevels_of_plates(std::move(groove));
    if (!there) return {};
    const auto [first, second] = there->lean;
    // One plate counts as square if it leans less than 15 degrees and less than half as much as
    // the other. Leans of 5 and 30 make a bevel of 30; leans of 10 and 14 make a V of 24, since 10
    // is not below 7.
    return std::min(first, second) < std::min(square, std::max(first, second) / 2)
               ? GWELD_bevels{GWELD_shape::bevel, std::max(first, second) / degrees, first > second}
               : GWELD_bevels{GWELD_shape::v, (first + second) / degrees};
}
// The set drops repeated bodies, as several faces of a plate usually lie on one.
static tag_list bodies_of(const GWELD_data_set_s& plate) {
    std::set<tag_t> bodies;
    for (const auto& [face, xform] : OM::find_as<SC_collector>(plate.faces)->AskEntities())
        bodies.insert(WELD__ask_body_of_face(ShownThrough(xform, face)));
    return {bodies.begin(), bodies.end()};
}
// Straight through the wall beside the edge, unless one of the welds lies at its back there.
static std::optional<RayHit> back_at(const Section& s, int side, double depth, tag_span bodies, double to_part) {
    // The ray starts just below the top face, so that it does not hit that one, and runs down
    // through the plate. Only a face within about 18 degrees of the opposite direction counts as a
    // back.
    const Rim& rim = s.rim[side];
    std::vector<RayHit> hits;
    const auto is_back = [&] { return !hits.empty() && dot(hits[0].normal, rim.up) < -0.95; };
    for (const double aside : {depth, 2 * depth}) // a flat bevel may reach beyond the first
        if (!is_back()) hits = INT_ray_body((rim.edge + rim.out * aside - rim.up * fine) * to_part, -rim.up, bodies, 1);
    if (!is_back()) return {};
    // Right beside the joint there may be more of the plate, as the web of a channel behind its flange.
    const Point3 beside = rim.edge + rim.out * (10 * fine) - rim.up * fine;
    // More metal here than the plate is thick means that something stands below the edge, and
    // there is no back to weld on.
    const std::vector<RayHit> web = INT_ray_body(beside * to_part, -rim.up, bodies, 1);
    if (!web.empty() && web[0].distance > hits[0].distance + misfit * to_part) return {};
    // A point in the middle of the gap at nine tenths of the thickness: for a plate of 20 it lies
    // 18 down. A weld that holds it has filled the root from behind.
    const Point3 open = middle(s.rim[0].edge, s.rim[1].edge) - rim.up * (0.9 * hits[0].distance / to_part);
    const bool is_filled =
        std::ranges::any_of(BodiesNear({open, open}), [&](const Neighbour& n) { return n.weld && n.Holds(open); });
    return is_filled ? std::nullopt : std::optional(hits[0]);
}
// Gives for each plate the faces at its back along the joint, every face once. A plate without a
// usable back gets an empty list.
std::array<tag_list, 2> GWELD_ask_backs(GWELD_appl_data_s groove) {
    const UNDO_scope only_looking("preview");
    const auto joint = joint_of(groove);
    const std::array bodies{bodies_of(groove.first_set), bodies_of(groove.second_set)};
    std::array<tag_list, 2> backs;
    for (const Run& run : joint.runs())
        for (const Stretch& along : run.stretches())
            for (const int side : {0, 1}) {
                std::optional<RayHit> nearest; // a web may stand below the middle
                // On a stretch from 0 to 200 the sections lie at 20, 60, 100, 140 and 180, clear
                // of the ends. The hit at the least distance wins, and a place without a back does
                // not spoil the others.
                for (const double share : {0.1, 0.3, 0.5, 0.7, 0.9}) {
                    const Section s = joint.rims({&run, std::lerp(along.from, along.to, share)});
                    const auto back = back_at(s, side, joint.sizes().depth[side], bodies[side], groove.scale.to_part);
                    if (back && (!nearest || back->distance < nearest->distance)) nearest = back;
                }
                if (nearest && !std::ranges::count(backs[side], nearest->face)) backs[side].push_back(nearest->face);
            }
    return backs;
}
// Applies only to plates that are said to be prepared; if no bevels can be found on them there is
// nothing to compare.
void Groove::CheckBevels(GWELD_appl_data_s groove) {
    constexpr double play = 2.5 * degrees;
    const Sizes sizes(groove.section, groove.scale);
    const auto there = sizes.prepared ? bevels_of_plates(groove) : std::nullopt;
    if (!there) return;
    const auto [first, second] = there->lean;
    const double open = IsOneSided(sizes.shape) ? second : first + second;
    // The angle as a whole has to agree within 2.5 degrees, its division between the plates only
    // within 15. For a V of 30 and 30, plates with 20 and 40 pass, while 50 and 10 are refused
    // although the sum is right.
    if (std::abs(open - sizes.lean[0] - sizes.lean[1]) < play && std::abs(first - sizes.lean[0]) < square) return;
    const GWELD_bevels fit = GWELD_ask_bevels(groove);
    ERROR_raise(Fault::groove_angle, fmt::format("The plates are bevelled already, for a {} groove of {:.4g} degrees{}",
                                                 fit.shape == GWELD_shape::v ? "V" : "bevel", fit.angle,
                                                 fit.on_first ? "; pick the bevelled plate second" : ""));
}

// Finds the greatest depth at which the walls do not fold, or 0 if none is found. A depth that is
// fine already comes back nearly unchanged.
double GWELD_ask_deepest(GWELD_appl_data_s groove) {
    const UNDO_scope only_looking("preview");
    const BodiesBefore uncut(CuttingSegment(groove.frec));
    if (IsFlared(groove.section.groove_shape) && groove.number_of_face_sets == 2) {
        const auto flare = FindFlare(groove);
        return flare ? flare->deepest : 0;
    }
    // A reference into the copy, so that each round builds its joint with the reduced depth.
    double& depth = groove.section.penetration_depth.value;
    try {
        // From a depth of 20, a share of 0.5 leads to a second try at 10; if that gives 0.99 or
        // more, the depth times that share is the answer. Below a hundredth of the first depth the
        // search gives up.
        for (const double least = depth / 100; depth > least;) { // a groove that has to be less deep may lie otherwise
            const Groove::Joint joint = joint_of(groove);
            joint.check_walls(groove.distance_tol * groove.scale.to_kernel);
            const double share = DepthWithoutFolds(joint);
            depth *= share;
            if (share >= 0.99) return depth;
        }
    } catch (const Error::Exception&) { ERROR_acknowledge(); }
    return 0;
}

// Builds the preview only for the errors it raises. The record is a copy and the undo scope
// removes the curves.
void GWELD_check_preview(GWELD_appl_data_s groove) {
    const UNDO_scope only_looking("preview");
    preview_of(groove);
}

static std::vector<tag_t> host_curves(const Section& s, GWELD_section_parms_s& section, const PART_scale& scale,
                                      bool measures) {
    // Has to be written before the sizes are made from the section below, or the outline would be
    // drawn with the old opening. The caller sees the new value too.
    if (measures) section.root_opening.value = root_width(s) * scale.to_part;
    std::vector<tag_t> curves;
    for (const Line& line : WeldOutline(s, Sizes(section, scale), s.open)) curves.push_back(kfp_bv_edge(line.curve()));
    return curves;
}

// Draws the section from two edge points alone, with no joint behind it. The cross product of
// along and up has to point from the first to the second, as the plates are laid outward from
// there. Only lengths are corrected, so up must be at right angles to along already.
std::vector<tag_t> GWELD_create_closed_section_shape(const Point3& first, const Point3& second, const Vector3& along,
                                                     const Vector3& up, GWELD_section_parms_s& section,
                                                     const PART_scale& scale) {
    if (IsFlared(section.groove_shape)) return {};
    const Sizes sizes(section, scale);
    Section s{along, {}, {}};
    Vector3 n = up, across = cross(along, up);
    for (Vector3* v : {&s.tangent, &n, &across}) VEC3_unitize(*v);
    s.rim = {Rim{first * scale.to_kernel, n, -across}, Rim{second * scale.to_kernel, n, across}};
    s.wall = {WallAt(s.rim[0], 0, sizes), WallAt(s.rim[1], 1, sizes)};
    // Needs both walls, and comes before the outline, which depends on whether the root is open.
    CloseRoot(s, sizes);
    return host_curves(s, section, scale, sizes.prepared);
}

std::vector<tag_t> GWELD_create_closed_flared_section_shape(tag_t first_flank, tag_t second_flank, const Vector3& along,
                                                            const Vector3& up, GWELD_section_parms_s& section,
                                                            const PART_scale& scale) {
    Section s{along, {}, {}};
    for (const int side : {0, 1}) {
        // Nine points stand for each flank, taken from the end of its curve to the start and
        // brought into units of the kernel.
        std::vector<Point3> points = CurveEvaluator(side ? second_flank : first_flank).equal_points(9);
        for (auto p = points.rbegin(); p != points.rend(); ++p) s.wall[side].flank.push_back(*p * scale.to_kernel);
        s.rim[side].up = up;
    }
    s.open = distance(s.wall[0].root(), s.wall[1].root()) >= fine;
    // Roots that nearly touch are made one point, so that the outline closes without a tiny line
    // between them. The opening in the section is then left as it was.
    if (!s.open) s.wall[1].root() = s.wall[0].root();
    return host_curves(s, section, scale, s.open);
}
