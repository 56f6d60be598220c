// Cuts the groove into the plates, which are changed in place.
#include "host/builder/sc_collector.h"
#include "host/feature/bref.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "weld/base/geometry/attempt.h"
#include "weld/kinds/groove/body.h"
#include "weld/kinds/groove/faults.h"
#include <algorithm>

namespace KYR::Weld::Groove {
namespace {
constexpr std::array label_shift{20, 40}; // of the faces that the cut leaves on each plate

// Beyond the last place where both plates are, the cutter runs out of the plate, so that a slanting end is bevelled all
// the way. Where the plate goes on instead, as at the end of a slot, it stops with the plate's edge.
std::optional<std::array<End, 2>> whole_edge(const Joint& joint, int side, BV_ENTITY_t plate) {
    if (joint.closed()) return {};
    const Run &first = joint.runs().front(), &last = joint.runs().back();
    const std::array<Joint::Place, 2> ends{{{&first, first.whole[side].from}, {&last, last.whole[side].to}}};
    const double apart = distance(joint.section(ends[0]).rim[side].edge, joint.section(ends[1]).rim[side].edge);
    double beyond = 2 * joint.sizes().depth[0];
    if (apart < joint.length() / 2) beyond = std::min(beyond, apart / 3); // the ends of a ring must not meet

    std::array<End, 2> out;
    for (const int i : {0, 1}) {
        const Joint::Place far{ends[i].run, ends[i].at + (i ? beyond : -beyond)};
        const Section s = joint.section(far);
        const Point3 in_groove = middle(s.wall[side].toe(), s.wall[side].root()) - s.rim[side].out * fine;
        out[i].place = BV_BODY_contains_vector(plate, in_groove) ? ends[i] : far;
    }
    return out;
}

// Whether there is metal at a place of the sections, somewhere along the joint.
template <class Where> bool has_metal(const Joint& joint, BV_ENTITY_t plate, const Where& where) {
    for (const Run& run : joint.runs())
        for (const double share : {0.1, 0.5, 0.9})
            if (BV_BODY_contains_vector(plate,
                                        where(joint.section({&run, std::lerp(run.shared.from, run.shared.to, share)}))))
                return true;
    return false;
}

bool has_nothing_to_lose(const Joint& joint, int side, BV_ENTITY_t plate) {
    const Sizes& z = joint.sizes();
    return z.lean[side] == 0 && !z.is_rounded(side) && z.offset[side] <= 0 &&
           !has_metal(joint, plate, [&](const Section& s) {
               return s.wall[side].root() + s.rim[side].up * (z.depth[side] / 4) - s.rim[side].out * (2 * fine);
           });
}
bool is_cut_right_through(const Joint& joint, int side, BV_ENTITY_t plate) {
    const Sizes& z = joint.sizes();
    return z.offset[side] > 0 && !has_metal(joint, plate, [&](const Section& s) {
               return s.wall[side].root() - s.rim[side].up * (z.penetration + fine) -
                      s.rim[side].out * (z.offset[side] / 2);
           });
}

// A cutter that only grazes an edge of a free-form plate may need the wider tolerance.
void subtract(BV_ENTITY_t plate, const OwnedList& cutters) {
    for (const double tol : {1e-7, 1e-5}) {
        UNDO_scope trial;
        OwnedList copies;
        for (const BV_ENTITY_t c : cutters.get()) copies.add(BV_ENTITY_copy(c));
        const bool done = Attempt([&] {
            return BV_BODY_boolean_2(plate, copies, {.function = BV_subtract, .tolerance = tol}).status ==
                       BV_boolean_done &&
                   BV_BODY_check(plate, 1, false).empty();
        });
        if (done) return trial.keep();
    }
    ERROR_raise(Fault::plate_not_prepared);
}
} // namespace

std::array<std::vector<BREF*>, 2> PlatesToPrepare(const GWELD_appl_data_s& groove) {
    const GWELD_section_parms_s& s = groove.section;
    std::array<std::vector<BREF*>, 2> plates;
    if (IsFlared(s.groove_shape) || groove.prepare_edges == GWELD_preparation::none ||
        s.groove_type == GWELD_edges::prepared)
        return plates;
    const bool one_plate = groove.number_of_face_sets == 1;
    for (const int side : {0, 1}) {
        const auto* faces =
            OM::find_as<SC_collector>((side && !one_plate ? groove.second_set : groove.first_set).faces);
        if (!faces || (side == 0 && IsOneSided(s.groove_shape) && !one_plate)) continue;
        for (const auto& [face, xform] : faces->AskEntities()) {
            BREF* body = BREF_ask_bref_of_eidbody(face);
            if (!body || xform || std::ranges::count(plates[side], body)) continue; // a component is never changed
            if (BV_BODY_ask_type(body->ask_body()) != BV_BODY_TYPE::solid) ERROR_raise(Fault::sheet_to_prepare);
            plates[side].push_back(body);
        }
    }
    return plates;
}

void PreparePlates(const Joint& joint, const Limits& limits, const GWELD_appl_data_s& groove) {
    const auto plates = PlatesToPrepare(groove);
    const bool limited = groove.prepare_edges == GWELD_preparation::weld_limits && !joint.closed();
    for (const int side : {1, 0})
        for (const BREF* body : plates[side]) {
            const BV_ENTITY_t plate = body->ask_body();
            const bool on_both_sides = std::ranges::count(plates[1 - side], body);
            if (on_both_sides && side == 0) continue;
            if (has_nothing_to_lose(joint, side, plate) && (!on_both_sides || has_nothing_to_lose(joint, 0, plate)))
                continue;

            Mould mould{[&](const Section& s, bool open_root) { return GrooveOutline(s, joint.sizes(), open_root); },
                        OM_ask_object_tag(groove.frec), label_shift[side]};
            if (!on_both_sides && groove.prepare_edges != GWELD_preparation::complex)
                mould.outline = [&, through = is_cut_right_through(joint, side, plate)](const Section& s, bool) {
                    return CutterOutline(s, joint.sizes(), side, through);
                };
            subtract(plate, SolidsAlong(joint, limited ? limits.ends : whole_edge(joint, side, plate), mould));
        }
}
} // namespace KYR::Weld::Groove
