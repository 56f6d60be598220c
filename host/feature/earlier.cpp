// Puts changed bodies back to the states that their features have kept.
#include "host/feature/earlier.h"
#include "host/feature/build.h"
#include "host/feature/relations.h"

namespace KYR {
// Sets bodies to an earlier state while an object lives and puts them back in its destructor; a
// separate function takes changes back without restoring them. The public constructors only choose
// time stamp and bodies, and the protected one does the work. A null feature gives stamp 0 and no
// bodies.
BodiesBefore::BodiesBefore(const FEATURE_RECORD* f)
    : BodiesBefore(f ? f->time_stamp() : 0, f ? Build::changed_bodies(*f) : std::vector<BREF*>{}) {}
BodiesSeenBy::BodiesSeenBy(FEATURE_RECORD* f)
    : BodiesBefore(f ? f->time_stamp() + 1 : 0, f ? ground_of(inputs_of(*f), f).bodies : std::vector<BREF*>{}) {}
BodiesSeenBy::BodiesSeenBy(const FEATURE_RECORD& f, const std::vector<BREF*>& bodies)
    : BodiesBefore(f.time_stamp() + 1, bodies) {}

BodiesBefore::BodiesBefore(std::uint64_t time_stamp, const std::vector<BREF*>& bodies) {
    for (const auto& [body, before] : Build::states_before(time_stamp, bodies)) {
        // The present state must be read before the old one is set, or there would be nothing to
        // return to.
        m_now.emplace_back(body, BV_BODY_ask_state(body));
        BV_BODY_set_state(body, before);
    }
}
BodiesBefore::~BodiesBefore() {
    for (const auto& [body, state] : m_now) {
        if (BV_ENTITY_is(body)) BV_BODY_set_state(body, state); // else a build has failed, which is taken back
        BV_ENTITY_delete(state);
    }
}
} // namespace KYR

void FREC_take_back_changes(FEATURE_RECORD& f) {
    for (KYR::BREF* body : KYR::Build::changed_bodies(f)) KYR::Build::take_back(*body, f.time_stamp());
}
