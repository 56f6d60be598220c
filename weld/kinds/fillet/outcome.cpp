// What a build leaves with its feature: what the next one needs to know, and notes for the user.
#include "host/builder/sc_collector.h"
#include "host/jam/identifier.h"
#include "host/kernel/measure.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "host/weld/generic.h"
#include "weld/base/geometry/seeds.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/terms/place_text.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/fillet/fit.h"
#include "weld/kinds/fillet/neighbours.h"
#include "weld/kinds/fillet/skip.h"
#include <algorithm>
#include <fmt/format.h>

using namespace KYR;
using namespace KYR::Weld::Fillet;
using Kept = Weld::FilletWeldParms;

// Stores the outcome of a build in the parameters of its feature and logs notes on what differs
// from what was asked for. keep_outcome drives it: it refuses a weld over a hole, then keep writes
// lengths, neighbours and picks, and then tell_what_is_missing goes through the notes. The first
// build also records the joint as it was defined. Later builds are measured against that record,
// so the notes need keep to have run before them. Lengths are in the units of the record; only the
// test for sunken plates goes over to those of the kernel.
static double length_of(std::span<const OtherLine> lines) { return total(lines, &OtherLine::length); }

// No bodies give a null collector, not one with an empty rule.
static const SC_collector* collect(const std::vector<tag_t>& bodies) {
    return bodies.empty()
               ? nullptr
               : SC_collectorFactory::from_rules(Weld::PartAtWork(), SC_rule_for_each(SC_rule_type::Body, bodies));
}

// By more than plates do that are meant to touch, such as where one has become thicker.
static bool do_plates_run_in(const FILLWELD_appl_data_s& r, const Point3& on_root) {
    // The depth of the probe is the play for the smaller leg, so an overlap within that play does
    // not count.
    const double deep = Fit{std::min(r.face_set1.leg.value, r.face_set2.leg.value) * r.scale.to_kernel}.play();
    Point3 below = on_root * r.scale.to_kernel;
    std::vector<SC_entity> plates;
    for (const tag_t faces : {r.face_set1.collector, r.face_set2.collector})
        if (const auto beside = Weld::NearestSeed(faces, on_root)) {
            // The point steps back behind both faces in turn. Take a flat plate below z = 0 and an
            // upright one that fills x < 0 from z = 0 up: a step d leads to (-d, -d), which is in
            // the flat plate but below the upright one. Only if that reaches down by more than d
            // is the point in both.
            below = below - beside->normal * deep;
            plates.push_back(Weld::BehindLink({beside->face, beside->xform}));
        }
    // Both plates must have been found, since all_of would also hold for an empty list. The point
    // is taken back through the placement of each face, as the body is measured where it was
    // modelled. A plate that is a sheet has no inside, so it never counts as sunk.
    return plates.size() == 2 && std::ranges::all_of(plates, [&](const SC_entity& face) {
               const tag_t body = ES_solid_ask_body(face.entity);
               return ES_solid_is_a_solid_body(body) &&
                      BV_BODY_contains_vector(PX_ask_ptag_of_ky_eid(body),
                                              apply(inverse(XFORM_ask_place(face.xform)), below));
           });
}
// Part of this describes the latest build and is written anew each time; the joint as defined and
// the fact that the weld once went round must outlast later builds.
static void keep(DieDesItems& parms, const FILLWELD_appl_data_s& r, const Built& b) {
    if (!r.associative) Kept::KeepBody(parms, b.body);
    Kept::KeepPathLength(parms, b.path_length);
    const bool is_defined_anew = !r.stored_path_length;
    const bool goes_round = b.closed && !b.shares_line;
    // An open weld does not clear this at a later build: tell_if_joint_changed needs to know that
    // it went round before.
    if (is_defined_anew || goes_round) Kept::KeepWentRound(parms, goes_round);
    // Once recorded, the definition stays. A feature with a stored path length but no record takes
    // that length as the defined one, together with the other lines and the overlap found now.
    if (is_defined_anew || !Kept::JointAsDefined(parms).path) // older releases keep the last path only
        Kept::KeepJointAsDefined(parms, {is_defined_anew ? b.path_length : r.stored_path_length,
                                         length_of(b.surrounded.others), do_plates_run_in(r, b.middle)});
    Kept::KeepOtherLines(parms, b.surrounded.others);
    // When the neighbours were not looked up in this build, those kept before stay in place.
    Kept::KeepBarePlaces(parms, b.bare);
    if (b.surrounded.is_looked_up)
        Kept::KeepNeighbours(parms, collect(b.surrounded.solids), b.surrounded.bay, b.surrounded.bay_ends,
                             b.surrounded.filled);
    // The two lists run in step: the bodies are compared with what is kept, order included, but
    // the collector is made from what is shown for them.
    std::vector<tag_t> earlier, shown;
    for (const Weld::Neighbour& n : b.surrounded.earlier) earlier.push_back(n.body), shown.push_back(n.shown);
    if (earlier != Kept::Earlier(parms)) Kept::KeepEarlier(parms, collect(shown));
    for (const Weld::Neighbour& n : b.surrounded.later) UPDATE_log_object_to_update(n.weld);
    // Of several lines, and of several stretches of one, the weld keeps to its own, wherever the plates move.
    const auto pick_again = [&](const FILLWELD_face_set_s& plate, int side, const Point3& place) {
        // Where no seed is found for the place, the former pick stays.
        if (const auto pick = Weld::NearestSeed(plate.collector, place)) Kept::KeepPick(parms, side, *pick);
    };
    // The second plate is picked again at the weld's own line, the first at the middle of the
    // weld. The latter is done only for an open weld that has other lines or welded neighbours to
    // be told from.
    if (b.surrounded.own_line) pick_again(r.face_set2, 1, *b.surrounded.own_line);
    const bool has_others = !b.surrounded.others.empty() || !b.surrounded.solids.empty(); // open, or welded already
    if (b.surrounded.is_looked_up && has_others && !b.closed) pick_again(r.face_set1, 0, b.middle);
}
// An end that was set by a length goes with the end of the joint that it counts from. What it was to reach, such as a
// plate beside the weld, does so only near to that end.
static bool ends_elsewhere_now(const FILLWELD_appl_data_s& r, const Built& b, double defined) {
    if (r.skip_weld) return false;
    // An end tied to a point moves with it and is never far. Otherwise half the defined joint is
    // the limit: for one of 200, a free length of 120 counts as far and one of 80 does not. On a
    // closed weld with the direct toggle, whatever is above zero counts.
    const auto is_far = [&](const Weld::Formula& kept_free, tag_t point) {
        return !point && kept_free.value > (b.closed && r.direct_toggle ? 0 : defined / 2);
    };
    return is_far(r.start, r.start_path_ref) || is_far(r.end, r.end_path_ref);
}

static bool differ(const FILLWELD_appl_data_s& r, double length, double other) {
    return std::abs(length - other) > 10 * r.distance_tol;
}
// The larger leg is the limit: with legs of 6 and 8, a gap of 7 along the path is not taken as
// what ended the weld.
static bool ends_at_gap(const FILLWELD_appl_data_s& r, const Built& b) {
    return b.is_short(r.distance_tol) && b.gap_of_path > std::max(r.face_set1.leg.value, r.face_set2.leg.value);
}

// The level of notes that find no fault with the weld: another one can fill what it leaves of its joint.
constexpr int leaves_rest = 1;

static void tell_if_short(const FILLWELD_appl_data_s& r, const Built& b, const Kept::Joint& defined) {
    const double least = std::min(r.face_set1.leg.value, r.face_set2.leg.value); // which the cut of its ends may take
    // With legs of 6 and 8 and 100 asked for, a weld of 95 passes and one of 93 is told of. A weld
    // that shares its line with others is expected to be shorter.
    if (b.length > b.asked_for - least - r.distance_tol || b.shares_line) return;
    const std::string why = ends_at_gap(r, b) ? fmt::format("are up to {:.2g} apart along the rest", b.gap_of_path)
                                              : "have no room for the rest",
                      before = differ(r, b.path_length, defined.path)
                                   ? fmt::format(". Its joint was {:.6g} long when it was made", defined.path)
                                   : "";
    FREC_log_diagnostic(*r.frec, Fault::plate_too_narrow,
                        fmt::format("The weld is {:.6g}{}{:.6g}: the plates {}{}", b.length, Weld::long_instead_of,
                                    b.asked_for, why, before),
                        leaves_rest);
}
// Pipes of one width lead into each other at two places of their ring, between which each half has a weld.
static void tell_if_ring_stays_open(const FILLWELD_appl_data_s& r, const Built& b) {
    // This concerns only a weld that should run its whole path: no row, and nothing left free at
    // either end.
    if (!b.is_flush || r.skip_weld || std::max(r.start.value, r.end.value) > r.distance_tol) return;
    // What other lines and filled stretches cover does not count as open. Of a ring of 300 with
    // 140 welded here and 140 on other lines, 20 stay open, which is told when the smaller leg is
    // 6.
    const double open =
        b.path_length - b.length - length_of(b.surrounded.others) - total(b.surrounded.filled, &Stretch::length);
    if (open < std::min(r.face_set1.leg.value, r.face_set2.leg.value)) return;
    std::string plates;
    for (const tag_t plate : PlatesOf(r)) plates += (plates.empty() ? "" : " and ") + JAM::ask_identifier(plate);
    FREC_log_diagnostic(*r.frec, Fault::plate_too_narrow,
                        fmt::format("Of the {:.6g} round {}, {:.3g} stay open between the welds: there the plates lead "
                                    "into each other, and no fillet has room",
                                    b.path_length, plates, open),
                        leaves_rest);
}
// Who gave the length and the spacing of segments means as many as the joint has room for.
static void tell_if_row_is_short(const FILLWELD_appl_data_s& r, const Built& b, const Kept::Joint& defined) {
    // The record is read afresh from the feature, and its count is taken before the call, so it
    // stays the stored one whatever the call does to the row.
    FILLWELD_appl_data_s row = Weld::ReadFillet(*r.frec);
    const double laid = row.number.value;
    const auto due = FILLWELD_compute_skip_weld_trim_locations(row, b.path_length, b.closed).segments.size();
    // Only room for more is told of: 5 laid and 7 due give the note, 5 laid and 4 due do not.
    if (static_cast<double>(due) > laid)
        FREC_log_diagnostic(
            *r.frec, Fault::joint_has_changed,
            fmt::format("The row has {:g} segments, for a joint that was {:.6g} long; now that has {:.6g}, "
                        "and room for {}. Edit the weld to lay them anew",
                        laid, defined.path, b.path_length, due),
            leaves_rest);
}
static void tell_if_joint_changed(const FILLWELD_appl_data_s& r, const Built& b, const Kept::Joint& defined) {
    const bool is_one_line =
        length_of(b.surrounded.others) <= 10 * r.distance_tol; // another one has a weld or a note of its own
    // The stored flag may come from an earlier build, as keep does not clear it when the weld
    // opens.
    if (!b.closed && is_one_line && Kept::WentRound(*parms_of<DIEDES_GENERIC_BODY_PARMS>(r.frec)))
        FREC_log_diagnostic(*r.frec, Fault::plate_too_narrow,
                            "The weld went all round; now its plates do not meet everywhere on the faces that were "
                            "picked. Pick those beside them, too, or weld the joint anew",
                            leaves_rest);
    // A row is judged by its count of segments, a single weld by its free ends. As
    // ends_elsewhere_now leaves rows out, at most one of these two notes appears.
    if (r.skip_weld && differ(r, b.path_length, defined.path)) tell_if_row_is_short(r, b, defined);
    if (differ(r, b.path_length, defined.path) && ends_elsewhere_now(r, b, defined.path))
        FREC_log_diagnostic(*r.frec, Fault::joint_has_changed,
                            fmt::format("The ends of the weld were set by lengths when its joint was {:.6g} long; now "
                                        "that has {:.6g}. Set them again, or make the weld anew",
                                        defined.path, b.path_length));
}
// The lines in bare decide whether there is a note and what it lists; the total of all others only
// decides whether it says that this is new. A caller can thus leave out lines that need no mention
// and still have the change measured against the whole.
std::optional<FREC_diagnostic> FILLWELD_note_of_other_lines(const FILLWELD_appl_data_s& r, double path_length,
                                                            std::span<const OtherLine> others,
                                                            std::span<const OtherLine> bare) {
    if (length_of(bare) <= 10 * r.distance_tol) return {};
    const Kept::Joint defined = Kept::JointAsDefined(*parms_of<DIEDES_GENERIC_BODY_PARMS>(r.frec));
    const bool is_new = differ(r, path_length, defined.path) || differ(r, length_of(others), defined.elsewhere);
    std::vector<OtherLine> longest_first(bare.begin(), bare.end());
    // Being stable, the sort leaves lines of equal length in the order they came in.
    std::ranges::stable_sort(longest_first, std::greater{}, &OtherLine::length);
    std::string stretches;
    for (const auto& [length, places] : longest_first)
        if (length > 10 * r.distance_tol)
            stretches += fmt::format("{}{:.6g}, at {}", stretches.empty() ? "" : "; ", length, Weld::TextOf(places[0]));
    return {{Fault::several_root_lines,
             fmt::format("The weld lies where it was picked; {}the plates also meet along another {}",
                         is_new ? "now " : "", stretches),
             leaves_rest}};
}
// A weld may end before its path does, and lies at one of the places where the plates meet.
static void tell_what_is_missing(const FILLWELD_appl_data_s& r, const Built& b) {
    if (b.ground == Ground::interrupted)
        FREC_log_diagnostic(*r.frec, Fault::plate_too_narrow,
                            "The weld runs over an opening, with no plate below it; limit it, or make the leg smaller");
    const std::string apart = fmt::format("the plates are {:.2g} apart", b.throat.gap);
    const double least = std::min(r.face_set1.leg.value, r.face_set2.leg.value);
    // A thin throat that comes from a gap is not told of twice. If the gap ended the weld,
    // tell_if_short words it; if it is wider than half the smaller leg, the note on gaping plates
    // below does. With legs of 6 and 8, a gap of 4 gapes and one of 2 leaves the throat to be told
    // of here.
    const bool is_in_gap = b.throat.gap > 10 * r.distance_tol, ends_there = ends_at_gap(r, b),
               gapes = !ends_there && b.gap > least / 2, tells_of_gap = is_in_gap && (gapes || ends_there);
    // The legs follow from one section. Where the plates meet in a wider angle the same legs have less between them.
    if (const double throat = r.face_set1.leg.value; r.throat_toggle && !tells_of_gap && b.throat.size < 0.95 * throat)
        FREC_log_diagnostic(
            *r.frec, Fault::thin_throat,
            fmt::format("The throat of {:.6g} is down to {:.3g} at {}, where {}; a larger one makes up for that",
                        throat, b.throat.size, Weld::TextOf(b.throat.root),
                        is_in_gap ? apart : "the plates meet in a wider angle"));
    // Between equal legs the throat is the leg times the sine of half the fold: about 0.71 of it
    // at 90 degrees and 0.34 at 40.
    constexpr double flat = 0.35; // of the leg: the plates fold by less than some 40 degrees
    if (!r.throat_toggle && !tells_of_gap && b.throat.size < flat * least)
        FREC_log_diagnostic(
            *r.frec, Fault::thin_throat,
            fmt::format("The throat is only {:.3g} thick at {}, as {} there; a groove weld would hold more",
                        b.throat.size, Weld::TextOf(b.throat.root), is_in_gap ? apart : "the plates hardly fold"),
            leaves_rest);
    // The hollow gets the same five percent: with 2 asked for, 1.9 is still enough.
    if (r.contour_type == Weld::Contour::concave && b.hollow < 0.95 * r.contour.value)
        FREC_log_diagnostic(
            *r.frec, Fault::contour_does_not_fit,
            fmt::format("The contour is {:.3g} deep in place of {:.6g}: a deeper one would run into the "
                        "plates. Make it flatter, or the legs longer",
                        b.hollow, r.contour.value),
            leaves_rest);
    const Kept::Joint defined = Kept::JointAsDefined(*parms_of<DIEDES_GENERIC_BODY_PARMS>(r.frec));
    tell_if_short(r, b, defined);
    tell_if_ring_stays_open(r, b);
    tell_if_joint_changed(r, b, defined);
    if (gapes)
        FREC_log_diagnostic(
            *r.frec, Fault::plates_gape,
            fmt::format("The plates are up to {:.2g} apart below the weld; bring them together, or limit it", b.gap));
    // Plates that were sunk when the joint was defined are taken as meant so; only a later change
    // is told of.
    if (!defined.is_sunk && do_plates_run_in(r, b.middle))
        FREC_log_diagnostic(*r.frec, Fault::plates_sunk, ERROR_decode(Fault::plates_sunk));
    // All other lines are passed as bare too, so each that is long enough is listed.
    if (const auto note = FILLWELD_note_of_other_lines(r, b.path_length, b.surrounded.others, b.surrounded.others))
        FREC_log_diagnostic(*r.frec, note->code, note->text, note->level);
}

void Weld::Fillet::keep_outcome(DieDesItems& parms, const FILLWELD_appl_data_s& r, const Built& b) {
    // This comes before keep, so that an outcome without ground is refused before it is written to
    // the parameters.
    if (b.ground == Ground::hole)
        ERROR_raise(Fault::plate_too_narrow,
                    "The weld would lie in an opening, with no plate below it; pick the other side of the plate");
    keep(parms, r, b);
    tell_what_is_missing(r, b);
    // The notes are read back from the feature, so this has to follow the last of them. Like the
    // body, they are kept only for a weld that is not associative.
    if (!r.associative) Kept::KeepNotes(parms, r.frec->AskDiagnostics());
}
