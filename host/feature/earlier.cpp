// Puts changed bodies back to the states that their features have kept.
#include "host/feature/earlier.h"
#include "host/feature/build.h"

namespace KYR {
BodiesBefore::BodiesBefore(const FEATURE_RECORD* f) {
    if (!f) return;
    for (const auto& [body, before] : Build::states_before(*f)) {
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
