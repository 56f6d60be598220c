// Holds the weld against its plates, and against what it was when it was made.
#include "weld/kinds/groove/notes.h"
#include "host/feature/record.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/place_text.h"
#include "weld/kinds/groove/body.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/fill_in.h"
#include <fmt/format.h>

namespace KYR::Weld::Groove {
// Where the tops of the plates fall away from the seam, the walls meet before they are as deep as was asked for.
double DepthReached(const Joint& joint, double asked, double to_part) {
    if (IsFlared(joint.sizes().shape) || joint.sides().on_floor || joint.sizes().prepared) return asked;
    const Section s = joint.section(joint.narrowest());
    const auto below = [&](int side, const Vector3& up) { return dot(s.rim[side].edge - s.wall[side].root(), up); };
    for (const int side : {0, 1})
        if (s.open || below(side, s.rim[side].up) > joint.sizes().depth[side] - fine) return asked;
    Vector3 up = s.rim[0].up + s.rim[1].up;
    VEC3_unitize(up);
    return std::max(below(0, up), below(1, up)) * to_part;
}

namespace {
void ask_for_depth(const GWELD_appl_data_s& groove, int code, const std::string& why, const std::string& depth) {
    FREC_log_diagnostic(*groove.frec, code, why + "; make it " + depth + " deep");
    parms_of<WeldGrooveBCParms>(groove.frec)->Remember(WeldGrooveBCParms::due_depth, {std::stod(depth)});
}

// As after its plates were exchanged for thinner or thicker ones. A weld that never went through a plate may stay so.
void tell_if_plates_changed(const GWELD_appl_data_s& groove, const Joint& joint) {
    if (IsFlared(joint.sizes().shape) || groove.number_of_face_sets == 1) return;
    const double to_part = groove.scale.to_part, tol = 10 * groove.distance_tol;
    const double root = Sizes(groove.section, groove.scale).penetration * to_part,
                 between_lands = joint.sizes().penetration * to_part - root; // of bevels that are there already
    auto& parms = *parms_of<WeldGrooveBCParms>(groove.frec);
    std::vector<double> through = parms.Remembered(WeldGrooveBCParms::through_depths);
    through.resize(2);
    std::array<double, 2> thickness = ThicknessesAt(joint, groove);
    for (double& t : thickness) t *= to_part;
    // A weld as deep as the thinner plate fills the joint. That of a plate which has none to tell is 0.
    const auto [less, more] = std::minmax(thickness[0], thickness[1]);
    const double thinnest = less > 0 ? less : more;
    std::array<double, 2> asked{};
    double deepest = 0;
    for (const int side : {0, 1}) {
        asked[side] = joint.sizes().depth[side] * to_part + between_lands;
        const double depth = DepthReached(joint, asked[side], to_part);
        deepest = std::max(deepest, depth);
        if (thickness[side] > 0 && depth + root > thickness[side] - tol)
            through[side] = depth + root;
        else if (std::abs(through[side] - depth - root) > tol) // it was given another depth
            through[side] = 0;
        if (through[side] > 0 && through[side] < thinnest - tol)
            ask_for_depth(
                groove, Fault::plate_below_groove,
                fmt::format("The groove is {:.6g} deep{} and went right through a plate that is {:.6g} thick now",
                            depth, root > 0 ? fmt::format(" above its root of {:.6g}", root) : "", thickness[side]),
                fmt::format("{:.4g}", asked[side] + thinnest - depth - root));
    }
    parms.Remember(WeldGrooveBCParms::through_depths, through);
    if (const double thickest = std::max(thickness[0], thickness[1]); thickest > 0 && deepest > thickest + tol)
        ask_for_depth(groove, Fault::groove_below_plates,
                      fmt::format("The groove is {:.6g} deep, and its plates are {:.6g} thick", deepest, thickest),
                      fmt::format("{:.4g}", std::max(asked[0], asked[1]) + thickest - deepest));
}

// As after a tube was exchanged for one with a larger rounding, beside which the same depth is a thinner wedge, or for
// one with a thicker wall, whose end reaches farther up beside the rounding.
void tell_if_flare_opened(const GWELD_appl_data_s& groove, const Joint& joint) {
    constexpr double enough = 0.8; // of the width
    if (!IsFlared(joint.sizes().shape)) return;
    const Section s = joint.section(joint.narrowest());
    const double depth = groove.section.penetration_depth.value,
                 width = distance(s.wall[0].toe(), s.wall[1].toe()) * groove.scale.to_part;
    auto& parms = *parms_of<WeldGrooveBCParms>(groove.frec);
    const std::vector<double> before = parms.Remembered(WeldGrooveBCParms::first_flare);
    if (before.empty() || std::abs(before[0] - depth) > groove.distance_tol)
        return parms.Remember(WeldGrooveBCParms::first_flare, {depth, width}); // as the user wanted it
    if (width > enough * before[1]) return;
    const double wanted = FILLWELD_ask_groove_depth_for_width(groove, joint.sides(), before[1]);
    if (wanted > depth + 10 * groove.distance_tol)
        ask_for_depth(groove, Fault::flare_opened,
                      fmt::format("The groove is {:.3g} wide where it was {:.3g}, as its plates have another shape now",
                                  width, before[1]),
                      TextOfMost(wanted, groove.distance_tol / 10));
}

// A weld fills whatever gap its plates leave. Where the user entered the root opening, it is refused instead.
void tell_if_plates_parted(const GWELD_appl_data_s& groove, const Joint& joint) {
    const GWELD_section_parms_s& s = groove.section;
    if (IsFlared(s.groove_shape) || groove.number_of_face_sets == 1) return;
    auto& parms = *parms_of<WeldGrooveBCParms>(groove.frec);
    // Where the plates are bevelled, their tops are farther apart when the bevels get another angle.
    const double gap = joint.sizes().prepared ? s.root_opening.value : s.measured_root_opening,
                 play = FindingTolerance() * groove.scale.to_part + groove.distance_tol;
    const double lean = joint.lean() * groove.scale.to_part;
    const auto before = [&](WeldGrooveBCParms::Slot slot, double now) {
        if (parms.Remembered(slot).empty() || groove.root_update != GWELD_root_update::automatic)
            parms.Remember(slot, {now});
        return parms.Remembered(slot)[0];
    };
    const double lean_before = before(WeldGrooveBCParms::first_lean, lean),
                 gap_before = before(WeldGrooveBCParms::first_gap, gap);
    const bool have_parted = gap > gap_before + play;
    if (have_parted || gap < std::min(gap_before, 0.) - play)
        Utils::NoteOffPlates(
            *groove.frec, true,
            fmt::format("The plates of the groove have moved {:.6g} {}; put them back, or weld them again",
                        std::abs(gap - gap_before), have_parted ? "apart" : "into each other"));
    if (const double turned = std::abs(lean - lean_before); turned > 2 * play) // as about its middle
        Utils::NoteOffPlates(*groove.frec, true,
                             fmt::format("A plate of the groove was turned: the gap is {:.3g} wider at one end than at "
                                         "the other; put it back, or weld them again",
                                         std::abs(lean)));
}

// Its root would touch neither plate. Bevelled ones lie as far apart as the groove is wide at its top. On a floor a
// weld that opens upwards reaches the web all the same, which its bevel may have made longer.
void tell_if_root_hangs(const GWELD_appl_data_s& groove, const Joint& joint) {
    const GWELD_section_parms_s& s = groove.section;
    const double play = FindingTolerance() / 2 * groove.scale.to_part + groove.distance_tol;
    if (!IsFlared(s.groove_shape) && groove.number_of_face_sets == 2 && s.has_root_opening &&
        s.measured_root_opening > s.root_opening.value + play && !joint.is_bevelled() &&
        !(joint.sides().on_floor && joint.sizes().lean[1] > 0))
        FREC_log_diagnostic(
            *groove.frec, Fault::root_in_gap,
            fmt::format("The root opening is {:.4g}, and the plates lie {:.4g} apart: the root of the weld "
                        "touches neither; make the opening as wide as the gap",
                        s.root_opening.value, s.measured_root_opening));
}

// It takes the gap between the bevels for that of its root, and cuts other ones beside them.
void tell_if_bevelled_before(const GWELD_appl_data_s& groove, const Joint& joint) {
    const auto plates = PlatesToPrepare(groove);
    if (groove.root_update == GWELD_root_update::automatic && !(plates[0].empty() && plates[1].empty()) &&
        joint.is_bevelled())
        FREC_log_diagnostic(*groove.frec, Fault::groove_on_bevel);
}

// Where plates fold away from each other by some 90 degrees, as on the outside of mitred tubes, the walls meet hardly
// below what they cut off. Plates that only touch with their inner edges have no corner to lose, but a wide groove
// would leave next to nothing between them either.
void tell_if_corner_is_cut_off(const GWELD_appl_data_s& groove, const Joint& joint) {
    const Sizes& z = joint.sizes();
    const double gap = groove.section.measured_root_opening * groove.scale.to_kernel;
    if (IsFlared(z.shape) || IsOneSided(z.shape) || z.prepared) return;
    const bool is_open = gap > z.depth[0] / 2;
    double least = z.depth[0] / (is_open ? 10 : 3);
    const bool cuts_off = joint.holds_somewhere([&](const Section& s) {
        Vector3 up = s.rim[0].up + s.rim[1].up;
        VEC3_unitize(up);
        const double filled = dot(middle(s.wall[0].toe(), s.wall[1].toe()) - s.wall[0].root(), up);
        if (filled >= least) return false;
        least = std::max(filled, 0.);
        return true;
    });
    if (cuts_off)
        return FREC_log_diagnostic(
            *groove.frec, Fault::groove_cuts_corner,
            fmt::format("The groove cuts off the outer corner of its plates and is only {:.2g} deep below "
                        "that; a bevel groove keeps the corner",
                        least * groove.scale.to_part));
    if (is_open) return;
    const Section s = joint.section(joint.narrowest());
    const double asked = z.depth[0] * groove.scale.to_part, reached = DepthReached(joint, asked, groove.scale.to_part);
    if (s.open || reached > 0.9 * asked) return;
    // The roots lie beyond each other: an opening sets them back along their plates until they meet.
    const double beyond =
        dot(WallAt(s.rim[0], 0, z).root() - WallAt(s.rim[1], 1, z).root(), s.rim[1].out - s.rim[0].out) /
        (1 + dot(s.rim[0].up, s.rim[1].up));
    FREC_log_diagnostic(*groove.frec, Fault::groove_less_deep,
                        fmt::format("The groove is only {:.3g} deep, as its plates fold away from each other and its "
                                    "walls meet there; a root opening of {:.3g} takes it down to {:.6g}",
                                    reached, groove.section.root_opening.value + beyond * groove.scale.to_part, asked));
}
} // namespace

void LeaveNotes(const GWELD_appl_data_s& groove, const Joint& joint) {
    parms_of<WeldGrooveBCParms>(groove.frec)->Remember(WeldGrooveBCParms::due_depth, {});
    tell_if_plates_changed(groove, joint);
    tell_if_flare_opened(groove, joint);
    tell_if_plates_parted(groove, joint);
    tell_if_root_hangs(groove, joint);
    tell_if_bevelled_before(groove, joint);
    tell_if_corner_is_cut_off(groove, joint);
}
} // namespace KYR::Weld::Groove
