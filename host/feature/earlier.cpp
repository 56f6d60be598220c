// Puts changed bodies back to the states that their features have kept.
#include "host/feature/earlier.h"
#include "host/feature/build.h"
#include "host/feature/relations.h"

namespace KYR {
BodiesBefore::BodiesBefore(const FEATURE_RECORD* f) : BodiesBefore(f ? Build::states_before(*f) : States{}) {}
BodiesSeenBy::BodiesSeenBy(FEATURE_RECORD* f)
    : BodiesBefore(f ? Build::states_seen(*f, ground_of(inputs_of(*f), f).bodies) : States{}) {}

BodiesBefore::BodiesBefore(const States& earlier) {
    for (const auto& [body, before] : earlier) {
        m_now.emplace_back(body, BV_BODY_ask_state(body));
        BV_BODY_set_state(body, before);
    }
}
BodiesBefore::~BodiesBefore() {
    for (const auto& [body, state] : m_now) {
        BV_BODY_set_state(body, state);
        BV_ENTITY_delete(state);
    }
}
} // namespace KYR

void FREC_take_back_changes(FEATURE_RECORD& f) {
    for (KYR::BREF* body : KYR::Build::changed_bodies(f)) KYR::Build::take_back(*body, f.time_stamp());
}
